#include "Runtime/Meta/Skins.h"

#include <algorithm>

#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

// --- The table ----------------------------------------------------------------------------------------------------

// A skin on the imported body: the pose that fits that model to the rig.
static SkinDef EmberModel(SkinDef skin) {
    skin.model = "Ember";
    if (skin.glowAnim == SkinGlow::Pulse || skin.glowAnim == SkinGlow::Scan) skin.glowAnim = SkinGlow::Plates;
    skin.poseLean = -0.3f;
    skin.poseArm = 0.1f;
    skin.poseArmIn = 0.5f;
    skin.poseElbow = 0.6f;
    skin.poseHead = 0.06f;
    skin.poseJaw = 0.8f;
    skin.poseSwing = 1;
    skin.poseLift = 2.9f;
    skin.poseElbowOpen = 0.72f;
    skin.poseLiftElbow = 1;
    skin.poseBreathUp = 0.35f;
    skin.modelScale = 0.96f;
    skin.modelZ = -1.5f;
    return skin;
}

// A colourway of the imported body: one hide colour and one glow.
static SkinDef Colourway(const char* id, const char* name, int season, const char* material, const char* hide,
                         const char* glow, const char* eye, std::vector<std::string> notes) {
    SkinDef skin;
    skin.id = id;
    skin.name = name;
    skin.season = season;
    skin.modelMat = material;
    skin.skin = skin.hide = skin.belly = hide;
    skin.plate = skin.glow = glow;
    skin.claw = "#d9cbb8";
    skin.eye = eye;
    skin.notes = std::move(notes);
    return EmberModel(std::move(skin));
}

static SkinDef Seasonal(const char* id, const char* name, int season, int part, const char* material, const char* hide,
                        const char* glow, const char* eye, std::vector<std::string> notes) {
    SkinDef skin = Colourway(id, name, season, material, hide, glow, eye, std::move(notes));
    skin.tier = SkinTier::Seasonal;
    skin.seasonPart = part;
    return skin;
}

static SkinDef LeagueWay(const char* id, const char* name, int season, int league, SmashStyle smash,
                         const char* material, const char* hide, const char* glow, const char* eye, const char* breath,
                         std::vector<std::string> notes) {
    SkinDef skin = Colourway(id, name, season, material, hide, glow, eye, std::move(notes));
    skin.tier = SkinTier::League;
    skin.league = league;
    skin.smash = smash;
    skin.breath = breath;
    return skin;
}

