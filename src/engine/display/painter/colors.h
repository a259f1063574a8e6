// Colours of eight points, with one byte for each channel, as in images and on the screen.
#pragma once

#include "engine/display/painter/lanes.h"
#include "engine/display/painter/points.h"

namespace {

/// Two channels of each colour, in 16 bits each, so that there is room to multiply them by a byte.
using Halves = uint16_t __attribute__((vector_size(32)));

/// Eight colours in two halves: red with blue, and green with alpha.
struct Colors {
    Halves redBlue, greenAlpha;

    static Halves Low(const UInts& v) { return reinterpret_cast<Halves>(v); }
    explicit Colors(const UInts& bytes) : Colors(bytes & 0xff00ffu, bytes >> 8 & 0xff00ffu) {}
    Colors(const UInts& redBlue, const UInts& greenAlpha) : redBlue(Low(redBlue)), greenAlpha(Low(greenAlpha)) {}
    Colors(const Halves& redBlue, const Halves& greenAlpha) : redBlue(redBlue), greenAlpha(greenAlpha) {}

    UInts Bytes() const { return reinterpret_cast<UInts>(redBlue) | reinterpret_cast<UInts>(greenAlpha) << 8; }
    UInts Alpha() const { return reinterpret_cast<UInts>(greenAlpha) >> 16; }
};

/// `parts`: 0 to 256, in both halves.
inline Halves Scaled(const Halves& v, const Halves& parts) { return (v * parts + 128) >> 8; }
inline Halves Mix(const Halves& a, const Halves& b, const Halves& parts) {
    return (a * (256 - parts) + b * parts + 128) >> 8;
}
inline Colors Mix(const Colors& a, const Colors& b, const Halves& parts) {
    return {Mix(a.redBlue, b.redBlue, parts), Mix(a.greenAlpha, b.greenAlpha, parts)};
}
inline Colors operator*(const Colors& a, const Colors& b) {
    auto part = [](const Halves& v) { return v + (v >> 7); }; // 255 becomes 256, which means 1
    return {Scaled(a.redBlue, part(b.redBlue)), Scaled(a.greenAlpha, part(b.greenAlpha))};
}
inline Halves Twice(const UInts& parts) { return Colors::Low(parts | parts << 16); }

/// The colours of the atlas, blended between four of its points.
inline Colors ImageAt(const Painting& painting, const Floats& x, const Floats& y) {
    float side = static_cast<float>(painting.imagesSide), last = side - 1.01f;
    Floats column = Clamp(x * side - 0.5f, 0, last), row = Clamp(y * side - 0.5f, 0, last);
    Ints left = ToInts(column), bottom = ToInts(row), at = bottom * painting.imagesSide + left;
    auto part = [](const Floats& v) { return Twice(Unsigned(ToInts(v * 256.f))); };
    Halves right = part(column - ToFloats(left)), up = part(row - ToFloats(bottom));
    const uint32_t* above = painting.images + painting.imagesSide;
    auto two = [&](const uint32_t* from) { return Mix(Colors(Take(from, at)), Colors(Take(from + 1, at)), right); };
    return Mix(two(painting.images), two(above), up);
}

/// Draws the colours over those at `point`, where `where` is set.
inline void Blend(uint32_t* point, const Ints& where, const Colors& color) {
    UInts before = Load<UInts>(point);
    Colors there(before);
    UInts alpha = color.Alpha();
    Halves left = Twice(256u - (alpha + (alpha >> 7)));
    auto sum = [&](const Halves& a, const Halves& b) { // glowing colours add up
        Halves all = a + Scaled(b, left), most = Halves{} + 255;
        return all < most ? all : most;
    };
    Colors both(sum(color.redBlue, there.redBlue), sum(color.greenAlpha, there.greenAlpha));
    Store(point, Pick(where, both.Bytes(), before));
}

/// `alpha` is 0 to 1, and the other channels are already multiplied by it.
inline UInts Bytes(const Vectors& color, const Floats& alpha) {
    auto byte = [](const Floats& part) { return Unsigned(ToInts(Clamp(part, 0, 1) * 255.f + 0.5f)); };
    return byte(color.x) | byte(color.y) << 8 | byte(color.z) << 16 | byte(alpha) << 24;
}

} // namespace
