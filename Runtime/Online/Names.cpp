#include "Runtime/Online/Names.h"

#include <algorithm>
#include <array>
#include <random>

#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Engine/Unicode.h"

namespace vantorel {

static constexpr std::array<std::string_view, 86> ADJECTIVES = {
    "Iron",     "Molten",    "Granite",  "Cobalt",     "Scarlet",  "Golden",  "Silver",   "Jade",      "Amber",
    "Obsidian", "Frost",     "Ember",    "Thunder",    "Rumbling", "Mighty",  "Colossal", "Towering",  "Ancient",
    "Primal",   "Ferocious", "Blazing",  "Smoldering", "Volcanic", "Tidal",   "Abyssal",  "Arctic",    "Glacial",
    "Lunar",    "Solar",     "Cosmic",   "Electric",   "Neon",     "Mega",    "Turbo",    "Roaring",   "Stomping",
    "Grumpy",   "Sleepy",    "Jolly",    "Bouncy",     "Fuzzy",    "Spiky",   "Scaly",    "Horned",    "Tusked",
    "Winged",   "Armored",   "Craggy",   "Midnight",   "Rusty",    "Copper",  "Bronze",   "Steel",     "Quartz",
    "Crystal",  "Emerald",   "Sapphire", "Marble",     "Misty",    "Quaking", "Booming",  "Crackling", "Sizzling",
    "Nimble",   "Jumbo",     "Cheeky",   "Rowdy",      "Mossy",    "Thorny",  "Coral",    "Snowy",     "Foggy",
    "Shiny",    "Glowing",   "Hungry",   "Plucky",     "Woolly",   "Spotted", "Striped",  "Gigantic",  "Howling",
    "Starry",   "Polar",     "Tropical", "Fiery",      "Icy"};

static constexpr std::array<std::string_view, 74> NOUNS = {
    "Fang",    "Claw",    "Tail",    "Scale",   "Horn",   "Spine",   "Crest",   "Fin",      "Talon",    "Tusk",
    "Jaw",     "Roar",    "Stomp",   "Quake",   "Tremor", "Rumble",  "Tempest", "Cyclone",  "Squall",   "Avalanche",
    "Glacier", "Iceberg", "Volcano", "Magma",   "Lava",   "Cinder",  "Spark",   "Comet",    "Meteor",   "Nova",
    "Pulsar",  "Nebula",  "Eclipse", "Vortex",  "Tide",   "Wave",    "Surge",   "Reef",     "Trench",   "Geyser",
    "Crag",    "Ridge",   "Summit",  "Canyon",  "Mesa",   "Monsoon", "Breaker", "Crusher",  "Smasher",  "Stomper",
    "Rumbler", "Chomper", "Wrecker", "Bruiser", "Lizard", "Gecko",   "Iguana",  "Turtle",   "Tortoise", "Lobster",
    "Squid",   "Octopus", "Walrus",  "Rhino",   "Beetle", "Hornet",  "Mantis",  "Scorpion", "Gator",    "Rex",
    "Dragon",  "Wyvern",  "Titan",   "Kaiju"};

int Names::Pick(int seed, uint32_t salt, int count) {
    uint32_t x = static_cast<uint32_t>(seed) * 0x9E3779B1 ^ salt * 0x9E3779B9;
    x ^= x >> 16;
    x *= 0x7FEB352D;
    x ^= x >> 15;
    x *= 0x846CA68B;
    x ^= x >> 16;
    return static_cast<int>(x % static_cast<uint32_t>(count));
}

std::string Names::Of(int seed) {
    std::string name(ADJECTIVES[Pick(seed, 0x51ED, ADJECTIVES.size())]);
    return name.append(" ").append(NOUNS[Pick(seed, 0xA7C3, NOUNS.size())]);
}

bool Names::IsValid(std::string_view name) {
    if (Unicode::Utf16Length(name) > 32) return false;
    size_t space = name.find(' ');
    if (space == name.npos) return false;
    auto has = [](const auto& words, std::string_view word) {
        return std::find(words.begin(), words.end(), word) != words.end();
    };
    return has(ADJECTIVES, name.substr(0, space)) && has(NOUNS, name.substr(space + 1));
}

static void Keep(const char* key, const std::string& value) {
    Store::SetText(key, value);
    Store::Save();
}

int Names::Seed() {
    if (std::optional<int> seed = ParseInt(Store::Text(K_SEED))) return *seed;
    // Not from the generator of cosmetic chance: a duel sets that to the same start for everybody.
    int seed = static_cast<int>(std::random_device()() & 0x7FFFFFFF);
    Keep(K_SEED, ToText(seed));
    return seed;
}

std::string Names::Current() {
    std::string name = Store::Text(K_NAME);
    if (!IsValid(name)) Keep(K_NAME, name = Of(Seed()));
    return name;
}

std::string Names::Reroll() {
    std::string before = Current(), name = before;
    uint32_t seed = static_cast<uint32_t>(Seed());
    while (name == before) {
        seed = (seed + 1) & 0x7FFFFFFF;
        name = Of(static_cast<int>(seed));
    }
    Keep(K_SEED, ToText(seed));
    Keep(K_NAME, name);
    return name;
}

}  // namespace vantorel
