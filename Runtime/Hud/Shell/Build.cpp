// Construction of the whole interface.
#include "Runtime/App/Level.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/App/Platform.h"
#include "Runtime/Clips/Clip.h"
#include "Runtime/Hud/Duel/PromotionCard.h"
#include "Runtime/Hud/Home/BeatenCard.h"
#include "Runtime/Hud/Home/CalendarCard.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Home/LossCard.h"
#include "Runtime/Hud/Home/ReminderCard.h"
#include "Runtime/Hud/Home/TitleScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/MapFx.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/CrateSheet.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Hud/Rewards/QuestCard.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Rewards/RewardPops.h"
#include "Runtime/Hud/Rewards/SeasonCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct Hud::MenuParts {
    Hud& hud;
    TitleScreen title{hud};
    HubScreen hub{hud};
    MapScreen map{hud};
    LobbyScreen lobby{hud};
    KaijuPanel kaiju{hud};
    LadderScreen ladder{hud};
    MenuCards cards{hud};
    LossCard loss{hud};
    CalendarCard calendar{hud};
    ReminderCard reminder{hud};
    BeatenCard beaten{hud};
    CrateTray crates{hud};
    CrateSheet crateSheet{hud};
    RevealCard reveal{hud};
    QuestCard quests{hud};
    PassCard pass{hud};
    SeasonCard season{hud};
    GemShop gems{hud};
    PromotionCard promotion{hud};
    MapShow mapShow{hud};
    RivalShow rivalShow{hud};
    MapFx mapFx{hud};
    GearShow gearShow{hud};
    RewardPops pops{hud};
    Frozen frozen{hud};
    CityPick choice{hud};
};

HudPart::HudPart(Hud& hud) : hud(hud), sim(hud.sim) {}

Hud::Hud(Sim& sim, std::shared_ptr<const VantAssets> assets)
    : HudKit(std::move(assets)),
      sim(sim),
      menuParts(new MenuParts{*this}),
      title(menuParts->title),
      hub(menuParts->hub),
      map(menuParts->map),
      lobby(menuParts->lobby),
      kaiju(menuParts->kaiju),
      ladder(menuParts->ladder),
      cards(menuParts->cards),
      loss(menuParts->loss),
      calendar(menuParts->calendar),
      reminder(menuParts->reminder),
      beaten(menuParts->beaten),
      crates(menuParts->crates),
      crateSheet(menuParts->crateSheet),
      reveal(menuParts->reveal),
      quests(menuParts->quests),
      pass(menuParts->pass),
      season(menuParts->season),
      gems(menuParts->gems),
      promotion(menuParts->promotion),
      mapShow(menuParts->mapShow),
      rivalShow(menuParts->rivalShow),
      mapFx(menuParts->mapFx),
      gearShow(menuParts->gearShow),
      pops(menuParts->pops),
      frozen(menuParts->frozen),
      choice(menuParts->choice) {
    touch.gauges = !Platform::TouchUI();
    choice.pick = Level::CityIndex;
    Build();

    sim.OnBanner += [this](const std::string& l1, const std::string& l2) {
        BeginRun();  // the first one comes before its first frame
        banner.Show(l1, l2);
    };
    sim.OnTip += [this](const std::string& key) { banner.Tip(key); };
    sim.OnCallout +=
        [this](const std::string& text, const Vec3& p, const std::string& cls) { stamps.Show(text, p, cls); };
    sim.OnLeapDenied += [this] { touch.denyT = 0; };
    sim.OnGameOver += [this] { end.Show(); };
    sim.OnVictory += [this] { win.Ended(); };
    sim.OnChallenge += [this](const std::string& text) { banner.Challenge(text); };
    sim.OnPower += [this](PU p) { powerUps.Announce(p); };
    sim.MenuGo = [this] {
        if (gearShow.on) return gearShow.Hurry();
        if (!guard.Holds() && !cards.Press()) Enter();
    };
    Clip::Overlay = [this](int w, int h, bool vertical) { return moments.ClipOverlay(w, h, vertical); };
}

Hud::~Hud() {
    if (live != this) return;
    live = nullptr;
    Clip::Overlay = nullptr;
}

void Hud::Build() {
    auto stretched = [](const char* name, Rect& parent) {
        Rect& r = Rect::Make(name, parent);
        r.Stretch();
        return &r;
    };

    LoadClock::PartsBegin();
    calloutRoot = stretched("callouts", *root);
    stamps.Build();
    safe = stretched("safe", *root);
    runRoot = stretched("hud", *safe);

    LoadClock::Part("Meter", [this] { meter.Build(); });
    LoadClock::Part("PortalHud", [this] { pointer.Build(); });
    LoadClock::Part("BossBar", [this] { boss.Build(); });
    LoadClock::Part("DuelHud", [this] { duel.Build(); });
    LoadClock::Part("Alert", [this] { alert.Build(); });
    LoadClock::Part("PauseButton", [this] { alert.BuildPauseButton(); });
    LoadClock::Part("ComboHud", [this] { combo.Build(); });
    LoadClock::Part("Vitals", [this] { vitals.Build(); });
    banner.Build();
    LoadClock::Part("PowerHud", [this] { powerUps.Build(); });
    LoadClock::Part("Touch", [this] { touch.Build(); });
    menuFloor = stretched("title", *root);
    menuFloor->takesTaps = false;
    LoadClock::Part("End", [this] { end.Build(); });
    LoadClock::Part("DuelEnd", [this] { duelEnd.Build(); });
    LoadClock::Part("Win", [this] { win.Build(); });
    LoadClock::Part("Pause", [this] { pause.Build(); });
    LoadClock::Part("Map", [this] { map.Build(); });
    LoadClock::Part("Skins", [this] { kaiju.Build(); });
    LoadClock::Part("Upgrades", [this] { kaiju.BuildTabs(); });
    LoadClock::Part("Hub", [this] { hub.Build(); });
    LoadClock::Part("Lobby", [this] { lobby.Build(); });
    LoadClock::Part("Calendar", [this] { calendar.Build(); });
    live = this;

    pointer.rect->SetLast();
    room.Build();
    runRoot->active = false;

    // Hides everything until the first pictures are ready.
    cover = stretched("cover", *root);
    Img(*cover, white, H("#070b12"), false, true);
    if (Carry) {
        cover->graphic->color.a = 0;
        coverFrame = &stretched("carry", *cover)->Show<RawGraphic>(Carry);
    }
    if (Level::Previewing) cover->SetBefore(*menuFloor);

    LoadClock::Part("Intro", [this] { intro.Build(); });
    LoadClock::PartsSay("hud parts");
}

void Hud::ReleaseCarry() { Carry = nullptr; }

}  // namespace vantorel
