// One picture that holds all letters and images in use. Each is drawn once, at the size at which it is shown.
#pragma once

#include "engine/display/images.h"

class Atlas {
public:
    static constexpr int Side = 2048;

    explicit Atlas(const Images& images) : images_(images) { Clear(); }

    struct Spot {
        int x = 0, y = 0, width = 0, height = 0; // in the atlas
        int left = 0, bottom = 0;                // letters: from the pen to the lower left corner
        Rect Part() const { return {float(x) / Side, float(y) / Side, float(width) / Side, float(height) / Side}; }
    };

    /// `pixelSize` and `shift` are rounded to quarters of a pixel.
    Spot Letter(int glyph, bool bold, float pixelSize, float shift);
    Spot Image(const std::string& name, int size);
    /// A place that is completely white, and one that is empty.
    static Vector2 White() { return Vector2{2.f, 2.f} / Side; }
    static Vector2 Nothing() { return Vector2{6.f, 2.f} / Side; }

    /// Whether an image or letter has not fitted since the last `Clear`. `Clear` makes all earlier `Spot`s invalid.
    bool Full() const { return full_; }
    void Clear();

    const Pixels& Content() const { return pixels_; }
    /// The rows that have changed since the last call: the first, and one after the last.
    std::pair<int, int> TakeChanges() { return std::exchange(changed_, {Side, 0}); }

private:
    Spot Place(int width, int height);
    void Put(const Spot& spot, const std::function<std::array<uint8_t, 4>(int x, int y)>& pixel);

    const Images& images_;
    Pixels pixels_;
    std::pair<int, int> changed_;
    int x_ = 0, y_ = 0, shelf_ = 0; // the next free place, and the height of its row
    bool full_ = false;
    std::unordered_map<uint64_t, Spot> letters_;
    std::unordered_map<std::string, std::vector<std::pair<int, Spot>>> drawn_; // by name: size and place
};
