// Brings touches from the screen to the objects that handle them.
#pragma once

#include "engine/canvas/pointer_events.h"
#include "engine/input/input.h"

#include <set>

class Canvases;
class Clock;
struct IDevice;

/// An event goes to the nearest object that handles its kind. The search starts under the finger and goes up.
///
/// Down → once the finger has moved far enough: begin drag, drag… → up, click, drop, end drag.
/// A click is a press and a release on the same object. It is cancelled if another object takes the drag, such as the
/// scroll list around a button, or if the pressed object is switched off. The pressed object then gets its up event at
/// once.
///
/// If the object under a finger has just changed, it cannot be pressed yet, because the second of two quick taps is
/// meant for the old object. The mouse cannot press anything just after its pointer has appeared. Drags work even then.
class Pointers {
public:
    Pointers(FrameLoop& loop, const Input& input, Canvases& canvases, const IDevice& device, const Clock& clock);

    /// How many pixels a finger moves before a drag begins.
    float DragThreshold() const;
    /// Whether a finger can press the object at this place. False until the player has had time to see it.
    bool IsSettled(Vector2 place, int finger = 0);
    /// Applies a touch at once, so that nothing can change under it. For keys and other devices, which have finger
    /// numbers of their own.
    void Touch(const TouchEvent& touch);

private:
    struct Finger {
        PointerEvent event;
        Ref<SceneObject> released; // gets the up event if the pressed object does not handle it
        Ref<SceneObject> clicked;  // gets the click if it is still under the finger
    };
    /// The object that a press would click, and the texts on it without digits, as numbers may change.
    struct Offer {
        int64_t object = 0;
        std::string words;
        bool operator==(const Offer&) const = default;
    };
    /// A place where a finger was, and what it could press there.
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
    std::map<int, Finger> fingers_;        // those on the screen
    std::vector<Place> places_;            // the last two, one for each thumb
    std::set<const SceneObject*> clicked_; // in this frame; once each, as the player has not seen the effect yet
    float mouseCameFreeAt_ = -1;
    Subscription run_;
};
