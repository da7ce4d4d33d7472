// gzip, whole or in steps.
//
//     Bytes packed = Gzip::Pack(bytes);
//     std::optional<Bytes> bytes = Gzip::Unpack(packed, 16 << 20);   // nothing if damaged or larger
#pragma once

#include <cstddef>
#include <memory>
#include <optional>

#include "Engine/Bytes.h"

namespace vantorel {

struct Gzip {
    static Bytes Pack(ByteView bytes);
    static std::optional<Bytes> Unpack(ByteView packed, size_t atMost);
};

// Packs what it is given bit by bit.
class GzipWriter {
public:
    GzipWriter();
    ~GzipWriter();
    void Write(ByteView bytes);
    Bytes Finish();  // once, at the end

private:
    struct Stream;
    std::unique_ptr<Stream> stream;
};

// Unpacks only as far as it is read. The packed bytes must outlive it.
class GzipReader {
public:
    GzipReader(ByteView packed, size_t atMost);
    ~GzipReader();
    // Fills the buffer and answers how many bytes it got: fewer only at the end or at a fault.
    size_t Read(std::span<uint8_t> to);
    // True after damaged or missing data, or when more than atMost bytes were asked for.
    bool Failed() const;

private:
    struct Stream;
    std::unique_ptr<Stream> stream;
};

}  // namespace vantorel
