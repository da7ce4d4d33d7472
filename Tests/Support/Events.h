// Looks things up in a list of events, each a name with its parameters.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace vantorel::test {

template <class Value>
using Events = std::vector<std::pair<std::string, std::vector<std::pair<std::string, Value>>>>;

template <class Value>
int Count(const Events<Value>& events, const std::string& event) {
    return static_cast<int>(std::ranges::count_if(events, [&](const auto& e) { return e.first == event; }));
}

// A parameter of the last event of that name; fails the test where there is none.
template <class Value>
Value Last(const Events<Value>& events, const std::string& event, const std::string& param) {
    for (auto e = events.rbegin(); e != events.rend(); ++e)
        if (e->first == event)
            for (const auto& [key, value] : e->second)
                if (key == param) return value;
    ADD_FAILURE() << "no " << event << " with " << param;
    return {};
}

}  // namespace vantorel::test
