// A minute against a recorded rival.
#pragma once

#include <memory>

namespace vantorel {

struct DuelRec;
struct DuelWork;

struct DuelState {
    std::shared_ptr<DuelRec> duelRec;         // the run being recorded, or none
    std::shared_ptr<const DuelRec> duelPlay;  // the run being replayed, or none
    float duelTr = 0;                         // the duel's clock, which slow motion doesn't slow
    bool replayEnded = false;
    bool replayForce = false;  // around a kill or a release that the recording demands
    bool replayVoice = false;  // around a banner or callout from the recording

    std::shared_ptr<DuelWork> work;  // the duels' own matters
    struct Field;
    std::shared_ptr<Field> field;  // the wall around an arena, or none
};

}  // namespace vantorel
