#include "engine/data/Format.h"

#include <charconv>
#include <chrono>
#include <cmath>
#include <ctime>
#include <optional>

#include "engine/core/Math.h"
#include "engine/text/PlayerText.h"

namespace engine {

// --- Numbers to texts

static std::string WithExponent(const std::string& digits, int exponent) {  // like "1.25E+16"
    std::string text = digits.substr(0, 1);
    if (digits.size() > 1) text += "." + digits.substr(1);
    std::string power = std::to_string(std::abs(exponent));
    if (power.size() < 2) power.insert(0, "0");
    return text + (exponent < 0 ? "E-" : "E+") + power;
}

static std::string General(double number, int maxDigits) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
    if (number == 0) return "0";
    // First the number is written like "1.2500e+03", to get its digits and its exponent.
    char text[40];
    auto end = std::to_chars(text, text + sizeof text, std::fabs(number), std::chars_format::scientific, maxDigits - 1);
    std::string_view all(text, std::size_t(end.ptr - text));
    std::size_t e = all.find('e');
    std::string_view power = all.substr(e + 1);
    if (power[0] == '+') power.remove_prefix(1);  // std::from_chars reads no "+"
    int exponent = 0;
    std::from_chars(power.data(), power.data() + power.size(), exponent);
    std::string digits(1, all[0]);
    if (e > 2) digits += all.substr(2, e - 2);  // those behind the point
    digits.erase(digits.find_last_not_of('0') + 1);

