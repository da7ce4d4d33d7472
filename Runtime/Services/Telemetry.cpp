#include "Runtime/Services/Telemetry.h"

namespace vantorel {

void Telemetry::Event(const std::string& name, const Params& params) {
    if (Watch) Watch(name, params);
}

}  // namespace vantorel
