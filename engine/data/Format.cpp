#include "engine/data/Format.h"

#include <charconv>
#include <chrono>
#include <cmath>
#include <ctime>

#include "engine/core/Math.h"
#include "engine/text/PlayerText.h"

namespace engine {

// --- Numbers to texts

static std::string General(double number, int digits) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
    if (number == 0) return "0";
    char text[40];
    auto end = std::to_chars(text, text + sizeof text, number, std::chars_format::scientific, digits - 1).ptr;
    std::string_view all(text, std::size_t(end - text));
    std::string result;
    if (all[0] == '-') {
        result = "-";
        all.remove_prefix(1);
    }
    std::size_t e = all.find('e');
    int exponent = 0;
    std::from_chars(all.data() + e + (all[e + 1] == '+' ? 2 : 1), all.data() + all.size(), exponent);
    std::string mantissa(1, all[0]);
    if (e > 2) mantissa += all.substr(2, e - 2);
    mantissa.erase(mantissa.find_last_not_of('0') + 1);
    if (exponent >= digits || exponent < -4) {
        result += mantissa[0];
        if (mantissa.size() > 1) result += "." + mantissa.substr(1);
        std::string power = std::to_string(std::abs(exponent));
        if (power.size() < 2) power.insert(0, "0");
        return result + (exponent < 0 ? "E-" : "E+") + power;
    }
    if (exponent < 0) return result + "0." + std::string(std::size_t(-exponent - 1), '0') + mantissa;
    std::size_t whole = std::size_t(exponent) + 1;
    if (mantissa.size() <= whole) return result + mantissa + std::string(whole - mantissa.size(), '0');
    return result + mantissa.substr(0, whole) + "." + mantissa.substr(whole);
}

std::string ToText(float number) { return General(double(number), 7); }
std::string ToText(double number) {
    if (std::fabs(number) < 1e15 && number == std::trunc(number))
        return ToText(std::int64_t(number));  // quicker, and most numbers are whole
    return General(number, 15);
}

static void Group(std::string& text) {
    std::size_t at = std::min(text.find('.'), text.size());
    while (at > 3) {
        at -= 3;
        text.insert(at, ",");
    }
}

static std::string Sign(bool negative, const std::string& text) {
    return negative && text.find_first_of("123456789") != text.npos ? "-" + text : text;
}

// `fixed(n)` returns the number without its sign and with n decimals.
template <class Fixed>
static std::string FormatNumber(bool negative, Fixed fixed, std::string_view pattern) {
    constexpr int most = 50;  // a limit, because patterns come from servers, too
    char kind = char(std::tolower(static_cast<unsigned char>(pattern[0])));
    int digits = -1;
    std::string_view rest = pattern.substr(1);
    if (rest.empty() ||
        std::from_chars(rest.data(), rest.data() + rest.size(), digits).ptr == rest.data() + rest.size()) {
        digits = std::min(digits, most);
        if (kind == 'n' || kind == 'f' || kind == 'c') {  // 'c' is currency, written without a symbol
            std::string text = fixed(digits < 0 ? 2 : digits);
            if (kind == 'c' && digits < 0 && text.ends_with(".00")) text.resize(text.size() - 3);
            if (kind != 'f') Group(text);
            return Sign(negative, text);
        }
        if (kind == 'd') {
            std::string text = fixed(0);
            if (int(text.size()) < digits) text.insert(0, std::size_t(digits) - text.size(), '0');
            return Sign(negative, text);
        }
    }
    // Otherwise the pattern is written digit by digit, like "#,##0.0#", with plain characters before and after it.
    std::size_t from = pattern.find_first_of("0#"), to = pattern.find_last_of("0#") + 1;
    if (from == pattern.npos) return std::string(pattern);
    std::string_view picture = pattern.substr(from, to - from);
    std::size_t point = std::min(picture.find('.'), picture.size());
    std::string_view whole = picture.substr(0, point), part = picture.substr(std::min(point + 1, picture.size()));
    std::string text = fixed(std::min(int(part.size()), most));
    auto sure = std::size_t(std::count(part.begin(), part.end(), '0'));
    if (text.find('.') != text.npos) {
        while (text.size() - text.find('.') - 1 > sure && text.back() == '0') text.pop_back();
        if (text.back() == '.') text.pop_back();
    }
    auto zeros = std::size_t(std::count(whole.begin(), whole.end(), '0')),
         length = std::min(text.find('.'), text.size());
    if (length < zeros) text.insert(0, zeros - length, '0');
    if (zeros == 0 && text[0] == '0') text.erase(0, 1);
    if (whole.find(',') != whole.npos) Group(text);
    return Sign(negative, std::string(pattern.substr(0, from)) + text + std::string(pattern.substr(to)));
}