    std::string sign = number < 0 ? "-" : "";
    if (exponent >= maxDigits || exponent < -4) return sign + WithExponent(digits, exponent);
    if (exponent < 0) return sign + "0." + std::string(std::size_t(-exponent - 1), '0') + digits;
    std::size_t whole = std::size_t(exponent) + 1;
    if (digits.size() <= whole) return sign + digits + std::string(whole - digits.size(), '0');
    return sign + digits.substr(0, whole) + "." + digits.substr(whole);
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

constexpr int mostDigits = 50;  // a limit, because patterns come from servers, too

// Writes a number by a pattern like "N0": a letter and, perhaps, a count of digits. Returns nothing for other patterns.
// `fixed(n)` returns the number without its sign and with n decimals.
template <class Fixed>
static std::optional<std::string> FormatByLetter(Fixed fixed, std::string_view pattern) {
    std::string_view count = pattern.substr(1);
    int digits = -1;  // none are given
    const char* end = count.data() + count.size();
    if (!count.empty() && std::from_chars(count.data(), end, digits).ptr != end) return {};
    digits = std::min(digits, mostDigits);
    int decimals = digits < 0 ? 2 : digits;
    std::string text;
    switch (std::tolower(static_cast<unsigned char>(pattern[0]))) {
        case 'f':
            return fixed(decimals);
        case 'n':
            text = fixed(decimals);
            Group(text);
            return text;
        case 'c':  // currency, written without a symbol
            text = fixed(decimals);
            if (digits < 0 && text.ends_with(".00")) text.resize(text.size() - 3);
            Group(text);
            return text;
        case 'd':
            text = fixed(0);
            if (int(text.size()) < digits) text.insert(0, std::size_t(digits) - text.size(), '0');
            return text;
        default:
            return {};
    }
}

// Writes a number by a pattern that shows its digits, like "#,##0.0#", with plain characters before and after them. "0"
// always writes a digit, "#" only if the number has it.
template <class Fixed>
static std::string FormatByPicture(bool negative, Fixed fixed, std::string_view pattern) {
    std::size_t from = pattern.find_first_of("0#"), to = pattern.find_last_of("0#") + 1;
    if (from == pattern.npos) return std::string(pattern);
    std::string_view picture = pattern.substr(from, to - from);
    std::size_t point = std::min(picture.find('.'), picture.size());
    std::string_view beforePoint = picture.substr(0, point),
                     behindPoint = picture.substr(std::min(point + 1, picture.size()));
    auto fewestBefore = std::size_t(std::count(beforePoint.begin(), beforePoint.end(), '0')),
         fewestBehind = std::size_t(std::count(behindPoint.begin(), behindPoint.end(), '0'));
    std::string text = fixed(std::min(int(behindPoint.size()), mostDigits));
    if (text.find('.') != text.npos) {  // leaves out zeros at the end, and then perhaps the point
        while (text.size() - text.find('.') - 1 > fewestBehind && text.back() == '0') text.pop_back();
        if (text.back() == '.') text.pop_back();
    }
    std::size_t digitsBefore = std::min(text.find('.'), text.size());
    if (digitsBefore < fewestBefore) text.insert(0, fewestBefore - digitsBefore, '0');
    if (fewestBefore == 0 && text[0] == '0') text.erase(0, 1);
    if (beforePoint.find(',') != beforePoint.npos) Group(text);
    return Sign(negative, std::string(pattern.substr(0, from)) + text + std::string(pattern.substr(to)));
}

template <class Fixed>
static std::string FormatNumber(bool negative, Fixed fixed, std::string_view pattern) {
    if (auto text = FormatByLetter(fixed, pattern)) return Sign(negative, *text);
    return FormatByPicture(negative, fixed, pattern);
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

struct Placeholder {
    std::string value;
    std::size_t end;  // where the pattern goes on
};
// Reads a placeholder like "{0,5:N0}", which begins at `at`. Returns nothing if it is none, or its value is missing.
static std::optional<Placeholder> ReadPlaceholder(std::string_view pattern, std::size_t at,
                                                  std::span<const FormatArgument> parts) {
    std::size_t close = pattern.find('}', at);
    if (close == pattern.npos) return {};
    std::size_t index = parts.size();
    int width = 0;
    const char *end = pattern.data() + close, *next = std::from_chars(&pattern[at] + 1, end, index).ptr;
    if (*next == ',') next = std::from_chars(next + 1, end, width).ptr;
    bool hasPattern = *next == ':';
    if (index >= parts.size() || (next != end && !hasPattern)) return {};
    std::string value = Write(parts[index], {hasPattern ? next + 1 : end, end});
    int blanks = std::max(std::min(std::abs(width), 100) - int(value.size()), 0);
    value.insert(width > 0 ? 0 : value.size(), std::size_t(blanks), ' ');  // below 0: behind the value
    return Placeholder{std::move(value), close + 1};
}

static std::string ReplacePlaceholders(std::string_view pattern, std::span<const FormatArgument> parts) {
    std::string text;
    std::size_t at = 0;
    while (at < pattern.size()) {
        char c = pattern[at];
        bool isDoubled = (c == '{' || c == '}') && at + 1 < pattern.size() && pattern[at + 1] == c;  // "{{" means "{"
        if (c == '{' && !isDoubled)
            if (auto placeholder = ReadPlaceholder(pattern, at, parts)) {
                text += placeholder->value;
                at = placeholder->end;
                continue;
            }
        text += c;
        at += isDoubled ? 2 : 1;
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
    constexpr std::int64_t second = 1000, minute = 60 * second, hour = 60 * minute;
    std::int64_t all = std::abs(milliseconds);
    std::string text;
    for (std::size_t at = 0; at < pattern.size();) {
        char c = pattern[at];
        std::size_t length = std::min(pattern.find_first_not_of(c, at), pattern.size()) - at;
        if (c == 'd')
            text += PadWithZeros(all / day, length);
        else if (c == 'h')
            text += PadWithZeros(all / hour % 24, length);
        else if (c == 'm')
            text += PadWithZeros(all / minute % 60, length);
        else if (c == 's')
            text += PadWithZeros(all / second % 60, length);
        else if (c == 'f')
            text += PadWithZeros(all % second, 3).substr(0, length);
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
    if (fields.Count() > 3) return false;
    std::int64_t days = 0, hours = 0, minutes = 0;
    double seconds = 0;
    if (fields.Count() == 1) {
        if (!Read(text, days)) return false;
    } else {
        std::size_t point = fields[0].find('.');
        bool hasDays = point != std::string::npos && point > 0;  // as in "2.12:30"
        if (hasDays) {
            if (!Read(std::string_view(fields[0]).substr(0, point), days)) return false;
            fields[0].erase(0, point + 1);
        }
        if (!Read(fields[0], hours) || !Read(fields[1], minutes)) return false;
        if (fields.Count() > 2 && !Read(fields[2], seconds)) return false;
    }
    constexpr std::int64_t maxDays = 10000000;
    bool isTimeOfDay = hours >= 0 && hours < 24 && minutes >= 0 && minutes < 60 && seconds >= 0 && seconds < 60;
    if (!isTimeOfDay || days < 0 || days > maxDays) return false;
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
    // `date.ok()` alone would accept some numbers that are far too large, as it keeps only their lowest bits.
    bool isInRange = year > 0 && year < 10000 && month > 0 && month < 13 && dayOfMonth > 0 && dayOfMonth < 32;
    bool isTimeOfDay = hour >= 0 && hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60;
    year_month_day date{std::chrono::year(year), std::chrono::month(unsigned(month)),
                        std::chrono::day(unsigned(dayOfMonth))};
    if (!isInRange || !date.ok() || !isTimeOfDay) Fail("there is no such date");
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
        static constexpr std::string_view behindNumber[] = {"-/.", "-/.", " T", ":", ":", ".Z"};  // one of these signs
        if (behindNumber[count].find(text[0]) == std::string_view::npos) return false;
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

// In UTF-8, the first byte says how many more the letter has. Each of those begins with the bits 10.
char32_t NextLetter(std::string_view text, std::size_t& position) {
    auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    unsigned first = byte(position);
    int more = 0;
    if (first >= 0xC0) more = 1;
    if (first >= 0xE0) more = 2;
    if (first >= 0xF0) more = 3;
    char32_t letter = more ? first & (0x3Fu >> more) : first;
    for (int i = 1; i <= more; i++) {
        unsigned next = byte(position + std::size_t(i));
        bool belongsToLetter = (next & 0xC0) == 0x80;
        if (!belongsToLetter) {
            position++;
            return first;
        }
        letter = letter << 6 | (next & 0x3F);
    }
    position += std::size_t(more) + 1;
    return letter;
}

}  // namespace engine
