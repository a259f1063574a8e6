// All canvases together: what the screen shows, from back to front, and which element a finger touches.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/time/frame_loop.h"

class Graphic;
struct IDevice;
struct Picture;
class ScrollList;
class Text;

/// Lists all active elements, with the groups and scroll lists around them.
class CanvasWalk {
public:
    struct Group {
        const CanvasGroup* group;
        int outer; // −1: none
    };
    struct Clip {
        const ScrollList* list;
        int outer;
    };
    struct Element {
        Graphic* graphic;
        const Canvas* canvas;
        int group, clip;  // −1: none
        const Text* text; // `graphic`, if it is a text
    };

    struct Kept {
        const KeptFree* area;
        int group;
    };

    void Add(Graphic& graphic);
    void Open(const CanvasGroup& opened) {
        groups.push_back({&opened, group});
        group = static_cast<int>(groups.size()) - 1;
    }
    void Open(const ScrollList& opened) {
        clips.push_back({&opened, clip});
        clip = static_cast<int>(clips.size()) - 1;
    }

    /// The product of the alphas of a group and all groups around it; 1 for no group.
    float AlphaOf(int group) const;
    /// Whether touches end at the elements of a group.
    bool BlocksInput(int group) const;
    /// Whether the lists around an element show this point of the screen.
    bool Shows(int clip, Vector2 screen) const;

    uint64_t number = 0;           // changes whenever the elements do
    std::vector<Element> elements; // from back to front
    std::vector<Group> groups;
    std::vector<Clip> clips;
    std::vector<Kept> keptFree;

    // The canvas, group and list around the element that is added next.
    const Canvas* canvas = nullptr;
    int group = -1, clip = -1;
};

class Canvases {
public:
    Canvases(FrameLoop& loop, const IDevice& device);

    /// The topmost element that a touch at this point of the screen meets, or null.
    SceneObject* HitTest(Vector2 screen);
    /// Does the work of the phase `Layout` now.
    void Layout();

    const CanvasWalk& Elements();
    /// Adds everything visible to a picture.
    void Draw(Picture& picture);

    // --- for elements ---

    /// Call this when elements were added, removed or reordered.
    void Changed() { collected_ = false; }
    void Rearrange(RectTransform& top);

private:
    friend class Canvas;
    friend class ScrollList;

    void FollowScreen();
    void Collect(const SceneObject& object);
    void Arrange(RectTransform& rectangle, int axis);

    const IDevice& device_;
    Vector2 screen_;
    std::vector<Canvas*> canvases_; // active ones
    std::vector<ScrollList*> lists_;
    std::vector<Ref<RectTransform>> rearranging_;
    bool arranging_ = false, collected_ = false;
    CanvasWalk walk_;
    Subscription layout_;
};
