#include "Runtime/Hud/Map/LeftNote.h"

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

void LeftNote::Build() {
    rect = &Rect::Make("daily note", *hud.map.area).Place(TC, TC, {0, -16}, {370, 28});
    rect->takesTaps = false;
    Img(*rect, plate, White, true);
    Fill(*rect);
    Rect& line = Rect::Make("t", *rect);
    line.Stretch({10, 10, 0, 0});
    text = &DuelView::Shrinking(Txt(line, hud.fTextB, 12, Ink, "", Align::Center), 7);
}

void LeftNote::Update() {
    if (left > 0) {
        left -= hud.uiDt;
        const float shown = LIFE - left;
        rect->alpha = M3::Clamp01(left / 0.6f) * M3::Clamp01(4 * shown);
        rect->active = left > 0;
    }
    if (!sim.LeftDaily || sim.G.state != GS::Title || Ads::Showing() || hud.reveal.IsOpen()) return;
    const auto note = *std::exchange(sim.LeftDaily, std::nullopt);
    if (!rect) Build();
    text->text = L::F(note.best ? L::N("Daily run counted: <color=#9cf3ff>M {0}</color> · today's best · +{1:N0} coins")
                                : L::N("Daily run counted: <color=#9cf3ff>M {0}</color> · +{1:N0} coins"),
                      Score::VantText(note.m), note.coins);
    rect->SetLast();
    rect->active = true;
    rect->alpha = 0;
    left = LIFE;
}

}  // namespace vantorel
