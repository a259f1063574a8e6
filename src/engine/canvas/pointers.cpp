/*
 * Turns the touches of each frame into events for objects, and remembers for each finger which
 * objects it pressed, may click and may drag. Once per frame, it first lets go of objects that
 * were switched off, then notes what lies under all new taps, and only then applies the touches in
 * order. The noted places show whether an earlier tap or other code has changed what a later tap
 * would click, and such taps are refused. The wheel is handled last and goes straight to a scroll
 * list, without events.
 */
#include "engine/canvas/pointers.h"

#include "engine/canvas/canvases.h"
#include "engine/canvas/graphics.h"
#include "engine/canvas/scroll_list.h"
#include "engine/device/device.h"
#include "engine/time/clock.h"

namespace {

/// The nearest object that handles any part of a drag.
SceneObject* DragHandler(SceneObject* from) {
    // Asks for all three kinds at each object before going up, so an object that handles only the
    // end of a drag still comes before its parents.
    for (; from; from = from->Parent())
        for (EPointerEvent kind : {EPointerEvent::Drag, EPointerEvent::BeginDrag, EPointerEvent::EndDrag})
            if (PointerHandler(from, kind) == from) return from;
    return nullptr;
}

void Send(const Ref<SceneObject>& object, EPointerEvent kind, PointerEvent& event, bool evenOff = false) {
    if (object) SendPointer(*object, kind, event, evenOff);
}

// An empty reference does not count as off, so fingers that press nothing are left alone.
bool IsOff(const Ref<SceneObject>& object) { return object && !object->ActiveInHierarchy(); }

} // namespace

// `run_` is the last field, so the subscription begins when all the others are set, and is the
// first to be destroyed.
Pointers::Pointers(FrameLoop& loop, const Input& input, Canvases& canvases, const IDevice& device, const Clock& clock)
    : input_(input), canvases_(canvases), device_(device), clock_(clock),
      run_(loop.On(EPhase::Input, [this] { Run(); })) {}

// A twentieth of an inch, but at least 10 pixels: 20 pixels at 400 dpi, and 10 at 200 dpi or less.
float Pointers::DragThreshold() const { return std::max(10.f, device_.Screen().dpi / 20); }

void Pointers::Run() {
    for (auto& [number, finger] : fingers_) {
        // Both calls empty the references that they used, so the object gets its last events only
        // once, even if it is switched on again under the finger.
        if (IsOff(finger.event.pressed) || IsOff(finger.released)) Release(finger, true);
        if (IsOff(finger.event.dragged)) EndDrag(finger);
    }
    constexpr size_t Thumbs = 2;
    // New places are added at the end, so the oldest go. This waits until the next frame, as one
    // slow frame can bring taps on more than two places that all have to be compared.
    if (places_.size() > Thumbs) places_.erase(places_.begin(), places_.end() - Thumbs);
    Watch();
    // After a slow frame, several taps can arrive at once. All of them apply to what is visible now.
    for (const TouchEvent& touch : input_.Touches()) {
        PointerEvent tap;
        tap.finger = touch.finger;
        tap.position = touch.position;
        if (touch.phase == ETouchPhase::Down) Remember(tap);
    }
    clicked_.clear();
    constexpr float NotYet = std::numeric_limits<float>::infinity();
    // Infinity counts as new in `IsNew`, which keeps a locked mouse from pressing. In the first
    // frame without the lock, the minimum becomes the current time, and it stays there as time
    // goes on.
    mouseCameFreeAt_ = input_.CursorLocked() ? NotYet : std::min(mouseCameFreeAt_, clock_.UnscaledTime());
    for (const TouchEvent& touch : input_.Touches()) Touch(touch);
    if (input_.WheelMoved() != 0 && !input_.CursorLocked()) Turn(input_.WheelMoved());
}

