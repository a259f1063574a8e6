// Places on the screen that labels and markers must not cover.
#pragma once

#include "engine/canvas/canvases.h"

/// Returns the point nearest to `point` at which the shape covers none of the places, or `point` itself if there is
/// none. `shape` is relative to the point.
Vector2 Beside(const std::vector<Rect>& places, const Rect& shape, Vector2 point, const Rect& layer);

/// The places of texts with the panels behind them, of buttons, and of everything that is `KeptFree`. Use one object
/// for each layer; it costs little while nothing moves.
class WrittenPlaces {
public:
    /// Returns the places in the layer's own space, without those on the layer itself.
    const std::vector<Rect>& SeenFrom(const RectTransform& layer);

private:
    /// Everything that the place of a part depends on. Places are calculated again only if this changes.
    struct Look {
        bool isShown = false, isPainted = false;
        uint32_t version = 0; // of its transform
        Rect own, written;
        bool operator==(const Look&) const = default;
    };
    struct Part {
        const RectTransform* place;
        int group;
        const Graphic* graphic; // null for an area that is `KeptFree`
        const Text* text;       // `graphic`, if it is a text
        bool isButton;          // counts even if it is invisible, as another object may be its picture
        Look look;
    };

    void Collect(const CanvasWalk& walk, const SceneObject& layer);
    static Look LookOf(const Part& part, float alpha);
    void Measure(const RectTransform& layer);

    std::vector<Part> parts_; // from back to front
    std::vector<Rect> places_;
    uint64_t walk_ = 0;
    uint32_t layerVersion_ = 0;
};