static std::vector<SkinDef> Table() {
    return {
        EmberModel({.id = "titan",
                    .name = L::N("Titan"),
                    .skin = "#2a2a28",
                    .hide = "#1c1c1a",
                    .belly = "#3a4a52",
                    .plate = "#58e8ff",
                    .claw = "#d9cbb8",
                    .eye = "#7fe0ff",
                    .glow = "#58e8ff",
                    .notes = {L::N("Scaled hide and crystal spines"), L::N("Blue cracks down its chest"),
                              L::N("The crystals hold the breath's cyan charge")},
                    .modelMat = "Ember_Blue"}),
        SkinDef{.id = "classic",
                .name = L::N("Classic"),
                .skin = "#3a4037",
                .hide = "#2d312b",
                .belly = "#6a6450",
                .plate = "#c3c8b9",
                .claw = "#d9d2c0",
                .eye = "#b8f8ff",
                .glow = "#58e8ff",
                .notes = {L::N("The kaiju as it is"), L::N("Plates hold a faint cyan charge")}},
        LeagueWay("cataclysm", L::N("Cataclysm"), 24321, 5, SmashStyle::Hammer, "Ember_Cataclysm", "#141210", "#ffc94a",
                  "#ffe08a", "#ffd060",
                  {L::N("Titan League's kaiju: reach Titan to earn it"), L::N("Obsidian hide, white-gold crystals"),
                   L::N("Earned, never sold")}),
        LeagueWay("inferno", L::N("Inferno"), 24321, 4, SmashStyle::Gore, "Ember_Inferno", "#3a0d10", "#ffb03a",
                  "#ffc65a", "",
                  {L::N("Megacity League's kaiju: reach Megacity to earn it"), L::N("Crimson hide, amber crystals"),
                   L::N("Earned, never sold")}),
        Seasonal("frostbite", L::N("Frostbite"), 24322, 0, "Ember_Frost", "#8d979e", "#bff4ff", "#dff8ff",
                 {L::N("November 2026's season pass"), L::N("Frosted hide, ice-blue crystals")}),
        Seasonal("eclipse", L::N("Eclipse"), 24322, 1, "Ember_Eclipse", "#1b1622", "#c07bff", "#e0b0ff",
                 {L::N("November 2026's season pass, its last tier"), L::N("Night-black hide, violet crystals")}),
        Seasonal("aurora", L::N("Aurora"), 24323, 0, "Ember_Aurora", "#1d3a3d", "#5dff9e", "#b8ffd0",
                 {L::N("December 2026's season pass"), L::N("Deep teal hide, green crystals")}),
        Seasonal("solstice", L::N("Solstice"), 24323, 1, "Ember_Solstice", "#1c2747", "#ffd65a", "#fff0b0",
                 {L::N("December 2026's season pass, its last tier"), L::N("Midnight-blue hide, gold crystals")}),
        SkinDef{.id = "moss",
                .name = L::N("Mossback"),
                .tier = SkinTier::Earned,
                .region = 0,
                .back = BackStyle::Thorns,
                .extras = SkinExtra::Brow,
                .marks = SkinMarks::Lichen,
                .skin = "#4a6536",
                .hide = "#304624",
                .belly = "#9a9660",
                .plate = "#c2a66c",
                .claw = "#e6dcb8",
                .eye = "#f2e35c",
                .glow = "#e2ff7a",
                .a1 = "#93a54e",
                .a2 = "#6f8a3a",
                .bulk = 1.05f,
                .leg = 1.1f,
                .plateRough = 0.6f,
                .plateGlow = 0.6f,
                .notes = {L::N("Hooked thorns in place of plates"), L::N("Brow horns, lichen on the hide"),
                          L::N("A touch stockier")}},
        SkinDef{.id = "riptide",
                .name = L::N("Riptide"),
                .tier = SkinTier::Earned,
                .region = 1,
                .back = BackStyle::Coral,
                .extras = SkinExtra::Gills | SkinExtra::ArmFins,
                .tip = TailTip::Fluke,
                .marks = SkinMarks::Barnacles,
                .skin = "#2f6b6e",
                .hide = "#1f4d52",
                .belly = "#cfdcc8",
                .plate = "#ff8a6b",
                .plate2 = "#ffb58c",
                .claw = "#ece6d4",
                .eye = "#ffe27a",
                .glow = "#7ff5e0",
                .a1 = "#63b8a8",
                .a2 = "#dcd5c4",
                .snout = 1.1f,
                .tail = 1.1f,
                .gloss = 0.5f,
                .plateRough = 0.75f,
                .plateGlow = 0.6f,
                .notes = {L::N("Branching coral crests"), L::N("Barnacles, feathery gills, a head fin"),
                          L::N("Fish-fluke tail, forearm fins"), L::N("Glossy, sea-wet hide")}},
        SkinDef{.id = "dune",
                .name = L::N("Dune"),
                .tier = SkinTier::Earned,
                .region = 2,
                .back = BackStyle::Sail,
                .marks = SkinMarks::Bands,
                .skin = "#b58d57",
                .hide = "#7a5832",
                .belly = "#e3cc98",
                .plate = "#c7603a",
                .plate2 = "#e39a55",
                .claw = "#3b2b1d",
                .eye = "#ffb347",
                .glow = "#ffb347",
                .a1 = "#5d4125",
                .a2 = "#5a2a18",
                .bulk = 0.95f,
                .snout = 1.3f,
                .tail = 1.1f,
                .plateRough = 0.7f,
                .plateGlow = 0.5f,
                .notes = {L::N("A ribbed, striped sail"), L::N("Longer snout and tail, leaner"),
                          L::N("Dark bands down the back and tail")}},
        SkinDef{.id = "glacier",
                .name = L::N("Glacier"),
                .tier = SkinTier::Earned,
                .region = 3,
                .back = BackStyle::Crystals,
                .extras = SkinExtra::Nose | SkinExtra::Shards,
                .tip = TailTip::Crystal,
                .skin = "#6f8ea3",
                .hide = "#557389",
                .belly = "#cfdde2",
                .plate = "#bff0ff",
                .claw = "#f1f7fa",
                .eye = "#7fe0ff",
                .glow = "#5fd6ff",
                .head = 0.97f,
                .plateRough = 0.15f,
                .plateMetal = 0.1f,
                .plateGlow = 2.5f,
                .notes = {L::N("Ice crystals along the back"), L::N("A rhino horn on the snout"),
                          L::N("Crystal tail tip, shoulder shards"), L::N("Crystals glow at night")}},
        SkinDef{.id = "carnevale",
                .name = L::N("Carnevale"),
                .tier = SkinTier::Earned,
                .region = 4,
                .back = BackStyle::Fins,
                .extras = SkinExtra::Frill | SkinExtra::Mask | SkinExtra::Cuffs | SkinExtra::Plume,
                .tip = TailTip::Tuft,
                .marks = SkinMarks::Harlequin,
                .skin = "#2b2a36",
                .hide = "#1d1c26",
                .belly = "#ece2cf",
                .plate = "#d9b24a",
                .plate2 = "#b8322e",
                .claw = "#f2e8d4",
                .eye = "#ffe27a",
                .glow = "#ffcf5a",
                .a1 = "#d9b24a",
                .a2 = "#b8322e",
                .a3 = "#f4efe6",
                .gloss = 0.55f,
                .plateRough = 0.3f,
                .plateMetal = 0.8f,
                .plateGlow = 0.7f,
                .notes = {L::N("A gilded mask and a plume of feathers"), L::N("Harlequin diamonds in crimson and gold"),
                          L::N("Gold fins, a ruff that fans on roars"), L::N("Breathes gold")}},
        SkinDef{.id = "lantern",
                .name = L::N("Lantern"),
                .tier = SkinTier::Earned,
                .region = 5,
                .back = BackStyle::Lanterns,
                .extras = SkinExtra::Whiskers | SkinExtra::Antlers | SkinExtra::Mane | SkinExtra::Cuffs,
                .tip = TailTip::Tuft,
                .glowAnim = SkinGlow::Lanterns,
                .skin = "#8e1f22",
                .hide = "#5e1215",
                .belly = "#f1e2c4",
                .plate = "#ffe6bd",
                .claw = "#f1e6cc",
                .eye = "#ffd36a",
                .glow = "#ff9f3a",
                .a1 = "#d9a93a",
                .a2 = "#2a1a14",
                .a3 = "#f6efe2",
                .gloss = 0.6f,
                .plateRough = 0.75f,
                .plateGlow = 6,
                .notes = {L::N("Paper lanterns that flicker like candles"), L::N("Swaying whiskers, gold antlers"),
                          L::N("A pale mane, a flame-tuft tail"), L::N("Gold cuffs, glossy lacquer-red hide")}},
        EmberModel({.id = "caldera",
                    .name = L::N("Caldera"),
                    .tier = SkinTier::Premium,
                    .smash = SmashStyle::Gore,
                    .skin = "#2a2a28",
                    .hide = "#1c1c1a",
                    .belly = "#6b4a3a",
                    .plate = "#ff7a2e",
                    .claw = "#d9cbb8",
                    .eye = "#ffb347",
                    .glow = "#ff7a2e",
                    .notes = {L::N("Obsidian hide, molten crystal spines"), L::N("Lava cracks down its chest"),
                              L::N("Magma that flares on every hit")}}),
        EmberModel({.id = "arclight",
                    .name = L::N("Arclight"),
                    .tier = SkinTier::Premium,
                    .smash = SmashStyle::Rake,
                    .glowAnim = SkinGlow::Flicker,
                    .skin = "#1d2340",
                    .hide = "#12162b",
                    .belly = "#2b3354",
                    .plate = "#ff3fd0",
                    .claw = "#cfd6ff",
                    .eye = "#ff3fd0",
                    .glow = "#ff3fd0",
                    .notes = {L::N("Midnight hide, magenta crystal spines"), L::N("A glow that buzzes like neon"),
                              L::N("Low raking claws, snapping jaws")},
                    .modelMat = "Ember_Neon"}),
        EmberModel({.id = "dreadnought",
                    .name = L::N("Dreadnought"),
                    .tier = SkinTier::Premium,
                    .smash = SmashStyle::Hammer,
                    .skin = "#4b5057",
                    .hide = "#34383e",
                    .belly = "#6c727a",
                    .plate = "#ff4a3a",
                    .claw = "#c9cdd2",
                    .eye = "#ff4a3a",
                    .glow = "#ff4a3a",
                    .notes = {L::N("Gunmetal hide, red-hot crystals"), L::N("Built like a warship"),
                              L::N("Overhand hammer blows")},
                    .modelMat = "Ember_Steel"}),
        EmberModel({.id = "regent",
                    .name = L::N("Regent"),
                    .tier = SkinTier::Premium,
                    .smash = SmashStyle::Showboat,
                    .skin = "#3c2352",
                    .hide = "#2a1639",
                    .belly = "#6e5080",
                    .plate = "#ffd36a",
                    .claw = "#e2b848",
                    .eye = "#ffd36a",
                    .glow = "#ffd36a",
                    .notes = {L::N("Royal purple hide, gold crystal spines"), L::N("A breath of molten gold"),
                              L::N("Wide spinning backhands")},
                    .modelMat = "Ember_Gold"}),
        SkinDef{.id = "voltage",
                .name = L::N("Voltage"),
                .tier = SkinTier::Premium,
                .smash = SmashStyle::Rake,
                .back = BackStyle::Fins,
                .extras = SkinExtra::Antennae | SkinExtra::ArmFins,
                .tip = TailTip::Blade,
                .marks = SkinMarks::Circuits,
                .glowAnim = SkinGlow::Flicker,
                .skin = "#1d2340",
                .hide = "#12162b",
                .belly = "#2b3354",
                .plate = "#1a0d22",
                .claw = "#cfd6ff",
                .eye = "#ff3fd0",
                .glow = "#ff3fd0",
                .glow2 = "#3ff0ff",
                .bulk = 0.93f,
                .snout = 1.1f,
                .tail = 1.15f,
                .plateRough = 0.4f,
                .plateGlow = 11,
                .notes = {L::N("Neon fins and antenna fins"), L::N("Blade tail, forearm fins"),
                          L::N("Circuit lines with a running pulse"), L::N("Leaner, with a longer tail")}},
        SkinDef{.id = "ironclad",
                .name = L::N("Ironclad"),
                .tier = SkinTier::Premium,
                .smash = SmashStyle::Hammer,
                .back = BackStyle::Armor,
                .extras = SkinExtra::Visor | SkinExtra::Gauntlets,
                .glowAnim = SkinGlow::Scan,
                .skin = "#4b5057",
                .hide = "#34383e",
                .belly = "#6c727a",
                .plate = "#848c96",
                .claw = "#c9cdd2",
                .eye = "#ff4a3a",
                .glow = "#ff4a3a",
                .a1 = "#c9cdd2",
                .bulk = 1.08f,
                .arm = 1.15f,
                .leg = 1.08f,
                .metal = 0.55f,
                .plateRough = 0.42f,
                .plateMetal = 0.75f,
                .plateGlow = 0.8f,
                .notes = {L::N("Riveted armour down the back and tail"), L::N("A scanning visor for eyes"),
                          L::N("Gauntlets, pauldrons, knee plates"), L::N("Heavier build")}},
        SkinDef{.id = "sovereign",
                .name = L::N("Sovereign"),
                .tier = SkinTier::Premium,
                .smash = SmashStyle::Showboat,
                .back = BackStyle::Gold,
                .extras = SkinExtra::Crown | SkinExtra::Frill,
                .tip = TailTip::Spear,
                .skin = "#3c2352",
                .hide = "#2a1639",
                .belly = "#6e5080",
                .plate = "#d8a93a",
                .claw = "#e2b848",
                .eye = "#7df9ff",
                .glow = "#ffd36a",
                .a1 = "#62307e",
                .clawMetal = 0.85f,
                .plateRough = 0.28f,
                .plateMetal = 0.9f,
                .plateGlow = 0.6f,
                .notes = {L::N("Gold plates and claws"), L::N("A crown of horns"),
                          L::N("A frill that fans on roars and slams"), L::N("Gold spearhead tail")}},
    };
}

