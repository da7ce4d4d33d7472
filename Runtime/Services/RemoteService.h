// Values that are set from afar, for all players or some of them. A PC has nobody who sets any.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <variant>

#include "Engine/Task.h"

namespace vantorel {

struct RemoteService {
    using Values = std::map<std::string, std::variant<double, std::int64_t, bool, std::string>>;

    // Gets the newest values and puts them in force; answers an error, or nothing. After an error the readers give what
    // an earlier start got, else the defaults.
    std::function<Task<std::string>(Values defaults)> Fetch;

    std::function<double(const std::string& key)> Double;
    std::function<std::int64_t(const std::string& key)> Long;
    std::function<bool(const std::string& key)> Bool;
    std::function<std::string(const std::string& key)> Text;

    static RemoteService I;
};

inline RemoteService RemoteService::I;

}  // namespace vantorel
