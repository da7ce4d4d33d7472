#include "Runtime/App/Platform.h"

#include "Engine/App.h"
#include "Engine/Input.h"

namespace vantorel {

bool Platform::HasTouch() { return Input::HasTouchscreen; }
void Platform::ToBackground() { App::ToBackground(); }

}  // namespace vantorel
