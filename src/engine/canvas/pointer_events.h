// What fingers do to objects, and how components hear of it.
#pragma once

#include "engine/scene/scene_object.h"
#include "engine/streams/observers.h"

/// One finger, or the mouse with its left button. Positions are pixels of the screen from its lower left corner.
/// Tests and scenarios make their own and hand them to a handler.
struct PointerEvent {
    static constexpr int Mouse = -1;

    int finger = 0;
    Vector2 position, pressPosition;
    Vector2 delta;     // since the last event of this finger
    float moved = 0;   // pixels, there and back, since it came down
    bool lost = false; // Up: it has not lifted; a window came, or a call, or somebody else has taken it

    Ref<SceneObject> hit;     // the element under the finger
    Ref<SceneObject> pressed; // got its down, and gets its up
    Ref<SceneObject> dragged; // gets its drags
    bool dragging = false;
    /// Whoever gets the down may set it: the drag then begins with the first movement, however small.
    bool dragsAtOnce = false;
};

struct IPointerDownHandler {
    virtual ~IPointerDownHandler() = default;
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
struct IPointerUpHandler {
    virtual ~IPointerUpHandler() = default;
    virtual void OnPointerUp(PointerEvent& event) = 0;
};
struct IPointerClickHandler {
    virtual ~IPointerClickHandler() = default;
    virtual void OnPointerClick(PointerEvent& event) = 0;
};
struct IBeginDragHandler {
    virtual ~IBeginDragHandler() = default;
    virtual void OnBeginDrag(PointerEvent& event) = 0;
};
struct IDragHandler {
    virtual ~IDragHandler() = default;
    virtual void OnDrag(PointerEvent& event) = 0;
};
struct IEndDragHandler {
    virtual ~IEndDragHandler() = default;
    virtual void OnEndDrag(PointerEvent& event) = 0;
};
struct IDropHandler {
    virtual ~IDropHandler() = default;
    virtual void OnDrop(PointerEvent& event) = 0;
};

ENUM(EPointerEvent, Down, Up, Click, BeginDrag, Drag, EndDrag, Drop)

/// For those who listen from elsewhere: `PointerEvents::Of(slot.background).drag.Add(…)`.
/// An object handles the kinds that somebody listens to.
class PointerEvents final : public Component {
public:
    static PointerEvents& Of(SceneObject& object) { return object.GetOrAdd<PointerEvents>(); }
    static PointerEvents& Of(const Component& component) { return Of(component.GetObject()); }

    Observers<PointerEvent&> down, up, click, beginDrag, drag, endDrag, drop;
};

/// Hands an event to the components of this one object, and says whether any of them handles it.
/// One that is switched off is passed over, unless `evenOff`.
bool SendPointer(const SceneObject& object, EPointerEvent kind, PointerEvent& event, bool evenOff = false);
/// The object itself or the nearest above it that handles this kind; none if there is none.
SceneObject* PointerHandler(SceneObject* object, EPointerEvent kind);
