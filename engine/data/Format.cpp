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

struct Decimal {  // the number 1.25 * 10^3 has the digits "125" and the exponent 3
    std::string digits;
    int exponent = 0;
};
// Rounds a positive number to so many digits. Zeros at the end are left out.
static Decimal ToDecimal(double number, int maxDigits) {
    char text[40];  // like "1.2500e+03"
    auto end = std::to_chars(text, text + sizeof text, number, std::chars_format::scientific, maxDigits - 1).ptr;
    const std::string_view all(text, std::size_t(end - text));
    const std::size_t letterE = all.find('e');
    std::string_view exponent = all.substr(letterE + 1);
    if (exponent[0] == '+') exponent.remove_prefix(1);  // std::from_chars reads no "+"
    Decimal decimal{.digits = std::string(all.substr(0, letterE))};
    std::from_chars(exponent.data(), exponent.data() + exponent.size(), decimal.exponent);
    std::erase(decimal.digits, '.');
    decimal.digits.erase(decimal.digits.find_last_not_of('0') + 1);
    return decimal;
}

static std::string WithoutExponent(const std::string& digits, int exponent) {
    if (exponent < 0) return "0." + std::string(std::size_t(-exponent - 1), '0') + digits;
    const std::size_t digitsBeforePoint = std::size_t(exponent) + 1;
    const bool isWhole = digits.size() <= digitsBeforePoint;
    if (isWhole) return digits + std::string(digitsBeforePoint - digits.size(), '0');
    return digits.substr(0, digitsBeforePoint) + "." + digits.substr(digitsBeforePoint);
}

// Writes any number with at most so many digits, and with an exponent if it is very large or small.
static std::string RoundedToText(double number, int maxDigits) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
    if (number == 0) return "0";
    constexpr int leastExponent = -4;
    const auto [digits, exponent] = ToDecimal(std::fabs(number), maxDigits);
    const bool needsExponent = exponent >= maxDigits || exponent < leastExponent;
    const std::string sign = number < 0 ? "-" : "";
    return sign + (needsExponent ? WithExponent(digits, exponent) : WithoutExponent(digits, exponent));
}

constexpr int exactDigitsOfFloat = 7, exactDigitsOfDouble = 15;
std::string ToText(float number) { return RoundedToText(double(number), exactDigitsOfFloat); }
std::string ToText(double number) {
    if (std::fabs(number) < 1e15 && number == std::trunc(number))
        return ToText(std::int64_t(number));  // quicker, and most numbers are whole
    return RoundedToText(number, exactDigitsOfDouble);
}

static std::string WithThousandsCommas(std::string text) {
    std::size_t at = std::min(text.find('.'), text.size());
    while (at > 3) {
        at -= 3;
        text.insert(at, ",");
    }
    return text;
}

static std::string WithSign(bool negative, const std::string& text) {
    return negative && text.find_first_of("123456789") != text.npos ? "-" + text : text;
}

constexpr int mostDigits = 50;  // a limit, because patterns come from servers, too
constexpr int notGiven = -1;

// Returns the 2 of a pattern like "N2", `notGiven` for "N", and nothing for a pattern of another kind.
static std::optional<int> ReadDigitCount(std::string_view pattern) {
    const std::string_view count = pattern.substr(1);
    if (count.empty()) return notGiven;
    int digits = notGiven;
    const char* end = count.data() + count.size();
    const bool isNumber = std::from_chars(count.data(), end, digits).ptr == end;
    if (!isNumber) return {};
    return std::min(digits, mostDigits);
}

static std::string WithoutZeroCents(std::string price) {
    if (price.ends_with(".00")) price.resize(price.size() - 3);
    return price;
}
static std::string FillWithZeros(std::string number, int length) {
    if (int(number.size()) < length) number.insert(0, std::size_t(length) - number.size(), '0');
    return number;
}

// Writes a number by a pattern like "N0": a letter and, perhaps, a count of digits. Returns nothing for other patterns.
// `withDecimals(n)` returns the number without its sign and with n decimals.
template <class WithDecimals>
static std::optional<std::string> FormatByLetter(WithDecimals withDecimals, std::string_view pattern) {
    const std::optional<int> digits = ReadDigitCount(pattern);
    if (!digits) return {};
    const bool isCountGiven = *digits >= 0;
    const int decimals = isCountGiven ? *digits : 2;
    switch (std::tolower(static_cast<unsigned char>(pattern[0]))) {
        case 'f':
            return withDecimals(decimals);
        case 'n':
            return WithThousandsCommas(withDecimals(decimals));
        case 'c':  // currency, written without a symbol
            return WithThousandsCommas(isCountGiven ? withDecimals(decimals)
                                                    : WithoutZeroCents(withDecimals(decimals)));
        case 'd':
            return FillWithZeros(withDecimals(0), *digits);
        default:
            return {};
    }
}