const std::vector<SkinDef>& Skins::All() {
    static const std::vector<SkinDef> all = Table();
    return all;
}

const SkinDef& Skins::Titan() { return All()[0]; }
const SkinDef& Skins::Classic() { return All()[1]; }

template <class Test>
static const SkinDef* First(Test test) {
    const std::vector<SkinDef>& all = Skins::All();
    auto found = std::find_if(all.begin(), all.end(), test);
    return found != all.end() ? &*found : nullptr;
}

const SkinDef* Skins::Find(const std::string& id) {
    return First([&](const SkinDef& s) { return s.id == id; });
}

int Skins::IndexOf(const SkinDef* skin) {
    const std::vector<SkinDef>& all = All();
    for (size_t i = 0; i < all.size(); i++)
        if (&all[i] == skin) return static_cast<int>(i);
    return -1;
}

const SkinDef* Skins::ForRegion(int region) {
    return First([=](const SkinDef& s) { return s.tier == SkinTier::Earned && s.region == region; });
}

const SkinDef* Skins::SeasonalSkin(int season, int part) {
    return First(
        [=](const SkinDef& s) { return s.tier == SkinTier::Seasonal && s.season == season && s.seasonPart == part; });
}

// --- Who may wear what --------------------------------------------------------------------------------------------

