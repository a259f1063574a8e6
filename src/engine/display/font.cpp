/*
 * Reads TrueType files with stb_truetype and turns characters into glyph numbers, widths, kerning
 * and coverage pictures. `Of` creates the fonts on first use and links each Lato font to a spare
 * one. `Glyph` marks a glyph from the spare font by a high number, and `Advance`, `Kerning` and
 * `Draw` recognize this mark, so callers hand the number on unchanged to the same font.
 */
#include "engine/display/font.h"

#include "engine/data/text.h"

#include <fstream>

#define STB_TRUETYPE_IMPLEMENTATION
#define STBTT_STATIC
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_truetype.h>
#pragma GCC diagnostic pop

namespace {

// Glyph numbers in a TrueType file have 16 bits and stay below this value, so the two ranges
// cannot overlap: glyph 36 of the spare font becomes 65572.
constexpr int Spare = 1 << 16; // added to the number of a glyph of the spare font

const stbtt_fontinfo* Info(const std::shared_ptr<void>& info) { return static_cast<const stbtt_fontinfo*>(info.get()); }

} // namespace

const Font& Font::Of(bool bold) {
    static const std::filesystem::path fonts = "/usr/share/fonts/truetype";
    // The sizes and widths make the letters of both fonts equally large.
    static const Font spare[] = {{fonts / "dejavu/DejaVuSans.ttf", 1, 0.92f},
                                 {fonts / "dejavu/DejaVuSans-Bold.ttf", 1, 0.92f}};
    // Checked once per run, so a font installed later is noticed after a restart.
    static const bool hasLato = std::filesystem::exists(fonts / "lato/Lato-Medium.ttf");
    if (!hasLato) return spare[bold];
    // The pointers stay valid because `spare` is static too, and it is initialized first.
    static const Font lato[] = {{fonts / "lato/Lato-Medium.ttf", 1.08f, 1, &spare[false]},
                                {fonts / "lato/Lato-Black.ttf", 1.08f, 1, &spare[true]}};
    return lato[bold];
}

Font::Font(const std::filesystem::path& file, float size, float width, const Font* spare)
    : spare_(spare), width_(width) {
    std::ifstream stream(file, std::ios::binary);
    // A file that does not open leaves `data_` empty, which the check below turns into an error.
    // Asking for its size would throw a different one.
    if (stream) data_.resize(std::filesystem::file_size(file));
    stream.read(reinterpret_cast<char*>(data_.data()), static_cast<std::streamsize>(data_.size()));
    auto info = std::make_shared<stbtt_fontinfo>();
    // stb_truetype keeps a pointer into `data_` instead of a copy, so the bytes must not change or
    // move while `info_` is in use.
    if (data_.empty() || !stbtt_InitFont(info.get(), data_.data(), 0))
        throw std::runtime_error(Format("[Font] Cannot read {0}", file.string()));
    info_ = info;
    // The scale for an em of one pixel gives lengths in parts of the font size; `Draw` multiplies
    // it by the size in pixels.
    scale_ = stbtt_ScaleForMappingEmToPixels(info.get(), 1) * size;
}

int Font::Glyph(char32_t character) const {
    int glyph = stbtt_FindGlyphIndex(Info(info_), static_cast<int>(character));
    if (glyph || !spare_) return glyph;
    // If the spare font lacks the character too, the result is 0, the box of this font.
    glyph = spare_->Glyph(character);
    return glyph ? Spare + glyph : 0;
}

float Font::Advance(int glyph) const {
    if (glyph >= Spare) return spare_->Advance(glyph - Spare);
    int advance, bearing;
    stbtt_GetGlyphHMetrics(Info(info_), glyph, &advance, &bearing);
    return advance * scale_ * width_;
}

float Font::Kerning(int left, int right) const {
    // Kerning tables know pairs of one font, so a pair with a spare glyph gets none.
    if (left >= Spare || right >= Spare) return 0;
    return stbtt_GetGlyphKernAdvance(Info(info_), left, right) * scale_ * width_;
}

Font::Bitmap Font::Draw(int glyph, float pixelSize, float shift) const {
    if (glyph >= Spare) return spare_->Draw(glyph - Spare, pixelSize, shift);
    float y = scale_ * pixelSize, x = y * width_;
    int left, top, right, bottom;
    stbtt_GetGlyphBitmapBoxSubpixel(Info(info_), glyph, x, y, shift, 0, &left, &top, &right, &bottom);
    // stb_truetype counts rows downwards from the base line, so the sign of `top` is turned: rows
    // -7 to 2 give a top of 7 and a height of 9.
    Bitmap bitmap{left, -top, right - left, bottom - top, {}};
    bitmap.cover.resize(static_cast<size_t>(bitmap.width) * bitmap.height);
    // A space has no pixels; its bitmap stays empty.
    if (!bitmap.cover.empty())
        stbtt_MakeGlyphBitmapSubpixel(Info(info_), bitmap.cover.data(), bitmap.width, bitmap.height, bitmap.width, x, y,
                                      shift, 0, glyph);
    return bitmap;
}
