/*
 * Throws a caught exception again to sort it by type, and logs it as one line.
 */
#include "Engine/Guard.h"

#include <new>
#include <string>

#include "Engine/Log.h"

namespace vantorel {

void LogException(std::string_view topic, std::exception_ptr exception) {
    std::string what = "unknown exception";
    try {
        std::rethrow_exception(exception);
    } catch (const std::bad_alloc&) {
        // Caught before std::exception, its base, which would take it.
        what = "out of memory";
    } catch (const std::exception& e) {
        what = std::string("exception: ") + e.what();
    } catch (...) {
    }
    Log::Error("[" + std::string(topic) + "] " + what);
}

}  // namespace vantorel