std::string ToText(double number, std::string_view pattern) {
    if (pattern.empty() || !std::isfinite(number)) return ToText(number);
    if (pattern[0] == 'D' || pattern[0] == 'd') number = std::trunc(number);
    if (pattern.find('%') != pattern.npos) number *= 100;
    auto fixed = [number](int decimals) {
        char text[400];
        return std::string(
            text, std::to_chars(text, text + sizeof text, std::fabs(number), std::chars_format::fixed, decimals).ptr);
    };
    return FormatNumber(number < 0, fixed, pattern);
}

std::string IntegerToText(std::int64_t number, std::string_view pattern) {
    if (pattern.empty()) return ToText(number);
    if (pattern.find('%') != pattern.npos) return ToText(double(number), pattern);
    auto fixed = [number](int decimals) {
        std::string text = std::to_string(number);
        if (number < 0) text.erase(0, 1);
        if (decimals > 0) {
            text += '.';
            text.append(std::size_t(decimals), '0');
        }
        return text;
    };
    return FormatNumber(number < 0, fixed, pattern);
}

static std::string Write(const FormatArgument& part, std::string_view pattern) {
    return std::visit(
        [pattern]<class T>(const T& thing) -> std::string {
            if constexpr (std::same_as<T, std::string_view>)
                return std::string(thing);
            else if constexpr (std::same_as<T, float>)
                return pattern.empty() ? ToText(thing) : ToText(double(thing), pattern);
            else if constexpr (std::is_arithmetic_v<T>)
                return ToText(thing, pattern);
            else
                return pattern.empty() ? thing.ToString() : thing.ToString(pattern);
        },
        part.thing);
}

static std::string ReplacePlaceholders(std::string_view pattern, std::span<const FormatArgument> parts) {
    std::string text;
    for (std::size_t at = 0; at < pattern.size();) {
        char c = pattern[at];
        if ((c == '{' || c == '}') && at + 1 < pattern.size() && pattern[at + 1] == c) {
            text += c;
            at += 2;
            continue;
        }
        if (std::size_t close = c == '{' ? pattern.find('}', at) : pattern.npos; close != pattern.npos) {
            std::size_t index = parts.size();
            int width = 0;
            const char *end = pattern.data() + close, *next = std::from_chars(&pattern[at] + 1, end, index).ptr;
            if (*next == ',') next = std::from_chars(next + 1, end, width).ptr;
            if (index < parts.size() && (next == end || *next == ':')) {
                std::string one = Write(parts[index], {next == end ? end : next + 1, end});
                auto missing = std::size_t(std::max(std::min(std::abs(width), 100) - int(one.size()), 0));
                one.insert(width > 0 ? 0 : one.size(), missing, ' ');
                text += one;
                at = close + 1;
                continue;
            }
        }
        text += c;
        at++;
    }
    return text;
}

std::string FormatWithArguments(std::string_view pattern, std::initializer_list<FormatArgument> parts) {
    return ReplacePlaceholders(pattern, {parts.begin(), parts.size()});
}
std::string FillPlaceholders(std::string_view pattern, const List<std::string>& parts) {
    return ReplacePlaceholders(pattern, std::vector<FormatArgument>(parts.begin(), parts.end()));
}

// --- Texts to numbers

static std::string_view Trim(std::string_view text) {
    auto from = text.find_first_not_of(" \t\r\n");
    if (from == text.npos) return {};
    text = text.substr(from, text.find_last_not_of(" \t\r\n") - from + 1);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    return text;
}

template <class T>
static bool Read(std::string_view text, T& number) {
    text = Trim(text);
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || text.empty()) return false;
    if constexpr (std::floating_point<T>) return std::isfinite(number);  // from_chars also reads "nan" and "infinity"
    return true;
}

template <class T>
static T ParseOrFail(std::string_view text) {
    T number;
    if (!Read(text, number)) Fail("\"" + std::string(text) + "\" is no number that fits here");
    return number;
}
int ParseInt(std::string_view text) { return ParseOrFail<int>(text); }
std::int64_t ParseLong(std::string_view text) { return ParseOrFail<std::int64_t>(text); }
double ParseDouble(std::string_view text) { return ParseOrFail<double>(text); }
int ToIntOr0(std::string_view text) { return ToInt(ToDoubleOr0(text)); }
double ToDoubleOr0(std::string_view text) {
    double number;
    return Read(text, number) ? number : 0;
}

