/*
 * Wraps OpenSSL for SHA-1 and random bytes and does hexadecimal and Base64 by hand. Encoder and
 * parser share one alphabet: the table for parsing is built from the one for writing at compile
 * time. The functions keep no state between calls.
 */
#include "Engine/Hash.h"

#include <openssl/rand.h>
#include <openssl/sha.h>

#include <stdexcept>

namespace vantorel {

std::array<uint8_t, 20> Sha1(ByteView bytes) {
    std::array<uint8_t, 20> digest;
    SHA1(bytes.data(), bytes.size(), digest.data());
    return digest;
}

std::string HexText(ByteView bytes) {
    std::string text;
    for (uint8_t byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

static constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string Base64(ByteView bytes) {
    std::string text;
    uint32_t bits = 0;
    int count = 0;
    for (uint8_t byte : bytes) {
        bits = bits << 8 | byte;
        // Takes sixes from the top of what is left and keeps the rest for the next byte: one byte
        // leaves 2 bits over, the second 4, the third none. The mask hides bits already written.
        for (count += 8; count >= 6;) text += LETTERS[bits >> (count -= 6) & 63];
    }
    // Zeros fill the last six. The single byte 0xff gives 63 and then 3 << 4 = 48, so "/w", which
    // '=' fills up to "/w==".
    if (count > 0) text += LETTERS[bits << (6 - count) & 63];
    while (text.size() % 4 != 0) text += '=';
    return text;
}

// What a character stands for in either alphabet; −1: nothing.
static constexpr std::array<int8_t, 256> SIXES = [] {
    std::array<int8_t, 256> sixes;
    sixes.fill(-1);
    for (size_t i = 0; i < LETTERS.size(); i++) sixes[LETTERS[i]] = static_cast<int8_t>(i);
    sixes['-'] = 62;
    sixes['_'] = 63;
    return sixes;
}();

std::optional<Bytes> ParseBase64(std::string_view text) {
    // For empty text npos + 1 wraps to 0, so fill is 0 and the answer is no bytes, not a fault.
    size_t fill = text.size() - (text.find_last_not_of('=') + 1);
    if (fill > 2 || (fill > 0 && text.size() % 4 != 0)) return std::nullopt;
    text.remove_suffix(fill);
    // One six left over is too little for a byte; two give one byte, three give two.
    if (text.size() % 4 == 1) return std::nullopt;
    Bytes bytes;
    bytes.reserve(text.size() * 3 / 4);
    uint32_t bits = 0;
    int count = 0;
    for (char c : text) {
        int six = SIXES[static_cast<uint8_t>(c)];
        if (six < 0) return std::nullopt;
        bits = bits << 6 | static_cast<uint32_t>(six);
        count += 6;
        if (count >= 8) bytes.push_back(static_cast<uint8_t>(bits >> (count -= 8)));
    }
    return bytes;
}

Bytes RandomBytes(size_t count) {
    Bytes bytes(count);
    // Throws instead of returning, so that no caller mistakes an unfilled buffer for random bytes.
    if (RAND_bytes(bytes.data(), static_cast<int>(count)) != 1) throw std::runtime_error("no random bytes");
    return bytes;
}

}  // namespace vantorel
