#include "Tests/Support/Onlooker.h"

#include <algorithm>
#include <cmath>

#include "Engine/Camera.h"
#include "Engine/Canvas/Label.h"
#include "Engine/Format.h"
#include "Engine/Node.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Army/Unit.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel::test {

namespace {

constexpr float LEGIBLE = 0.3f;  // so much alpha

struct Box {
    Vec2 low{0}, high{0};  // units of the canvas
    bool Touches(const Box& other, float by) const {
        const Vec2 shared = glm::min(high, other.high) - glm::max(low, other.low);
        return std::min(shared.x, shared.y) > by;
    }
};

struct Word {
    const Rect* rect;  // a stamp's, or the label's own
    std::string what, text;
    Box box;
};

Box BoxOf(const Rect& rect, Vec2 low, Vec2 high) {
    const float scale = Hud::live->canvas.Scale();
    const Affine toScreen = rect.ToScreen();
    const Vec2 a = toScreen(low) / scale, b = toScreen(high) / scale;
    return {glm::min(a, b), glm::max(a, b)};
}

Box BoxOf(const Rect& rect) {
    const PixelRect area = rect.Area();
    return BoxOf(rect, {area.x, area.y}, {area.x + area.width, area.y + area.height});
}

// The letters alone, without the room above and below them.
Box BoxOf(const Label& label) {
    const PixelRect area = label.rect.Area();
    const Vec2 size = label.Preferred(label.wrap ? area.width : 0) * (label.ShownSize() / label.size);
    const int column = static_cast<int>(label.align) % 3, row = static_cast<int>(label.align) / 3;
    const float x = area.x + static_cast<float>(column) / 2 * (area.width - size.x);
    const float y = area.y + static_cast<float>(2 - row) / 2 * (area.height - size.y);
    const float lead = 0.2f * label.ShownSize();
    return BoxOf(label.rect, {x, y + lead}, {x + size.x, y + size.y - lead});
}

void Read(const Rect& rect, float alpha, std::vector<Word>& words) {
    alpha *= rect.alpha;
    if (!rect.active || alpha < LEGIBLE) return;
    for (const CalloutView::Co& co : Hud::live->stamps.all)
        if (co.rect == &rect) return words.push_back({&rect, "stamp", co.t->text, BoxOf(co.frame->rect)});
    if (const auto* label = rect.Get<Label>(); label && label->enabled && !label->text.empty()) {
        const std::string name = rect.Parent()->name + "/" + rect.name;
        if (alpha * label->color.a >= LEGIBLE) words.push_back({&rect, name, label->text, BoxOf(*label)});
    }
    for (const auto& child : rect.Children()) Read(*child, alpha, words);
}

// Whether it could stand elsewhere: gauges and buttons have their places, whatever the kaiju does behind them.
bool Moves(const Rect& word) {
    const Hud& hud = *Hud::live;
    return word.IsWithin(*hud.calloutRoot) || word.IsWithin(*hud.banner.rect) || word.IsWithin(*hud.pointer.rect);
}

// Around a place of the city.
Box Seen(const Vec3& p, float metres) {
    const Hud& hud = *Hud::live;
    const Camera& camera = *hud.sim.camera;
    const Vec3 v = camera.ToViewport(p);
    if (v.z <= 0) return {Vec2(-1e6f), Vec2(-1e6f)};
    const Vec2 canvas = hud.canvas.Size(), r(metres * camera.Zoom().y / v.z * canvas.y / 2);
    return {Vec2(v) * canvas - r, Vec2(v) * canvas + r};
}

}  // namespace

void Onlooker::Note(const std::string& what, const std::string& text) {
    Fault& fault = faults[what];
    if (fault.seen) return;
    fault.seen = true;
    if (fault.since == 0) fault.text = text;
}

void Onlooker::Look(float seconds) {
    clock += seconds;
    const Hud* hud = Hud::live;
    if (!hud || !hud->sim.camera) return;
    const Sim& sim = hud->sim;
    std::vector<Word> words;
    if (sim.G.state == GS::Play && !sim.Paused && !hud->cover) Read(*hud->root, 1, words);

    struct Thing {
        const Rect* rect;
        std::string what;
        Box box;
    };
    std::vector<Thing> things;
    auto thing = [&](const Rect* rect, const std::string& what) {
        if (rect && rect->Visible() && hud->runRoot->alpha > LEGIBLE) things.push_back({rect, what, BoxOf(*rect)});
    };
    for (const TouchView::TBtn& b : hud->touch.buttons) thing(b.rect, "a button");
    thing(hud->touch.stickBase, "the stick");
    thing(hud->alert.pauseBtn, "the pause button");
    thing(hud->pointer.rect, "the pointer");
    if (hud->boss.rect->alpha > LEGIBLE) thing(hud->boss.rect->Child("track"), "the boss's health");
    if (sim.kaiju.head.t && sim.M.alive) {
        things.push_back({nullptr, "the kaiju's head", Seen(sim.kaiju.head.t->Position(), 3 * sim.M.S)});
        things.push_back({nullptr, "the kaiju's chest", Seen(sim.kaiju.torso.t->Position(), 4 * sim.M.S)});
    }
    if (const auto& boss = sim.bosses.boss; sim.bosses.BossFight() && boss->stagger > 0 && boss->core)
        things.push_back({nullptr, "the weak point", Seen(boss->core->Position(), boss->core->Scale().x)});

    const Vec2 canvas = hud->canvas.Size();
    for (size_t i = 0; i < words.size(); ++i) {
        const Word& word = words[i];
        if (std::min(word.box.low.x, word.box.low.y) < -1 || word.box.high.x > canvas.x + 1 ||
            word.box.high.y > canvas.y + 1)
            Note(word.what + " outside the picture", word.text);
        for (size_t k = i + 1; k < words.size(); ++k)
            if (word.box.Touches(words[k].box, 1))
                Note(word.what + " on " + words[k].what, word.text + " | " + words[k].text);
        for (const Thing& one : things)
            if (one.rect ? !word.rect->IsWithin(*one.rect) && word.box.Touches(one.box, 2)
                         : Moves(*word.rect) && word.box.Touches(one.box, 0))
                Note(word.what + " on " + one.what, word.text);
    }

    for (auto& [what, fault] : faults) {
        if (fault.seen) {
            fault.since += seconds;
            fault.total += seconds;
            if (fault.since > fault.longest) fault.longest = fault.since, fault.at = clock - fault.since;
        } else {
            fault.since = 0;
        }
        fault.seen = false;
    }
}

std::string Onlooker::Complaints(float unread, float hiding) const {
    std::string lines;
    for (const auto& [what, fault] : faults) {
        const bool hides = what.find("kaiju") != std::string::npos || what.find("weak") != std::string::npos;
        if (fault.longest <= (hides ? hiding : unread)) continue;
        lines += what + ": " + ToText(fault.longest, "0.00") + " s at " + ToText(fault.at, "0.0") + " s (" +
                 ToText(fault.total, "0.0") + " s in all): " + fault.text + "\n";
    }
    return lines;
}

}  // namespace vantorel::test
