/*
 * Places the letters of a marked-up UTF-8 text on lines in a single pass. At each position `Pen`
 * gets the first try and swallows a valid tag; otherwise `TakeCharacter` decodes a letter, which
 * becomes a glyph in the pen's current look. Stripping tags uses the same `Pen`, so both agree on
 * what a tag is, and the search for a fitting size repeats the whole layout for each size it
 * tries.
 */
#include "engine/display/text_layout.h"

#include "engine/data/text.h"
#include "engine/display/font.h"

namespace {

/// Takes the next character of a UTF-8 text. A broken one reads as U+FFFD.
char32_t TakeCharacter(std::string_view text, size_t& at) {
    // Past the end this gives 0, which does not continue a sequence, so a text cut off inside a
    // letter is not read beyond its end.
    auto byte = [&](size_t i) { return i < text.size() ? static_cast<uint8_t>(text[i]) : 0; };
    uint8_t first = byte(at++);
    if (first < 0x80) return first;
    int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
    // Keeps the payload bits of the first byte. For C3 A9, `more` is 1 and the mask 0x1F leaves 3;
    // then 3 << 6 | 0x29 gives U+00E9.
    char32_t character = first & (0x3F >> more);
    for (int i = 0; i < more; i++, at++) {
        // `at` stays on the offending byte, which may start a letter of its own.
        if ((byte(at) & 0xC0) != 0x80) return 0xFFFD;
        character = character << 6 | (byte(at) & 0x3F);
    }
    return more ? character : 0xFFFD;
}

std::optional<Color> NamedColor(std::string_view name) {
    static const std::pair<std::string_view, const char*> names[] = {
        {"red", "#FF0000"},    {"green", "#008000"},  {"blue", "#0000FF"},   {"white", "#FFFFFF"}, {"black", "#000000"},
        {"yellow", "#FFFF00"}, {"orange", "#FFA500"}, {"purple", "#800080"}, {"grey", "#808080"}};
    for (auto& [known, hex] : names)
        if (known == name) return Color::Parse(hex);
    return Color::Parse(name);
}

/// The current look of the letters.
class Pen {
public:
    // The style's own size stays at the bottom of `sizes_`, so `Size` has something to return
    // however many `</size>` come.
    explicit Pen(const TextStyle& style) : sizes_{style.size}, bold_(style.bold) {}

    float Size() const { return sizes_.back(); }
    bool Bold() const { return bold_ || bolds_; }
    std::optional<Color> Ink() const { return colors_.empty() ? std::nullopt : std::optional(colors_.back()); }

    /// Takes the tag that starts here, if there is one.
    bool Take(std::string_view text, size_t& at) {
        if (text[at] != '<') return false;
        size_t end = text.find('>', at);
        // On failure `at` is unchanged, and the caller reads the `<` as an ordinary letter.
        if (end == std::string_view::npos || !Apply(text.substr(at + 1, end - at - 1))) return false;
        at = end + 1;
        return true;
    }

private:
    bool Apply(std::string_view tag) {
        if (tag == "b") return ++bolds_;
        if (tag == "/b") {
            bolds_ = std::max(bolds_ - 1, 0);
            return true;
        }
        if (tag == "/color") {
            if (!colors_.empty()) colors_.pop_back();
            return true;
        }
        if (tag == "/size") {
            if (sizes_.size() > 1) sizes_.pop_back();
            return true;
        }
        if (tag.starts_with("color=")) {
            auto color = NamedColor(tag.substr(6));
            if (color) colors_.push_back(*color);
            return color.has_value();
        }
        if (tag.starts_with("size=")) {
            auto size = ParseFloat(tag.substr(5));
            if (size && *size > 0) sizes_.push_back(*size);
            return size && *size > 0;
        }
        return false;
    }

    std::vector<float> sizes_;
    std::vector<Color> colors_;
    bool bold_;
    int bolds_ = 0;
};

} // namespace

