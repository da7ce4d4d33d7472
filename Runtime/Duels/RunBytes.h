// How recorded runs become bytes and back. Everything is little-endian.
//
// Runs come from other players, so the reader trusts nothing: its first fault sticks, and whatever is asked for after
// that is 0. Who reads a list stops at the first fault and never makes room by a count that was read.
#pragma once

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <string>

#include "Engine/Bytes.h"
#include "Engine/Unicode.h"

namespace vantorel {

class ByteWriter {
public:
    Bytes bytes;

    void U8(int value) { bytes.push_back(static_cast<uint8_t>(value)); }
    void U16(int value) { Low(static_cast<uint32_t>(value), 2); }
    void U32(uint32_t value) { Low(value, 4); }
    void I32(int value) { Low(static_cast<uint32_t>(value), 4); }
    void I64(int64_t value) { Low(static_cast<uint64_t>(value), 8); }
    void F(float value) { Low(std::bit_cast<uint32_t>(value), 4); }
    // Seven bits a byte, the lowest first; the high bit says that more follow.
    void U(uint64_t value) {
        for (; value >= 0x80; value >>= 7) U8(static_cast<int>(value | 0x80));
        U8(static_cast<int>(value));
    }
    void Text(std::string_view text) {
        U(text.size());
        bytes.insert(bytes.end(), text.begin(), text.end());
    }

private:
    void Low(uint64_t value, int count) {
        for (int i = 0; i < count; i++) bytes.push_back(static_cast<uint8_t>(value >> (8 * i)));
    }
};

class ByteReader {
public:
    explicit ByteReader(ByteView bytes) : bytes(bytes) {}

    const std::string& Failure() const { return failure; }
    bool Ok() const { return failure.empty(); }
    size_t Left() const { return bytes.size() - at; }
    // Answers 0, so that a reader may return it.
    int Fail(std::string what) {
        if (Ok()) failure = std::move(what);
        at = bytes.size();
        return 0;
    }

    uint8_t U8() { return static_cast<uint8_t>(Low(1)); }
    int8_t I8() { return static_cast<int8_t>(Low(1)); }
    uint16_t U16() { return static_cast<uint16_t>(Low(2)); }
    int16_t I16() { return static_cast<int16_t>(Low(2)); }
    uint32_t U32() { return static_cast<uint32_t>(Low(4)); }
    int32_t I32() { return static_cast<int32_t>(Low(4)); }
    int64_t I64() { return static_cast<int64_t>(Low(8)); }
    float F() { return std::bit_cast<float>(U32()); }
    uint64_t U() {
        uint64_t value = 0;
        for (int k = 0;; k++) {
            uint8_t byte = U8();
            value |= static_cast<uint64_t>(byte & 0x7F) << (7 * k);
            if (byte < 0x80) return value;
            if (k == 9) return Fail("varint");
        }
    }
    // A text of at most so many bytes.
    std::string Text(uint64_t most) {
        uint64_t size = U();
        if (size > most) Fail("text");
        if (size > Left()) Fail("short");
        if (!Ok()) return {};
        std::string text = Unicode::Valid(TextOf(bytes.subspan(at, size)));
        at += size;
        return text;
    }

private:
    ByteView bytes;
    size_t at = 0;
    std::string failure;

    uint64_t Low(size_t count) {
        if (Left() < count) return Fail("short");
        uint64_t value = 0;
        for (size_t i = 0; i < count; i++) value |= static_cast<uint64_t>(bytes[at + i]) << (8 * i);
        at += count;
        return value;
    }
};

// Both ways of one layout: a function that names the fields in order serves the writer and the reader.
//
//     void Layout(auto& a, auto& run) { a.I32(run.seed); a.Text(run.name); … }
struct PutFields {
    ByteWriter to;

    void I32(int v) { to.I32(v); }
    void I64(int64_t v) { to.I64(v); }
    void U8(int v) { to.U8(v); }
    void Bool(bool v) { to.U8(v); }
    void Text(const std::string& v) { to.Text(v); }
    template <class... T>
    void F(T... v) {
        (to.F(v), ...);
    }
};

struct GetFields {
    ByteReader from;
    uint64_t longestText;

    void I32(int& v) { v = from.I32(); }
    void I64(int64_t& v) { v = from.I64(); }
    template <class T>
    void U8(T& v) {
        v = from.U8();
    }
    void Bool(bool& v) { v = from.U8() != 0; }
    void Text(std::string& v) { v = from.Text(longestText); }
    template <class... T>
    void F(T&... v) {
        ((v = from.F()), ...);
    }
};

// What every form says of a run first, after its version.
void RunHeader(auto& a, auto& run) {
    a.I32(run.seed);
    a.I32(run.chunkCount);
    a.I32(run.buildingCount);
    a.Text(run.skin);
    a.Text(run.platform);
    a.Text(run.app);
    a.Text(run.name);
    a.I64(run.when);
    a.F(run.length, run.end, run.score);
    a.Bool(run.died);
    a.F(run.deathT);
}
void KitLevels(auto& a, auto& kit) {
    for (auto* level : {&kit.speed, &kit.power, &kit.size, &kit.armor, &kit.breath}) a.U8(*level);
}
void WornAddOns(auto& a, auto& addons) {
    for (auto* byte : {&addons.k0, &addons.l0, &addons.k1, &addons.l1}) a.U8(*byte);
}

// To a whole number, halves to the even one; what doesn't fit ends at the border, what is no number is 0.
inline int Quantised(float value, int least, int most) {
    if (std::isnan(value)) return 0;
    return static_cast<int>(std::nearbyint(std::clamp(value, static_cast<float>(least), static_cast<float>(most))));
}

}  // namespace vantorel
