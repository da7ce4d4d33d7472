#include "Runtime/Online/Json.h"

#include <gtest/gtest.h>

#include <limits>

using namespace vantorel;

TEST(Json, ReadsValuesAndCharacters) {
    Json::Value v =
        Json::Parse(R"( {"a":1,"a":2,"list":[true,.5,+5,"x"],"text":"\u00e9\ud83e\udd96\ud83e!\n","no":null} )");
    EXPECT_EQ(std::get<double>(*Json::Get(v, "a")), 2);  // the last one counts
    EXPECT_EQ(*Json::Text(v, "text"), "é🦖\uFFFD!\n");
    const Json::Array& list = *Json::Arr(v, "list");
    ASSERT_EQ(list.size(), 4u);
    EXPECT_EQ(std::get<double>(list[1]), 0.5);
    EXPECT_EQ(Json::Text(v, "a"), nullptr);
    EXPECT_EQ(Json::Get(v, "no"), nullptr);
    EXPECT_EQ(Json::Get(list[0], "a"), nullptr);
}

TEST(Json, WhatIsBrokenIsAbsent) {
    for (const char* text : {"", "  ", "1 2", "[1,2,]", "[1 2]", "[1", "{\"a\":1", "{a:1}", "{\"a\" 1}", "1-2", "--1",
                             "TRUE", "\"abc", "\"\\x\"", "\"\\u12\"", "\"\\u12g4\"", "\"\\", "{\"a\":1}x"})
        EXPECT_FALSE(Json::Parse(text)) << text;

    auto nested = [](int levels) { return std::string(levels, '[') + std::string(levels, ']'); };
    EXPECT_TRUE(Json::Parse(nested(65)));  // the innermost one stands 64 levels below the outermost
    EXPECT_FALSE(Json::Parse(nested(66)));
}

TEST(Json, Writes) {
    EXPECT_EQ(Json::Quote("a\"\\\n\b/é"), "\"a\\\"\\\\\\n\\u0008/é\"");
    EXPECT_EQ(Json::Num(100), "100");
    EXPECT_EQ(Json::Num(0.1), "0.1");
    EXPECT_EQ(Json::Num(std::numeric_limits<double>::quiet_NaN()), "0");
}
