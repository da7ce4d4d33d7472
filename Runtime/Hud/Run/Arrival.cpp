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

void ArrivalView::Build() {
    card = &Rect::Make("arrival", *hud.root).Place({0.5f, 0.72f}, MID, {0, 0}, {760, 130});
    card->takesTaps = false;
    card->active = false;
    Img(Rect::Make("band", *card).Place(MID, MID, {0, -6}, {980, 250}), softDisc, Fade(VeilC, DarkA(0.5f)));
    auto line = [&](const char* name, float y, Vec2 size) -> Rect& {
        return Rect::Make(name, *card).Place(TC, TC, {0, y}, size);
    };
    tKick = &hud.Typed(line("kicker", 0, {760, 14}), 11, Kick, "", Align::Top, 14);
    tName = &Txt(line("name", -19, {760, 66}), hud.fBlack, 62, Ink, "", Align::Top, 2, true);
    tName->material = hud.matShadow;
    rule = &line("rule", -92, {240, 2});
    Img(*rule, white, Red);
    tGoal = &Txt(line("goal", -103, {760, 18}), hud.fTextB, 13, Ink, "", Align::Top, 1);
    tGoal->material = hud.matTextB;
}

void ArrivalView::FillTexts() {
    const CityDef& def = sim.city.def;
    const int city = Level::CityIndex;
    const bool daily = def.day >= 0;
    const std::string region = L::T(City::Regions()[daily ? def.region : Progress::RegionOf(city)].name);
    if (daily) {
        tKick->text = L::F("{0} · Daily #{1}", region, Daily::Number(def.day));
        tName->text = L::T(def.name);
        tGoal->text = L::T("The same city for everyone today");
    } else if (def.endless || Progress::IsEndless(city)) {
        tKick->text = L::F("{0} · Endless", region);
        tName->text = L::T("Free rampage");
        tGoal->text = L::T("No portal. It never ends.");
    } else {
        const int slot = Progress::Slot(city);
        const std::string target = Score::TargetText(def.target);
        tKick->text = L::F("{0} · {1} · {2} of {3}", region, SlotName(slot), slot + 1, 5);
        tName->text = Progress::Name(city);
        tGoal->text = def.boss != BossKind::None ? L::F("At M {0} the {1} comes", target, Bosses::BossName(def.boss))
                                                 : L::F("Wreck it to M {0} and a portal opens", target);
    }
}

void ArrivalView::Update() {
    hud.boss.UpdateCut();
    const float a = sim.portal.arriveT;
    const bool arriving = a >= 0 && sim.G.state == GS::Play && !sim.Paused;
    hud.runRoot->alpha = std::min(arriving ? M3::SmoothStep(2.1f, 2.7f, a) : 1, hud.boss.cutAlpha);
    hud.calloutRoot->alpha = hud.runRoot->alpha;
    if (!arriving) {
        if (card) card->active = false;
        filled = false;
        return;
    }
    if (!card) Build();
    if (!filled) {
        filled = true;
        FillTexts();
        Lay();
        card->SetLast();
        card->active = true;
        sim.sound.Sfx("namecard", 0.8f);
    }
    card->alpha = M3::SmoothStep(0.3f, 0.7f, a) * (1 - M3::SmoothStep(2.35f, 2.9f, a));
    tKick->rect.alpha = M3::SmoothStep(0.25f, 0.6f, a);
    tGoal->rect.alpha = M3::SmoothStep(0.75f, 1.15f, a);
    tName->rect.scale = Vec2(1.07f - 0.07f * Ease::OutC(std::clamp((a - 0.3f) / 0.7f, 0.0f, 1.0f)));
    rule->size.x = 240 * Ease::OutC(std::clamp((a - 0.45f) / 0.6f, 0.0f, 1.0f));
}

void ArrivalView::Lay() {
    if (!card) return;
    hud.FitWidth(*tName, 62);
    hud.FitWidth(*tKick, 11);
    hud.FitWidth(*tGoal, 13);
}

// Names of towns and bosses are as long as they are.
void Hud::FitWidth(Label& t, float size) const {
    t.size = size;
    t.size = std::min(size, size * (safeUnits.x - 40) / std::max(t.PreferredWidth() * 1.07f, 1.0f));
}

}  // namespace vantorel
