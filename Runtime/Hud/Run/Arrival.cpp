#include <algorithm>

#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

void ArrivalView::BuildArriveCard() {
    arriveCard = &Rect::Make("arrival", *hud.root).Place({0.5f, 0.72f}, MID, {0, 0}, {760, 130});
    arriveCard->takesTaps = false;
    arriveCard->active = false;
    Img(Rect::Make("band", *arriveCard).Place(MID, MID, {0, -6}, {980, 250}), softDisc, Fade(VeilC, DarkA(0.5f)));
    auto line = [&](const char* name, float y, Vec2 size) -> Rect& {
        return Rect::Make(name, *arriveCard).Place(TC, TC, {0, y}, size);
    };
    tArrKick = &hud.Typed(line("kicker", 0, {760, 14}), 11, Kick, "", Align::Top, 14);
    tArrName = &Txt(line("name", -19, {760, 66}), hud.fBlack, 62, Ink, "", Align::Top, 2, true);
    tArrName->material = hud.matShadow;
    arriveRule = &line("rule", -92, {240, 2});
    Img(*arriveRule, white, Red);
    tArrGoal = &Txt(line("goal", -103, {760, 18}), hud.fTextB, 13, Ink, "", Align::Top, 1);
    tArrGoal->material = hud.matTextB;
}

void ArrivalView::FillArrival() {
    const CityDef& def = sim.city.def;
    const int city = Level::CityIndex;
    const bool daily = def.day >= 0;
    const std::string region = L::T(City::Regions()[daily ? def.region : Progress::RegionOf(city)].name);
    if (daily) {
        tArrKick->text = L::F("{0} · Daily #{1}", region, Daily::Number(def.day));
        tArrName->text = L::T(def.name);
        tArrGoal->text = L::T("The same city for everyone today");
    } else if (def.endless || Progress::IsEndless(city)) {
        tArrKick->text = L::F("{0} · Endless", region);
        tArrName->text = L::T("Free rampage");
        tArrGoal->text = L::T("No portal. It never ends.");
    } else {
        const int slot = Progress::Slot(city);
        const std::string target = Score::TargetText(def.target);
        tArrKick->text = L::F("{0} · {1} · {2} of {3}", region, SlotName(slot), slot + 1, 5);
        tArrName->text = Progress::Name(city);
        tArrGoal->text = def.boss != BossKind::None ? L::F("At M {0} the {1} comes", target, Bosses::BossName(def.boss))
                                                    : L::F("Wreck it to M {0} and a portal opens", target);
    }
}

void ArrivalView::UpdateArrive() {
    hud.boss.UpdateBossCut();
    const float a = sim.portal.arriveT;
    const bool arriving = a >= 0 && sim.G.state == GS::Play && !sim.Paused;
    hud.hud->alpha = std::min(arriving ? M3::SmoothStep(2.1f, 2.7f, a) : 1, hud.boss.cutHudA);
    hud.calloutRoot->alpha = hud.hud->alpha;
    if (!arriving) {
        if (arriveCard) arriveCard->active = false;
        arriveFilled = false;
        return;
    }
    if (!arriveCard) BuildArriveCard();
    if (!arriveFilled) {
        arriveFilled = true;
        FillArrival();
        FitArrival();
        arriveCard->SetLast();
        arriveCard->active = true;
        sim.sound.Sfx("namecard", 0.8f);
    }
    arriveCard->alpha = M3::SmoothStep(0.3f, 0.7f, a) * (1 - M3::SmoothStep(2.35f, 2.9f, a));
    tArrKick->rect.alpha = M3::SmoothStep(0.25f, 0.6f, a);
    tArrGoal->rect.alpha = M3::SmoothStep(0.75f, 1.15f, a);
    tArrName->rect.scale = Vec2(1.07f - 0.07f * Ease::OutC(std::clamp((a - 0.3f) / 0.7f, 0.0f, 1.0f)));
    arriveRule->size.x = 240 * Ease::OutC(std::clamp((a - 0.45f) / 0.6f, 0.0f, 1.0f));
}

void ArrivalView::FitArrival() {
    if (!arriveCard) return;
    hud.FitWidth(*tArrName, 62);
    hud.FitWidth(*tArrKick, 11);
    hud.FitWidth(*tArrGoal, 13);
}

// Names of towns and bosses are as long as they are.
void Hud::FitWidth(Label& t, float size) const {
    t.size = size;
    t.size = std::min(size, size * (safeUnits.x - 40) / std::max(t.PreferredWidth() * 1.07f, 1.0f));
}

}  // namespace vantorel
