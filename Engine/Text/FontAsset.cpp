/*
 * Finds the face that can draw a character: among a font's own files, then its fallbacks, then
 * what fontconfig offers. The factories open files and hand them to Make, which refuses an empty
 * set and enters the font in a list of weak references. Faces found on demand are kept by the
 * default font, so later searches meet them there. That list, the default font and the set of
 * characters already asked for are shared by the whole process and have no lock.
 */
#include "Engine/Text/FontAsset.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <cstring>
#include <optional>
#include <unordered_set>
#include <utility>

#include "Engine/Log.h"
#include "Engine/Text/FontFace.h"
#include "Engine/Unicode.h"

namespace vantorel {

static std::vector<std::weak_ptr<FontAsset>>& Known() {
    static std::vector<std::weak_ptr<FontAsset>> known;
    return known;
}

FontAsset::FontAsset(std::string name) : name(std::move(name)), material(std::make_shared<TextMaterial>()) {
    // The parameter hides the member and has been moved from, so the name must be read through
    // `this`.
    material->name = this->name;
}
// Stands here because destroying `faces` needs the whole FontFace, which the header only declares.
FontAsset::~FontAsset() = default;

std::vector<FontRef> FontAsset::All() {
    std::vector<FontRef> all;
    // The list holds fonts weakly and so keeps none alive; entries of fonts that are gone are
    // dropped here.
    std::erase_if(Known(), [](const auto& font) { return font.expired(); });
    for (const auto& font : Known())
        if (FontRef alive = font.lock()) all.push_back(std::move(alive));
    return all;
}

FontRef FontAsset::Make(std::string name, std::vector<std::unique_ptr<FontFace>> faces) {
    if (faces.empty()) return nullptr;
    auto font = std::make_shared<FontAsset>(std::move(name));
    const FontFace& first = *faces.front();
    font->ascent = first.ascent;
    font->descent = first.descent;
    font->lineHeight = first.lineHeight;
    font->capHeight = first.capHeight;
    font->faces = std::move(faces);
    Known().push_back(font);
    return font;
}

FontRef FontAsset::FromFiles(std::string name, const std::vector<std::filesystem::path>& files) {
    std::vector<std::unique_ptr<FontFace>> faces;
    for (const std::filesystem::path& file : files)
        if (auto face = FontFace::Open(file)) faces.push_back(std::move(face));
    return Make(std::move(name), std::move(faces));
}

namespace {

struct SystemFont {
    std::string file, family, style;
    int index;
};

// The best match for a family and style, which may be of another family altogether: above all of one that has the
// character, if one is given.
std::optional<SystemFont> Match(std::string_view family, std::string_view style, char32_t character = 0) {
    static struct Library {
        ~Library() { FcFini(); }
    } library;
    FcPattern* wish = FcPatternCreate();
    auto text = [](const std::string& s) { return reinterpret_cast<const FcChar8*>(s.c_str()); };
    if (!family.empty()) FcPatternAddString(wish, FC_FAMILY, text(std::string(family)));
    if (!style.empty()) FcPatternAddString(wish, FC_STYLE, text(std::string(style)));
    FcPatternAddBool(wish, FC_SCALABLE, FcTrue);
    if (character) {
        FcCharSet* characters = FcCharSetCreate();
        FcCharSetAddChar(characters, character);
        FcPatternAddCharSet(wish, FC_CHARSET, characters);
        FcPatternAddBool(wish, FC_COLOR, FcFalse);
        FcCharSetDestroy(characters);
    }
    // FcFontMatch expects both substitutions first: the configured rules, such as what stands for
    // sans-serif, then defaults for what is still unset.
    FcConfigSubstitute(nullptr, wish, FcMatchPattern);
    FcDefaultSubstitute(wish);
    FcResult result = FcResultNoMatch;
    FcPattern* match = FcFontMatch(nullptr, wish, &result);
    FcPatternDestroy(wish);
    if (!match) return {};
    std::optional<SystemFont> found;
    FcChar8* file = nullptr;
    if (FcPatternGetString(match, FC_FILE, 0, &file) == FcResultMatch) {
        // `file` belongs to `match`, so it is copied before the pattern is destroyed.
        found = SystemFont{reinterpret_cast<const char*>(file), {}, {}, 0};
        FcPatternGetInteger(match, FC_INDEX, 0, &found->index);
        // A font may bear several names; the one that was asked for counts.
        auto pick = [&](const char* object, std::string_view wanted) {
            std::string first;
            FcChar8* value = nullptr;
            for (int i = 0; FcPatternGetString(match, object, i, &value) == FcResultMatch; ++i) {
                const char* one = reinterpret_cast<const char*>(value);
                if (one == wanted) return std::string(one);
                if (i == 0) first = one;
            }
            return first;
        };
        found->family = pick(FC_FAMILY, family);
        found->style = pick(FC_STYLE, style);
    }
    FcPatternDestroy(match);
    return found;
}

}  // namespace

FontRef FontAsset::FromSystem(std::string name, std::string_view family, std::string_view style) {
    std::optional<SystemFont> found = Match(family, style);
    // Fontconfig answers with its nearest font even when the wanted one is missing, so both names
    // must be equal, letter case included.
    if (!found || found->family != family || found->style != style) return nullptr;
    std::vector<std::unique_ptr<FontFace>> faces;
    if (auto face = FontFace::Open(found->file, found->index)) faces.push_back(std::move(face));
    return Make(std::move(name), std::move(faces));
}

const FontRef& FontAsset::Default() {
    // Runs once; a failure is kept as well, so the error is logged a single time.
    static const FontRef font = [] {
        std::optional<SystemFont> found = Match("sans-serif", "Regular");
        std::vector<std::unique_ptr<FontFace>> faces;
        if (found)
            if (auto face = FontFace::Open(found->file, found->index)) faces.push_back(std::move(face));
        FontRef made = Make("default", std::move(faces));
        if (!made) Log::Error("[text] this machine has no font; texts stay invisible");
        return made;
    }();
    return font;
}

// Searches depth first: a fallback's own fallbacks come before the next one in the list. `depth`
// counts down with each level, so the search ends even when fonts name each other as fallbacks.
FontFace* FontAsset::FaceFor(char32_t c, int depth) const {
    for (const auto& face : faces)
        if (face->Has(c)) return face.get();
    if (depth > 0)
        for (const FontRef& fallback : fallbacks)
            if (FontFace* face = fallback ? fallback->FaceFor(c, depth - 1) : nullptr) return face;
    return nullptr;
}

FontFace* FontAsset::FaceFor(char32_t c) const {
    FontFace* face = FaceFor(c, 4);
    return face || !Default() ? face : Default()->FindFace(c);
}

FontFace* FontAsset::FindFace(char32_t c) {
    if (FontFace* face = FaceFor(c, 0)) return face;
    static std::unordered_set<char32_t> asked;
    // The system is asked only once for a character. A face that had it was kept and answers
    // above, so coming here again means that none was found.
    if (!asked.insert(c).second) return nullptr;
    std::optional<SystemFont> found = Match("sans-serif", "Regular", c);
    auto face = found ? FontFace::Open(found->file, found->index) : nullptr;
    // The match may still lack the character, hence the check. Adding at the end leaves FirstFace
    // and the order of earlier faces alone, and pointers to faces stay valid, as only their owners
    // move.
    return face && face->Has(c) ? faces.emplace_back(std::move(face)).get() : nullptr;
}

FontFace* FontAsset::FirstFace() const { return faces.empty() ? nullptr : faces.front().get(); }
bool FontAsset::Has(char32_t c) const { return FaceFor(c, 0) != nullptr; }

bool FontAsset::AddCharacters(std::string_view utf8) {
    bool all = true;
    for (size_t at = 0; at < utf8.size();) {
        char32_t c = Unicode::Next(utf8, at);
        // Goes on after a missing character, so that the rest is still drawn.
        FontFace* face = FaceFor(c, 0);
        if (face)
            face->Prepare(c);
        else
            all = false;
    }
    return all;
}

}  // namespace vantorel
