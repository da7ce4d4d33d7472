// The 21 skins, who may wear them, and the one that is worn.
#pragma once

#include <string>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/Meta/SkinDef.h"

namespace vantorel {

struct Skins {
    static constexpr const char* PREF = "vantorel.skin";
    static inline std::string ForceId;  // worn whatever the player chose; empty: none

    static const std::vector<SkinDef>& All();  // in the order in which the skin screen pages through them
    static const SkinDef& Titan();             // what a new player wears
    static const SkinDef& Classic();           // the reference look, also the rival boss's

    static const SkinDef* Find(const std::string& id);
    static int IndexOf(const SkinDef* skin);
    static const SkinDef* ForRegion(int region);  // the skin that the region's capital unlocks

    static bool Unlocked(const SkinDef* skin);
    static const SkinDef& Worn();
    static bool Wear(const SkinDef* skin);  // false, and nothing stored, while the skin is locked

    static bool Conquered(int region);

    // Skins of the leagues: each league reached grants the newest one that its season had.
    static bool HasLeagueWay(const SkinDef* skin);
    static const SkinDef* LeagueWayFor(int league, int season);
    static const SkinDef* GrantLeagueWays(int league, int season);  // the last one newly granted, or none

    // Colourways of the season pass.
    static bool HasSeasonal(int season, int part);
    static void GrantSeasonal(int season, int part);
    static const SkinDef* SeasonalSkin(int season, int part);

    static Color BreathHue(const SkinDef& skin);
    static Color BreathSpark(const SkinDef& skin);
    static Color BreathCore(const SkinDef& skin);

    static std::string RegionPhrase(int region);  // "the Bay", as it stands inside a sentence
    static std::string TierText(const SkinDef& skin);
};

}  // namespace vantorel
