// The block letters of signs and billboards: capitals and some digits, 5 dots wide and 7 high.
#pragma once

#include <string_view>

namespace vantorel {

// 35 characters, the top row first; '1' is a dot. Empty where the font lacks the character.
std::string_view Font5(char32_t c);

}  // namespace vantorel