TextLayout::TextLayout(std::string_view text, const TextStyle& style, float width) {
    // A text must fit into the width that it has requested, even after rounding errors.
    float limit = style.wrap ? width + 0.01f : Endless;
    Pen pen(style);
    size_t lineStart = 0, breakAt = 0; // glyphs; a line breaks after its last space
    float x = 0, breakWidth = 0;
    int previous = -1;

    // Closes the line before glyph `end`; glyphs from there on already belong to the next line.
    auto endLine = [&](size_t end, float lineWidth) {
        float ascent = 0, height = 0;
        for (size_t i = lineStart; i < end; i++) {
            ascent = std::max(ascent, Font::Ascent * glyphs_[i].size);
            height = std::max(height, Font::LineHeight * glyphs_[i].size);
        }
        if (!height) {
            ascent = Font::Ascent * pen.Size();
            height = Font::LineHeight * pen.Size();
        }
        lines_.push_back({lineStart, end - lineStart, lineWidth, size_.y + ascent});
        size_ = {std::max(size_.x, lineWidth), size_.y + height * style.lineSpacing};
        // `breakAt` equal to `lineStart` means that the new line has no space yet.
        lineStart = breakAt = end;
    };
    float inkEnd = 0; // width of the line so far, without the spaces at its end
    for (size_t at = 0; at < text.size();) {
        if (pen.Take(text, at)) continue;
        char32_t character = TakeCharacter(text, at);
        if (character == '\r') continue;
        if (character == '\n') {
            endLine(glyphs_.size(), inkEnd);
            x = inkEnd = 0;
            previous = -1;
            continue;
        }
        const Font& font = Font::Of(pen.Bold());
        int number = font.Glyph(character);
        // Kerning counts between neighbours of one font and size; a change of colour does not
        // interrupt it.
        bool sameRun = previous >= 0 && glyphs_.back().bold == pen.Bold() && glyphs_.back().size == pen.Size();
        if (sameRun) x += font.Kerning(previous, number) * pen.Size();
        float next = x + font.Advance(number) * pen.Size();
        glyphs_.push_back({number, pen.Bold(), pen.Size(), x, pen.Ink()});
        x = next;
        previous = number;

        // Spaces move the pen but not `inkEnd`, and skip the check of the limit, so they may stick
        // out at the end of a line.
        if (character == ' ') {
            breakAt = glyphs_.size();
            breakWidth = inkEnd;
            continue;
        }
        // A line keeps at least one glyph, however narrow the width. For `plank plank` in the
        // width of one word, the second `p` is glyph 6 and goes too far; `breakAt` is 6, so the
        // line gets 6 glyphs and the width of `plank`.
        if (x > limit && glyphs_.size() - 1 > lineStart) {
            bool atSpace = breakAt > lineStart;
            cutsWords_ |= !atSpace;
            size_t from = atSpace ? breakAt : glyphs_.size() - 1;
            endLine(from, atSpace ? breakWidth : inkEnd);
            // Moves the rest to the start of the new line.
            float shift = glyphs_[from].x;
            for (size_t i = from; i < glyphs_.size(); i++) glyphs_[i].x -= shift;
            x -= shift;
        }
        inkEnd = x;
    }
    // A final newline thus adds an empty line, while an empty text has no lines.
    if (!text.empty()) endLine(glyphs_.size(), inkEnd);
}

std::string PlainText(std::string_view text) {
    std::string plain;
    Pen pen({});
    for (size_t at = 0; at < text.size();)
        if (!pen.Take(text, at)) plain += text[at++];
    return plain;
}

float FittingTextSize(std::string_view text, TextStyle style, Vector2 box, float smallest) {
    auto fits = [&](float size) {
        style.size = size;
        TextLayout layout(text, style, box.x);
        Vector2 taken = layout.Size();
        return !layout.CutsWords() && taken.x <= box.x + 0.01f && taken.y <= box.y + 0.01f;
    };
    if (style.size <= smallest || fits(style.size)) return style.size;
    // `high` is a size that did not fit; `low` is one that did, or the untested `smallest`. From
    // 10 to 40, seven halvings narrow the gap to 0.23.
    float low = smallest, high = style.size;
    while (high - low > 0.25f) (fits((low + high) / 2) ? low : high) = (low + high) / 2;
    return low;
}
