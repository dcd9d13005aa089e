// Turns numbers and dates into text and back, in the same way on every phone, whatever its language.
#pragma once
#include <concepts>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>

#include "engine/core/Base.h"

namespace engine {

// Writes at most 7 significant digits of a float and 15 of a double. Very large and very small numbers get an exponent,
// as in "-1E+16".
std::string ToText(float number);
std::string ToText(double number);
template <std::integral T>
std::string ToText(T number) {
    if constexpr (std::same_as<T, bool>) return number ? "True" : "False";
    return std::to_string(number);
}

// Writes a number by a pattern: "N0" or "n2" (thousands), "D2" (leading zeros), "F1", "0.##", "00", "#,##0.0". Halves
// are rounded to the even neighbour.
std::string ToText(double number, std::string_view pattern);
std::string IntegerToText(std::int64_t number, std::string_view pattern);
template <std::integral T>
std::string ToText(T number, std::string_view pattern) {
    return IntegerToText(std::int64_t(number), pattern);
}

// These throw if the text is not such a number. Blanks around it and a sign are allowed.
int ParseInt(std::string_view text);
std::int64_t ParseLong(std::string_view text);
double ParseDouble(std::string_view text);
// These return 0 if the text is not a number.
int ToIntOr0(std::string_view text);
double ToDoubleOr0(std::string_view text);

List<std::string> Split(std::string_view text, char separator);
// Returns the character at `position`, and moves `position` behind it. A byte that is no valid UTF-8 is returned as it
// is.
char32_t NextLetter(std::string_view text, std::size_t& position);

struct TimeSpan {
    std::int64_t milliseconds = 0;
    static TimeSpan FromSeconds(double seconds);
    static TimeSpan Parse(std::string_view text);  // reads "[-][d.]hh:mm[:ss[.fff]]" or a number of days
    static bool TryParse(std::string_view text, TimeSpan& span);
    double TotalSeconds() const { return double(milliseconds) / 1000; }
    double TotalMinutes() const { return TotalSeconds() / 60; }
    double TotalHours() const { return TotalSeconds() / 3600; }
    double TotalDays() const { return TotalSeconds() / 86400; }
    int Days() const { return int(milliseconds / 86400000); }
    int Hours() const { return int(milliseconds / 3600000 % 24); }
    int Minutes() const { return int(milliseconds / 60000 % 60); }
    int Seconds() const { return int(milliseconds / 1000 % 60); }
    std::string ToString() const;                          // written as "[-][d.]hh:mm:ss"
    std::string ToString(std::string_view pattern) const;  // a pattern like "hh\:mm\:ss\:ff" or "%d"
    TimeSpan operator+(TimeSpan other) const { return {milliseconds + other.milliseconds}; }
    TimeSpan operator-(TimeSpan other) const { return {milliseconds - other.milliseconds}; }
    auto operator<=>(const TimeSpan&) const = default;
};

// A date and time of day without a zone.
struct DateTime {
    std::int64_t milliseconds = 0;  // since 1970

    static DateTime Now();
    static DateTime UtcNow();
    static void SetClock(std::function<DateTime()> now);  // for tests
    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    // Read the usual forms, such as "2027-01-31 16:30:00", "2027/1/31", "1/31/2027 4:30:00 PM", "31.1.2027 16:30" and
    // "2027-01-31T16:30:00+09:00". A zone has no effect. Of "1/2/2027", the first number is the month.
    static DateTime Parse(std::string_view text);
    static bool TryParse(std::string_view text, DateTime& date);

    int Year() const;
    int Month() const;
    int Day() const;
    int DayOfWeek() const;  // 0 is Sunday
    int Hour() const;
    int Minute() const;
    int Second() const;
    DateTime Date() const;  // the same day at midnight
    std::string ToString(std::string_view pattern = "yyyy-MM-dd HH:mm:ss") const;
    DateTime AddSeconds(double seconds) const { return *this + TimeSpan::FromSeconds(seconds); }
    DateTime AddDays(double days) const { return AddSeconds(days * 86400); }
    TimeSpan operator-(DateTime other) const { return {milliseconds - other.milliseconds}; }
    DateTime operator+(TimeSpan span) const { return {milliseconds + span.milliseconds}; }
    auto operator<=>(const DateTime&) const = default;
};

// A value for `Format`. It holds only a view of a text, so it must not outlive the call.
struct FormatArgument {
    std::variant<std::string_view, std::int64_t, float, double, TimeSpan, DateTime> thing;
    FormatArgument(std::string_view text) : thing(text) {}
    FormatArgument(const std::string& text) : thing(std::string_view(text)) {}
    FormatArgument(const char* text) : thing(std::string_view(text)) {}
    FormatArgument(bool yes) : thing(std::string_view(yes ? "True" : "False")) {}
    template <std::integral T>
    FormatArgument(T number) : thing(std::int64_t(number)) {}
    FormatArgument(float number) : thing(number) {}
    FormatArgument(double number) : thing(number) {}
    FormatArgument(TimeSpan span) : thing(span) {}
    FormatArgument(DateTime date) : thing(date) {}
};

// Fills in the placeholders of a pattern, as in Format("{0} / {1:N0}", name, gold). "{0,5}" fills the value up with
// blanks to 5 characters. A placeholder whose value is missing stays in the text.
std::string FormatWithArguments(std::string_view pattern, std::initializer_list<FormatArgument> parts);
template <class... T>
std::string Format(std::string_view pattern, const T&... parts) {
    return FormatWithArguments(pattern, {FormatArgument(parts)...});
}

}  // namespace engine
