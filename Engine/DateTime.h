// Dates and times in ticks of 100 ns since the first of January of year 1, and the spans between them.
//
//     DateTime end = now + TimeSpan::Hours(3);
//     std::string left = Format("{0}:{1:00}", (int)(end - now).TotalHours(), (end - now).MinutePart());
//
// A DateTime doesn't know its time zone: it is UTC unless its name says local. The game asks its clock for the time
// (Clock::Utc); SystemUtc is for that clock.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace vantorel {

struct TimeSpan {
    static constexpr int64_t SECOND = 10'000'000, MINUTE = 60 * SECOND, HOUR = 60 * MINUTE, DAY = 24 * HOUR;

    int64_t ticks = 0;

    static constexpr TimeSpan Days(double n) { return {Whole(n * DAY)}; }
    static constexpr TimeSpan Hours(double n) { return {Whole(n * HOUR)}; }
    static constexpr TimeSpan Minutes(double n) { return {Whole(n * MINUTE)}; }
    static constexpr TimeSpan Seconds(double n) { return {Whole(n * SECOND)}; }

    constexpr double TotalDays() const { return static_cast<double>(ticks) / DAY; }
    constexpr double TotalHours() const { return static_cast<double>(ticks) / HOUR; }
    constexpr double TotalMinutes() const { return static_cast<double>(ticks) / MINUTE; }
    constexpr double TotalSeconds() const { return static_cast<double>(ticks) / SECOND; }

    // What is left beside whole days, hours and minutes; it has the span's sign.
    constexpr int HourPart() const { return static_cast<int>(ticks / HOUR % 24); }
    constexpr int MinutePart() const { return static_cast<int>(ticks / MINUTE % 60); }
    constexpr int SecondPart() const { return static_cast<int>(ticks / SECOND % 60); }

    constexpr auto operator<=>(const TimeSpan&) const = default;
    constexpr TimeSpan operator+(TimeSpan other) const { return {ticks + other.ticks}; }
    constexpr TimeSpan operator-(TimeSpan other) const { return {ticks - other.ticks}; }
    constexpr TimeSpan operator-() const { return {-ticks}; }

private:
    static constexpr int64_t Whole(double n) { return static_cast<int64_t>(n < 0 ? n - 0.5 : n + 0.5); }
};

struct DateTime {
    int64_t ticks = 0;

    // Months and days count from 1. The date must exist.
    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);

    int Year() const;
    int Month() const;
    int Day() const;
    int Hour() const;
    int Minute() const;
    int Second() const;
    int Millisecond() const;
    int Weekday() const;  // 0 is Sunday

    DateTime Date() const;  // the same day at midnight
    DateTime AddDays(double days) const { return *this + TimeSpan::Days(days); }
    static int DaysInMonth(int year, int month);

    constexpr auto operator<=>(const DateTime&) const = default;
    constexpr DateTime operator+(TimeSpan span) const { return {ticks + span.ticks}; }
    constexpr DateTime operator-(TimeSpan span) const { return {ticks - span.ticks}; }
    constexpr TimeSpan operator-(DateTime other) const { return {ticks - other.ticks}; }

    static DateTime SystemUtc();  // the computer's clock
    DateTime ToLocal() const;     // from UTC to the computer's time zone
    static DateTime FromUnix(double seconds);
    double ToUnix() const;

    // "2026-10-01T07:00:00.000Z": always UTC, always three decimals.
    std::string Rfc3339() const;
    // Any RFC 3339 time, with or without decimals, at any offset (none counts as UTC).
    static std::optional<DateTime> ParseRfc3339(std::string_view text);
    // "Thu, 01 Oct 2026 07:00:00 GMT", as web servers write it.
    static std::optional<DateTime> ParseHttp(std::string_view text);

    // With yyyy yy MMMM MMM MM M dddd ddd dd d HH H mm m ss s fff; letters in '…' and all other characters as they
    // stand.
    std::string Text(std::string_view pattern) const;
};

}  // namespace vantorel
