#include <algorithm>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Leaderboards.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void EndView::Build() {
    card = &hud.Card("end", inner);
    card->active = false;
    Rect& c = *inner;
    Fit(Row(c, hud.fType, 10.5f, Alarm, L::T("The military prevailed"), 10, true), 0.7f);
    Rect& final = Box(c, "final", 98);
    tScore =
        &Txt(Rect::Make("m", final).Place(BL, BL, {0, 0}, {0, 98}), hud.fBlack, 96, Ink, "M 0.0", Align::BottomLeft);
    tMoney =
        &Txt(Rect::Make("d", final).Place(BL, BL, {250, 8}, {0, 32}), hud.fXBold, 30, Money, "$0", Align::BottomLeft);

    grid = &Box(c, "grid", 128);
    Label* caption = nullptr;
    auto cell = [&](const char* name) {
        Rect& r = Rect::Make("cell", *grid).Place(TL, TL, {0, 0}, {200, 41});
        cells.push_back(&r);
        caption = &hud.Lab(r, L::T(name), TL, {0, 0}, 138, 9);
        return &Txt(Rect::Make("v", r).Place(TL, TL, {0, -13}, {200, 26}), hud.fXBold, 24, Ink, "0");
    };
    tFL = cell(L::N("Buildings leveled"));
    tFK = cell(L::N("Units destroyed"));
    tFT = cell(L::N("Survived"));
    tFS = cell(L::N("Peak size"));
    tFB = cell(L::N("Best vantorel"));
    tFBLab = caption;
    LayGrid(2, 210);

    tPrize = &Fit(Row(c, hud.fTextB, 12, Money, ""), 0.7f);
    tPortal = &Row(c, hud.fText, 11, InkDim, "", 0, false, true);

    Rect& row = Box(c, "btns", 46);
    auto button = [&](const char* label, bool primary, Action action) -> RowButton& {
        buttons.push_back(hud.RowBtn(row, L::T(label), primary, std::move(action)));
        return buttons.back();
    };
    RowButton& revive = button(L::N("Revive"), true, [this] { ReviveTap(); });
    revive.node->Get<ImageGraphic>()->color = Plasma;
    revive.label->color = OnPlasma;
    hud.BtnIcon(*revive.node->button, Ic::Heart, 17, OnPlasma, 14);
    hud.BtnIcon(*button(L::N("Rise again"), true, [this] { RiseAgain(); }).node->button, Ic::Again, 18, OnBreath, 14);
    hud.BtnIcon(*button(L::N("Map"), false, [this] { ToMap(); }).node->button, Ic::Pin, 16, Ink, 13);
    button(L::N("Share"), false, [this] { hud.moments.ShareTap(); });
    hud.saveNote.AddBelow(c);
}

void EndView::LayGrid(int cols, float colW) {
    const int n = static_cast<int>(cells.size());
    for (int i = 0; i < n; ++i)
        cells[i]->position = {static_cast<float>(i % cols) * colW, -44 * static_cast<float>(i / cols)};
    grid->preferredHeight = static_cast<float>((n + cols - 1) / cols) * 44 - 4;
}

void EndView::Show() {
    if (!sim.duel.InDuel()) {
        Ads::PlayEnded(false, false);
        ShowCard();
    } else if (sim.kaiju.RageHoldsCard()) {
        hud.duelEnd.Hold();
    } else {
        hud.duelEnd.Ended();
    }
}

// What the run paid, and the prize of a streak of daily cities.
static std::string PrizeText(const Sim& sim) {
    const bool daily = sim.city.def.day >= 0;
    std::string text;
    if (const auto& prize = sim.goals.LastCityStreak; daily && prize) {
        text = prize->chest ? L::F("Daily city streak, day {0}: a {1}", prize->day,
                                   L::T(Chests::NAMES[static_cast<int>(prize->contents.kind)]))
                            : L::F("Daily city streak, day {0}: +{1:N0} coins", prize->day, prize->coins);
    }
    const int coins = daily ? sim.goals.CoinsThisRun : sim.goals.ReviveOffer() ? 0 : Goals::COIN_LOSS;
    if (coins > 0) text += (text.empty() ? "" : " · ") + L::F("+{0:N0} coins", coins);
    return text;
}

