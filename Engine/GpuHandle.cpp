#include "Engine/GpuHandle.h"

#include "Engine/Draw/Discarded.h"

namespace vantorel {

// Never destroyed: objects in statics die after it would.
std::vector<Discarded>& Discarded::All() {
    static auto* all = new std::vector<Discarded>;
    return *all;
}

void GpuHandle::Release() {
    if (*this) Discarded::All().push_back({kind, id});
    id = 0;
}

}  // namespace vantorel
