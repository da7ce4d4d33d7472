#include "Runtime/Shell/Curtain.h"

#include <limits>

#include "Engine/Clock.h"
#include "Engine/Draw.h"
#include "Engine/Format.h"
#include "Engine/Input.h"
#include "Engine/Log.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Home/TitleScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Render/Warmup.h"
#include "Runtime/Sim/Core/CutAway.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

static constexpr float A_FRAME = 8, NO_LIMIT = std::numeric_limits<float>::infinity();

void Curtain::Frame(Hud& hud, Camera& camera) {
    const bool menu = hud.sim.G.state == GS::Title, hidden = menu && hud.HidesCity();  // a run may be filmed
    if (!hidden && !seen_) {
        seen_ = true;
        Log::Info(Format("[boot] title visible {0:F2} s since launch", Clock::Real()));
        LoadClock::End("visible");
    }
    Scenery& scenery = RenderSettings::scenery;
    time_ = known_ == Known::All ? 0 : patient_ && menu ? A_FRAME : NO_LIMIT;
    if (!hidden) {
        scenery = Scenery::Live;
        if (menu) TakeTurns(hud);
    } else if (patient_ && known_ != Known::Nothing) {
        // The intro fades into a picture that was taken behind it.
        Warmup::Ready = scenery == Scenery::Still;
        scenery = Scenery::Still;
        if (!Warmup::Ready) time_ = 0;
    } else {
        scenery = Scenery::Hidden;
    }
    if (time_ > 0) DrawNew(hud.sim, camera);
    if (!patient_) Warmup::Ready = true;
}

// In the menu the interface, the city and first draws take turns: each alone is quick.
void Curtain::TakeTurns(const Hud& hud) {
    const bool slow = RenderSettings::ProcessorDraws();
    Scenery& scenery = RenderSettings::scenery;
    if (hud.title.ComesIn()) {
        time_ = 0;
        if (slow) scenery = Scenery::Still;
        return;
    }
    const bool held = Input::MouseHeld(MouseButton::Left) || !Input::Touches().empty();
    if (patient_ && (held || hud.frozen.stage != 0 || hud.map.diving >= 0)) time_ = 0;  // these are to run smoothly
    int turns = 1;
    if (slow && (hud.At(Menu::Title) || hud.At(Menu::Hub) || hud.frozen.stage != 0)) turns = 3;
    if (patient_ && time_ > 0) turns = 6;
    if (turns == 1) return;
    scenery = ++turn_ % turns == 0 ? Scenery::Renewed : Scenery::Still;
    if (scenery == Scenery::Renewed) time_ = 0;
}

void Curtain::DrawNew(Sim& sim, Camera& camera) {
    if (time_ == NO_LIMIT && known_ == Known::Nothing) known_ = Known::InSight;
    bool done = true;
    while (done && known_ != Known::All) {
        const bool all = known_ != Known::Nothing, opened = known_ == Known::Closed;
        if (all) sim.WarmupBegin();
        if (opened) OpenBuildings(sim, true);
        sim.Draw();
        Draw::Finished();
        done = Renderer::Prepare(camera, all, time_);
        Draw::Discard();
        if (opened) OpenBuildings(sim, false);
        if (all) sim.WarmupEnd();
        if (done) known_ = static_cast<Known>(static_cast<int>(known_) + 1);
        if (time_ != NO_LIMIT) break;
    }
}

}  // namespace vantorel