void EndView::ShowCard() {
    if (sim.G.state != GS::Over || sim.duel.InDuel()) return;
    const GState& G = sim.G;
    const CityDef& def = sim.city.def;
    const bool daily = def.day >= 0;
    const float m = Score::VantOf(G.damage);
    tScore->text = "M " + Score::VantText(m);
    tMoney->text = Score::Money(G.damage);
    tFL->text = std::to_string(G.leveled);
    tFK->text = std::to_string(G.kills);
    tFT->text = Score::Clock(G.t);
    tFS->text = Sim::ROMAN[sim.M.peak];
    tFBLab->text = daily ? L::T("Today's best") : L::T("Best vantorel");
    tFB->text = "M " + Score::VantText(daily ? std::max(m, Daily::Best(def.region)) : G.best);
    tPrize->text = PrizeText(sim);
    tPrize->rect.active = !tPrize->text.empty();
    if (sim.goals.LastCityStreak && sim.goals.LastCityStreak->chest) {
        const CityStreak::Prize prize = *sim.goals.LastCityStreak;
        sim.goals.LastCityStreak.reset();
        hud.reveal.Show(prize.contents, L::F("Daily city streak · day {0}", prize.day));
    }
    CountRun();
    Review::Lost();

    card->active = true;
    hud.runRoot->active = false;
    hud.touch.ReleasePointers();
    ShowPortal(m);
    hud.moments.PreviewOffer(*card);
}

void EndView::ShowPortal(float m) {
    buttons[0].node->active = sim.goals.ReviveOffer();
    buttons[3].node->active = sim.city.def.day >= 0;
    const float target = sim.portal.PortalTarget();
    const CityDef& def = sim.city.def;
    const std::optional<std::string> standing = def.day >= 0 ? Leaderboards::DailyLine(def.region) : std::nullopt;
    tPortal->rect.active = target > 0 || standing;
    if (standing)
        tPortal->text = *standing;
    else if (target > 0)
        tPortal->text = sim.portal.PortalOpen ? L::T("<color=#c9a6ff>The portal was open.</color> So close.")
                                              : PortalView::ShortLine(sim, m, target);
    Lay();
}

// Score and dollars stand side by side on one line, however many digits they have.
void EndView::Lay() {
    constexpr float SIZE = 96, GAP = 16, BELOW = 0.2f;  // of a letter's size, from its line down
    tScore->size = SIZE;
    const float room = inner->size.x - GAP - tMoney->PreferredWidth();
    tScore->size *= std::min(1.0f, room / std::max(tScore->PreferredWidth(), 1.0f));
    tMoney->rect.position = {tScore->PreferredWidth() + GAP, BELOW * (tScore->size - tMoney->size)};
    hud.FitCard(*inner, buttons);
}

void EndView::CountRun() { Store::SetInt(TouchView::RUNS, Store::Int(TouchView::RUNS, 0) + 1); }

void EndView::ReviveTap() {
    if (sim.G.state != GS::Over || Ads::Showing() || !sim.goals.ReviveOffer()) return;
    Ads::Rewarded("revive").Then(RectRef(card), [this](bool granted) {
        if (granted && sim.goals.ReviveOffer()) sim.goals.Revive();
    });
}

void EndView::RiseAgain() {
    if (sim.G.state != GS::Over || Ads::Showing()) return;
    if (Daily::IsOver(sim.city.def)) {
        hud.choice.retryPick = -1;
        sim.QuitToTitle();
    } else {
        sim.StartGame(false);
    }
}

void EndView::ToMap() {
    if (sim.G.state != GS::Over || Ads::Showing()) return;
    hud.choice.retryPick = Level::CityIndex;
    sim.QuitToTitle();
}

}  // namespace vantorel
