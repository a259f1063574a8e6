#include "engine/canvas/pointer_events.h"

#include "engine/time/frame_loop.h"

REGISTER_COMPONENT(PointerEvents)

namespace {

/// Whether a component handles a kind of event. If `event` is not null, the component also gets it.
template <class Handler, auto method, auto observers>
bool Handle(Component& component, PointerEvent* event) {
    if (auto* events = SceneObject::As<PointerEvents>(component)) {
        auto& heard = events->*observers;
        if (!heard.Count()) return false;
        if (event) heard.ForEach([&](auto& callback) { FrameLoop::Guarded([&] { callback(*event); }); });
        return true;
    }
    auto* handler = SceneObject::As<Handler>(component);
    if (handler && event) FrameLoop::Guarded([&] { (handler->*method)(*event); });
    return handler;
}

constexpr bool (*handle[])(Component&, PointerEvent*) = {
    Handle<IPointerDownHandler, &IPointerDownHandler::OnPointerDown, &PointerEvents::down>,
    Handle<IPointerUpHandler, &IPointerUpHandler::OnPointerUp, &PointerEvents::up>,
    Handle<IPointerClickHandler, &IPointerClickHandler::OnPointerClick, &PointerEvents::click>,
    Handle<IBeginDragHandler, &IBeginDragHandler::OnBeginDrag, &PointerEvents::beginDrag>,
    Handle<IDragHandler, &IDragHandler::OnDrag, &PointerEvents::drag>,
    Handle<IEndDragHandler, &IEndDragHandler::OnEndDrag, &PointerEvents::endDrag>,
    Handle<IDropHandler, &IDropHandler::OnDrop, &PointerEvents::drop>,
};

bool Handles(const SceneObject& object, EPointerEvent kind, PointerEvent* event, bool evenOff) {
    if (!object.ActiveInHierarchy() && !evenOff) return false;
    bool handled = false;
    auto& components = object.Components(); // a reference, as handlers may add components
    for (size_t i = 0, count = components.size(); i < count && i < components.size(); i++) {
        Component& component = *components[i];
        // If a handler hides the object, as a button does that closes its window, the others still get the event.
        if (component.IsDestroyed() || !(component.Enabled() || evenOff)) continue;
        handled |= handle[static_cast<size_t>(kind)](component, event);
    }
    return handled;
}

} // namespace

bool SendPointer(const SceneObject& object, EPointerEvent kind, PointerEvent& event, bool evenOff) {
    return Handles(object, kind, &event, evenOff);
}

SceneObject* PointerHandler(SceneObject* object, EPointerEvent kind) {
    while (object && !Handles(*object, kind, nullptr, false)) object = object->Parent();
    return object;
}
