// UTF-8 texts taken apart and put together. A broken sequence reads as one U+FFFD, so every text can be walked.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace vantorel {

struct Unicode {
    static constexpr char32_t REPLACEMENT = 0xFFFD;

    // The code point that starts at `at`, which moves behind it. `at` must lie inside the text.
    static char32_t Next(std::string_view text, size_t& at);
    // Surrogates and values beyond Unicode are written as U+FFFD.
    static void Append(std::string& text, char32_t c);

    static bool IsLetterOrDigit(char32_t c);  // of any script

    static std::string Valid(std::string_view text);
    // How long a text is where its length is counted in 16-bit units.
    static size_t Utf16Length(std::string_view text);
};

}  // namespace vantorel
