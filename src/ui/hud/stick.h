// The stick that walks the player.
#pragma once

#include "engine/canvas/pointer_events.h"
#include "engine/tween/tween.h"
#include "engine/windows/window.h"
#include "model/screen/player_controls.h"
#include "model/systems/bootstrap.h"

class InputContext;

/// What the stick does with a finger. Missions put another one in its place for a while.
class IStickHandler {
public:
    struct Parts {
        RectTransform* area; // that the finger can touch
        Transform *base, *knob;
        float radius; // how far the knob goes from the middle of its base
    };

    virtual ~IStickHandler() = default;
    virtual void Configure(const Parts& parts) = 0;
    /// `onTouch` is told where the knob is: right and up, at most 1 long. `onJump` says whether there was a jump.
    virtual void Subscribe(std::function<void(Vector2)> onTouch, std::function<bool()> onJump) = 0;
    virtual void Unsubscribe() = 0;
    virtual void OnPointerDown(PointerEvent& event) = 0;
    virtual void OnDrag(PointerEvent& event) = 0;
    virtual void OnPointerUp(PointerEvent& event) = 0;
    virtual void OnJumpComplete() = 0;
    virtual void Reset() = 0;
};

/// The base comes to where the finger lands, and stays there until it lifts.
class StickHandler final : public IStickHandler {
public:
    explicit StickHandler(const Vector3& defaultPosition) : defaultPosition_(defaultPosition) {}
    void Configure(const Parts& parts) override { parts_ = parts; }
    void Subscribe(std::function<void(Vector2)> onTouch, std::function<bool()>) override {
        onTouch_ = std::move(onTouch);
    }
    void Unsubscribe() override { onTouch_ = nullptr; }
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnJumpComplete() override {}
    void Reset() override;

private:
    void Place(const Vector3& base, const Vector3& knob);

    Vector3 defaultPosition_; // where the base rests
    Parts parts_{};
    std::function<void(Vector2)> onTouch_; // empty: it does nothing
    std::optional<Vector2> touchPoint_;    // where the last finger landed
    Tween baseMoves_, knobMoves_;
};

/// Nobody walks.
class EmptyStickHandler final : public IStickHandler {
public:
    void Configure(const Parts&) override {}
    void Subscribe(std::function<void(Vector2)>, std::function<bool()>) override {}
    void Unsubscribe() override {}
    void OnPointerDown(PointerEvent&) override {}
    void OnDrag(PointerEvent&) override {}
    void OnPointerUp(PointerEvent&) override {}
    void OnJumpComplete() override {}
    void Reset() override {}
};

/// Only ahead.
class ForwardStickHandler final : public IStickHandler {
public:
    explicit ForwardStickHandler(std::unique_ptr<IStickHandler> handler) : handler_(std::move(handler)) {}
    void Configure(const Parts& parts) override { handler_->Configure(parts); }
    void Subscribe(std::function<void(Vector2)> onTouch, std::function<bool()>) override {
        if (!onTouch) return handler_->Subscribe(nullptr, nullptr);
        handler_->Subscribe(
            [onTouch](Vector2 value) {
                onTouch({0, std::clamp(value.y, 0.f, 1.f)});
            },
            [] { return false; });
    }
    void Unsubscribe() override { handler_->Unsubscribe(); }
    void OnPointerDown(PointerEvent& event) override { handler_->OnPointerDown(event); }
    void OnDrag(PointerEvent& event) override { handler_->OnDrag(event); }
    void OnPointerUp(PointerEvent& event) override { handler_->OnPointerUp(event); }
    void OnJumpComplete() override { handler_->OnJumpComplete(); }
    void Reset() override { handler_->Reset(); }

private:
    std::unique_ptr<IStickHandler> handler_;
};

/// Stands on the area that the finger can touch. The first one has the stick until it lifts, whatever else comes there.
class StickView final : public Widget, public IPointerDownHandler, public IPointerUpHandler, public IDragHandler {
public:
    void Subscribe(std::function<void(Vector2)> onTouch, std::function<bool()> onJump);
    void SetStickHandler(std::unique_ptr<IStickHandler> handler);
    void SetDefaultStick() { SetStickHandler(std::make_unique<StickHandler>(defaultStickPosition_)); }
    Transform& Touch() const { return *touch_; }

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnJumpComplete() { stickHandler_->OnJumpComplete(); }
    void Reset() { stickHandler_->Reset(); }

    DERIVED_FIELDS(StickView, Widget, (stick_, Required()), (touch_, Required()), touchRadius_)

protected:
    void OnLinked() override;

private:
    Ref<Transform> stick_, touch_; // the knob, and the base below it
    float touchRadius_ = 100;
    std::function<void(Vector2)> onTouch_;
    std::function<bool()> onJump_;
    std::unique_ptr<IStickHandler> stickHandler_;
    std::optional<int> finger_;
    Vector3 defaultStickPosition_;
};

class MoveView final : public UiView {
public:
    Vector2 Velocity;
    Observers<> JumpCommand;

    StickView& Stick() const { return *stick_; }
    void InitializeStick();
    DERIVED_FIELDS(MoveView, UiView, (stick_, Required()))

protected:
    void OnHide() override { Velocity = {}; }

private:
    Ref<StickView> stick_;
};

class MoveViewController final : public Extends<UiController<MoveView>, IInitializable, IMoveController, IResetable> {
public:
    void Initialize() override;
    Vector2 Velocity() const override { return View().Velocity; }
    void OnJumpComplete() override { View().Stick().OnJumpComplete(); }
    void Reset() override { View().Stick().Reset(); }

private:
    InputContext& input_ = Need();
    Subscription jump_;
};
