// Where the letters of a text go. Needs no display.
#pragma once

#include "engine/data/enums.h"
#include "engine/math/math.h"

#include <limits>

ENUM(ETextAlign, Left, Center, Right)
ENUM(ETextVertical, Top, Middle, Bottom)

struct TextStyle {
    float size = 24;
    bool bold = false;
    bool wrap = true;
    ETextAlign align{};
    ETextVertical vertical{};
    float lineSpacing = 1;

    bool operator==(const TextStyle&) const = default;
};

/// Texts may contain `<color=#FF0000>`, `<color=red>`, `<size=20>` and `<b>`, each closed by `</color>` and so on.
/// Anything else in angle brackets is shown as it is.
class TextLayout {
public:
    static constexpr float Endless = std::numeric_limits<float>::infinity();

    TextLayout(std::string_view text, const TextStyle& style, float width = Endless);

    /// The size of the text, which is as wide as its longest line.
    Vector2 Size() const { return size_; }
    /// Whether a word was too long for one line.
    bool CutsWords() const { return cutsWords_; }

    struct Glyph {
        int number;
        bool bold;
        float size;
        float x; // of the pen, from the start of the line
        std::optional<Color> color;
    };
    struct Line {
        size_t first, count; // glyphs
        float width;
        float baseline; // down from the top of the text
    };
    const std::vector<Glyph>& Glyphs() const { return glyphs_; }
    const std::vector<Line>& Lines() const { return lines_; }

private:
    std::vector<Glyph> glyphs_;
    std::vector<Line> lines_;
    Vector2 size_;
    bool cutsWords_ = false;
};

/// The text as a player reads it, without its tags.
std::string PlainText(std::string_view text);

/// The largest size from `smallest` to the style's own at which the text fits into the box.
float FittingTextSize(std::string_view text, TextStyle style, Vector2 box, float smallest);
