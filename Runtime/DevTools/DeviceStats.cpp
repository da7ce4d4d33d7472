#include "Runtime/DevTools/DeviceStats.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <limits>
#include <string>

#include "Engine/DateTime.h"
#include "Engine/Split.h"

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

int64_t Kilobytes(const char* file, std::string_view name) {
    std::ifstream in(file);
    std::string word;
    for (int64_t kilobytes; in >> word;)
        if (word == name) return in >> kilobytes ? kilobytes * 1024 : -1;
    return -1;
}

// Of the first line that begins with the name.
std::string Value(const char* file, std::string_view name, char separator) {
    std::ifstream in(file);
    for (std::string line; std::getline(in, line);)
        if (line.starts_with(name)) {
            std::erase(line, '"');
            return Trimmed(line.substr(line.find(separator) + 1));
        }
    return "";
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

int64_t DeviceStats::Footprint() { return Kilobytes("/proc/self/status", "VmRSS:"); }
int64_t DeviceStats::Available() { return Kilobytes("/proc/meminfo", "MemAvailable:"); }
int64_t DeviceStats::Memory() { return Kilobytes("/proc/meminfo", "MemTotal:"); }

std::string DeviceStats::Processor() { return Value("/proc/cpuinfo", "model name", ':'); }
std::string DeviceStats::System() { return Value("/etc/os-release", "PRETTY_NAME", '='); }

std::string DeviceStats::Build() {
    std::error_code unknown;
    const fs::file_time_type written = fs::last_write_time("/proc/self/exe", unknown);
    if (unknown) return "";
    const auto sinceUnix = std::chrono::file_clock::to_sys(written).time_since_epoch();
    return DateTime::FromUnix(std::chrono::duration<double>(sinceUnix).count()).Text("yyyy-MM-dd HH:mm");
}

}  // namespace vantorel
