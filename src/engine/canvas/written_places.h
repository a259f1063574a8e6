// The places on the screen that nothing else may cover.
#pragma once

#include "engine/canvas/canvases.h"

/// The point on the layer, nearest to `point`, at which the shape covers none of the places. `shape` is relative to the
/// point. Returns `point` itself if there is no such place.
Vector2 Beside(const std::vector<Rect>& places, const Rect& shape, Vector2 point, const Rect& layer);

/// The places of texts with the panels behind them, of buttons, and of everything that is `KeptFree`. Use one for each
/// layer; it costs little while nothing moves.
class WrittenPlaces {
public:
    /// In the layer's own space. What is on the layer itself is left out.
    const std::vector<Rect>& SeenFrom(const RectTransform& layer);

private:
    /// What the place of a part depends on.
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
        const Text* text;       // if it is one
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
