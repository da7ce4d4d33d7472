#include "Runtime/App/Level.h"

#include "Engine/App.h"
#include "Engine/Store.h"
#include "Runtime/App/LoadClock.h"

namespace vantorel {

void Level::LoadCity(int pick, bool start, bool preview) {
    Store::SetInt(PREF, pick);
    StartOnLoad = start;
    Reloading = true;
    Previewing = preview && !start;
    LoadClock::Begin(preview ? "preview" : "city");
    App::Reload();
}

}  // namespace vantorel
