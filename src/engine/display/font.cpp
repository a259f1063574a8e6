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

// The font's letters are too wide for a small screen.
constexpr float Narrowed = 0.92f;

const stbtt_fontinfo* Info(const std::shared_ptr<void>& info) { return static_cast<const stbtt_fontinfo*>(info.get()); }

} // namespace

const Font& Font::Of(bool bold) {
    static const std::filesystem::path folder = "/usr/share/fonts/truetype/dejavu";
    static const Font regular(folder / "DejaVuSans.ttf"), heavy(folder / "DejaVuSans-Bold.ttf");
    return bold ? heavy : regular;
}

Font::Font(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (stream) data_.resize(std::filesystem::file_size(file));
    stream.read(reinterpret_cast<char*>(data_.data()), static_cast<std::streamsize>(data_.size()));
    auto info = std::make_shared<stbtt_fontinfo>();
    if (data_.empty() || !stbtt_InitFont(info.get(), data_.data(), 0))
        throw std::runtime_error(Format("[Font] Cannot read {0}", file.string()));
    info_ = info;
    scale_ = stbtt_ScaleForMappingEmToPixels(info.get(), 1);
    int ascent, descent, gap;
    stbtt_GetFontVMetrics(info.get(), &ascent, &descent, &gap);
    ascent_ = ascent * scale_;
    lineHeight_ = (ascent - descent + gap) * scale_;
}

int Font::Glyph(char32_t character) const { return stbtt_FindGlyphIndex(Info(info_), static_cast<int>(character)); }

float Font::Advance(int glyph) const {
    int advance, bearing;
    stbtt_GetGlyphHMetrics(Info(info_), glyph, &advance, &bearing);
    return advance * scale_ * Narrowed;
}

float Font::Kerning(int left, int right) const {
    return stbtt_GetGlyphKernAdvance(Info(info_), left, right) * scale_ * Narrowed;
}

Font::Bitmap Font::Draw(int glyph, float pixelSize, float shift) const {
    float y = scale_ * pixelSize, x = y * Narrowed;
    int left, top, right, bottom;
    stbtt_GetGlyphBitmapBoxSubpixel(Info(info_), glyph, x, y, shift, 0, &left, &top, &right, &bottom);
    Bitmap bitmap{left, -top, right - left, bottom - top, {}};
    bitmap.cover.resize(static_cast<size_t>(bitmap.width) * bitmap.height);
    if (!bitmap.cover.empty())
        stbtt_MakeGlyphBitmapSubpixel(Info(info_), bitmap.cover.data(), bitmap.width, bitmap.height, bitmap.width, x, y,
                                      shift, 0, glyph);
    return bitmap;
}
