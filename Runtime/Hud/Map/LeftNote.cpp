// Says on the map that a daily run which the player left has counted all the same.
#include <utility>

#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void MapScreen::BuildNote() {
    leftNote = &Rect::Make("daily note", *area).Place(TC, TC, {0, -16}, {370, 28});
    leftNote->takesTaps = false;
    Img(*leftNote, plate, White, true);
    Fill(*leftNote);
    Rect& text = Rect::Make("t", *leftNote);
    text.Stretch({10, 10, 0, 0});
    tLeftNote = &DuelView::Shrinking(Txt(text, hud.fTextB, 12, Ink, "", Align::Center), 7);
}

void MapScreen::MaybeLeftNote() {
    if (leftNoteT > 0) {
        leftNoteT -= hud.uiDt;
        const float shown = LEFT_NOTE_FOR - leftNoteT;
        leftNote->alpha = M3::Clamp01(leftNoteT / 0.6f) * M3::Clamp01(4 * shown);
        leftNote->active = leftNoteT > 0;
    }
    if (!sim.LeftDaily || sim.G.state != GS::Title || Ads::Showing() || hud.reveal.IsOpen()) return;
    const auto note = *std::exchange(sim.LeftDaily, std::nullopt);
    if (!leftNote) BuildNote();
    tLeftNote->text =
        L::F(note.best ? L::N("Daily run counted: <color=#9cf3ff>M {0}</color> · today's best · +{1:N0} coins")
                       : L::N("Daily run counted: <color=#9cf3ff>M {0}</color> · +{1:N0} coins"),
             Score::VantText(note.m), note.coins);
    leftNote->SetLast();
    leftNote->active = true;
    leftNote->alpha = 0;
    leftNoteT = LEFT_NOTE_FOR;
}

}  // namespace vantorel
