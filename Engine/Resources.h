// What ships with the game, by name: the files below the two folders "Assets", that of the repository and that of the
// build, whose files win.
//
//     auto table = Resources::Text("SfxPunch");          // Assets/SfxPunch.txt
//     for (auto& name : Resources::In("Sfx")) clips.push_back(Resources::Sound(name));
//
// A name is the path below "Assets"; the ending may be left out. A missing resource is a value, and the caller's to
// report.
#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Bytes.h"
#include "Engine/Image.h"

namespace vantorel {

struct SoundClip;

struct Resources {
    static std::optional<std::string> Text(std::string_view name);
    static std::optional<Bytes> Data(std::string_view name);
    static std::optional<Image> Picture(std::string_view name);
    static std::shared_ptr<const SoundClip> Sound(std::string_view name);

    // The full names of all resources in a folder and below it, sorted.
    static std::vector<std::string> In(std::string_view folder);
    // The file behind a name; empty when there is none.
    static std::filesystem::path File(std::string_view name);

    // A further "Assets" folder that is searched before all others, for tests and tools.
    static void AddFolder(const std::filesystem::path& assets);
};

}  // namespace vantorel
