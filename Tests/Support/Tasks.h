// Waits in a test for what the frame loop would bring.
#pragma once

#include <chrono>
#include <stdexcept>
#include <thread>

#include "Engine/Task.h"

namespace vantorel::test {

// Steps until the task is done and gives its answer; throws when that takes longer than `seconds`.
template <class T>
typename Task<T>::Value Finish(Task<T> task, double seconds = 10) {
    auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    while (!task.Done()) {
        if (std::chrono::steady_clock::now() > end) throw std::runtime_error("the task doesn't end");
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Tasks::Step();
    }
    return task.Result();
}

}  // namespace vantorel::test
