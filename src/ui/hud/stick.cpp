/*
 * Turns touches into the player's velocity. StickView decides which finger holds the stick and
 * passes its events to the current handler, which moves the parts and reports a vector through the
 * callback. MoveView keeps the latest vector for its controller to hand out, and the controller
 * turns JumpCommand into a jump input. StickView stores the callbacks, so a handler that is set
 * later gets them too.
 */
#include "ui/hud/stick.h"

#include "engine/container/named_services.h"
#include "engine/tween/scene_tweens.h"
#include "model/input.h"

REGISTER_COMPONENT(StickView)
REGISTER_COMPONENT(MoveView)
REGISTER_UI(MoveViewController)

// --- a finger on the stick ---

void StickHandler::Place(const Vector3& base, const Vector3& knob) {
    // A return to rest that is still running would pull the parts away from their new places.
    baseMoves_.Kill();
    knobMoves_.Kill();
    parts_.base->LocalPosition(base);
    parts_.knob->LocalPosition(knob);
}

void StickHandler::OnPointerDown(PointerEvent& event) {
    auto local = parts_.area->FromScreen(event.position);
    if (!onTouch_ || !local) return;
    touchPoint_ = *local;
    Place({local->x, local->y, 0}, {});
    onTouch_({});
}

void StickHandler::OnDrag(PointerEvent& event) {
    auto local = parts_.area->FromScreen(event.position);
    if (!onTouch_ || !local || !touchPoint_) return; // another handler may have been active when the finger landed
    Vector2 delta = *local - *touchPoint_;
    // Beyond the rim the knob keeps the finger's direction. With a radius of 100, a delta of (300,
    // 400) puts it at (60, 80) and reports (0.6, 0.8).
    if (delta.SqrMagnitude() > parts_.radius * parts_.radius) delta = delta.Normalized() * parts_.radius;
    parts_.knob->LocalPosition({delta.x, delta.y, 0});
    onTouch_(delta / parts_.radius);
}

void StickHandler::OnPointerUp(PointerEvent&) {
    if (!onTouch_) return;
    onTouch_({});
    constexpr float Seconds = 0.25f;
    baseMoves_.Kill();
    knobMoves_.Kill();
    baseMoves_ = LocalMoveTo(*parts_.base, defaultPosition_, Seconds);
    knobMoves_ = LocalMoveTo(*parts_.knob, Vector3(), Seconds);
}

void StickHandler::Reset() {
    if (!onTouch_) return;
    onTouch_({});
    Place(defaultPosition_, {-1, 0, 0});
}

// --- the stick ---

void StickView::OnLinked() {
    // Must be read before a handler moves the base, and before SetDefaultStick passes it on.
    defaultStickPosition_ = touch_->LocalPosition();
    SetDefaultStick();
}

void StickView::Subscribe(std::function<void(Vector2)> onTouch, std::function<bool()> onJump) {
    onTouch_ = std::move(onTouch);
    onJump_ = std::move(onJump);
    stickHandler_->Subscribe(onTouch_, onJump_);
}

void StickView::SetStickHandler(std::unique_ptr<IStickHandler> handler) {
    if (stickHandler_) stickHandler_->Unsubscribe();
    stickHandler_ = std::move(handler);
    stickHandler_->Configure({&Rectangle(), touch_.Get(), stick_.Get(), touchRadius_});
    // Before the first Subscribe the callbacks are empty, and a StickHandler ignores touches.
    stickHandler_->Subscribe(onTouch_, onJump_);
}

void StickView::OnPointerDown(PointerEvent& event) {
    event.dragsAtOnce = true;
    if (!finger_) Take(event);
}
void StickView::OnDrag(PointerEvent& event) {
    if (finger_ != event.finger) {
        auto from = Rectangle().FromScreen(event.pressPosition), to = Rectangle().FromScreen(event.position);
        bool pushesFarther = from && to && Distance(*from, *to) > stick_->LocalPosition().Magnitude();
        if (hasPushed_ || !pushesFarther) return;
        // The landing is replayed where this finger came down, so the drag that follows counts its
        // whole way.
        PointerEvent landing = event;
        landing.position = event.pressPosition;
        Take(landing);
    }
    stickHandler_->OnDrag(event);
    hasPushed_ |= stick_->LocalPosition().Magnitude() > touchRadius_ / 2;
}
void StickView::Take(PointerEvent& landing) {
    finger_ = landing.finger;
    hasPushed_ = false;
    stickHandler_->OnPointerDown(landing);
}
void StickView::OnPointerUp(PointerEvent& event) {
    if (finger_ != event.finger) return;
    finger_.reset();
    stickHandler_->OnPointerUp(event);
}

void MoveView::InitializeStick() {
    stick_->Subscribe([this](Vector2 value) { Velocity = value; },
                      [this] {
                          JumpCommand.Notify();
                          return true;
                      });
}

void MoveViewController::Initialize() {
    View().InitializeStick();
    jump_ = View().JumpCommand.Add([this] { input_.isJump(true); });
}
