// The cards that ask about reminders and tell of beaten runs. Each is made when it is first shown.
#pragma once

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

struct NoticeCards {
    Label *askHead = nullptr, *askSub = nullptr;
    Label* beats = nullptr;
};

}  // namespace vantorel
