/*
 * Writes lines to stdout or stderr and flushes each at once, so that none lingers in a buffer.
 * Error also keeps its line for LastError, separately for each thread.
 */
#include "Engine/Log.h"

#include <cstdio>

namespace vantorel {

static thread_local std::string lastError;

static void Write(std::FILE* stream, std::string_view line) {
    std::fprintf(stream, "%.*s\n", static_cast<int>(line.size()), line.data());
    std::fflush(stream);
}

void Log::Info(std::string_view line) { Write(stdout, line); }
void Log::Error(std::string_view line) {
    Write(stderr, line);
    lastError = line;
}

std::string Log::LastError() {
    // "[online] off" gives "off"; a line without a closed topic comes back whole.
    const size_t topic = lastError.starts_with('[') ? lastError.find("] ") : std::string::npos;
    return topic == std::string::npos ? lastError : lastError.substr(topic + 2);
}

}  // namespace vantorel