void Pointers::Touch(const TouchEvent& touch) {
    if (touch.phase == ETouchPhase::Down) {
        if (auto old = fingers_.find(touch.finger); old != fingers_.end())
            Up(old->second, true); // the end of its last touch was never reported
        Finger& finger = fingers_[touch.finger] = {};
        finger.event.finger = touch.finger;
        finger.event.position = finger.event.pressPosition = touch.position;
        return Down(finger);
    }
    auto found = fingers_.find(touch.finger);
    if (found == fingers_.end()) return;
    Finger& finger = found->second;
    finger.event.delta = touch.position - finger.event.position;
    finger.event.position = touch.position;
    // The sum of all steps, not the distance from the press: 10 pixels there and back make 20.
    finger.event.moved += finger.event.delta.Magnitude();
    if (finger.event.delta != Vector2()) Move(finger);
    if (touch.phase == ETouchPhase::Move) return;
    // Has to come before `Up`, whose click may change what is here. Only the old state shows the
    // change afterwards.
    Remember(finger.event);
    Up(finger, touch.phase == ETouchPhase::Lost);
    fingers_.erase(found);
}

void Pointers::Down(Finger& finger) {
    PointerEvent& event = finger.event;
    SceneObject* hit = canvases_.HitTest(event.position);
    if (!hit) return;
    event.hit = hit;
    // Set before a press can be refused below, so that a drag can begin on an object that has just
    // changed.
    event.dragged = DragHandler(hit);
    if (auto* list = hit->GetInParent<ScrollList>()) list->Stop();
    SceneObject* clicked = PointerHandler(hit, EPointerEvent::Click);
    bool isHand = event.finger >= PointerEvent::Mouse; // keys have lower numbers, and always press their button
    constexpr float QuickestS = 0.05f;                 // one finger cannot tap twice in less time, but two fingers can
    bool isDoubleTap = clicked_.contains(clicked) && clock_.UnscaledDeltaTime() > QuickestS;
    // Nothing is pressed yet, so this finger will cause no up event and no click. Objects that do
    // not handle clicks are never refused.
    if (clicked && isHand && (isDoubleTap || !IsSettled(event.position, event.finger))) return;
    finger.clicked = clicked;
    finger.released = PointerHandler(hit, EPointerEvent::Up);
    SceneObject* pressed = PointerHandler(hit, EPointerEvent::Down);
    // An object that handles only clicks also counts as pressed, so `Run` notices when it is
    // switched off.
    event.pressed = pressed ? Ref<SceneObject>(pressed) : finger.clicked;
    Send(event.pressed, EPointerEvent::Down, event);
}

void Pointers::Move(Finger& finger) {
    PointerEvent& event = finger.event;
    event.hit = canvases_.HitTest(event.position);
    if (!event.dragged) return;
    if (!event.dragging) {
        if (!event.dragsAtOnce && Distance(event.position, event.pressPosition) < DragThreshold()) return;
        event.dragging = true;
        Send(event.dragged, EPointerEvent::BeginDrag, event);
        // Another object, such as a list around a button, takes over. The press ends here and can
        // no longer become a click.
        if (event.dragged != event.pressed && event.dragged != finger.clicked) Release(finger, true);
    }
    Send(event.dragged, EPointerEvent::Drag, event);
}

void Pointers::Up(Finger& finger, bool lost) {
    PointerEvent& event = finger.event;
    // `Release` empties `finger.clicked`, so it is copied first.
    Ref<SceneObject> hit = canvases_.HitTest(event.position), clicked = finger.clicked;
    event.hit = hit;
    Release(finger, lost);
    if (!lost) {
        bool isClick = clicked && clicked == PointerHandler(hit.Get(), EPointerEvent::Click);
        // The object is only entered if this finger really clicks, so one that has slid off does
        // not use up the click of another.
        if (isClick && clicked_.insert(clicked.Get()).second) Send(clicked, EPointerEvent::Click, event);
        if (event.dragging && event.dragged)
            Send(PointerHandler(hit.Get(), EPointerEvent::Drop), EPointerEvent::Drop, event);
    }
    EndDrag(finger);
}

/// Each object that got the down event gets one up event, wherever the finger is by then.
void Pointers::Release(Finger& finger, bool lost) {
    PointerEvent& event = finger.event;
    event.lost = lost;
    // Taken out of the finger, so that a second call, as when a finger is lifted after its drag
    // took over, sends nothing.
    auto pressed = event.pressed, released = std::exchange(finger.released, {});
    finger.clicked = {};
    Send(pressed, EPointerEvent::Up, event, true);
    if (released != pressed) Send(released, EPointerEvent::Up, event, true);
    event.pressed = {};
}