bool Skins::Conquered(int region) {
    const auto& regions = City::Regions();
    return region >= 0 && region < static_cast<int>(regions.size()) && Progress::Beaten(regions[region].Capital());
}

bool Skins::Unlocked(const SkinDef* skin) {
    if (!skin) return false;
    switch (skin->tier) {
        case SkinTier::Earned:
            return Conquered(skin->region);
        case SkinTier::Seasonal:
            return HasSeasonal(skin->season, skin->seasonPart);
        case SkinTier::League:
            return HasLeagueWay(skin);
        case SkinTier::Standard:
        case SkinTier::Premium:
        case SkinTier::Elite:
            break;
    }
    return true;
}

const SkinDef& Skins::Worn() {
    if (const SkinDef* forced = ForceId.empty() ? nullptr : Find(ForceId)) return *forced;
    const SkinDef* chosen = Find(Store::Text(PREF, Titan().id));
    if (Unlocked(chosen)) return *chosen;
    const SkinDef* before = Find(Store::Text("vantorel.skin.before"));
    return Unlocked(before) ? *before : Titan();
}

bool Skins::Wear(const SkinDef* skin) {
    if (!Unlocked(skin)) return false;
    Store::SetText(PREF, skin->id);
    Store::Save();
    return true;
}

static std::string LeagueKey(const SkinDef& skin) { return "vantorel.skin.league." + skin.id; }
static std::string SeasonalKey(int season, int part) { return Format("vantorel.skin.season.{0}.{1}", season, part); }

