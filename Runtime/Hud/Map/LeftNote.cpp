// Says on the map that a daily run which the player left has counted all the same.
#include <utility>

#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

using K = HudKit;

static void BuildNote(const Hud& hud) {
    MapScreen& m = *hud.map;
    m.leftNote = &Rect::Make("daily note", *m.mapArea).Place(K::TC, K::TC, {0, -16}, {370, 28});
    m.leftNote->takesTaps = false;
    K::Img(*m.leftNote, K::plate, K::White, true);
    K::Fill(*m.leftNote);
    Rect& text = Rect::Make("t", *m.leftNote);
    text.Stretch({10, 10, 0, 0});
    m.tLeftNote = &DuelView::Shrinking(K::Txt(text, hud.fTextB, 12, K::Ink, "", Align::Center), 7);
}

void Hud::MaybeLeftNote() {
    MapScreen& m = *map;
    if (m.leftNoteT > 0) {
        m.leftNoteT -= uiDt;
        const float shown = MapScreen::LeftNoteFor - m.leftNoteT;
        m.leftNote->alpha = M3::Clamp01(m.leftNoteT / 0.6f) * M3::Clamp01(4 * shown);
        m.leftNote->active = m.leftNoteT > 0;
    }
    if (!sim.LeftDaily || sim.G.state != GS::Title || Ads::Showing() || (reveal && reveal->active)) return;
    const auto note = *std::exchange(sim.LeftDaily, std::nullopt);
    if (!m.leftNote) BuildNote(*this);
    m.tLeftNote->text =
        L::F(note.best ? L::N("Daily run counted: <color=#9cf3ff>M {0}</color> · today's best · +{1:N0} coins")
                       : L::N("Daily run counted: <color=#9cf3ff>M {0}</color> · +{1:N0} coins"),
             Score::VantText(note.m), note.coins);
    m.leftNote->SetLast();
    m.leftNote->active = true;
    m.leftNote->alpha = 0;
    m.leftNoteT = MapScreen::LeftNoteFor;
}

}  // namespace vantorel
