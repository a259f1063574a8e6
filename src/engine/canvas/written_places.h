// Where the screen shows something that nothing else may be laid over.
#pragma once

#include "engine/canvas/canvases.h"

/// The nearest place on the layer where the shape, seen from there, covers none of them; the point itself if there is
/// none.
Vector2 Beside(const std::vector<Rect>& places, const Rect& shape, Vector2 point, const Rect& layer);

/// The places in which something can be read, with the panel that it stands on, or pressed, and what is `KeptFree`.
/// One layer asks, for which it costs little as long as nothing moves.
class WrittenPlaces {
public:
    /// In the layer's own space; without what is on the layer itself.
    const std::vector<Rect>& SeenFrom(const RectTransform& layer);

private:
    /// What a place depends on.
    struct Look {
        bool isShown = false, isPainted = false;
        uint32_t version = 0; // of its transform
        Rect own, written;
        bool operator==(const Look&) const = default;
    };
    struct Part {
        const RectTransform* place;
        int group;
        const Graphic* graphic; // none for what is kept free
        const Text* text;       // if it is one
        bool isButton;          // its look may be another object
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
