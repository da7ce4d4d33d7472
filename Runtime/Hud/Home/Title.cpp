// The first screen after the start, and the keys of the menu.
#include "Engine/Input.h"
#include "Runtime/App/Level.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Hud::BuildTitle() {
    titleCard = &Rect::Make("title", *root);
    titleCard->Stretch();
    titleCard->takesTaps = false;
}

void Hud::MenuGo() {
    if (ReplayOpen()) return;
    if (sim.G.state == GS::Over && sim.InDuel()) {
        if (!BackCard()) DuelWays::Press(*this, DuelPress::First);
        return;
    }
    if (sim.G.state == GS::Over) return RiseAgain();
    if (sim.G.state == GS::Won) return WinContinue();
    if (sim.G.state != GS::Title || !page->active) return;
    if (pick == Level::CityIndex)
        sim.StartGame(true);
    else
        Level::LoadCity(pick, true, false);
}

void Hud::ShowTitleScreen(bool on) { titleOn = on; }
void Hud::UpdateTitleScreen() {}
void Hud::TitlePlay() {}

void Hud::UpdateTitleKeys() {
    if (!page->active) return;
    if (Input::KeyPressed(KeyCode::Left)) Pick(-1);
    if (Input::KeyPressed(KeyCode::Right)) Pick(1);
}

void Hud::Play(int p) {
    if (p == Level::CityIndex)
        sim.StartGame(false);
    else
        Level::LoadCity(p, true, false);
}

}  // namespace vantorel
