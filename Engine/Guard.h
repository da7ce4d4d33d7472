// The barrier around every callback: whatever it throws is logged with its topic, and the caller goes on.
#pragma once

#include <exception>
#include <string_view>
#include <utility>

namespace vantorel {

void LogException(std::string_view topic, std::exception_ptr exception);

// Runs `callback`; false when it threw. Guarded("map", [&] { … }) logs "[map] exception: …".
template <class F>
bool Guarded(std::string_view topic, F&& callback) {
    try {
        std::forward<F>(callback)();
        return true;
    } catch (...) {
        LogException(topic, std::current_exception());
        return false;
    }
}

}  // namespace vantorel
