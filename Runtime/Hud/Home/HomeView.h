// What is open in the menu, and the city that it is about. What a screen alone needs is in its own record.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct SkinDef;

struct HomeView {
    // One for each screen, made by it; its header is in the folder of its source file.
    std::shared_ptr<struct TitleScreen> titleScreen;
    std::shared_ptr<struct Dissolve> frozen;
    std::shared_ptr<struct HubScreen> hubScreen;
    std::shared_ptr<struct CalendarCard> calendar;
    std::shared_ptr<struct NoticeCards> notices;
    std::shared_ptr<struct MapScreen> map;
    std::shared_ptr<struct MapShow> show;
    std::shared_ptr<struct RivalShow> rivalShow;
    std::shared_ptr<struct MapFx> mapFx;
    std::shared_ptr<struct CrateCards> crates;
    std::shared_ptr<struct QuestCard> quests;
    std::shared_ptr<struct PassCards> pass;
    std::shared_ptr<struct KaijuPanel> kaiju;
    std::shared_ptr<struct GemShop> gems;
    std::shared_ptr<struct GearShow> gearCard;
    std::shared_ptr<struct LobbyScreen> lobby;
    std::shared_ptr<struct LadderScreen> ladder;

    bool titleOn = false, mapOpen = false, hubOpen = false, lobbyOpen = false, skinOpen = false;
    bool calOpen = false, gsOn = false, showOn = false, rshowOn = false;
    int lobPickSlot = -1;   // whose add-on is being chosen in the lobby
    int diving = -1;        // the pick into which the map's camera dives
    int dissolveStage = 0;  // 0 none, 1 grabbed, 2 fading, 3 held
    float dissolveA = 0;    // 1 while the frozen frame covers everything

    // Cards that the back action closes. Some are built when they are first shown.
    Rect *reveal = nullptr, *notifyCard = nullptr, *promoCard = nullptr, *seasonCard = nullptr, *calCard = nullptr,
         *beatsCard = nullptr, *chestSheet = nullptr, *questCard = nullptr, *passCard = nullptr, *gemCard = nullptr,
         *ladderCard = nullptr;

    bool hubQuiet = false;   // nothing has popped up since the hub opened
    float hubOpenedAt = -1;  // unscaled seconds
    float boughtAt = -9;     // when something was last paid for, on the interface's clock
    // Asked for by a duel's result: what the hub leads to as soon as it opens.
    inline static bool upgradeAfterHub = false, ladderAfterHub = false;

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
