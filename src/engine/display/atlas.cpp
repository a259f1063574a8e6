/*
 * Packs letters and images into one square picture, row by row from left to right, and remembers
 * where each one went. `Letter` and `Image` look in their caches first; otherwise they draw,
 * reserve a spot with `Place` and copy the pixels with `Put`, which also widens the range of
 * changed rows. Nothing is removed singly: once a spot does not fit, `full_` stays set until
 * `Clear` starts over.
 */
#include "engine/display/atlas.h"

#include "engine/display/font.h"

void Atlas::Clear() {
    pixels_ = {Side, Side, std::vector<std::array<uint8_t, 4>>(static_cast<size_t>(Side) * Side)};
    letters_.clear();
    drawn_.clear();
    full_ = false;
    x_ = y_ = shelf_ = 0;
    // These two must come first after the reset: they land at x 0 and x 5, where `White` and
    // `Nothing` expect them.
    Put(Place(4, 4), [](int, int) { return std::array<uint8_t, 4>{255, 255, 255, 255}; });
    Place(4, 4);
    // The wipe touched every row, not just those that `Put` wrote.
    changed_ = {0, Side};
}

Atlas::Spot Atlas::Place(int width, int height) {
    // One pixel stays free all around, so that neighbours do not shine through.
    if (x_ + width + 1 > Side) {
        x_ = 0;
        y_ += shelf_;
        shelf_ = 0;
    }
    // The empty spot returned here is cached by the callers, so the item stays invisible until
    // `Clear`.
    if (width + 1 > Side || y_ + height + 1 > Side) {
        full_ = true;
        return {};
    }
    Spot spot{x_, y_, width, height};
    x_ += width + 1;
    shelf_ = std::max(shelf_, height + 1);
    return spot;
}

void Atlas::Put(const Spot& spot, const std::function<std::array<uint8_t, 4>(int, int)>& pixel) {
    for (int y = 0; y < spot.height; y++)
        for (int x = 0; x < spot.width; x++)
            pixels_.data[static_cast<size_t>(spot.y + y) * Side + spot.x + x] = pixel(x, y);
    if (spot.height) changed_ = {std::min(changed_.first, spot.y), std::max(changed_.second, spot.y + spot.height)};
}

Atlas::Spot Atlas::Letter(int glyph, bool bold, float pixelSize, float shift) {
    // Both are counted in quarters: a size of 12.3 becomes 49, which is drawn as 12.25.
    auto size = static_cast<uint64_t>(RoundToInt(pixelSize * 4)), part = static_cast<uint64_t>(shift * 4) & 3;
    // Bit 0 is bold, bits 1 and 2 the shift, the size starts at bit 8 and the glyph at bit 32.
    uint64_t key = static_cast<uint64_t>(glyph) << 32 | size << 8 | part << 1 | (bold ? 1 : 0);
    auto [found, isNew] = letters_.try_emplace(key);
    if (!isNew) return found->second;

    Font::Bitmap bitmap = Font::Of(bold).Draw(glyph, size / 4.f, part / 4.f);
    Spot spot;
    if (bitmap.width) {
        spot = Place(bitmap.width, bitmap.height);
        spot.left = bitmap.left;
        spot.bottom = bitmap.top - bitmap.height;
        Put(spot, [&](int x, int y) {
            // The bitmap's rows run from the top down, those of a letter in the atlas from the
            // bottom up.
            uint8_t cover = bitmap.cover[static_cast<size_t>(bitmap.height - 1 - y) * bitmap.width + x];
            return std::array<uint8_t, 4>{cover, cover, cover, cover};
        });
    }
    return found->second = spot;
}

Atlas::Spot Atlas::Image(const std::string& name, int size) {
    size = std::clamp(size, 4, 512);
    auto& sizes = drawn_[name];
    for (auto& [known, spot] : sizes)
        if (known == size) return spot;
    Pixels drawn = images_.Draw(name, size);
    Spot spot = Place(size, size);
    Put(spot, [&](int x, int y) { return drawn.data[static_cast<size_t>(y) * size + x]; });
    sizes.emplace_back(size, spot);
    return spot;
}
