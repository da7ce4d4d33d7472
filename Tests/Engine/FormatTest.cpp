#include "Engine/Format.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace vantorel;

TEST(Format, Numbers) {
    struct Case {
        FormatArg value;
        const char* format;
        const char* expected;
    };
    const Case CASES[] = {
        {0.1, "", "0.1"},
        {0.1f, "", "0.1"},
        {1.0, "", "1"},
        {-60.0, "", "-60"},
        {1e15, "", "1E+15"},
        {0.00001, "", "1E-05"},
        {1.5e-7f, "", "1.5E-07"},
        {16777216.0f, "", "16777216"},
        {INT64_MIN, "", "-9223372036854775808"},
        {2.5, "F0", "3"},
        {-2.5, "F0", "-3"},
        {0.125f, "F2", "0.13"},
        {1.005, "F2", "1.01"},
        {9.996, "F2", "10.00"},
        {-0.04, "F1", "0.0"},
        {7, "F2", "7.00"},
        {1234567.5, "N0", "1,234,568"},
        {999, "N0", "999"},
        {-1000, "N0", "-1,000"},
        {12345.678, "N2", "12,345.68"},
        {5, "00", "05"},
        {123, "00", "123"},
        {0.5f, "0", "1"},
        {8.25, "0.#", "8.3"},
        {8.0, "0.#", "8"},
        {8.0, "0.0#", "8.0"},
        {8.126, "0.0#", "8.13"},
        {8.1, "0.00", "8.10"},
        {0.04, "0.##", "0.04"},
        {1234567, "#,0", "1,234,567"},
        {0.25, "#.##", ".25"},
        {1.25, "+0.0;-0.0", "+1.3"},
        {-1.25, "+0.0;-0.0", "-1.3"},
        {-0.04, "+0.0;-0.0", "+0.0"},
        {0, "0;-0;none", "none"},
        {3, "0 'm'\\0", "3 m0"},
        {255u, "X4", "00FF"},
        {NAN, "F1", "NaN"},
        {true, "", "True"},
    };
    for (const Case& c : CASES) EXPECT_EQ(ToText(c.value, c.format), c.expected) << c.format;
}

TEST(Format, Texts) {
    EXPECT_EQ(Format("{1}, {0:N0} {{x}}", 12500, "a"), "a, 12,500 {x}");
    EXPECT_EQ(Format("[{0,-6}][{0,6}][{1,5:F1}]", "né", 2.25f), "[né    ][    né][  2.3]");
    EXPECT_EQ(Format("run-{0:yyMMdd-HHmmss}-{1}.vdr", DateTime::Of(2026, 12, 3, 4, 5, 6), 7),
              "run-261203-040506-7.vdr");
    for (const char* broken : {"{0", "}", "{2}", "{-1}", "{}", "{0:Q2}", "{0,x}", "{0,999999999}", "{0,-2147483648}"}) {
        std::vector<FormatArg> values = {1, 2};
        EXPECT_FALSE(TryFormat(broken, values)) << broken;
        EXPECT_EQ(Format(broken, 1, 2), broken);
    }
}

TEST(Format, Parsing) {
    EXPECT_EQ(ParseInt(" +42\r\n"), 42);
    EXPECT_EQ(ParseInt("-2147483648"), INT32_MIN);
    EXPECT_EQ(ParseDouble("-1.5e3"), -1500);
    EXPECT_EQ(ParseDouble(".5"), 0.5);
    for (const char* none : {"", "-", "+-1", "1,000", "1 2", "0x10", "nan", "inf", "1e999", "--1", "1-2"}) {
        EXPECT_FALSE(ParseDouble(none)) << none;
    }
    EXPECT_FALSE(ParseInt("2147483648"));
    EXPECT_FALSE(ParseInt("1.0"));
    for (float value : {0.1f, 1e-30f, 3.4028235e38f, 123456.79f}) EXPECT_EQ(ParseFloat(ToText(value)), value);
}
