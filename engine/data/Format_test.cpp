#include "engine/data/Format.h"

#include <gtest/gtest.h>

#include "engine/text/PlayerText.h"

using namespace engine;

TEST(Format, WritesNumbersTheSameEverywhere) {
    struct {
        std::string text, expected;
    } cases[] = {
        {ToText(0.1f), "0.1"},
        {ToText(12345678.f), "1.234568E+07"},
        {ToText(1.0 / 3), "0.333333333333333"},
        {ToText(-1e16), "-1E+16"},
        {ToText(0.00001), "1E-05"},
        {ToText(150.25), "150.25"},
        {Format("{0} {1:N0} {2:00}", "gold", 1234567.5, 7), "gold 1,234,568 07"},
        {Format("{0:n0}|{0:0.##}|{0:0.00}", -1234.125), "-1,234|-1234.12|-1234.12"},
        {Format("{0:D2}:{1:D2}", 5, 59), "05:59"},
        {Format("{0:0.##}", 3.0f), "3"},
        {Format("{0:#,##0.0}", 1234.56), "1,234.6"},
        {Format("{{x}} {1} {0}", true), "{x} {1} True"},
        {Format("{0:N0}", -0.2), "0"},
        {Format("{0:#,###}|{0:##}|{1:###,###}", 0, 1234567), "||1,234,567"},
        {Format("{0:N0} {1:f2}", 9007199254740993, 7), "9,007,199,254,740,993 7.00"},
        {Format("{0,2:00} : {1,4}{1,-4}|", 7, "ab"), "07 :   abab  |"},
        {Format("{0:C} {1:0.0%}", 1100, 0.125f), "1,100 12.5%"},
        {Format("{0:F999999999}", 1).substr(0, 3), "1.0"},
        {Format("{5} {0:D2", 1), "{5} {0:D2"},
        {Format("{0} {1:%d} {1:hh\\:mm\\:ss\\:ff}", TimeSpan::FromSeconds(60), TimeSpan::FromSeconds(90061.25)),
         "00:01:00 1 01:01:01:25"},
    };
    for (auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(Format, MakesWhatOthersWriteOneReadableLine) {
    struct {
        const char *written, *line;
    } cases[] = {
        {"  Hello,\r\n\tworld ", "Hello, world"},
        {"Mari\u200Bgold\u202E", "Marigold"},
        {"\u3164\uFEFF \x01", ""},
        {"\xFF"
         "a\xC0\x80"
         "b\xED\xA0\x80",
         "ab"},
        {"마리골드 มะลิ", "마리골드 มะลิ"},
    };
    for (auto& [written, line] : cases) EXPECT_EQ(ToCleanSingleLine(written), line);
    EXPECT_EQ(ToCleanSingleLine("금잔화 꽃", 3), "금잔화");
    EXPECT_EQ(ToCleanSingleLine("금잔화 꽃", 4), "금잔화");
    EXPECT_EQ(ToCleanSingleLine("금잔화 꽃", 5), "금잔화 꽃");
    EXPECT_EQ(FillPlaceholders("{1} of {0}, {2}", {"Rain", "<b>Song"}), "<b>Song of Rain, {2}");
}

TEST(Format, ReadsNumbersStrictlyOrLeniently) {
    EXPECT_EQ(ParseInt(" +15 "), 15);
    for (const char* text : {"", "12a", "1.5", "99999999999"}) EXPECT_THROW(ParseInt(text), Failure) << text;
    for (const char* text : {"nan", "Infinity", "1e999"}) EXPECT_THROW(ParseDouble(text), Failure) << text;
    EXPECT_EQ(ToIntOr0("12a"), 0);
    EXPECT_EQ(ToDoubleOr0("1e3"), 1000);
    EXPECT_EQ(Split("6,8,", ',').Count(), 3);
}

TEST(Dates, AreReadCountedAndWritten) {
    DateTime date = DateTime::Parse("2024/02/28 23:59:58");
    EXPECT_EQ(date.AddSeconds(3).ToString(), "2024-02-29 00:00:01");
    EXPECT_EQ(date.ToString("yyyy/MM/dd hh:mm tt"), "2024/02/28 11:59 PM");
    EXPECT_EQ(date.DayOfWeek(), 3);
    EXPECT_EQ((DateTime::Parse("2024-03-02") - date).ToString(), "2.00:00:02");
    EXPECT_EQ(TimeSpan::FromSeconds(-3661).ToString(), "-01:01:01");
    for (const char* text : {"", "soon", "2024-02-30", "2024-257-01", "2024-01-01 25:00:00", "12:00"})
        EXPECT_THROW(DateTime::Parse(text), Failure) << text;
    for (const char* text : {"2027-1-31T16:30:00+09:00", "1/31/2027 4:30:00 PM", "31.01.2027 16:30"})
        EXPECT_EQ(DateTime::Parse(text).ToString(), "2027-01-31 16:30:00") << text;
    EXPECT_EQ(DateTime::Parse("1/2/2027 12:05 AM").ToString(), "2027-01-02 00:05:00");
    struct {
        const char* text;
        double seconds;
    } spans[] = {{"1.02:00:30", 93630}, {"00:30", 1800}, {" 2 ", 172800}, {"-00:00:01.5", -1.5}};
    for (auto& [text, seconds] : spans) EXPECT_EQ(TimeSpan::Parse(text).TotalSeconds(), seconds) << text;
    for (const char* text : {"", "1.5", "24:00:00", "1:2:3:4", "00:61"})
        EXPECT_THROW(TimeSpan::Parse(text), Failure) << text;
}
