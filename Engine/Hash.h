// Digests, Base64 and random bytes that nobody can guess.
#pragma once

#include <array>
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

#include "Engine/Bytes.h"

namespace vantorel {

std::array<uint8_t, 20> Sha1(ByteView bytes);

// Lower-case hexadecimal digits.
std::string HexText(ByteView bytes);

std::string Base64(ByteView bytes);
// With '+' and '/' or '-' and '_', filled up with '=' or not. Nothing when the text is neither.
std::optional<Bytes> ParseBase64(std::string_view text);

// For ids and secrets. What the game rolls comes from its own generators.
Bytes RandomBytes(size_t count);

}  // namespace vantorel
