#include "Runtime/Hud/Hud.h"

#include "Engine/Input.h"
#include "Runtime/App/Level.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

void Hud::Update(float) {
    int step = Input::KeyPressed(KeyCode::PageDown) - Input::KeyPressed(KeyCode::PageUp);
    if (step != 0) Level::LoadCity((Level::CityIndex + step + Progress::Picks()) % Progress::Picks(), false, true);
}

}  // namespace vantorel
