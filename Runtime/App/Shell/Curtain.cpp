#include "Runtime/App/Shell/Curtain.h"

#include <limits>

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Map/MapWorld.h"
#include "Runtime/Render/Warmup.h"
#include "Runtime/Sim/Core/CutAway.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

static constexpr float NO_LIMIT = std::numeric_limits<float>::infinity();

void Curtain::Begin(Hud& hud) {
    constexpr float A_FRAME = 8;
    const bool menu = hud.sim.G.state == GS::Title, hidden = menu && hud.HidesCity();  // a run may be filmed
    Scenery& scenery = RenderSettings::scenery;
    scenery = hidden ? Scenery::Hidden : Scenery::Live;
    time_ = known_ == Known::All ? 0 : patient_ && menu ? A_FRAME : NO_LIMIT;
    if (patient_ && menu && !hidden && !MapWorld::Covering()) {
        if (hud.TitleComesIn()) {
            time_ = 0;
            if (Renderer::Software()) scenery = Scenery::Still;
        } else if (time_ > 0) {
            // The picture and first draws take turns.
            scenery = ++turn_ % 4 == 0 ? Scenery::Renewed : Scenery::Still;
            if (scenery == Scenery::Renewed) time_ = 0;
        }
    }
    if (!hidden && !seen_) {
        seen_ = true;
        Log::Info(Format("[boot] title visible {0:F2} s since launch", Clock::Real()));
        LoadClock::End("visible");
    }
    if (time_ == NO_LIMIT || (time_ > 0 && known_ != Known::Nothing)) hud.sim.WarmupBegin();
}

void Curtain::End(Hud& hud, Camera& camera) {
    if (time_ <= 0) return;
    bool done = true;
    while (done && known_ != Known::All) {
        const bool opened = known_ == Known::Closed;
        if (opened) OpenBuildings(hud.sim, true);
        done = Renderer::Prepare(camera, known_ != Known::Nothing, time_);
        if (opened) OpenBuildings(hud.sim, false);
        if (done) known_ = static_cast<Known>(static_cast<int>(known_) + 1);
        if (time_ != NO_LIMIT) break;
    }
    Warmup::Ready = known_ != Known::Nothing;
    if (Warmup::On) hud.sim.WarmupEnd();
}

}  // namespace vantorel
