// The one font of the game, in two weights.
#pragma once

/// Lengths are in parts of the font size.
class Font {
public:
    /// Throws if the Debian package `fonts-dejavu-core` is not installed.
    static const Font& Of(bool bold);

    float Ascent() const { return ascent_; }
    float LineHeight() const { return lineHeight_; }
    /// The number of a character's glyph; 0 is the empty box for unknown characters.
    int Glyph(char32_t character) const;
    float Advance(int glyph) const;
    float Kerning(int left, int right) const;

    struct Bitmap {
        int left = 0, top = 0; // of its upper left corner, from the pen on the base line; up is positive
        int width = 0, height = 0;
        std::vector<uint8_t> cover; // from the top row down
    };
    /// `shift` moves the picture to the right by a part of a pixel.
    Bitmap Draw(int glyph, float pixelSize, float shift) const;

private:
    explicit Font(const std::filesystem::path& file);

    std::vector<uint8_t> data_;
    std::shared_ptr<void> info_;
    float scale_ = 0, ascent_ = 0, lineHeight_ = 0;
};
