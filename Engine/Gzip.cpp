/*
 * Packs and unpacks gzip data through zlib, piece by piece or at once. A writer gathers its output
 * until Finish, which ends the stream and moves the bytes out, so it comes last and only once. A
 * reader keeps a view, not a copy: the packed bytes must outlive it. It hands out no more than its
 * limit, and Failed tells afterwards whether data was broken, cut short or too long.
 */
#include "Engine/Gzip.h"

#include <zlib.h>

#include <algorithm>

namespace vantorel {

static constexpr int GZIP_WINDOW = 15 + 16;  // the largest window, in a gzip wrapper
static constexpr size_t STEP = 64 << 10;

struct GzipWriter::Stream {
    z_stream zlib = {};
    Bytes packed;

    // Feeds the input and takes whatever comes out.
    void Run(ByteView bytes, int flush) {
        zlib.next_in = const_cast<Bytef*>(bytes.data());
        zlib.avail_in = static_cast<uInt>(bytes.size());
        int state;
        do {
            size_t have = packed.size();
            packed.resize(have + STEP);
            zlib.next_out = packed.data() + have;
            zlib.avail_out = STEP;
            state = deflate(&zlib, flush);
            // Cuts off what deflate left unused. If it filled all of STEP, more may be waiting
            // inside zlib, so the loop goes on.
            packed.resize(packed.size() - zlib.avail_out);
        } while (zlib.avail_out == 0 || (flush == Z_FINISH && state == Z_OK));
    }
};

GzipWriter::GzipWriter() : stream(std::make_unique<Stream>()) {
    if (deflateInit2(&stream->zlib, 6, Z_DEFLATED, GZIP_WINDOW, 8, Z_DEFAULT_STRATEGY) != Z_OK) throw std::bad_alloc();
}
GzipWriter::~GzipWriter() { deflateEnd(&stream->zlib); }

void GzipWriter::Write(ByteView bytes) {
    // zlib counts its input in a uInt, so 3 GiB go in as three pieces.
    for (; !bytes.empty(); bytes = bytes.subspan(std::min<size_t>(bytes.size(), 1 << 30))) {
        stream->Run(bytes.first(std::min<size_t>(bytes.size(), 1 << 30)), Z_NO_FLUSH);
    }
}

Bytes GzipWriter::Finish() {
    stream->Run({}, Z_FINISH);
    return std::move(stream->packed);
}

struct GzipReader::Stream {
    z_stream zlib = {};
    ByteView rest;
    size_t left;  // how much may still be unpacked
    bool ended = false, failed = false;

    size_t Inflate(std::span<uint8_t> to) {
        zlib.next_out = to.data();
        zlib.avail_out = static_cast<uInt>(to.size());
        while (zlib.avail_out > 0 && !ended && !failed) {
            if (zlib.avail_in == 0) {
                size_t part = std::min<size_t>(rest.size(), 1 << 30);
                zlib.next_in = const_cast<Bytef*>(rest.data());
                zlib.avail_in = static_cast<uInt>(part);
                rest = rest.subspan(part);
            }
            int state = inflate(&zlib, Z_NO_FLUSH);
            ended = state == Z_STREAM_END;
            failed = !ended && state != Z_OK;  // no progress without input means that data is missing
        }
        return to.size() - zlib.avail_out;
    }
};

GzipReader::GzipReader(ByteView packed, size_t atMost) : stream(std::make_unique<Stream>()) {
    stream->rest = packed;
    stream->left = atMost;
    if (inflateInit2(&stream->zlib, GZIP_WINDOW) != Z_OK) throw std::bad_alloc();
}
GzipReader::~GzipReader() { inflateEnd(&stream->zlib); }

size_t GzipReader::Read(std::span<uint8_t> to) {
    size_t got = stream->Inflate(to.first(std::min(to.size(), stream->left)));
    stream->left -= got;
    // The limit is reached but the caller wanted more. Trying for one more byte tells data that
    // ends here from data that goes on: with a limit of 100, 100 bytes pass and 101 fail. It also
    // lets inflate read the end of the stream.
    if (stream->left == 0 && got < to.size()) {
        uint8_t more;
        if (stream->Inflate({&more, 1}) > 0) stream->failed = true;
    }
    return got;
}

bool GzipReader::Failed() const { return stream->failed; }

Bytes Gzip::Pack(ByteView bytes) {
    GzipWriter writer;
    writer.Write(bytes);
    return writer.Finish();
}

std::optional<Bytes> Gzip::Unpack(ByteView packed, size_t atMost) {
    GzipReader reader(packed, atMost);
    Bytes bytes;
    for (size_t have = 0;; have = bytes.size()) {
        bytes.resize(have + STEP);
        size_t got = reader.Read(std::span(bytes).subspan(have));
        bytes.resize(have + got);
        // A short piece means the end, the limit or a failure. After exactly STEP bytes another
        // round follows, which may get 0.
        if (got < STEP) break;
    }
    if (reader.Failed()) return std::nullopt;
    return bytes;
}

}  // namespace vantorel
