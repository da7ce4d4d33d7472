#include <algorithm>
#include <cmath>

#include "Engine/Camera.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

constexpr float FAR = 460;   // metres at which a power-up on a roof is named
constexpr float FADE = 140;  // and over which its name comes

// By PU.
constexpr const char* WHAT[] = {L::N("Endless breath, longer and wider"),
                                L::N("Faster on your feet"),
                                L::N("Half damage, and patched up"),
                                L::N("Bigger, harder hits"),
                                L::N("Double damage score"),
                                L::N("Beyond apex size")};
static_assert(std::size(WHAT) == Powers::POWERS, "a line for each PU");

Color ColorOf(int pu) { return HudPalette::H(Powers::PU_COL[pu]); }

}  // namespace

void PowerUpView::Build() {
    rect = &Rect::Make("power-ups", *hud.runRoot).Place(BC, BC, {0, 48}, {344, 22});
    for (int i = 0; i < Powers::POWERS; ++i) {
        Rect& node = Rect::Make(std::string("pill ") + Powers::PU_NAME[i], *rect).Place(BL, BL, {0, 0}, {PILL_W, 22});
        node.active = false;
        node.takesTaps = false;
        Img(node, pill, Fade(GlassC, DarkA(0.38f)), true);
        Img(Rect::Make("dot", node).Place({0, 0.5f}, MID, {13, 1}, {9, 9}), circle, ColorOf(i));
        Label& name = Txt(Rect::Make("t", node).Place(TL, TL, {22, -2}, {80, 14}), hud.fXBold, 13, Ink,
                          L::T(Powers::PU_NAME[i]), Align::TopLeft, 4, true);
        name.material = hud.matCallout;
        Fit(name, 0.6f);
        Rect& left = Rect::Make("left", node);
        left.anchorMin = {0, 0};
        left.anchorMax = {1, 0};
        left.SetInsets({11, 11, -4.5f, 2.5f});
        ImageGraphic& bar = Img(left, white, ColorOf(i));
        bar.kind = ImageGraphic::Kind::FromLeft;
        pills[i] = {&node, &bar};
        names[i] = L::T(Powers::PU_NAME[i]);
    }
    // Their light has their colour, and stands right behind them.
    const TextMaterialRef dark = Halo(hud.fXBold);
    for (Label*& label : labels) {
        Rect& node = Rect::Make("source label", *hud.calloutRoot).Place(BL, MID, {0, 0}, {200, 20});
        node.active = false;
        label = &Txt(node, hud.fXBold, 14, White, "", Align::Center, 6, true);
        label->material = dark;
    }
}

void PowerUpView::Announce(PU p) {
    const int i = static_cast<int>(p);
    hud.banner.Show(L::T(WHAT[i]), L::T(Powers::PU_NAME[i]));
    hud.banner.t1->color = ColorOf(i);
}

// Rows of pills from the bottom up, each in the middle.
void PowerUpView::ShowPills(bool playing) {
    int running = 0, shown = 0;
    for (float time : sim.powers.powerT) running += time > 0;
    const float way = PILL_W + PILL_GAP;
    for (int j = 0; j < Powers::POWERS; ++j) {
        const float time = sim.powers.powerT[j];
        const Pill& pill = pills[j];
        pill.node->active = playing && time > 0;
        if (!pill.node->active) continue;
        const int row = shown / pillsInRow, column = shown % pillsInRow;
        const int inRow = std::min(pillsInRow, running - row * pillsInRow);
        const float start = (rect->size.x - (static_cast<float>(inRow) * way - PILL_GAP)) / 2;
        pill.node->position = {start + static_cast<float>(column) * way, 26 * static_cast<float>(row)};
        pill.node->alpha = time < 3 ? 0.45f + 0.55f * std::abs(std::cos(6 * time)) : 1;
        pill.left->fill = std::clamp(time / Powers::PU_TIME[j], 0.0f, 1.0f);
        ++shown;
    }
}

void PowerUpView::Update(bool playing) {
    ShowPills(playing);
    size_t used = 0;
    const Camera* camera = sim.camera.Get();
    if (playing && camera) {
        const Vec3 eye = camera->GetNode().Position();
        const Vec2 layer = hud.calloutRoot->Size();
        for (const auto& source : sim.powers.sources) {
            if (used == labels.size()) break;
            const float distance = glm::length(source->top - eye);
            const Vec3 v = camera->ToViewport(source->top + Vec3(0, 7, 0));
            if (distance > FAR || v.z <= 0 || std::min(v.x, v.y) < 0.03f || std::max(v.x, v.y) > 0.97f) continue;
            Label& label = *labels[used++];
            const int type = static_cast<int>(source->type);
            label.rect.active = true;
            label.text = names[type];
            label.rect.size.x = label.PreferredWidth();
            const Vec2 half = label.rect.size / 2.0f, at = glm::clamp(Vec2(v) * layer, half, layer - half);
            label.rect.position = at;
            const float pale = hud.room.Pale({at - Vec2(half.x, 0), at + Vec2(half.x, 0)});
            label.color = Fade(ColorOf(type), pale * std::min(1.0f, (FAR - distance) / FADE));
        }
    }
    for (; used < labels.size(); ++used) labels[used]->rect.active = false;
}

}  // namespace vantorel
