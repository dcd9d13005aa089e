#include "engine/data/Format.h"

#include <gtest/gtest.h>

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
    };
    for (auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(Format, ReadsNumbersStrictlyOrLeniently) {
    EXPECT_EQ(ParseInt(" +15 "), 15);
    for (const char* text : {"", "12a", "1.5", "99999999999"}) EXPECT_THROW(ParseInt(text), Failure) << text;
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
    for (const char* text : {"", "soon", "2024-02-30", "2024-01-01 25:00:00", "12:00"})
        EXPECT_THROW(DateTime::Parse(text), Failure) << text;
}
