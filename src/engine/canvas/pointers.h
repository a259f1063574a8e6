// The road of a finger: from the screen to the objects that handle it.
#pragma once

#include "engine/canvas/pointer_events.h"
#include "engine/input/input.h"

class Canvases;
class IDevice;

/// An event goes to the nearest object, from the one under the finger upwards, that handles its kind.
///
/// Down → once the finger has moved far enough: begin drag, drag… → up, click, drop, end drag.
/// A click needs down and release on one object. It is off as soon as another object takes the drag, say the scroll
/// list around a button: the pressed object then gets its up at once. So does one that is switched off while pressed.
class Pointers {
public:
    Pointers(FrameLoop& loop, const Input& input, Canvases& canvases, const IDevice& device);

    /// Pixels until a drag begins.
    float DragThreshold() const;

private:
    struct Finger {
        PointerEvent event;
        Ref<SceneObject> released; // handles the up, where the pressed object does not
        Ref<SceneObject> clicked;  // gets the click if it is still under the finger
    };

    void Run();
    void Down(Finger& finger);
    void Move(Finger& finger);
    void Up(Finger& finger, bool lost);
    void Release(Finger& finger);
    void EndDrag(Finger& finger);
    void Turn(float notches);

    const Input& input_;
    Canvases& canvases_;
    const IDevice& device_;
    std::map<int, Finger> fingers_; // on the screen
    Subscription run_;
};
