// What was in a crate.
#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/CrateTray.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Currencies.h"

namespace vantorel {

void RevealCard::Build() {
    Rect& panel = hud.cards.Modal("reveal", 0.88f, {420, 236});
    card = panel.Parent();
    icon = Icon(panel, Ic::Chest, 58, White, TL, {54, -62}, false).icon;
    kick = &CardKick(hud, panel, 104);
    name = &CardTitle(hud, panel, 104, 294);
    coins = &Fit(TxtAt(panel, "coins", TL, {104, -70}, {294, 18}, hud.fXBold, 16, Money), 0.7f);

    Rect& row = Rect::Make("parts", panel).Place(TL, TL, {104, -96}, {294, 22});
    Icon(row, Ic::Parts, 18, Breath, {0, 0.5f}, {9, 0}, false);
    parts = &Fit(TxtAt(row, "t", {0, 0.5f}, {24, 0}, {270, 18}, hud.fXBold, 15, Breath), 0.7f);
    partsRow = &row;
    CardGreat(hud, panel, L::T("Great"), 120, [this] { Close(); });
}

void RevealCard::Show(const ChestContents& contents, const std::string& kicker) {
    if (contents.kind < 0) return;
    if (!card) Build();
    icon->color = CrateTray::COLORS[static_cast<size_t>(contents.kind)];
    kick->text = kicker;
    name->text = L::T(Chests::NAMES[static_cast<size_t>(contents.kind)]);
    coins->text = L::F("+{0:N0} coins", contents.coins);
    partsRow->active = contents.parts > 0;
    parts->text = L::F("+{0} parts <size=75%><color=#a9bbc5>· {1} now, for any add-on</color></size>", contents.parts,
                       Parts::Count());
    Raise();
}

}  // namespace vantorel
