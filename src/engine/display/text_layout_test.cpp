/*
 * Checks where lines break, what tags do, how broken input reads and which letters the fonts have.
 * Many tests lay out related texts and compare the results, so they do not depend on exact letter
 * shapes; one test pins the widths of two texts to fixed numbers.
 */
#include "engine/display/text_layout.h"

#include "engine/display/font.h"

#include <gtest/gtest.h>

namespace {

// Counts glyphs, including the spaces at the end of a line.
std::vector<size_t> LineLengths(const TextLayout& layout) {
    std::vector<size_t> lengths;
    for (auto& line : layout.Lines()) lengths.push_back(line.count);
    return lengths;
}

TEST(TextLayout, BreaksLinesAtSpacesAndOnlyLongWordsInside) {
    TextStyle style{.size = 20};
    // Measured without a limit, so that the cases below need no numbers from the font.
    float word = TextLayout("plank", style).Size().x, two = TextLayout("plank plank", style).Size().x;
    struct {
        const char* text;
        float width;
        bool wrap;
        std::vector<size_t> lines;
    } cases[] = {
        {"plank plank plank", TextLayout::Endless, true, {17}},
        {"plank plank plank", two, true, {12, 5}}, // exactly as wide as it needs
        {"plank plank plank", two - 1, true, {6, 6, 5}},
        {"plank   plank", word, true, {8, 5}}, // spaces at the end of a line take no room
        {"plank plank", word, false, {11}},
        {"plank\nplank", TextLayout::Endless, true, {5, 5}},
        {"plank\n\nplank", TextLayout::Endless, true, {5, 0, 5}},
        {"plankplank", word, true, {5, 5}},
        {"", 100, true, {}},
        {"plank", 0, true, {1, 1, 1, 1, 1}},
    };
    for (auto& c : cases) {
        TextLayout layout(c.text, {.size = 20, .wrap = c.wrap}, c.width);
        EXPECT_EQ(LineLengths(layout), c.lines) << c.text << " in " << c.width;
        // With a width of 0 each line still holds one letter, and is wider than allowed.
        if (c.wrap && c.width > 0) {
            EXPECT_LE(layout.Size().x, c.width + 0.1f) << c.text;
        }
    }
}

TEST(TextLayout, ATextThatExactlyFitsItsWidthIsNotWrapped) {
    // Many odd sizes bring up rounding errors, which the layout's extra 0.01 has to absorb.
    for (float size = 10; size < 40; size += 0.7f)
        for (const char* text : {"Craft a spear", "AVATAR To Yo", "1 / 10 <b>planks</b> left"}) {
            TextStyle style{.size = size};
            Vector2 own = TextLayout(text, style).Size();
            EXPECT_EQ(TextLayout(text, style, own.x).Size(), own) << text << " at " << size;
        }
}

TEST(TextLayout, TagsStyleTheTextAndTakeNoSpace) {
    // Tags make no glyphs, so the indices are a 0, b 1, space 2, c 3, d 4; d comes after both
    // closing tags.
    TextLayout plain("ab cd", {.size = 20}), red("a<color=#FF0000>b <color=red>c</color></color>d", {.size = 20});
    EXPECT_NEAR(plain.Size().x, red.Size().x, 0.01f);
    EXPECT_EQ(red.Glyphs()[0].color, std::nullopt);
    EXPECT_EQ(red.Glyphs()[1].color, Color::Parse("#FF0000"));
    EXPECT_EQ(red.Glyphs()[4].color, std::nullopt);

    TextLayout sized("a<size=40>b</size>c", {.size = 20});
    EXPECT_EQ(sized.Glyphs()[1].size, 40);
    EXPECT_EQ(sized.Glyphs()[2].size, 20);
    // The tallest letter sets the height of the whole line.
    EXPECT_FLOAT_EQ(sized.Size().y, TextLayout("b", {.size = 40}).Size().y);
    EXPECT_GT(TextLayout("<b>wood</b>", {}).Size().x, TextLayout("wood", {}).Size().x);
}

TEST(TextLayout, PlainTextLeavesOutOnlyValidTags) {
    // A tag with an unknown name, a bad value or no closing bracket stays in the text, as does `<
    // 2 >`.
    struct {
        const char *text, *plain;
    } cases[] = {
        {"<color=#F6CF00><size=25>Level 3</size></color>", "Level 3"},
        {"<b>1</b> < 2 > 0 <wood>", "1 < 2 > 0 <wood>"},
        {"<color=nocolour>x", "<color=nocolour>x"},
        {"<size=-3>x", "<size=-3>x"},
        {"open <b", "open <b"},
        {"Здоровье ё", "Здоровье ё"},
    };
    for (auto& c : cases) EXPECT_EQ(PlainText(c.text), c.plain);
}

TEST(TextLayout, EachBrokenUtf8SequenceIsOneUnknownLetter) {
    // FF announces three more bytes, but C3 is not a continuation and starts a letter of its own,
    // cut off by the end.
    EXPECT_EQ(TextLayout("\xff\xc3", {}).Glyphs().size(), 2u);
    // 82 continues E2, then the text ends: together they are one letter.
    EXPECT_EQ(TextLayout("\xe2\x82", {}).Glyphs().size(), 1u);
}

TEST(TextLayout, FindsTheLargestSizeThatFits) {
    TextStyle style{.size = 40};
    // The style's own size fits, so it comes back exactly, without a search.
    EXPECT_EQ(FittingTextSize("OK", style, {400, 100}, 10), 40);
    float size = FittingTextSize("A long line for a button", style, {200, 30}, 10);
    EXPECT_LT(size, 20);
    TextLayout layout("A long line for a button", {.size = size}, 200);
    EXPECT_LE(layout.Size().y, 30);
    // A cut word counts as not fitting, though the box is high enough for several lines, so the
    // lower bound is returned.
    EXPECT_EQ(FittingTextSize("Unbreakable", style, {30, 400}, 10), 10) << "the word is cut, so that it can stay large";
}

/// Many tests depend on the width of texts.
TEST(TextLayout, TextsHaveTheSameWidthOnEachMachine) {
    const char* text = "The train goes on as long as you do";
    const char* advice = "install all packages in tools/packages";
    EXPECT_NEAR(TextLayout(text, {.size = 100}).Size().x, 1660.6f, 1) << advice;
    EXPECT_NEAR(TextLayout(text, {.size = 100, .bold = true}).Size().x, 1683.5f, 1) << advice;
}

/// Buttons show the letters of the player's keyboard.
TEST(TextLayout, HasLettersForKeyboardsOfManyCountries) {
    for (char32_t letter : U"QÉßЖΩשضԱ→×") {
        // The range includes the zero that ends the literal.
        if (!letter) break;
        const Font& font = Font::Of(true);
        int glyph = font.Glyph(letter);
        EXPECT_NE(glyph, 0) << static_cast<int>(letter);
        // An advance is a share of the text size; the layout multiplies it by the size.
        EXPECT_GT(font.Advance(glyph), 0.2f) << static_cast<int>(letter);
        EXPECT_GT(font.Draw(glyph, 30, 0).width, 5) << static_cast<int>(letter);
    }
}

} // namespace
