// Short lines below the race that say what the rival is doing.
#pragma once

#include <string>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

struct DuelRec;

class DuelNews : public HudPart {
public:
    using HudPart::HudPart;

    void Build(Rect& top);
    void Reset();
    // `rival` is the run that is told, or none; the sums are dollars.
    void Tell(const DuelRec* rival, double you, double theirs);
    // Dropped while a more important line shows. `sfx` may be none.
    void Say(const std::string& text, const Color& c, float seconds, int priority, const char* sfx = nullptr);
    // A replay that shows how somebody won slows down for their best seconds.
    void BestMomentPace();
    bool RivalDown() const { return told.rivalDown; }

    Rect* rect = nullptr;
    float left = 0;  // seconds that the line still shows
    int rank = 0;    // its priority

private:
    void TellDeeds(const DuelRec& rival, const std::string& who);
    void TellLead(double you, double theirs, const std::string& who);

    Label* tLine = nullptr;
    // How far the rival's run has been told.
    struct Told {
        size_t addOn = 0, key = 0;
        int tier = -1;
        int lead = 0;  // 1: the player, -1: the rival, 0: open
        float leadSaidAt = -99;
        bool rivalDown = false, neckSaid = false;
        bool paceIn = false, paceOut = false;  // a replay came to the best moment, and past it
    } told;
};

}  // namespace vantorel
