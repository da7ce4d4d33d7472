#include <algorithm>
#include <cmath>

#include "Engine/Unicode.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void BannerView::Build() {
    rect = &Rect::Make("banner", *hud.runRoot).Place(BL, TC, {0, 0}, {760, 48});
    rect->alpha = 0;
    rect->takesTaps = false;
    Rect& shade = Rect::Make("shade", *rect);
    shade.Stretch({-120, -120, -30, -35});
    Img(shade, softDisc, Fade(GlassC, 0.4f));
    auto line = [&](const char* name, float y, Vec2 size) -> Rect& {
        return Rect::Make(name, *rect).Place(TC, TC, {0, y}, size);
    };
    t1 = &hud.Typed(line("l1", 0, {760, 14}), KICK_SIZE, Ink, "", Align::Top, 12);
    rule = &line("rule", -16, {44, 1.6f});
    Img(*rule, white, Red);
    t2 = &hud.Typed(line("l2", -22, {760, 40}), SIZE, Ink, "", Align::Top, 1);
}

void BannerView::Show(const std::string& l1, const std::string& l2) {
    t1->text = l1;
    t1->color = Ink;
    full = l2;
    letterAt.clear();
    for (size_t at = 0; at < l2.size(); Unicode::Next(l2, at)) letterAt.push_back(at);
    letterAt.push_back(l2.size());
    age = 0;
    Lay();
    rect->position = placeTo;
    rect->alpha = 0;  // this frame would show all of it, where another banner was in sight
    if (forCombo) hud.combo.rect->alpha = 0;
}

// At the blank that is next to its middle.
static void BreakInTwo(std::string& line) {
    const size_t half = line.size() / 2, before = line.rfind(' ', half), after = line.find(' ', half);
    const size_t at = before != std::string::npos && half - before < after - half ? before : after;
    if (at != std::string::npos) line[at] = '\n';
}

// Below what stands at the top, and above the kaiju's head. There is no such place below a duel's clock, nor upright
// below a boss's bar: there it hangs below the alarm, or upright beside it.
void BannerView::Lay() {
    const bool duel = sim.duel.InDuel(), upright = hud.Portrait();
    const Vec2 safe = hud.safeUnits;
    constexpr float HEAD = 22;  // the first line and its rule
    auto fit = [&](float room, float height) {
        auto line = [&](Label& label, float size) {
            label.size = size;
            const Vec2 need = glm::max(label.Preferred(0), Vec2(1));
            label.size *= std::min({1.0f, room / need.x, (height - HEAD) / need.y});
        };
        std::ranges::replace(full, '\n', ' ');
        t2->text = full + "_";
        line(*t1, KICK_SIZE);
        line(*t2, SIZE);
        if (t2->size < 0.7f * SIZE) {
            BreakInTwo(full);
            t2->text = full + "_";
            line(*t2, SIZE);
        }
        rect->size = {std::max(t1->PreferredWidth(), t2->PreferredWidth()), HEAD + t2->Preferred(0).y};
        return t1->size >= 8 && t2->size >= 11;
    };
    forCombo = upright && (duel || sim.bosses.BossFight()) && fit(hud.GapR() - 12, 60);
    const bool aside = duel && !upright;
    if (!forCombo) fit(aside ? safe.x / 2 - 90 : safe.x - 36, 80);
    written = -1;

    const float half = rect->size.x / 2;
    if (forCombo)
        placeTo = {12 + half, safe.y - 84};
    else if (aside)
        placeTo = {safe.x - 14 - half, safe.y - 68};
    else
        placeTo = {safe.x / 2, safe.y - (!upright ? 66 : duel ? 240 : 196)};
}

// Typed letter by letter. What is still to come is there already, unseen, so the line doesn't move.
void BannerView::Update(float dt) {
    const bool begins = age == 0;
    age += dt;
    const float u = age / LIFE, leaving = std::max(0.0f, (u - 0.8f) / 0.2f);
    rect->alpha = u >= 1 ? 0 : std::min(u / 0.06f, 1 - leaving);
    if (u >= 1) return;
    const Vec2 low = hud.safeMin * hud.canvas.Size() + placeTo - Vec2(rect->size.x / 2, rect->size.y);
    // Whoever reads it follows no text across the picture: from then on it gives way to plates alone.
    const RoomView::Who who = age < 0.3f ? RoomView::Who::Banner : RoomView::Who::Sight;
    placeTo += hud.room.Way({low, low + rect->size}, who, rect, 6);
    place += (placeTo - place) * (begins ? 1 : 1 - std::exp(-30 * dt));
    rect->position = place + Vec2(0, 8 * leaving);
    rule->size.x = 44 * Ease::OutC(std::min(1.0f, age / 0.3f));

    const int letters = static_cast<int>(letterAt.size()) - 1;
    const float typing = age - 0.12f, since = typing - TYPE_TIME * static_cast<float>(letters);
    const int typed = std::clamp(static_cast<int>(std::floor(typing / TYPE_TIME)), 0, letters);
    const bool caret = typed < letters || (since < 0.9f && std::fmod(since, 0.3f) < 0.17f);
    if (int shown = 2 * typed + caret; shown == written)
        return;
    else
        written = shown;
    const size_t end = letterAt[typed];
    const bool breaks = end < full.size() && full[end] == '\n';  // which no caret may replace
    t2->text = full.substr(0, end);
    t2->text += breaks ? "<alpha=#00>" : caret ? "_<alpha=#00>" : "<alpha=#00>_";
    if (typed < letters) t2->text += full.substr(breaks ? end : letterAt[typed + 1]);
}

void BannerView::Tip(const std::string& key) {
    if (key != "breath") return;
    Show(L::T("Tip"), hud.touch.gauges ? L::T("Hold F or right-click to shoot down helicopters")
                                       : L::T("Hold the breath button to shoot down helicopters"));
    t1->color = Breath;
}

void BannerView::Challenge(const std::string& text) {
    Show(L::T("Challenge complete"), text);
    t1->color = Glint;
}

}  // namespace vantorel
