// Numbers and dates as texts and back, the same on every phone whatever its language.
#pragma once
#include <concepts>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

#include "engine/core/Base.h"

namespace engine {

// The shortest usual form: 7 significant digits for a float, 15 for a double, "-1E+16" for the very large.
std::string ToText(float number);
std::string ToText(double number);
std::string ToText(std::int64_t number);
inline std::string ToText(int number) { return ToText(std::int64_t(number)); }

// By pattern: "N0" or "n2" (thousands), "D2" (leading zeros), "F1", "0.##", "00", "#,##0.0"; halves go to even.
std::string ToText(double number, std::string_view pattern);

// One thing to put into a text.
struct Part {
    std::string text;
    double number = 0;
    bool isNumber = false;
    Part(std::string_view text) : text(text) {}
    Part(const std::string& text) : text(text) {}
    Part(const char* text) : text(text) {}
    template <class T>
    requires std::is_arithmetic_v<T> Part(T number) : text(Plain(number)), number(double(number)), isNumber(true) {}

private:
    template <class T>
    static std::string Plain(T number) {
        if constexpr (std::same_as<T, bool>)
            return number ? "True" : "False";
        else if constexpr (std::integral<T>)
            return ToText(std::int64_t(number));
        else
            return ToText(number);
    }
};

// Format("{0} / {1:N0}", name, gold). A number without its thing stays as it is written.
std::string FormatParts(std::string_view pattern, std::initializer_list<Part> parts);
template <class... T>
std::string Format(std::string_view pattern, const T&... parts) {
    return FormatParts(pattern, {Part(parts)...});
}

// Strict: fail with one sentence. Blanks around and a sign are taken.
int ParseInt(std::string_view text);
std::int64_t ParseLong(std::string_view text);
double ParseDouble(std::string_view text);
// Lenient: 0 for what is no number.
int ToIntOr0(std::string_view text);
double ToDoubleOr0(std::string_view text);

List<std::string> Split(std::string_view text, char between);

struct TimeSpan {
    std::int64_t milliseconds = 0;
    static TimeSpan FromSeconds(double seconds) { return {std::int64_t(seconds * 1000)}; }
    double TotalSeconds() const { return double(milliseconds) / 1000; }
    double TotalMinutes() const { return TotalSeconds() / 60; }
    double TotalHours() const { return TotalSeconds() / 3600; }
    double TotalDays() const { return TotalSeconds() / 86400; }
    int Days() const { return int(milliseconds / 86400000); }
    int Hours() const { return int(milliseconds / 3600000 % 24); }
    int Minutes() const { return int(milliseconds / 60000 % 60); }
    int Seconds() const { return int(milliseconds / 1000 % 60); }
    std::string ToString() const;  // "[-][d.]hh:mm:ss"
    auto operator<=>(const TimeSpan&) const = default;
};

// A date and time of day without a zone.
struct DateTime {
    std::int64_t milliseconds = 0;  // since 1970

    static DateTime Now();
    static DateTime UtcNow();
    static void SetClock(std::function<DateTime()> now);  // for tests
    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
    static DateTime Parse(std::string_view text);  // "yyyy-MM-dd HH:mm:ss", "/" as well, the time may be left out
    static bool TryParse(std::string_view text, DateTime& date);

    int Year() const;
    int Month() const;
    int Day() const;
    int DayOfWeek() const;  // 0 is Sunday
    int Hour() const;
    int Minute() const;
    int Second() const;
    DateTime Date() const;  // at midnight
    std::string ToString(std::string_view pattern = "yyyy-MM-dd HH:mm:ss") const;
    DateTime AddSeconds(double seconds) const { return {milliseconds + std::int64_t(seconds * 1000)}; }
    DateTime AddDays(double days) const { return AddSeconds(days * 86400); }
    TimeSpan operator-(DateTime other) const { return {milliseconds - other.milliseconds}; }
    DateTime operator+(TimeSpan span) const { return {milliseconds + span.milliseconds}; }
    auto operator<=>(const DateTime&) const = default;
};

}  // namespace engine
