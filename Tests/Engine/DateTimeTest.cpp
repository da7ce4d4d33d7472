#include "Engine/DateTime.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

using namespace vantorel;

TEST(DateTime, Calendar) {
    DateTime time = DateTime::Of(2026, 10, 1, 7, 30, 15, 250);
    EXPECT_EQ(time.ticks, 639'264'366'152'500'000);
    EXPECT_EQ(time.Text("yyyy-MM-dd HH:mm:ss.fff ddd d MMM yy"), "2026-10-01 07:30:15.250 Thu 1 Oct 26");
    EXPECT_EQ(DateTime{}.Text("yyyy-MM-dd"), "0001-01-01");

    EXPECT_EQ(DateTime::Of(2026, 12, 31).AddDays(1.5), DateTime::Of(2027, 1, 1, 12));
    EXPECT_EQ((DateTime::Of(2026, 3, 2) - DateTime::Of(2026, 3, 1, 22, 30)).TotalMinutes(), 90);
}

TEST(DateTime, Rfc3339) {
    DateTime time = DateTime::Of(2026, 10, 1, 7, 0, 0, 5);
    EXPECT_EQ(time.Rfc3339(), "2026-10-01T07:00:00.005Z");
    struct Case {
        const char* text;
        int64_t ticksLater;
    };
    for (const Case& c : {Case{"2026-10-01T07:00:00.005Z", 0}, Case{"2026-10-01T09:00:00.005+02:00", 0},
                          Case{"2026-10-01T01:30:00.005-05:30", 0}, Case{"2026-10-01T07:00:00.005123456Z", 1234},
                          Case{"2026-10-01T07:00:00.005", 0}, Case{"2026-10-01T07:00:00Z", -50'000}}) {
        std::optional<DateTime> read = DateTime::ParseRfc3339(c.text);
        ASSERT_TRUE(read) << c.text;
        EXPECT_EQ((*read - time).ticks, c.ticksLater) << c.text;
    }
    for (const char* none : {"", "2026-10-01", "2026-13-01T00:00:00Z", "2026-02-29T00:00:00Z", "2026-10-01T24:00:00Z",
                             "2026-10-01T07:00:00.Z", "2026-10-01T07:00:00Zx", "2026-10-01T07:00:00+2"}) {
        EXPECT_FALSE(DateTime::ParseRfc3339(none)) << none;
    }
}

TEST(DateTime, WebServersDate) {
    EXPECT_EQ(DateTime::ParseHttp("Thu, 01 Oct 2026 07:00:09 GMT"), DateTime::Of(2026, 10, 1, 7, 0, 9));
    for (const char* none : {"", "Fri, 01 Oct 2026 07:00:09 GMT", "Thu, 1 Oct 2026 07:00:09 GMT",
                             "Thu, 01 Oct 2026 07:00:09 UTC", "Thursday, 01-Oct-26 07:00:09 GMT"}) {
        EXPECT_FALSE(DateTime::ParseHttp(none)) << none;
    }
}

TEST(DateTime, LocalTimeKnowsSummer) {
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    DateTime winter = DateTime::Of(2026, 1, 10, 12), summer = DateTime::Of(2026, 7, 10, 12, 0, 0, 7);
    EXPECT_EQ(winter.ToLocal().Hour(), 13);
    EXPECT_EQ(summer.ToLocal().Hour(), 14);
    unsetenv("TZ");
    tzset();
}
