#include "Engine/DateTime.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "Engine/Format.h"

namespace vantorel {

namespace chrono = std::chrono;

static constexpr int64_t UNIX_START = 719162 * TimeSpan::DAY;  // 1970-01-01
static constexpr std::string_view MONTHS[] = {"January", "February", "March",     "April",   "May",      "June",
                                              "July",    "August",   "September", "October", "November", "December"};
static constexpr std::string_view WEEKDAYS[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                                "Thursday", "Friday", "Saturday"};

static int64_t FloorDiv(int64_t a, int64_t b) { return a / b - (a % b < 0 ? 1 : 0); }

static chrono::sys_days DaysOf(DateTime t) {
    return chrono::sys_days(chrono::days(FloorDiv(t.ticks - UNIX_START, TimeSpan::DAY)));
}
static chrono::year_month_day CalendarOf(DateTime t) { return DaysOf(t); }

static int64_t TicksOf(chrono::sys_days days) { return UNIX_START + days.time_since_epoch().count() * TimeSpan::DAY; }

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second, int millisecond) {
    chrono::year_month_day date{chrono::year(year), chrono::month(month), chrono::day(day)};
    return {TicksOf(date) + hour * TimeSpan::HOUR + minute * TimeSpan::MINUTE + second * TimeSpan::SECOND +
            millisecond * (TimeSpan::SECOND / 1000)};
}

int DateTime::Year() const { return static_cast<int>(CalendarOf(*this).year()); }
int DateTime::Month() const { return static_cast<int>(static_cast<unsigned>(CalendarOf(*this).month())); }
int DateTime::Day() const { return static_cast<int>(static_cast<unsigned>(CalendarOf(*this).day())); }
int DateTime::Hour() const { return (*this - Date()).HourPart(); }
int DateTime::Minute() const { return (*this - Date()).MinutePart(); }
int DateTime::Second() const { return (*this - Date()).SecondPart(); }
int DateTime::Millisecond() const {
    return static_cast<int>((*this - Date()).ticks % TimeSpan::SECOND / (TimeSpan::SECOND / 1000));
}
int DateTime::Weekday() const { return static_cast<int>(chrono::weekday(DaysOf(*this)).c_encoding()); }

DateTime DateTime::Date() const { return {FloorDiv(ticks, TimeSpan::DAY) * TimeSpan::DAY}; }

int DateTime::DaysInMonth(int year, int month) {
    auto last = chrono::year(year) / chrono::month(month) / chrono::last;
    return static_cast<int>(static_cast<unsigned>(last.day()));
}

DateTime DateTime::SystemUtc() {
    auto since = chrono::system_clock::now().time_since_epoch();
    return {UNIX_START +
            chrono::duration_cast<chrono::duration<int64_t, std::ratio<1, TimeSpan::SECOND>>>(since).count()};
}

DateTime DateTime::ToLocal() const {
    std::time_t seconds = FloorDiv(ticks - UNIX_START, TimeSpan::SECOND);
    std::tm local = {};
    localtime_r(&seconds, &local);
    return *this + TimeSpan{local.tm_gmtoff * TimeSpan::SECOND};
}

DateTime DateTime::FromUnix(double seconds) { return DateTime{UNIX_START} + TimeSpan::Seconds(seconds); }
double DateTime::ToUnix() const { return (*this - DateTime{UNIX_START}).TotalSeconds(); }

std::string DateTime::Rfc3339() const { return Text("yyyy-MM-dd'T'HH:mm:ss.fff'Z'"); }

namespace {

// Reads a text from the front; once something doesn't fit, it stays failed.
struct DateReader {
    std::string_view rest;
    bool good = true;

    int Number(size_t digits) {
        int value = 0;
        for (size_t i = 0; i < digits; i++) {
            bool digit = i < rest.size() && rest[i] >= '0' && rest[i] <= '9';
            good = good && digit;
            if (good) value = value * 10 + (rest[i] - '0');
        }
        rest.remove_prefix(std::min(digits, rest.size()));
        return value;
    }
    bool Next(std::string_view letters) {
        bool found = !rest.empty() && letters.find(rest[0]) != letters.npos;
        if (found) rest.remove_prefix(1);
        return found;
    }
    void Expect(std::string_view letters) { good = Next(letters) && good; }
    // The number of the name that comes next, by its first three letters, from 0.
    int Name(std::span<const std::string_view> names) {
        for (size_t i = 0; i < names.size(); i++) {
            if (!rest.starts_with(names[i].substr(0, 3))) continue;
            rest.remove_prefix(3);
            return static_cast<int>(i);
        }
        good = false;
        return 0;
    }
    std::optional<DateTime> Finish(int year, int month, int day, int hour, int minute, int second) const {
        // A leap second counts as the second before it.
        bool exists = year >= 1 && month >= 1 && month <= 12 && day >= 1 && hour < 24 && minute < 60 && second <= 60;
        if (!good || !exists || day > DateTime::DaysInMonth(year, month)) return std::nullopt;
        return DateTime::Of(year, month, day, hour, minute, std::min(second, 59));
    }
};

}  // namespace

