// Darkens corners, and places where things meet. Only a few points look for them, to save time. Each of these points is
// in the middle of a square of points on the screen. `NookFragment` does the same on a graphics card.
#pragma once

#include "engine/display/painter/lanes.h"
#include "engine/display/painter/points.h"

#include <algorithm>

namespace {

/// Converts the few points to points of the screen, and those to positions in front of the eye.
class NookView {
public:
    explicit NookView(const Painting& painting)
        : painting_(painting), width_(static_cast<float>(painting.width)), height_(static_cast<float>(painting.height)),
          strideX_(width_ / static_cast<float>(painting.nooks.width)),
          strideY_(height_ / static_cast<float>(painting.nooks.height)) {}

    /// The middle of the square, but never at the edge of the screen, so that each point has neighbours.
    Floats X(const Floats& few) const { return Clamp(ToFloats(ToInts((few + 0.5f) * strideX_)), 1, width_ - 2); }
    Floats Y(const Floats& few) const { return Clamp(ToFloats(ToInts((few + 0.5f) * strideY_)), 1, height_ - 2); }
    /// In metres: across, up and ahead.
    Vectors At(const Floats& x, const Floats& y) const {
        Ints column = ToInts(x), row = ToInts(y);
        Ints tile = (row / Tile::Height) * painting_.across + column / Tile::Width;
        Ints point = tile * static_cast<int>(sizeof(Tile) / sizeof(float)) + row % Tile::Height * Tile::Width +
                     column % Tile::Width;
        Floats away = 1.f / Take(painting_.tiles->nearness, point);
        return {((x + 0.5f) * (2 / width_) - 1.f) * painting_.wide * away,
                ((y + 0.5f) * (2 / height_) - 1.f) * painting_.high * away, away};
    }

private:
    const Painting& painting_;
    float width_, height_, strideX_, strideY_;
};

void FindNooks(const Painting& painting, int row) {
    constexpr float Far = 24, Radius = 1; // metres
    constexpr int Steps = 7;
    const Nooks& nooks = painting.nooks;
    float width = static_cast<float>(nooks.width), height = static_cast<float>(nooks.height);
    NookView view(painting);
    for (int column = 0; column < nooks.width; column += Lanes) {
        Floats atX = Count + static_cast<float>(column), atY = All(static_cast<float>(row));
        Floats x = view.X(atX), y = view.Y(atY), light = All(1.f);
        Vectors here = view.At(x, y);
        if (Any(here.z < Far)) {
            // Use the nearer neighbour, which is on the same face, not beyond its edge.
            auto nearer = [](const Vectors& a, const Vectors& b) { return Pick(Abs(a.z) < Abs(b.z), a, b); };
            Vectors along = nearer(view.At(x + 1.f, y) - here, here - view.At(x - 1.f, y));
            Vectors up = nearer(view.At(x, y + 1.f) - here, here - view.At(x, y - 1.f));
            Vectors normal{up.y * along.z - up.z * along.y, up.z * along.x - up.x * along.z,
                           up.x * along.y - up.y * along.x};
            normal = normal * (1.f / Sqrt(normal.Dot(normal)));

            // Each of sixteen neighbours looks in different directions.
            Ints one = (ToInts(atX) & 3), turn = one * 4 + (one ^ (row & 3));
            Floats sideX = Sine(ToFloats(turn) * 0.3927f + Pi / 2), sideY = Sine(ToFloats(turn) * 0.3927f),
                   hidden = All(0.f);
            Floats wideX = width * Radius / (2 * Steps * painting.wide * here.z);
            Floats wideY = height * Radius / (2 * Steps * painting.high * here.z);
            for (int i = 0; i < Steps; i++) {
                Floats last = sideX;
                sideX = -0.737f * last - 0.676f * sideY;
                sideY = 0.676f * last - 0.737f * sideY;
                float step = static_cast<float>(i) + 0.5f;
                Floats thereX = Clamp(atX + 0.5f + sideX * wideX * step, 0, width - 1);
                Floats thereY = Clamp(atY + 0.5f + sideY * wideY * step, 0, height - 1);
                Vectors way = view.At(view.X(ToFloats(ToInts(thereX))), view.Y(ToFloats(ToInts(thereY)))) - here;
                Floats squared = way.Dot(way), near = Max(1.f - squared * (1 / (Radius * Radius)), 0);
                hidden += near * Max(way.Dot(normal) / Sqrt(squared + 0.0001f) - 0.12f, 0);
            }
            light = Mix(1.f / (1.f + 3.2f / Steps * hidden), All(1.f), Smoothstep(Far * 0.6f, Far, here.z));
        }
        Store(nooks.away + nooks.At(row) + column, here.z);
        Store(nooks.rough + nooks.At(row) + column, light);
    }
}

/// Averages what neighbours found, but not across edges.
void SmoothNooks(const Painting& painting, int row) {
    const Nooks& nooks = painting.nooks;
    for (int column = 0; column < nooks.width; column += Lanes) {
        Floats here = Load<Floats>(nooks.away + nooks.At(row) + column), light = All(0.f), all = All(0.f);
        for (int y = std::max(row - 2, 0); y <= std::min(row + 2, nooks.height - 1); y++)
            for (int x = -2; x <= 2; x++) {
                int at = nooks.At(y) + column + x;
                // The outermost neighbours look around in the same way, so each counts half.
                float part = (std::abs(x) == 2 ? 0.5f : 1) * (std::abs(y - row) == 2 ? 0.5f : 1);
                Floats same = Max(1.f - Abs(Load<Floats>(nooks.away + at) - here) * 1.7f, 0.001f) * part;
                light += same * Load<Floats>(nooks.rough + at);
                all += same;
            }
        Store(nooks.light + nooks.At(row) + column, light / all);
    }
}

/// The light that is left at the points of a tile, blended between the four nearest of the few points. Two rows of the
/// few points are calculated only once, because they serve several rows of the screen.
class NookLight {
public:
    NookLight(const Painting& painting, int left) : painting_(painting), left_(static_cast<float>(left)) {}

    void GoTo(int y) {
        const Nooks& nooks = painting_.nooks;
        float row =
            (static_cast<float>(y) + 0.5f) * static_cast<float>(nooks.height) / static_cast<float>(painting_.height) -
            0.5f;
        int below = std::clamp(static_cast<int>(row), 0, nooks.height - 2);
        up_ = std::clamp(row - static_cast<float>(below), 0.f, 1.f);
        if (below == below_) return;
        below_ = below;
        Fill(low_, nooks.light + nooks.At(below));
        Fill(high_, nooks.light + nooks.At(below + 1));
    }
    Floats At(int x) const { return Mix(Load<Floats>(low_ + x), Load<Floats>(high_ + x), All(up_)); }

private:
    void Fill(float* row, const float* few) const {
        float width = static_cast<float>(painting_.nooks.width), across = width / static_cast<float>(painting_.width);
        for (int x = 0; x < Tile::Width; x += Lanes) {
            Floats column = Clamp((Count + (left_ + static_cast<float>(x) + 0.5f)) * across - 0.5f, 0, width - 1.01f);
            Ints first = ToInts(column);
            Store(row + x, Mix(Take(few, first), Take(few + 1, first), column - ToFloats(first)));
        }
    }

    const Painting& painting_;
    float left_, up_ = 0;
    int below_ = -1;
    float low_[Tile::Width], high_[Tile::Width];
};

} // namespace
