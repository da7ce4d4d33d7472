#include <gtest/gtest.h>

#include <random>

#include "Engine/Gzip.h"
#include "Engine/Hash.h"

using namespace vantorel;

static Bytes Noise(size_t count) {
    std::mt19937 random(7);
    Bytes bytes(count);
    for (uint8_t& byte : bytes) byte = random() % 5;
    return bytes;
}

TEST(Gzip, GoesThereAndBack) {
    for (size_t size : {0, 1, 65536, 300000}) {
        Bytes bytes = Noise(size), packed = Gzip::Pack(bytes);
        EXPECT_EQ(Gzip::Unpack(packed, size), bytes);
        EXPECT_FALSE(Gzip::Unpack(ByteView(packed).first(packed.size() - 1), size));
        EXPECT_EQ(Gzip::Unpack(packed, size / 2).has_value(), size == 0) << "larger than allowed";
    }
    EXPECT_FALSE(Gzip::Unpack(ViewOf("plain text, not packed"), 1000));
    Bytes damaged = Gzip::Pack(Noise(1000));
    damaged[damaged.size() / 2] ^= 0x40;
    EXPECT_FALSE(Gzip::Unpack(damaged, 2000));
}

TEST(Gzip, InSteps) {
    Bytes bytes = Noise(100000);
    GzipWriter writer;
    for (size_t i = 0; i < bytes.size(); i += 10000) writer.Write(ByteView(bytes).subspan(i, 10000));
    Bytes packed = writer.Finish();
    // What lies behind the part that is read may be missing.
    GzipReader reader(ByteView(packed).first(packed.size() - 8), bytes.size());
    Bytes part(50000);
    ASSERT_EQ(reader.Read(part), part.size());
    EXPECT_TRUE(std::equal(part.begin(), part.end(), bytes.begin()));
    EXPECT_FALSE(reader.Failed());
}

TEST(Hash, KnownDigest) { EXPECT_EQ(HexText(Sha1(ViewOf("abc"))), "a9993e364706816aba3e25717850c26c9cd0d89d"); }

TEST(Hash, Base64InBothAlphabets) {
    struct Case {
        std::string_view bytes, standard, url;
    };
    for (const Case& c : {Case{"", "", ""}, Case{"f", "Zg==", "Zg"}, Case{"fo", "Zm8=", "Zm8"},
                          Case{"foo", "Zm9v", "Zm9v"}, Case{"\xfb\xff\xfe", "+//+", "-__-"}}) {
        EXPECT_EQ(Base64(ViewOf(c.bytes)), c.standard);
        for (std::string_view text : {c.standard, c.url}) EXPECT_EQ(TextOf(*ParseBase64(text)), c.bytes);
    }
    for (const char* none : {"Z", "Zg=", "Z===", "Zm9v=", "Zm 9v", "Zg==Zg=="}) EXPECT_FALSE(ParseBase64(none)) << none;
}

TEST(Hash, RandomBytesDiffer) { EXPECT_NE(RandomBytes(16), RandomBytes(16)); }