std::optional<DateTime> DateTime::ParseRfc3339(std::string_view text) {
    DateReader in{text};
    int year = in.Number(4);
    in.Expect("-");
    int month = in.Number(2);
    in.Expect("-");
    int day = in.Number(2);
    in.Expect("Tt ");
    int hour = in.Number(2);
    in.Expect(":");
    int minute = in.Number(2);
    in.Expect(":");
    int second = in.Number(2);
    TimeSpan fraction;
    if (in.Next(".")) {
        int64_t unit = TimeSpan::SECOND / 10;
        if (in.rest.empty() || in.rest[0] < '0' || in.rest[0] > '9') return std::nullopt;
        for (; !in.rest.empty() && in.rest[0] >= '0' && in.rest[0] <= '9'; unit /= 10)
            fraction.ticks += in.Number(1) * unit;
    }
    TimeSpan ahead;
    if (!in.Next("Zz") && !in.rest.empty()) {
        bool behind = in.rest[0] == '-';
        in.Expect("+-");
        int hours = in.Number(2);
        in.Expect(":");
        int minutes = in.Number(2);
        in.good = in.good && hours < 24 && minutes < 60;
        ahead = {(hours * TimeSpan::HOUR + minutes * TimeSpan::MINUTE) * (behind ? -1 : 1)};
    }
    if (!in.rest.empty()) return std::nullopt;
    std::optional<DateTime> whole = in.Finish(year, month, day, hour, minute, second);
    if (whole) whole = *whole + fraction - ahead;
    return whole;
}

std::optional<DateTime> DateTime::ParseHttp(std::string_view text) {
    DateReader in{text};
    int weekday = in.Name(WEEKDAYS);
    in.Expect(",");
    in.Expect(" ");
    int day = in.Number(2);
    in.Expect(" ");
    int month = in.Name(MONTHS) + 1;
    in.Expect(" ");
    int year = in.Number(4);
    in.Expect(" ");
    int hour = in.Number(2);
    in.Expect(":");
    int minute = in.Number(2);
    in.Expect(":");
    int second = in.Number(2);
    if (in.rest != " GMT") return std::nullopt;
    std::optional<DateTime> time = in.Finish(year, month, day, hour, minute, second);
    return time && time->Weekday() == weekday ? time : std::nullopt;
}

std::string DateTime::Text(std::string_view pattern) const {
    std::string text;
    for (size_t i = 0, run; i < pattern.size(); i += run) {
        char letter = pattern[i];
        if (letter == '\'') {
            size_t end = std::min(pattern.find('\'', i + 1), pattern.size());
            text += pattern.substr(i + 1, end - i - 1);
            run = end - i + 1;
            continue;
        }
        run = std::min(pattern.find_first_not_of(letter, i), pattern.size()) - i;
        auto number = [&](int value) { text += ToText(value, run > 1 ? "00" : "0"); };
        switch (letter) {
            case 'y':
                text += run > 2 ? ToText(Year(), "0000") : ToText(Year() % 100, "00");
                break;
            case 'M':
                if (run > 2)
                    text += run > 3 ? MONTHS[Month() - 1] : MONTHS[Month() - 1].substr(0, 3);
                else
                    number(Month());
                break;
            case 'd':
                if (run > 2)
                    text += run > 3 ? WEEKDAYS[Weekday()] : WEEKDAYS[Weekday()].substr(0, 3);
                else
                    number(Day());
                break;
            case 'H':
                number(Hour());
                break;
            case 'm':
                number(Minute());
                break;
            case 's':
                number(Second());
                break;
            case 'f':
                text += ToText(Millisecond(), "000").substr(0, run);
                break;
            default:
                text.append(run, letter);
        }
    }
    return text;
}

}  // namespace vantorel
