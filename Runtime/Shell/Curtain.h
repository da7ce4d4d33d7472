// The city behind the interface. Where a screen hides it, it isn't drawn. But there, and in the menu, what it may show
// is drawn for the first time, out of sight: only then does the driver compile a shader, which may take half a second.
#pragma once

namespace vantorel {

class Camera;
class Hud;
class Sim;

class Curtain {
public:
    // Patient: in the menu first draws get a few milliseconds of each frame. Else the first frame waits for all of
    // them, as does that of a run.
    explicit Curtain(bool patient) : patient_(patient) {}

    // Decides what this frame shows of the city. Before its draws are recorded.
    void Frame(Hud& hud, Camera& camera);

private:
    void TakeTurns(const Hud& hud);
    void DrawNew(Sim& sim, Camera& camera);

    enum class Known { Nothing, InSight, Closed, All };  // closed: all, as long as no building opens before the kaiju

    const bool patient_;
    bool seen_ = false;
    Known known_ = Known::Nothing;
    float time_ = 0;  // for first draws in this frame, in milliseconds
    int turn_ = 0;
};

}  // namespace vantorel
