#include "Engine/Log.h"

#include <cstdio>

namespace vantorel {

static void Write(std::FILE* stream, std::string_view line) {
    std::fprintf(stream, "%.*s\n", static_cast<int>(line.size()), line.data());
    std::fflush(stream);
}

void Log::Info(std::string_view line) { Write(stdout, line); }
void Log::Error(std::string_view line) { Write(stderr, line); }

}  // namespace vantorel