List<std::string> Split(std::string_view text, char separator) {
    List<std::string> parts;
    while (true) {
        std::size_t end = text.find(separator);
        parts.emplace_back(text.substr(0, end));
        if (end == text.npos) return parts;
        text.remove_prefix(end + 1);
    }
}

// --- Dates

namespace {
using namespace std::chrono;
constexpr std::int64_t day = 86400000;

std::int64_t Floor(std::int64_t value, std::int64_t unit) { return value / unit - (value % unit < 0); }
year_month_day ToCalendarDate(std::int64_t milliseconds) { return sys_days(days(Floor(milliseconds, day))); }
std::int64_t MillisecondsSinceMidnight(std::int64_t milliseconds) {
    return milliseconds - Floor(milliseconds, day) * day;
}
std::function<DateTime()> clockForTests;

std::string PadWithZeros(std::int64_t number, std::size_t width) {
    std::string text = std::to_string(number);
    return text.size() < width ? std::string(width - text.size(), '0') + text : text;
}
}  // namespace

TimeSpan TimeSpan::FromSeconds(double seconds) { return {ToLong(Clamp(seconds, -9e11, 9e11) * 1000)}; }

std::string TimeSpan::ToString() const {
    std::string text = milliseconds < 0 ? "-" : "";
    if (Days()) text += std::to_string(std::abs(Days())) + ".";
    return text + ToString("hh:mm:ss");
}

std::string TimeSpan::ToString(std::string_view pattern) const {
    std::int64_t all = std::abs(milliseconds);
    std::string text;
    for (std::size_t at = 0; at < pattern.size();) {
        char c = pattern[at];
        std::size_t length = std::min(pattern.find_first_not_of(c, at), pattern.size()) - at;
        if (c == 'd')
            text += PadWithZeros(all / day, length);
        else if (c == 'h')
            text += PadWithZeros(all / 3600000 % 24, length);
        else if (c == 'm')
            text += PadWithZeros(all / 60000 % 60, length);
        else if (c == 's')
            text += PadWithZeros(all / 1000 % 60, length);
        else if (c == 'f')
            text += PadWithZeros(all % 1000, 3).substr(0, length);
        else if (c == '\\' && at + 1 < pattern.size()) {
            text += pattern[at + 1];
            length = 2;
        } else if (c != '%')
            text.append(length, c);
        at += length;
    }
    return text;
}

bool TimeSpan::TryParse(std::string_view text, TimeSpan& span) {
    text = Trim(text);
    bool negative = text.starts_with('-');
    if (negative) text.remove_prefix(1);
    List<std::string> fields = Split(text, ':');
    std::size_t point = fields.Count() > 1 ? fields[0].find('.') : 0;
    std::int64_t days = 0, hours = 0, minutes = 0;
    double seconds = 0;
    if (fields.Count() > 3 || (fields.Count() == 1 && !Read(text, days))) return false;
    if (point && point != text.npos) {
        if (!Read(std::string_view(fields[0]).substr(0, point), days)) return false;
        fields[0].erase(0, point + 1);
    }
    if (fields.Count() > 1 && (!Read(fields[0], hours) || !Read(fields[1], minutes))) return false;
    if (fields.Count() > 2 && !Read(fields[2], seconds)) return false;
    if (days < 0 || days > 10000000 || hours < 0 || hours > 23 || minutes < 0 || minutes > 59 ||
        !(seconds >= 0 && seconds < 60))
        return false;
    span.milliseconds = days * day + (hours * 60 + minutes) * 60000 + std::int64_t(Round(seconds * 1000));
    if (negative) span.milliseconds = -span.milliseconds;
    return true;
}
TimeSpan TimeSpan::Parse(std::string_view text) {
    TimeSpan span;
    if (!TryParse(text, span)) Fail("\"" + std::string(text) + "\" is no time span");
    return span;
}

