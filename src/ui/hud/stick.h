// The stick that moves the player.
#pragma once

#include "engine/canvas/pointer_events.h"
#include "engine/interface.h"
#include "engine/tween/tween.h"
#include "engine/windows/window.h"
#include "model/screen/player_controls.h"
#include "model/systems/bootstrap.h"

class InputContext;

/// Moves the stick and reports its position. Missions can replace the handler for a while.
struct IStickHandler : Interface {
    struct Parts {
        RectTransform* area; // where a finger can touch the stick
        Transform *base, *knob;
        float radius; // the greatest distance of the knob from the middle
    };

    virtual void Configure(const Parts& parts) = 0;
    /// `onTouch` gets the knob's position: right and up, with a length of at most 1. `onJump` returns whether the
    /// player has jumped.
    virtual void Subscribe(std::function<void(Vector2)> onTouch, std::function<bool()> onJump) = 0;
    virtual void Unsubscribe() = 0;
    virtual void OnPointerDown(PointerEvent& event) = 0;
    virtual void OnDrag(PointerEvent& event) = 0;
    virtual void OnPointerUp(PointerEvent& event) = 0;
    virtual void OnJumpComplete() = 0;
    virtual void Reset() = 0;
};

/// The base moves to where the finger lands, and stays there until the finger lifts.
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

    Vector3 defaultPosition_; // of the base, while nothing touches it
    Parts parts_{};
    std::function<void(Vector2)> onTouch_; // while it is empty, the stick does nothing
    std::optional<Vector2> touchPoint_;    // where the last finger landed
    Tween baseMoves_, knobMoves_;
};

/// Blocks the stick, so that the player cannot walk.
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

/// Lets the player only walk ahead.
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

/// Belongs on the area that fingers can touch. A finger that has pushed the stick halfway to its rim keeps it until it
/// lifts. Before that, another finger takes the stick over by pushing farther. So a resting palm does not matter.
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
    void Take(PointerEvent& landing);

    Ref<Transform> stick_, touch_; // the knob, and the base below it
    float touchRadius_ = 100;
    std::function<void(Vector2)> onTouch_;
    std::function<bool()> onJump_;
    std::unique_ptr<IStickHandler> stickHandler_;
    std::optional<int> finger_;
    bool hasPushed_ = false; // the latest finger has pushed the stick halfway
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
