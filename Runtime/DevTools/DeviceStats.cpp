#include "Runtime/DevTools/DeviceStats.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <limits>
#include <string>

namespace vantorel {

namespace {

namespace fs = std::filesystem;

// The first word of a small file of the system's.
template <class T>
T Read(const fs::path& file, T otherwise) {
    std::ifstream in(file);
    T value;
    return in >> value ? value : otherwise;
}

// Temperatures in thousandths of a degree.
bool Throttled(const fs::path& zone) {
    constexpr int NEVER = std::numeric_limits<int>::max();
    const int now = Read(zone / "temp", 0);
    for (int i = 0;; i++) {
        const std::string trip = "trip_point_" + std::to_string(i);
        const std::string type = Read(zone / (trip + "_type"), std::string());
        if (type.empty()) return false;
        if ((type == "passive" || type == "hot") && now >= Read(zone / (trip + "_temp"), NEVER)) return true;
    }
}

}  // namespace

int DeviceStats::Thermal() {
    std::error_code none;
    const fs::directory_iterator zones("/sys/class/thermal", none);
    const bool hot = !none && std::any_of(begin(zones), end(zones), [](const fs::directory_entry& zone) {
        return zone.path().filename().string().starts_with("thermal_zone") && Throttled(zone.path());
    });
    return hot ? 2 : 0;
}

int64_t DeviceStats::Footprint() {
    std::ifstream in("/proc/self/status");
    std::string word;
    for (int64_t kilobytes; in >> word;)
        if (word == "VmRSS:") return in >> kilobytes ? kilobytes * 1024 : -1;
    return -1;
}

}  // namespace vantorel
