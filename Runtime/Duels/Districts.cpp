// The cities of duels, made from nothing but a seed, and what is measured in them.

#include <algorithm>
#include <cmath>

#include "Engine/Format.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"

namespace vantorel {

static int StyleCount() { return static_cast<int>(City::Regions().size()); }

uint32_t Duel::Mix(int seed, uint32_t salt) {
    uint32_t h = static_cast<uint32_t>(seed) * 0x9E3779B1 ^ salt * 0x9E3779B9;
    h ^= h >> 16;
    h *= 0x7FEB352D;
    h ^= h >> 15;
    h *= 0x846CA68B;
    return h ^ h >> 16;
}

int Duel::StyleOf(int seed) { return static_cast<int>(Mix(seed, 1) % StyleCount()); }
float Duel::HourOf(int seed) { return HOURS[Mix(seed, 2) % HOURS.size()]; }

// What every duel changes of the city that it takes as its model.
static void MakeDuel(CityDef& city, int seed) {
    city.key = "duel";
    city.name = L::N("Rampage duel");
    city.duel = true;
    city.seed = seed;
    city.day = -1;
    if (city.theme) city.theme = city.theme->With({});
    city.boss = BossKind::None;
    city.tutorial = false;
    city.maxSize = 5;
    city.target = 99;
    city.heat = Duel::HEAT;
    city.hurt = Duel::HURT;
    city.challenge = city.bar = Goal();
}

CityDef Duel::Def(int seed, bool arena) {
    if (arena) return ArenaDef(seed);
    const auto& cities = City::Cities();
    auto model = std::find_if(cities.begin(), cities.end(), [](const CityDef& city) { return city.key == TEMPLATE; });
    CityDef city = model != cities.end() ? *model : cities[0];
    MakeDuel(city, seed);
    city.blurb = Format("{0:0} seconds. The most destruction wins.", LENGTH);
    city.endless = false;
    city.countryside = false;
    city.via = false;
    city.hour = 15.5f;
    return city;
}

CityDef Duel::ArenaDef(int seed) {
    int region = StyleOf(seed);
    CityDef city = City::Endless(seed, region);
    MakeDuel(city, seed);
    city.blurb = Format("{0} · {1:0} seconds. The most destruction wins.", City::Regions()[region].name, LENGTH);
    city.arena = ARENA;
    city.hour = HourOf(seed);
    return city;
}

int Duel::DistrictFor(int number) {
    int style = (number % StyleCount() + StyleCount()) % StyleCount();
    int base = static_cast<int>((static_cast<uint32_t>(number) * 104729u + 53473u) & 0x7FFFFFFF);
    uint32_t seed = base;
    for (int i = 0; i < 4096; i++, seed++)
        if (StyleOf(static_cast<int>(seed)) == style) break;
    return static_cast<int>(seed);
}

std::vector<Vec3> Duel::SpotCandidates(int seed, bool arena) {
    uint32_t h = static_cast<uint32_t>(seed) * 0x9E3779B1;
    h ^= h >> 15;
    h *= 0x2C1B3C6D;
    h ^= h >> 12;
    if (!arena) return {{W::ROADS[h % 5 + 1], 0, W::ROADS[h / 5 % 5 + 1]}};
    // Every one of the 7 by 3 crossings once, eight steps apart.
    std::vector<Vec3> spots;
    for (int i = 0; i < 21; i++) {
        int crossing = static_cast<int>((h % 21 + 8 * i) % 21);
        spots.push_back({ARENA_MID_X + 46 * (crossing % 7 - 3), 0, 46 * (crossing / 7 - 1)});
    }
    return spots;
}

float Duel::HeadingAt(const Vec3& spot, bool arena) {
    Vec3 toward = Vec3(arena ? ARENA_MID_X : 0, 0, 0) - spot;
    return glm::dot(toward, toward) < 1 ? M3::PI : std::atan2(toward.x, toward.z);
}

std::string Duel::RivalKind(const DuelRec* run) {
    if (!run) return "none";
    return run == LastRunAtStart.get() ? "own" : run->synthetic ? "bot" : "player";
}

bool Duel::SameRules(const DuelRec* run) {
    return run && run->version > 3 && std::abs(run->length - LENGTH) < 0.01f && run->mode == MODE;
}

float Duel::BestMoment(const DuelRec* run) {
    if (!run || run->keys.size() < 2) return 0;
    const std::vector<DuelRec::Key>& keys = run->keys;
    constexpr float WINDOW = 6, LEAD_IN = 3;
    size_t best = 0, end = 0;
    float most = -1;
    for (size_t start = 0; start < keys.size(); start++) {
        end = std::max(end, start);
        while (end + 1 < keys.size() && keys[end].gt < keys[start].gt + WINDOW) end++;
        float gain = keys[end].damage - keys[start].damage;
        if (gain <= most) continue;
        most = gain;
        best = start;
    }
    return std::max(0.0f, keys[best].tr - LEAD_IN);
}

Duel::Race Duel::RaceStats(const DuelRec* mine, const DuelRec* rival) {
    Race race;
    if (!mine || !rival) return race;
    constexpr double SERIOUS = 2'000'000, MARGIN = 1.03;
    int lead = 0;
    bool noted = false;
    for (const DuelRec::Key& key : mine->keys) {
        double my = key.damage, other = rival->ScoreAt(key.gt);
        if (my >= SERIOUS || other >= SERIOUS) {
            int now = other * MARGIN < my ? 1 : other > my * MARGIN ? -1 : lead;
            if (now != lead && lead != 0) race.turns++;
            lead = now;
        }
        if (key.gt >= LENGTH - 10 && !noted) {
            race.ledLast10 = lead > 0;
            noted = true;
        }
    }
    return race;
}

}  // namespace vantorel
