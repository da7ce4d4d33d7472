#include "Engine/Resources.h"

#include <functional>
#include <map>

#include "Engine/Files.h"
#include "Engine/Sound.h"

namespace vantorel {

namespace fs = std::filesystem;

// Every resource by its full name.
using Index = std::map<std::string, fs::path, std::less<>>;

static void AddTo(Index& index, const fs::path& assets, bool first) {
    std::error_code fault;
    fs::recursive_directory_iterator entry(assets, fs::directory_options::skip_permission_denied, fault);
    for (; entry != fs::recursive_directory_iterator(); entry.increment(fault)) {
        if (!entry->is_regular_file(fault)) continue;
        std::string name = entry->path().lexically_relative(assets).generic_string();
        if (first)
            index[name] = entry->path();
        else
            index.try_emplace(name, entry->path());
    }
}

static Index& AllResources() {
    static Index index = [] {
        Index found;
        for (const char* folder : {VANTOREL_BUILD_DIR, VANTOREL_SOURCE_DIR}) {
            AddTo(found, fs::path(folder) / "Assets", false);
        }
        return found;
    }();
    return index;
}

void Resources::AddFolder(const fs::path& assets) { AddTo(AllResources(), assets, true); }

fs::path Resources::File(std::string_view name) {
    const Index& index = AllResources();
    if (auto exact = index.find(name); exact != index.end()) return exact->second;
    std::string stem = std::string(name) + ".";
    auto next = index.lower_bound(stem);
    return next != index.end() && next->first.starts_with(stem) ? next->second : fs::path();
}

std::vector<std::string> Resources::In(std::string_view folder) {
    std::string start = std::string(folder) + "/";
    std::vector<std::string> names;
    const Index& index = AllResources();
    for (auto i = index.lower_bound(start); i != index.end() && i->first.starts_with(start); ++i) {
        names.push_back(i->first);
    }
    return names;
}

std::optional<std::string> Resources::Text(std::string_view name) { return Files::ReadText(File(name)); }
std::optional<Bytes> Resources::Data(std::string_view name) { return Files::Read(File(name)); }

std::optional<Image> Resources::Picture(std::string_view name) {
    std::optional<Bytes> file = Data(name);
    return file ? Image::Decode(*file) : std::nullopt;
}

std::shared_ptr<const SoundClip> Resources::Sound(std::string_view name) {
    fs::path path = File(name);
    std::optional<Bytes> file = Files::Read(path);
    return file ? SoundClip::Decode(*file, path.stem().string()) : nullptr;
}

}  // namespace vantorel
