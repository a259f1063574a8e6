// The letters of the game, in two weights.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <vector>

/// Lengths are in parts of the font size.
class Font {
public:
    /// Returns Lato, or DejaVu if Lato is not installed. Letters that Lato lacks come from DejaVu. Throws if the Debian
    /// package `fonts-dejavu-core` is not installed.
    static const Font& Of(bool bold);

    // The same for all fonts, so that each text keeps its place.
    static constexpr float Ascent = 0.928f, LineHeight = 1.164f;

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
    /// `size` and `width` stretch the letters. `spare` is used for letters that this font lacks.
    Font(const std::filesystem::path& file, float size, float width, const Font* spare = nullptr);

    std::vector<uint8_t> data_;
    std::shared_ptr<void> info_;
    const Font* spare_;
    float scale_ = 0, width_;
};
