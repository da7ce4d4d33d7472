// Which city is played, and how one changes it: a few flags, then the whole scene is built anew from them.
#pragma once

namespace vantorel {

struct Level {
    static constexpr const char* PREF = "vantorel.city";

    // The pick of the running level: a campaign city, or 30 + region for the region's daily one.
    inline static int CityIndex = 0;

    // `start`: play begins at once; `preview`: the city only stands behind the title card, and may be locked.
    static void LoadCity(int pick, bool start, bool preview);

    // Handed over to the next start-up, which takes them back.
    inline static bool StartOnLoad = false;
    inline static bool Previewing = false;
    inline static bool Reloading = false;
};

}  // namespace vantorel
