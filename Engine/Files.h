// Where the game may write, and how: a file is written beside the old one, synced and renamed, so that there is always
// a whole one, the old or the new.
//
//     Files::Write(Files::Data() / "duels" / name, bytes);
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include "Engine/Bytes.h"

namespace vantorel {

struct Files {
    // The game's own folders, made when first asked for: what must last, what may vanish at any time, and what the
    // player is meant to find (pictures to share).
    static std::filesystem::path Data();
    static std::filesystem::path Cache();
    static std::filesystem::path Share();

    // Puts all three below one folder; the environment variable VANTOREL_HOME does the same. An empty path undoes it.
    static void UseHome(std::filesystem::path folder);

    enum class For { Everyone, OwnerOnly };

    // Makes missing folders. False, with a line in the log, when the old file had to stay.
    static bool Write(const std::filesystem::path& file, ByteView bytes, For readers = For::Everyone);
    static bool Write(const std::filesystem::path& file, std::string_view text, For readers = For::Everyone);
    // The same without the line: answers why the old file had to stay, or no error.
    static std::error_code Replace(const std::filesystem::path& file, ByteView bytes, For readers);

    // Removes what killed games left half written. Nothing may be writing there.
    static void ClearUnfinished(const std::filesystem::path& folder);

    // Nothing when there is no such file or it can't be read.
    static std::optional<Bytes> Read(const std::filesystem::path& file);
    static std::optional<std::string> ReadText(const std::filesystem::path& file);

    // The files in a folder, without those in folders below it, sorted by name; none when there is no such folder.
    static std::vector<std::filesystem::path> In(const std::filesystem::path& folder);
};

}  // namespace vantorel
