/*
 * Checks how values become text and how text is read back: format patterns, number parsing, and
 * the names of enum members and flags. The two enums declared here supply gaps, a negative value
 * and single bits.
 */
#include "engine/data/text.h"

#include <gtest/gtest.h>

namespace {

// Members without a value count on from the one before: Saw is 2, Apple 0 and Plum 8.
FLAGS(ETool, Axe = 1, Saw, Rope = 4)
ENUM(EFruit, None = -1, Apple, Pear = 7, Plum)

TEST(Text, FormatFillsInNumbersAndTexts) {
    // A placeholder without a matching argument stays as written, and -0.01 loses its minus sign
    // once it rounds to zero.
    struct {
        std::string text, expected;
    } cases[] = {
        {Format("{0} {1} {0}", 1, "two"), "1 two 1"},
        {Format("{} and {}", 1, 2), "1 and 2"},
        {Format("{0:F0} {1:F2}", 2.5f, 1.005), "2 1.00"}, // halves round to even, and 1.005 is slightly less
        {Format("{0:D2}:{1:D2}", 5, 12), "05:12"},
        {Format("{0:N0}", 1234567), "1,234,567"},
        {Format("{0:0.##} {1:0.##} {2:00}", 1.5, 2.0, 7), "1.5 2 07"},
        {Format("{{0}} {0}", 0.1f), "{0} 0.1"},
        {Format("{0} {1}", 100000000.f, -0.25), "100000000 -0.25"},
        {Format("{0} {1}", EFruit::Pear, static_cast<EFruit>(3)), "Pear 3"},
        {Format("{5} {word}", 1), "{5} {word}"},
        {Format("{0:F1}", -0.01), "0.0"},
        {Format("{0}", true), "True"},
    };
    for (auto& c : cases) EXPECT_EQ(c.text, c.expected);
}

TEST(Text, OnlyCompleteNumbersAreRead) {
    EXPECT_EQ(ParseFloat("1.5"), 1.5f);
    EXPECT_FALSE(ParseFloat("1,5"));
    EXPECT_FALSE(ParseInt("12a"));
    EXPECT_EQ(ParseInt("-12"), -12);
}

TEST(Text, EnumMembersAreFoundByName) {
    EXPECT_EQ(ParseEnum<EFruit>("Plum"), static_cast<EFruit>(8));
    EXPECT_EQ(static_cast<int>(EFruit::Plum), 8);
    EXPECT_FALSE(ParseEnum<EFruit>("plum"));
    // None counts as a member although its value is negative.
    EXPECT_EQ(AllOf<EFruit>().size(), 4u);
    EXPECT_EQ(DidYouMean("Appel", EnumOf<EFruit>().names), "; did you mean \"Apple\"?");
    EXPECT_EQ(DidYouMean("Orange", EnumOf<EFruit>().names), "");
}

TEST(Text, FlagsAreWrittenAndReadByName) {
    // 5 is 1 + 4. The names come out in the order of their values, but reading also accepts them
    // the other way round.
    EXPECT_EQ(NameOf(static_cast<ETool>(5)), "Axe, Rope");
    EXPECT_EQ(ParseEnum<ETool>("Rope, Axe"), static_cast<ETool>(5));
    EXPECT_EQ(NameOf(ETool::Saw), "Saw");
    EXPECT_EQ(NameOf(static_cast<ETool>(9)), "9"); // one of its bits has no name
    // One unknown name spoils the whole list, even after a valid one.
    EXPECT_FALSE(ParseEnum<ETool>("Axe, Ax"));
}

} // namespace