void DateTime::SetClock(std::function<DateTime()> now) { clockForTests = std::move(now); }
DateTime DateTime::UtcNow() {
    if (clockForTests) return clockForTests();
    return {duration_cast<std::chrono::milliseconds>(system_clock::now().time_since_epoch()).count()};
}
DateTime DateTime::Now() {
    if (clockForTests) return clockForTests();
    DateTime utc = UtcNow();
    std::time_t seconds = std::time_t(utc.milliseconds / 1000);
    std::tm local{};
    localtime_r(&seconds, &local);
    return utc.AddSeconds(double(local.tm_gmtoff));
}

DateTime DateTime::Of(int year, int month, int dayOfMonth, int hour, int minute, int second) {
    bool near = year > 0 && year < 10000 && month > 0 && month < 13 && dayOfMonth > 0 && dayOfMonth < 32;
    year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
                        std::chrono::day(unsigned(dayOfMonth))};
    if (!near || !date.ok() || hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59)
        Fail("there is no such date");
    return {sys_days(date).time_since_epoch().count() * day +
            ((hour * 60 + minute) * 60 + second) * std::int64_t(1000)};
}

bool DateTime::TryParse(std::string_view text, DateTime& date) {
    int numbers[6] = {0, 0, 0, 0, 0, 0}, count = 0;
    text = Trim(text);
    for (; count < 6 && !text.empty(); count++) {
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), numbers[count]);
        if (error != std::errc()) return false;
        text.remove_prefix(std::size_t(end - text.data()));
        if (text.empty()) continue;
        static constexpr std::string_view between[] = {"-/.", "-/.", " T", ":", ":", ".Z"};
        if (between[count].find(text[0]) == std::string_view::npos) return false;
        text.remove_prefix(1);
    }
    if (count < 3) return false;
    try {
        date = Of(numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]);
        return true;
    } catch (const Failure&) {
        return false;
    }
}
DateTime DateTime::Parse(std::string_view text) {
    DateTime date;
    if (!TryParse(text, date)) Fail("\"" + std::string(text) + "\" is no date");
    return date;
}

int DateTime::Year() const { return int(ToCalendarDate(milliseconds).year()); }
int DateTime::Month() const { return int(unsigned(ToCalendarDate(milliseconds).month())); }
int DateTime::Day() const { return int(unsigned(ToCalendarDate(milliseconds).day())); }
int DateTime::DayOfWeek() const { return int(weekday(sys_days(days(Floor(milliseconds, day)))).c_encoding()); }
int DateTime::Hour() const { return int(MillisecondsSinceMidnight(milliseconds) / 3600000); }
int DateTime::Minute() const { return int(MillisecondsSinceMidnight(milliseconds) / 60000 % 60); }
int DateTime::Second() const { return int(MillisecondsSinceMidnight(milliseconds) / 1000 % 60); }
DateTime DateTime::Date() const { return {Floor(milliseconds, day) * day}; }

std::string DateTime::ToString(std::string_view pattern) const {
    std::string text;
    for (std::size_t at = 0; at < pattern.size();) {
        char c = pattern[at];
        std::size_t length = std::min(pattern.find_first_not_of(c, at), pattern.size()) - at;
        switch (c) {
            case 'y':
                text += PadWithZeros(length < 3 ? Year() % 100 : Year(), length);
                break;
            case 'M':
                text += PadWithZeros(Month(), length);
                break;
            case 'd':
                text += PadWithZeros(Day(), length);
                break;
            case 'H':
                text += PadWithZeros(Hour(), length);
                break;
            case 'h':
                text += PadWithZeros((Hour() + 11) % 12 + 1, length);
                break;
            case 'm':
                text += PadWithZeros(Minute(), length);
                break;
            case 's':
                text += PadWithZeros(Second(), length);
                break;
            case 't':
                text += Hour() < 12 ? "AM" : "PM";
                break;
            default:
                text.append(length, c);
        }
        at += length;
    }
    return text;
}

char32_t NextLetter(std::string_view text, std::size_t& position) {
    auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    unsigned first = byte(position);
    int more = 0;  // bytes that belong to the letter, too
    if (first >= 0xC0) more = 1;
    if (first >= 0xE0) more = 2;
    if (first >= 0xF0) more = 3;
    char32_t letter = more ? first & (0x3Fu >> more) : first;
    for (int i = 1; i <= more; i++) {
        if ((byte(position + std::size_t(i)) & 0xC0) != 0x80) {
            position++;
            return first;
        }
        letter = letter << 6 | (byte(position + std::size_t(i)) & 0x3F);
    }
    position += std::size_t(more) + 1;
    return letter;
}

}  // namespace engine
