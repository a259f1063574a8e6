// The road of a finger: from the screen to the objects that handle it.
#pragma once

#include "engine/canvas/pointer_events.h"
#include "engine/input/input.h"

class Canvases;
class Clock;
class IDevice;

/// An event goes to the nearest object, from the one under the finger upwards, that handles its kind.
///
/// Down → once the finger has moved far enough: begin drag, drag… → up, click, drop, end drag.
/// A click needs down and release on one object. It is off as soon as another object takes the drag, say the scroll
/// list around a button: the pressed object then gets its up at once. So does one that is switched off while pressed.
///
/// What has just changed under a finger cannot be pressed there yet: who taps twice in a row meant what stood there
/// before. Nor can anything be pressed by a mouse that has just come free. It can be dragged all the same.
class Pointers {
public:
    Pointers(FrameLoop& loop, const Input& input, Canvases& canvases, const IDevice& device, const Clock& clock);

    /// Pixels until a drag begins.
    float DragThreshold() const;
    /// Whether a finger can press what lies there, or has yet to see it.
    bool IsSettled(Vector2 place, int finger = 0);
    /// What keys and the like do with fingers of their own. It happens at once: nothing comes between what lies there
    /// now and what it meets.
    void Touch(const TouchEvent& touch);

private:
    struct Finger {
        PointerEvent event;
        Ref<SceneObject> released; // handles the up, where the pressed object does not
        Ref<SceneObject> clicked;  // gets the click if it is still under the finger
    };
    /// What a press means: the object that takes it, and the words on it. Numbers may run.
    struct Offer {
        int64_t object = 0;
        std::string words;
        bool operator==(const Offer&) const = default;
    };
    /// Where a finger was last.
    struct Place {
        Vector2 position;
        Offer offer;
        std::optional<float> changedAt;
    };

    void Run();
    bool IsNew(float since) const;
    void Down(Finger& finger);
    void Move(Finger& finger);
    void Up(Finger& finger, bool lost);
    void Release(Finger& finger, bool lost);
    void EndDrag(Finger& finger);
    void Turn(float notches);
    Offer OfferAt(Vector2 place);
    float Reach() const;
    void Watch();
    void Remember(const PointerEvent& event);

    const Input& input_;
    Canvases& canvases_;
    const IDevice& device_;
    const Clock& clock_;
    std::map<int, Finger> fingers_;        // on the screen
    std::vector<Place> places_;            // one for each thumb
    std::set<const SceneObject*> clicked_; // in this frame: what a click leads to is seen in the next one
    float mouseCameFreeAt_ = -1;
    Subscription run_;
};
