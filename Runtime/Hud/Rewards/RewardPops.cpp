#include "Runtime/Hud/Rewards/RewardPops.h"

#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Rewards/RevealCard.h"

namespace vantorel {

std::string PopText(int coins, int parts, int gems, int xp, const std::string& more) {
    std::string text;
    auto line = [&](const std::string& words) { text += (text.empty() ? "" : "\n") + words; };
    if (coins > 0) line(L::F("+{0:N0} coins", coins));
    if (gems > 0) line(L::F("+{0:N0} gems", gems));
    if (parts > 0) line(L::F("+{0} parts", parts));
    if (xp > 0) line(L::F("+{0:N0} pass XP", xp));
    if (!more.empty()) line(more);
    return text;
}

RewardPops::Pop& RewardPops::Free(Rect& parent) {
    auto free = std::ranges::find_if(all, [](const Pop& pop) { return pop.age >= LIFE; });
    if (free != all.end()) return *free;
    Rect& rect = Rect::Make("pop", parent);
    rect.takesTaps = false;
    Label& text = Txt(rect, hud.fBlack, 13, Money);
    if (hud.fBlack) {
        text.material = Halo(hud.fBlack);
        text.material->outline = 0.22f;
        text.material->outlineColor = Rgb(6, 16, 22);
    }
    return all.emplace_back(Pop{.rect = &rect, .t = &text});
}

void RewardPops::Rise(const Rect& button, const std::string& text, bool right, float lift, float rise) {
    if (text.empty()) return;
    Rect& parent = *button.Parent();
    Pop& pop = Free(parent);
    if (pop.rect->Parent() != &parent) pop.rect->SetParent(parent);
    pop.rect->SetLast();

    auto middle = [](const Rect& r) {
        const PixelRect area = r.Area();
        return Vec2(area.x, area.y) + Vec2(area.width, area.height) / 2.0f;
    };
    const float width = button.Size().x;
    pop.from = parent.From(button, middle(button)) - middle(parent) + Vec2(right ? width / 2 : 0, lift);
    pop.rect->Place(MID, {right ? 1 : 0.5f, 0.5f}, pop.from, {std::max(width, 150.0f), 64});
    pop.rect->scale = Vec2(1.25f);
    pop.rect->alpha = 1;
    pop.rect->active = true;
    pop.t->align = right ? Align::Right : Align::Center;
    pop.t->text = text;
    pop.age = 0;
    pop.rise = rise;
}

// One whose card was closed ends at once.
void RewardPops::Update() {
    if (hud.reveal.IsOpen()) return;  // not behind a crate
    const float dt = hud.uiDt;
    for (Pop& pop : all) {
        if (pop.age >= LIFE) continue;
        pop.age = pop.rect->Visible() ? pop.age + dt : LIFE;
        pop.rect->active = pop.age < LIFE;
        const float life = std::min(pop.age / LIFE, 1.0f), left = 1 - life;
        pop.rect->position = pop.from + Vec2(0, (1 - left * left) * pop.rise);
        pop.rect->scale = Vec2(1.25f - 0.25f * std::min(pop.age / 0.14f, 1.0f));
        pop.rect->alpha = std::min(1.0f, left / 0.38f);
    }
}

}  // namespace vantorel
