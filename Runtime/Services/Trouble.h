// What a service has to say when it can't do what it was asked for: its answer, or what it throws. Nothing: all is
// well.
#pragma once

#include <exception>
#include <functional>
#include <string>

#include "Engine/Task.h"

namespace vantorel {

inline Task<std::string> Trouble(const std::function<Task<std::string>()>& ask) {
    try {
        co_return co_await ask();
    } catch (const std::exception& e) {
        co_return *e.what() ? e.what() : "failed";
    }
}

}  // namespace vantorel
