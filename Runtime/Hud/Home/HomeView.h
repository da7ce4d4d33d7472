// What is open in the menu, and the city that it is about. One plain page stands for title, map and hub.
#pragma once

#include <optional>
#include <vector>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct SkinDef;

struct HomeView {
    bool titleOn = false, mapOpen = false, hubOpen = false, lobbyOpen = false, skinOpen = false;
    bool calOpen = false, gsOn = false, showOn = false, rshowOn = false;
    int lobPickSlot = -1, diving = -1, dissolveStage = 0;

    // Cards that the back action closes. Some are built when they are first shown.
    Rect *reveal = nullptr, *notifyCard = nullptr, *promoCard = nullptr, *seasonCard = nullptr, *calCard = nullptr,
         *beatsCard = nullptr, *chestSheet = nullptr, *questCard = nullptr, *passCard = nullptr, *gemCard = nullptr,
         *ladderCard = nullptr;

    // The pick can be stepped through. When it rests on another city than the loaded one, that one is loaded behind
    // the menu.
    static constexpr float PreviewWait = 0.4f, PreviewDim = 0.15f;  // seconds
    int pick = 0;
    int retryPick = -1;      // lost last, and offered again
    std::vector<int> order;  // in which picks follow each other
    int settledPick = -1;
    float pickAt = 0;
    RectRef previewDim;
    bool previewLoading = false;

    Rect *page = nullptr, *pageInner = nullptr;
    Label *tPageKick = nullptr, *tPageTitle = nullptr, *tPageCity = nullptr;
    std::vector<HudKit::RowButton> pageBtns;  // Play, Duel, Settings
    int pageShown = -1;

    // What the map celebrates after a won run.
    struct Celebration {
        int pick = 0;
        int from = 0, to = 0;  // stars on the map before, and now
        int newMask = 0;
        int opened = -1, next = -1;  // picks
        const SkinDef* skin = nullptr;
    };
    inline static std::optional<Celebration> Celebrate;
};

}  // namespace vantorel
