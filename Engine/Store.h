// The preference store: small values under text keys that outlive the game: progress, settings, the online account.
//
//     Store::SetInt("vantorel.coins", coins);
//     Store::Save();
//
// Until Open names a file, the store lives in memory only. That is how tests use it: Close leaves it empty for the
// next. Main thread only.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <system_error>

namespace vantorel {

struct Store {
    // Reads the file, or its last good copy if it is damaged (it is then kept aside as "….damaged"). False when another
    // running game has it open: the values are there all the same, but nothing will be written. False, too, when a file
    // can't be read: it may be as good as ever, so nothing is touched; the log names it.
    // While another game has the file, `wait` is asked again and again whether to go on waiting; it sleeps in between.
    using Wait = std::function<bool(bool ending)>;  // ending: the other game only writes what is left
    static bool Open(const std::filesystem::path& file, const Wait& wait = {});
    // From now on the game only writes what is left.
    static void Ending();
    // True when Open found nothing but damaged files: the store is empty, and they are kept beside it.
    static bool Lost();
    // Waits for what was saved, then forgets file and values.
    static void Close();

    // A value under another type counts as absent, like a missing one.
    static int32_t Int(std::string_view key, int32_t absent = 0);
    static float Float(std::string_view key, float absent = 0);
    static std::string Text(std::string_view key, std::string_view absent = {});
    static bool Has(std::string_view key);

    static void SetInt(std::string_view key, int32_t value);
    static void SetFloat(std::string_view key, float value);
    static void SetText(std::string_view key, std::string_view value);
    static void Delete(std::string_view key);
    static void DeleteAll();

    // Asks for all values to be written. Any number of saves in one frame is one write, by a worker, after the frame.
    static void Save();
    // Waits until everything saved so far is on the disk. For the end of the game: a slow disk takes seconds.
    static void Flush();
    // Why the last write failed, or no error. The worker tries again every few seconds until one succeeds.
    static std::error_code Fault();
};

}  // namespace vantorel
