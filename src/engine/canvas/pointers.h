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
/// A click is a press and a release on the same object. It is cancelled when another object takes the drag, such as the
/// scroll list around a button: the pressed object then gets its up event at once. The same happens if it is switched
/// off.
///
/// Something that has just changed under a finger cannot be pressed yet: a player who taps twice in a row means what
/// was there before. A mouse that has just been freed cannot press anything either. Both can still drag.
class Pointers {
public:
    Pointers(FrameLoop& loop, const Input& input, Canvases& canvases, const IDevice& device, const Clock& clock);

    /// How many pixels a finger moves before a drag begins.
    float DragThreshold() const;
    /// Whether a finger can press what is there. False until the player has had time to see it.
    bool IsSettled(Vector2 place, int finger = 0);
    /// For keys and other devices, which press with fingers of their own. The touch takes effect at once, so nothing
    /// can change under it in between.
    void Touch(const TouchEvent& touch);

private:
    struct Finger {
        PointerEvent event;
        Ref<SceneObject> released; // gets the up event if the pressed object does not handle it
        Ref<SceneObject> clicked;  // gets the click if it is still under the finger
    };
    /// What a press would do: the object that takes it, and the words on it. Numbers in them may change.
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
    std::set<const SceneObject*> clicked_; // in this frame; the effect of a click is only visible in the next one
    float mouseCameFreeAt_ = -1;
    Subscription run_;
};
