// Finds the item for a place on the ground.
#pragma once

#include "engine/math/math.h"

/// Touching edges count too.
inline bool IsIntersect(const Rect& a, const Rect& b) {
    return a.x <= b.x + b.width && a.y <= b.y + b.height && a.x + a.width >= b.x && a.y + a.height >= b.y;
}

/// Divides a rectangle into quarters again and again. Each of the smallest rectangles has an item. An edge between two
/// rectangles belongs to the one on its right or above it.
template <class T>
class CustomRectTree {
public:
    struct Chunk {
        ::Rect Rect;
        const T* Data = nullptr;
    };

    CustomRectTree(const Rect& rect, int depth) : root_(rect, depth) {}

    /// The factory receives the number of existing items.
    void FillRects(const std::function<T(int index)>& factory) {
        items_.clear();
        root_.Fill(items_, factory);
    }
    /// None if the point is outside the whole rectangle.
    std::optional<Chunk> GetItemInRectByPoint(Vector2 point) const {
        const Slice* slice = root_.Find(point);
        return slice ? std::optional(Chunk{slice->rect, &items_.at(slice->item)}) : std::nullopt;
    }
    void GetIntersected(const Rect& rect, std::vector<Chunk>& found) const {
        found.clear();
        root_.Visit(rect, [&](const Slice& slice) { found.push_back({slice.rect, &items_.at(slice.item)}); });
    }

private:
    struct Slice {
        Slice(const ::Rect& rect, int depth) : rect(rect) {
            if (depth == 0) return;
            float w = rect.width / 2, h = rect.height / 2;
            for (Vector2 corner : {Vector2{0, 0}, {0, h}, {w, 0}, {w, h}})
                slices.emplace_back(Rect{rect.x + corner.x, rect.y + corner.y, w, h}, depth - 1);
        }
        void Fill(std::vector<T>& items, const std::function<T(int)>& factory) {
            for (Slice& slice : slices) slice.Fill(items, factory);
            if (!slices.empty()) return;
            item = static_cast<int>(items.size());
            items.push_back(factory(item));
        }
        const Slice* Find(Vector2 point) const {
            if (!rect.Contains(point)) return nullptr;
            for (const Slice& slice : slices)
                if (const Slice* found = slice.Find(point)) return found;
            return slices.empty() ? this : nullptr;
        }
        template <class Call>
        void Visit(const Rect& window, const Call& visit) const {
            if (!IsIntersect(rect, window)) return;
            if (slices.empty()) visit(*this);
            for (const Slice& slice : slices) slice.Visit(window, visit);
        }

        ::Rect rect;
        std::vector<Slice> slices;
        int item = -1;
    };

    std::vector<T> items_;
    Slice root_;
};