void Pointers::EndDrag(Finger& finger) {
    // Without a drag that has begun there is no end event, but the object is forgotten in either
    // case.
    if (std::exchange(finger.event.dragging, false))
        Send(finger.event.dragged, EPointerEvent::EndDrag, finger.event, true);
    finger.event.dragged = {};
}

// --- what changes under a finger ---

Pointers::Offer Pointers::OfferAt(Vector2 place) {
    SceneObject* object = PointerHandler(canvases_.HitTest(place), EPointerEvent::Click);
    if (!object) return {};
    Offer offer{object->InstanceId(), {}};
    auto read = [&offer](const SceneObject& part) {
        if (auto* text = part.Get<Text>())
            std::ranges::copy_if(text->Value(), std::back_inserter(offer.words),
                                 [](char c) { return !std::isdigit(static_cast<unsigned char>(c)); });
    };
    object->Visit(read, false);
    return offer;
}

/// Returns the distance within which two taps count as taps on the same place: 5 mm on a phone.
float Pointers::Reach() const { return static_cast<float>(device_.Screen().height) / 12; }

void Pointers::Watch() {
    for (Place& place : places_)
        if (Offer offer = OfferAt(place.position); offer != place.offer) {
            place.offer = std::move(offer);
            // The new offer has been stored, so the same change is not timed again in the next
            // frame.
            place.changedAt = clock_.UnscaledTime();
        }
}

void Pointers::Remember(const PointerEvent& event) {
    if (event.finger < PointerEvent::Mouse) return;
    Watch(); // an earlier tap of this frame may have changed what is there
    Place place{event.position, OfferAt(event.position), {}};
    auto last = std::ranges::find_if(
        places_, [&](const Place& known) { return Distance(known.position, event.position) <= Reach(); });
    if (last != places_.end()) {
        // A tap on the same place keeps the time of the last change. Otherwise a quick second tap
        // would make the place look unchanged and be let through.
        place.changedAt = last->changedAt;
        places_.erase(last);
    }
    places_.push_back(std::move(place));
}

bool Pointers::IsNew(float since) const {
    constexpr float NoticedS = 0.25f;
    // In a frame of 0.3 s, a change made 0.3 s ago is still new, as the tap may have come right
    // after it. In frames of 0.02 s, a change is new for about 0.27 s.
    return clock_.UnscaledTime() - clock_.UnscaledDeltaTime() - since < NoticedS; // a tap may be a frame old
}

bool Pointers::IsSettled(Vector2 place, int finger) {
    if (finger == PointerEvent::Mouse && IsNew(mouseCameFreeAt_)) return false;
    Watch(); // things may have changed in this frame
    return std::ranges::none_of(places_, [&](const Place& known) {
        return known.changedAt && IsNew(*known.changedAt) && Distance(known.position, place) <= Reach();
    });
}

// --- the wheel ---

/// Scrolls the list under the mouse. This also works between two rows, where the pointer is over an element behind the
/// list.
void Pointers::Turn(float notches) {
    constexpr float Step = 100; // units
    Vector2 place = input_.MousePosition();
    const SceneObject* hit = canvases_.HitTest(place);
    const CanvasWalk& walk = canvases_.Elements();
    // From the front to the back. Elements count even if the mouse is not over them, because their
    // clips lead to the lists around them, from the inner to the outer. A list that cannot scroll
    // leaves the wheel to the next one.
    for (size_t i = walk.elements.size(); i-- > 0;) {
        auto& element = walk.elements[i];
        for (int clip = element.clip; clip >= 0; clip = walk.clips[static_cast<size_t>(clip)].outer) {
            const ScrollList& list = *walk.clips[static_cast<size_t>(clip)].list;
            if (list.Reach() <= 0 || !list.Rectangle().ContainsScreen(place) || !walk.BlocksInput(element.group))
                continue;
            return list.GetObject().Get<ScrollList>()->Offset(list.Offset() - notches * Step);
        }
        if (&element.graphic->GetObject() == hit) return; // the rest is behind the element under the mouse
    }
}
