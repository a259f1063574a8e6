// The events of fingers and the mouse, and the interfaces of components that handle them.
#pragma once

#include "engine/scene/scene_object.h"
#include "engine/streams/observers.h"

/// One finger, or the mouse with its left button. Positions are in pixels from the lower left corner of the screen.
/// Tests and scenarios can make their own events and pass them to a handler.
struct PointerEvent {
    static constexpr int Mouse = -1;

    int finger = 0;
    Vector2 position, pressPosition;
    Vector2 delta;     // since the last event of this finger
    float moved = 0;   // length of the whole path since the press, in pixels
    bool lost = false; // Up: the finger was not lifted, but another object took the drag, or a phone call came

    Ref<SceneObject> hit;     // the element under the finger
    Ref<SceneObject> pressed; // got the down event, and gets the up event
    Ref<SceneObject> dragged; // gets the drag events
    bool dragging = false;
    /// The handler of the down event may set this. The drag then begins with the first movement, however small.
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

/// Lets code elsewhere handle the events of an object: `PointerEvents::Of(slot.background).drag.Add(…)`. Kinds of
/// events without a listener are not handled.
class PointerEvents final : public Component {
public:
    static PointerEvents& Of(SceneObject& object) { return object.GetOrAdd<PointerEvents>(); }
    static PointerEvents& Of(const Component& component) { return Of(component.GetObject()); }

    Observers<PointerEvent&> down, up, click, beginDrag, drag, endDrag, drop;
};

/// Sends an event to the components of this one object, and returns whether any of them handles it. Components that are
/// switched off are skipped, unless `evenOff` is set.
bool SendPointer(const SceneObject& object, EPointerEvent kind, PointerEvent& event, bool evenOff = false);
/// The object itself, or the nearest one above it that handles this kind of event; null if there is none.
SceneObject* PointerHandler(SceneObject* object, EPointerEvent kind);
