#include "Engine/Unicode.h"

#include <gtest/gtest.h>

using namespace vantorel;

TEST(Unicode, BrokenBytesBecomeReplacementsAndTheRestStays) {
    struct Case {
        const char* bytes;
        const char* valid;
        size_t units;
    };
    for (const Case& c : {
             Case{"aé漢🦖", "aé漢🦖", 5}, Case{"\xC3(", "\xEF\xBF\xBD(", 2},  // cut short by another character
             Case{"a\xF0\x9F\xA6", "a\xEF\xBF\xBD", 2},                               // cut short by the end
             Case{"\xC0\x80", "\xEF\xBF\xBD\xEF\xBF\xBD", 2},                         // longer than need be
             Case{"\xED\xA0\x80", "\xEF\xBF\xBD", 1},                                 // half of a pair
         }) {
        EXPECT_EQ(Unicode::Valid(c.bytes), c.valid);
        EXPECT_EQ(Unicode::Utf16Length(c.bytes), c.units) << c.valid;
    }
}