bool Skins::HasLeagueWay(const SkinDef* skin) { return skin && Store::Int(LeagueKey(*skin)) == 1; }

const SkinDef* Skins::LeagueWayFor(int league, int season) {
    const SkinDef *latest = nullptr, *earliest = nullptr;
    for (const SkinDef& skin : All()) {
        if (skin.tier != SkinTier::League || skin.league != league) continue;
        if (skin.season <= season && (!latest || skin.season > latest->season)) latest = &skin;
        if (!earliest || skin.season < earliest->season) earliest = &skin;
    }
    return latest ? latest : earliest;
}

const SkinDef* Skins::GrantLeagueWays(int league, int season) {
    const SkinDef* granted = nullptr;
    for (int l = 0; l <= std::min(league, 5); l++) {
        const SkinDef* skin = LeagueWayFor(l, season);
        if (!skin || HasLeagueWay(skin)) continue;
        Store::SetInt(LeagueKey(*skin), 1);
        Telemetry::Event("skin_league", {{"skin", skin->id}, {"league", l}, {"season", season}});
        granted = skin;
    }
    if (granted) Store::Save();
    return granted;
}

bool Skins::HasSeasonal(int season, int part) { return Store::Int(SeasonalKey(season, part)) == 1; }

void Skins::GrantSeasonal(int season, int part) {
    Store::SetInt(SeasonalKey(season, part), 1);
    Store::Save();
    Telemetry::Event("skin_seasonal", {{"season", season}, {"part", part}});
}

