// A font as signed distance fields: its glyphs are drawn into a shared atlas when they are first needed, and stay sharp
// at every size. Characters that it lacks come from its fallbacks, in order, and from theirs; else from any font that
// is installed.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Math.h"

namespace vantorel {

class FontFace;
class FontAsset;
using FontRef = std::shared_ptr<FontAsset>;

// How letters look beside their colour. Lengths are in units of the fields' spread, which is a tenth of an em.
// Colours are sRGB.
struct TextMaterial {
    std::string name;
    float dilate = 0;  // makes strokes bolder

    bool underlay = false;  // a copy of the text beneath it: shadows, glows, halos
    Color underlayColor{0, 0, 0, 0.5f};
    Vec2 underlayOffset{0};
    float underlayDilate = 0;
    float underlaySoftness = 0;

    float outline = 0;  // width; 0 for none
    Color outlineColor{0, 0, 0, 1};
};
using TextMaterialRef = std::shared_ptr<TextMaterial>;

class FontAsset {
public:
    static constexpr float SPREAD = 0.1f;  // em

    // A font whose characters are spread over several files, all of one design; the first gives the line's height.
    // None when no file can be read.
    static FontRef FromFiles(std::string name, const std::vector<std::filesystem::path>& files);
    // A font of the operating system by exactly that family and style. None when it isn't installed.
    static FontRef FromSystem(std::string name, std::string_view family, std::string_view style = "Regular");
    // What texts without a font are shown with. None on a machine without any font.
    static const FontRef& Default();
    // Every font in memory, in the order in which they were made.
    static std::vector<FontRef> All();

    explicit FontAsset(std::string name);
    ~FontAsset();

    // Draws the characters into the atlas now. False when the font itself, without its fallbacks, lacks some.
    bool AddCharacters(std::string_view utf8);
    bool Has(char32_t c) const;

    const std::string name;
    std::vector<FontRef> fallbacks;
    // For labels without a material of their own. Copies of it are the font's other looks.
    TextMaterialRef material;

    // In em: from the base line up and down, and from one line to the next.
    float ascent = 0.9f, descent = 0.25f, lineHeight = 1.2f, capHeight = 0.7f;

    // For the text layout: the face that draws a character; none when the whole machine has none.
    FontFace* FaceFor(char32_t c) const;
    FontFace* FirstFace() const;  // shows a box for what nobody has

private:
    static FontRef Make(std::string name, std::vector<std::unique_ptr<FontFace>> faces);
    FontFace* FaceFor(char32_t c, int depth) const;
    FontFace* FindFace(char32_t c);  // among all installed fonts, and keeps it
    std::vector<std::unique_ptr<FontFace>> faces;
};

}  // namespace vantorel
