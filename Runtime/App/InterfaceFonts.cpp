#include "Runtime/App/InterfaceFonts.h"

#include <map>
#include <string>
#include <string_view>
#include <utility>

#include "Engine/Log.h"

namespace vantorel {

namespace fs = std::filesystem;

namespace {

struct Design {
    const char* name;
    const char* file;  // in the folder "fonts", with the script and the weight
    int weight;
    const char *family, *style;  // installed on the machine
    const char *otherFamily = "", *otherStyle = "";
};

// clang-format off
constexpr Design DESIGNS[] = {
    {"BigShouldersDisplay-Black SDF",     "big-shoulders-display", 900, "Big Shoulders Display", "Black",     "Bebas Neue", "Bold"},
    {"BigShouldersDisplay-ExtraBold SDF", "big-shoulders-display", 800, "Big Shoulders Display", "ExtraBold", "Bebas Neue", "Bold"},
    {"BigShouldersDisplay-SemiBold SDF",  "big-shoulders-display", 600, "Big Shoulders Display", "SemiBold",  "Bebas Neue", "Regular"},
    {"Courier10Pitch-Bold SDF",           "",                      700, "Courier 10 Pitch",      "Bold",      "DejaVu Sans Mono", "Bold"},
    {"LibreFranklin-SemiBold SDF",        "libre-franklin",        600, "Libre Franklin",        "SemiBold",  "Inter", "Semi Bold"},
    {"LibreFranklin-Medium SDF",          "libre-franklin",        500, "Libre Franklin",        "Medium",    "Inter", "Medium"},
};
// clang-format on

// Beside the built game.
fs::path FindFolder() {
    std::error_code fault;
    fs::path folder = fs::read_symlink("/proc/self/exe", fault).parent_path();
    for (;; folder = folder.parent_path()) {
        if (fs::is_directory(folder / "fonts", fault)) return folder / "fonts";
        if (folder == folder.parent_path()) return {};
    }
}

FontRef Read(const Design& design) {
    if (!InterfaceFonts::Folder.empty() && design.file[0]) {
        std::vector<fs::path> files;
        for (const char* script : {"latin", "latin-ext", "vietnamese", "cyrillic"}) {
            fs::path file = InterfaceFonts::Folder / (std::string(design.file) + "-" + script + "-" +
                                                      std::to_string(design.weight) + "-normal.woff");
            std::error_code fault;
            if (fs::exists(file, fault)) files.push_back(file);
        }
        if (FontRef font = FontAsset::FromFiles(design.name, files)) return font;
    }
    if (FontRef font = FontAsset::FromSystem(design.name, design.family, design.style)) return font;
    FontRef font = FontAsset::FromSystem(design.name, design.otherFamily, design.otherStyle);
    static std::string_view told;  // once for all weights of a family
    if (std::exchange(told, design.family) != design.family)
        Log::Info("[text] " + std::string(design.family) + " isn't here; " +
                  (font ? design.otherFamily : "the machine's usual font") + " stands in");
    return font;
}

}  // namespace

fs::path InterfaceFonts::Folder = FindFolder();

const std::vector<FontRef>& InterfaceFonts::All() {
    static std::map<fs::path, std::vector<FontRef>> read;
    auto [entry, isNew] = read.try_emplace(Folder);
    if (isNew)
        for (const Design& design : DESIGNS)
            if (FontRef font = Read(design)) entry->second.push_back(std::move(font));
    return entry->second;
}

}  // namespace vantorel
