// What is left of damaged progress.
#include <utility>

#include "Engine/Files.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Home/LossCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Shell/MenuCards.h"

namespace vantorel {

void LossCard::Build() {
    Rect& panel = hud.cards.Modal("loss", 0.8f, {440, 200});
    card = panel.Parent();
    CardKick(hud, panel, 22, L::T("Saved progress")).color = Alarm;
    CardTitle(hud, panel, 22, 396, L::T("The game begins anew"), 26);
    Fit(TxtAt(panel, "why", TL, {22, -70}, {396, 32}, hud.fText, 11, InkDim,
              L::T("Your saved progress is damaged and can't be read. The files are kept here:"), 0, false, true),
        0.7f);
    Fit(TxtAt(panel, "folder", TL, {22, -106}, {396, 16}, hud.fTextB, 11, Ink, Files::Data().string()), 0.4f);
    CardGreat(hud, panel, L::T("Continue"), 150, [this] { Close(); });
}

void LossCard::MaybeOpen() {
    if (Store::Lost() && !std::exchange(told, true)) Open();
}

void LossCard::Open() {
    if (!card) Build();
    Raise();
}

}  // namespace vantorel
