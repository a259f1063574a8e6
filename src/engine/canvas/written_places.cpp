/*
 * Gathers the rectangles that the labels of a layer must keep clear of, and finds a free spot next
 * to them. `SeenFrom` lists the parts anew when the canvas walk has a new number, compares their
 * looks with the stored ones, and measures only after a difference. The stored numbers do not tell
 * which layer they belong to, so one object must be asked for the same layer each time. `Beside`
 * keeps no state; its places, shape and point must share one space.
 */
#include "engine/canvas/written_places.h"

#include "engine/canvas/controls.h"
#include "engine/engine.h"

static constexpr float Visible = 0.1f; // the lowest alpha of a visible part

static bool IsPartOf(const SceneObject& object, const SceneObject& whole) {
    return &object == &whole || (object.Parent() && IsPartOf(*object.Parent(), whole));
}

const std::vector<Rect>& WrittenPlaces::SeenFrom(const RectTransform& layer) {
    const CanvasWalk& walk = layer.GetEngine().canvases.Elements();
    // Must come before the parts are used, as their pointers stem from the walk with the old
    // number.
    bool isNew = std::exchange(walk_, walk.number) != walk.number;
    if (isNew) Collect(walk, layer.GetObject());
    uint32_t version = layer.GetTransform().Version();
    // With `||`, the stored version would stay old when `isNew` is already set, and the next call
    // would measure again.
    isNew |= std::exchange(layerVersion_, version) != version;
    // Groups 3, 3, 5 cost two lookups, since the alpha is reused along a run.
    int group = -1;
    float alpha = 1;
    for (Part& part : parts_) {
        if (std::exchange(group, part.group) != part.group) alpha = walk.AlphaOf(group); // only for a new group
        // A part that was hidden and still is would give the same empty look. One that has just
        // been hidden goes on, so that its place is dropped.
        if (alpha < Visible && !part.look.isShown) continue;
        Look look = LookOf(part, alpha);
        isNew |= std::exchange(part.look, look) != look;
    }
    if (isNew) Measure(layer);
    return places_;
}

void WrittenPlaces::Collect(const CanvasWalk& walk, const SceneObject& layer) {
    parts_.clear();
    for (auto& [area, group] : walk.keptFree)
        if (!IsPartOf(area->GetObject(), layer))
            parts_.push_back({&area->Rectangle(), group, nullptr, nullptr, false, {}});
    for (auto& [graphic, canvas, group, clip, text] : walk.elements)
        if (const SceneObject& object = graphic->GetObject(); !IsPartOf(object, layer))
            parts_.push_back({&graphic->Rectangle(), group, graphic, text, object.Get<Button>() != nullptr, {}});
}

WrittenPlaces::Look WrittenPlaces::LookOf(const Part& part, float alpha) {
    if (alpha < Visible) return {};
    Look look{.isShown = true, .version = part.place->GetTransform().Version(), .own = part.place->Rect()};
    // A group at 0.5 and a colour at 0.1 give 0.05: shown, but not painted.
    look.isPainted = part.graphic && alpha * part.graphic->Color().a >= Visible;
    if (look.isPainted && part.text && !part.text->Value().empty()) look.written = part.text->Written();
    return look;
}

void WrittenPlaces::Measure(const RectTransform& layer) {
    // The greatest height of a panel. Anything higher is the background of a window.
    float largest = static_cast<float>(layer.GetEngine().device.Screen().height) / 4;
    std::vector<Rect> panels;
    places_.clear();
    for (const Part& part : parts_) {
        if (!part.look.isShown) continue;
        Rect place = part.place->ScreenRect();
        // On a screen 1080 high the limit is 270, so a graphic 300 high is no panel, and does not
        // count as a button either.
        bool isPanel = part.graphic && place.height <= largest;
        if (!part.graphic || (part.isButton && isPanel)) places_.push_back(place);
        if (!part.look.isPainted) continue;
        if (!part.text) {
            if (isPanel) panels.push_back(place);
            continue;
        }
        if (part.text->Value().empty()) continue;
        const Rect& written = part.look.written;
        Vector2 low = part.place->ToScreen({written.x, written.y}),
                high = part.place->ToScreen({written.x + written.width, written.y + written.height});
        places_.push_back({low.x, low.y, high.x - low.x, high.y - low.y});
        Vector2 middle = places_.back().Center();
        // Searches from the front, so a text gets the last panel listed before it that contains
        // its middle.
        auto behind = std::find_if(panels.rbegin(), panels.rend(), [&](const Rect& p) { return p.Contains(middle); });
        if (behind != panels.rend()) places_.push_back(*behind);
    }
    for (Rect& place : places_) {
        auto corner = [&](Vector2 at) { return layer.FromScreen(at).value_or(Vector2()); };
        Vector2 low = corner({place.x, place.y}), high = corner({place.x + place.width, place.y + place.height});
        place = {low.x, low.y, high.x - low.x, high.y - low.y};
    }
}

Vector2 Beside(const std::vector<Rect>& places, const Rect& shape, Vector2 point, const Rect& layer) {
    constexpr float Gap = 2;
    auto around = [&](const Rect& place) -> Rect { // the points at which the shape would cover the place
        // A shape {-10, -5, 20, 10} and a place {100, 50, 40, 20} give {90, 45, 60, 30}.
        return {place.x - shape.x - shape.width, place.y - shape.y - shape.height, place.width + shape.width,
                place.height + shape.height};
    };
    auto covers = [](const Rect& one, Vector2 at) {
        return at.x > one.x && at.x < one.x + one.width && at.y > one.y && at.y < one.y + one.height;
    };
    if (std::ranges::none_of(places, [&](const Rect& place) { return covers(around(place), point); })) return point;

    std::vector<Rect> taken;
    std::ranges::transform(places, std::back_inserter(taken), around);
    std::vector<float> columns{point.x};
    for (const Rect& one : taken) columns.insert(columns.end(), {one.x - Gap, one.x + one.width + Gap});
    std::vector<Rect> fromBelow = taken, fromAbove = taken;
    // In this order one pass is enough: the point only moves up, so a place that it has passed
    // cannot cover it again.
    std::ranges::sort(fromBelow, {}, &Rect::y);
    std::ranges::sort(fromAbove, std::greater(), [](const Rect& one) { return one.y + one.height; });
    std::optional<Vector2> nearest;
    auto isNearer = [&](Vector2 at) { return !nearest || Distance(at, point) < Distance(*nearest, point); };
    for (float x : columns) {
        // This is the closest point of the column. If even this one is not nearer, the column has
        // nothing to offer.
        if (!isNearer({x, point.y})) continue;
        Vector2 up{x, point.y}, down = up; // `up` moves up past each place in the way, `down` moves down
        for (const Rect& one : fromBelow)
            if (covers(one, up)) up.y = one.y + one.height + Gap;
        for (const Rect& one : fromAbove)
            if (covers(one, down)) down.y = one.y - Gap;
        // Only the point must lie in the layer, not the whole shape.
        for (Vector2 at : {up, down})
            if (layer.Contains(at) && isNearer(at)) nearest = at;
    }
    return nearest.value_or(point);
}