// --- Colours and words --------------------------------------------------------------------------------------------

Color Skins::BreathHue(const SkinDef& skin) {
    return Col::Hex(!skin.breath.empty() ? skin.breath : !skin.glow.empty() ? skin.glow : Classic().glow);
}

static Color TowardWhite(const Color& c, float t) { return Col::Lerp(c, Color(1, 1, 1), t); }
Color Skins::BreathSpark(const SkinDef& skin) { return TowardWhite(BreathHue(skin), 0.25f); }
Color Skins::BreathCore(const SkinDef& skin) { return TowardWhite(BreathHue(skin), 0.88f); }

std::string Skins::RegionPhrase(int region) {
    static constexpr std::pair<const char*, const char*> PHRASES[] = {
        {"metro", L::N("Metro")},     {"bay", L::N("the Bay")},       {"desert", L::N("the Desert")},
        {"alpine", L::N("the Alps")}, {"lagoon", L::N("the Lagoon")}, {"neon", L::N("Neon")},
    };
    const auto& regions = City::Regions();
    const RegionDef& def = regions[std::clamp(region, 0, static_cast<int>(regions.size()) - 1)];
    for (const auto& [key, phrase] : PHRASES)
        if (def.key == key) return L::T(phrase);
    return def.name.starts_with("The ") ? "the " + def.name.substr(4) : L::T(def.name);
}

std::string Skins::TierText(const SkinDef& skin) {
    bool unlocked = Unlocked(&skin);
    switch (skin.tier) {
        case SkinTier::Standard:
            break;
        case SkinTier::Earned:
            return L::F(unlocked ? L::N("Earned: conquered {0}") : L::N("Conquer {0} to earn it"),
                        RegionPhrase(skin.region));
        case SkinTier::Premium:
            return L::T("Premium: owned");
        case SkinTier::Elite:
            return L::T("Elite: owned");
        case SkinTier::Seasonal:
            if (unlocked) return L::T("Season pass: yours");
            return L::F("Season pass, {0}: tier {1} of its paid track", Season::Name(skin.season),
                        skin.seasonPart != 0 ? Eco::PASS_TIERS : 1);
        case SkinTier::League:
            return L::F(unlocked ? L::N("Earned: reached {0}") : L::N("Reach {0} to earn it · never sold"),
                        Duel::LeagueName(skin.league));
    }
    return &skin == &Titan() ? L::T("Default") : L::T("Free");
}

}  // namespace vantorel