static std::size_t CountZeros(std::string_view picture) {
    return std::size_t(std::count(picture.begin(), picture.end(), '0'));
}
// Leaves out zeros at the end, and then perhaps the point.
static void TrimDecimals(std::string& number, std::size_t fewestDecimals) {
    const std::size_t point = number.find('.');
    if (point == number.npos) return;
    while (number.size() - point - 1 > fewestDecimals && number.back() == '0') number.pop_back();
    if (number.back() == '.') number.pop_back();
}
// Adds zeros at the front, or removes the only one, as in ".5".
static void FitDigitsBeforePoint(std::string& number, std::size_t fewestDigits) {
    const std::size_t digits = std::min(number.find('.'), number.size());
    if (digits < fewestDigits) number.insert(0, fewestDigits - digits, '0');
    if (fewestDigits == 0 && number[0] == '0') number.erase(0, 1);
}
// Writes the digits by a picture of them, like "#,##0.0#".
template <class WithDecimals>
static std::string FormatDigits(WithDecimals withDecimals, std::string_view picture) {
    const std::size_t point = std::min(picture.find('.'), picture.size());
    const std::string_view beforePoint = picture.substr(0, point);
    const std::string_view behindPoint = picture.substr(std::min(point + 1, picture.size()));
    std::string number = withDecimals(std::min(int(behindPoint.size()), mostDigits));
    TrimDecimals(number, CountZeros(behindPoint));
    FitDigitsBeforePoint(number, CountZeros(beforePoint));
    const bool hasCommas = beforePoint.find(',') != beforePoint.npos;
    return hasCommas ? WithThousandsCommas(number) : number;
}

// Writes a number by a pattern that shows its digits, like "#,##0.0#", with plain characters before and after them. "0"
// always writes a digit, "#" only if the number has it.
template <class WithDecimals>
static std::string FormatByPicture(bool negative, WithDecimals withDecimals, std::string_view pattern) {
    const std::size_t from = pattern.find_first_of("0#"), to = pattern.find_last_of("0#") + 1;
    if (from == pattern.npos) return std::string(pattern);
    const std::string digits = FormatDigits(withDecimals, pattern.substr(from, to - from));
    return WithSign(negative, std::string(pattern.substr(0, from)) + digits + std::string(pattern.substr(to)));
}

template <class WithDecimals>
static std::string FormatNumber(bool negative, WithDecimals withDecimals, std::string_view pattern) {
    if (auto text = FormatByLetter(withDecimals, pattern)) return WithSign(negative, *text);
    return FormatByPicture(negative, withDecimals, pattern);
}

std::string ToText(double number, std::string_view pattern) {
    if (pattern.empty() || !std::isfinite(number)) return ToText(number);
    if (pattern[0] == 'D' || pattern[0] == 'd') number = std::trunc(number);
    if (pattern.find('%') != pattern.npos) number *= 100;
    auto withDecimals = [number](int decimals) {
        char text[400];
        return std::string(
            text, std::to_chars(text, text + sizeof text, std::fabs(number), std::chars_format::fixed, decimals).ptr);
    };
    return FormatNumber(number < 0, withDecimals, pattern);
}

