#include "Runtime/Hud/Hud.h"

#include "Engine/Input.h"
#include "Runtime/App/Level.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Hud::Update(float) {
    const Vec2 mouse = Input::MousePosition();
    if (Input::MousePressed(MouseButton::Left)) {
        sim_.input.dragLast = mouse;
        sim_.input.dragMoved = 0;
    } else if (Input::MouseHeld(MouseButton::Left) && mouse != sim_.input.dragLast) {
        sim_.DragBy(mouse - sim_.input.dragLast, mouse);
    }
    if (Input::BackPressed()) sim_.SetPaused(!sim_.Paused);

    int step = Input::KeyPressed(KeyCode::PageDown) - Input::KeyPressed(KeyCode::PageUp);
    if (step != 0) Level::LoadCity((Level::CityIndex + step + Progress::Picks()) % Progress::Picks(), false, true);
}

}  // namespace vantorel