std::string IntegerToText(std::int64_t number, std::string_view pattern) {
    if (pattern.empty()) return ToText(number);
    if (pattern.find('%') != pattern.npos) return ToText(double(number), pattern);
    auto withDecimals = [number](int decimals) {
        std::string text = std::to_string(number);
        if (number < 0) text.erase(0, 1);
        if (decimals > 0) {
            text += '.';
            text.append(std::size_t(decimals), '0');
        }
        return text;
    };
    return FormatNumber(number < 0, withDecimals, pattern);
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

// Writes the part of a time span that a pattern's letter means. Returns nothing for other letters.
static std::optional<std::string> PartOfTimeSpan(std::int64_t milliseconds, char letter, std::size_t length) {
    constexpr std::int64_t second = 1000, minute = 60 * second, hour = 60 * minute;
    switch (letter) {
        case 'd':
            return PadWithZeros(milliseconds / day, length);
        case 'h':
            return PadWithZeros(milliseconds / hour % 24, length);
        case 'm':
            return PadWithZeros(milliseconds / minute % 60, length);
        case 's':
            return PadWithZeros(milliseconds / second % 60, length);
        case 'f':
            return PadWithZeros(milliseconds % second, 3).substr(0, length);
        default:
            return {};
    }
}

// How often the letter at this place follows itself, as "yyyy" and "yy" mean different things.
static std::size_t CountRepeatedLetter(std::string_view pattern, std::size_t at) {
    return std::min(pattern.find_first_not_of(pattern[at], at), pattern.size()) - at;
}

std::string TimeSpan::ToString(std::string_view pattern) const {
    std::string text;
    std::size_t at = 0;
    while (at < pattern.size()) {
        const char letter = pattern[at];
        const bool isQuotingNext = letter == '\\' && at + 1 < pattern.size();  // in "hh\h" the last h is only a letter
        if (isQuotingNext) {
            text += pattern[at + 1];
            at += 2;
            continue;
        }
        const std::size_t length = CountRepeatedLetter(pattern, at);
        if (auto part = PartOfTimeSpan(std::abs(milliseconds), letter, length))
            text += *part;
        else if (letter != '%')  // it stands before a pattern of one letter, and means nothing
            text.append(length, letter);
        at += length;
    }
    return text;
}

struct TimeFields {
    std::int64_t days = 0, hours = 0, minutes = 0;
    double seconds = 0;
    bool AreInRange() const {
        constexpr std::int64_t maxDays = 10000000;
        const bool isTimeOfDay =
            hours >= 0 && hours < 24 && minutes >= 0 && minutes < 60 && seconds >= 0 && seconds < 60;
        return isTimeOfDay && days >= 0 && days <= maxDays;
    }
};
// Reads a text like "2" (days), "12:30", "12:30:15" or "2.12:30".
static bool ReadTimeFields(std::string_view text, TimeFields& time) {
    List<std::string> fields = Split(text, ':');
    if (fields.Count() > 3) return false;
    if (fields.Count() == 1) return Read(text, time.days);
    const std::size_t point = fields[0].find('.');
    const bool hasDays = point != std::string::npos && point > 0;
    if (hasDays) {
        if (!Read(std::string_view(fields[0]).substr(0, point), time.days)) return false;
        fields[0].erase(0, point + 1);
    }
    const bool hasSeconds = fields.Count() > 2;
    if (hasSeconds && !Read(fields[2], time.seconds)) return false;
    return Read(fields[0], time.hours) && Read(fields[1], time.minutes);
}

bool TimeSpan::TryParse(std::string_view text, TimeSpan& span) {
    text = Trim(text);
    const bool isNegative = text.starts_with('-');
    if (isNegative) text.remove_prefix(1);
    TimeFields time;
    if (!ReadTimeFields(text, time) || !time.AreInRange()) return false;
    const std::int64_t wholeMinutes = time.hours * 60 + time.minutes;
    span.milliseconds = time.days * day + wholeMinutes * 60000 + std::int64_t(Round(time.seconds * 1000));
    if (isNegative) span.milliseconds = -span.milliseconds;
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

// Reads the numbers of a date, up to the seconds. Returns how many there are, or 0 if the text is no date.
static int ReadDateNumbers(std::string_view text, int (&numbers)[6]) {
    static constexpr std::string_view behindNumber[] = {"-/.", "-/.", " T", ":", ":", ".Z+-"};  // one of these signs
    int count = 0;
    for (; count < 6 && !text.empty(); count++) {
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), numbers[count]);
        if (error != std::errc()) return 0;
        text.remove_prefix(std::size_t(end - text.data()));
        if (text.empty()) continue;
        const bool goesOn = behindNumber[count].find(text[0]) != std::string_view::npos;
        if (!goesOn) return 0;
        text.remove_prefix(1);
    }
    return count;
}

bool DateTime::TryParse(std::string_view text, DateTime& date) {
    text = Trim(text);
    const bool isAfternoon = text.ends_with("PM"), isTwelveHourClock = isAfternoon || text.ends_with("AM");
    if (isTwelveHourClock) text = Trim(text.substr(0, text.size() - 2));
    int numbers[6] = {0, 0, 0, 0, 0, 0};
    const bool hasDay = ReadDateNumbers(text, numbers) >= 3;  // the time may be missing
    if (!hasDay) return false;
    auto& [year, month, dayOfMonth, hour, minute, second] = numbers;
    const bool endsWithYear = dayOfMonth > 31;
    if (endsWithYear) std::swap(year, dayOfMonth);                       // "31/1/2027"
    if (endsWithYear && dayOfMonth <= 12) std::swap(month, dayOfMonth);  // "1/31/2027"
    if (isTwelveHourClock) hour = hour % 12 + (isAfternoon ? 12 : 0);
    try {
        date = Of(year, month, dayOfMonth, hour, minute, second);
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

// Writes the part of a date that a pattern's letter means. Other letters stay as they are.
static std::string PartOfDate(const DateTime& date, char letter, std::size_t length) {
    switch (letter) {
        case 'y':  // "yy" means only the last two digits
            return PadWithZeros(length < 3 ? date.Year() % 100 : date.Year(), length);
        case 'M':
            return PadWithZeros(date.Month(), length);
        case 'd':
            return PadWithZeros(date.Day(), length);
        case 'H':
            return PadWithZeros(date.Hour(), length);
        case 'h':  // from 1 to 12
            return PadWithZeros((date.Hour() + 11) % 12 + 1, length);
        case 'm':
            return PadWithZeros(date.Minute(), length);
        case 's':
            return PadWithZeros(date.Second(), length);
        case 't':
            return date.Hour() < 12 ? "AM" : "PM";
        default:
            return std::string(length, letter);
    }
}

std::string DateTime::ToString(std::string_view pattern) const {
    std::string text;
    std::size_t at = 0;
    while (at < pattern.size()) {
        const std::size_t length = CountRepeatedLetter(pattern, at);
        text += PartOfDate(*this, pattern[at], length);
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
