/*
 * Draws the pointing hand and the dark frame with a hole around the target. The controllers switch
 * the root of their view on and off and hand over the target, and the views follow it in
 * AfterFrame, because it can move or disappear at any time. The hand's animations work in local
 * coordinates below fingerGroup, so the group can follow the target without disturbing them. While
 * the cursor is locked, the hand is moved off the screen and the hole is switched off.
 */
#include "ui/tutorial/finger_tutorial.h"

#include "engine/canvas/graphics.h"
#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/tween/scene_tweens.h"
#include "engine/windows/ui_initializable.h"
#include "ui/tutorial/tutorial_windows.h"

namespace {

/// In seconds and canvas units.
struct MoveToCenterFingerAnimationSettings {
    // The hand waits at fingerStartY above or below the target, reaches it at 0 in fingerTapTime
    // and returns in fingerBackTime.
    float fingerStartY = 0, fingerTapTime = 0, fingerBackTime = 0;
    float circleStartOffset = 0; // share of the tap's duration before the ring spreads
    // Growing runs alongside the two fades. With 0.2 to appear, 0.3 to disappear and 0.5 to grow,
    // the ring reaches its full size just as it vanishes.
    float circleScaleTime = 0, circleScaleValue = 0, circleVisibleTime = 0, circleInvisibleTime = 0;
    FIELDS(MoveToCenterFingerAnimationSettings, fingerStartY, fingerTapTime, fingerBackTime, circleStartOffset,
           circleScaleTime, circleScaleValue, circleVisibleTime, circleInvisibleTime)
};
// The hand and the dot start at the target and move to fingerEndY together. Then the hand returns
// alone.
struct MoveUpFingerAnimationSettings {
    float fingerEndY = 0, fingerMoveUpTime = 0, fingerMoveBackTime = 0;
    float pointFadeValue = 0;  // the dot's highest opacity, 0 to 1
    float pointShowOffset = 0; // share of the way on which the dot appears and disappears
    FIELDS(MoveUpFingerAnimationSettings, fingerEndY, fingerMoveUpTime, fingerMoveBackTime, pointFadeValue,
           pointShowOffset)
};

/// Its picture points up. Near the edge of the screen it is turned, so that it points outwards.
class FingerTutorialView final : public UiView, public IAfterFrameHook {
public:
    Ref<SceneObject> root;
    Ref<RectTransform> fingerGroup; // at the target
    Ref<CanvasGroup> circle;
    Ref<Image> finger, point;
    float angleOffset = 0; // correction if the picture does not point up, in degrees
    MoveToCenterFingerAnimationSettings moveToCenterSettings;
    MoveUpFingerAnimationSettings moveUpSettings;
    DERIVED_FIELDS(FingerTutorialView, UiView, (root, Required()), (fingerGroup, Required()), (circle, Required()),
                   (finger, Required()), (point, Required()), angleOffset, moveToCenterSettings, moveUpSettings)

    void SetTrigger(EFingerAnimationType animationType) {
        // The previous animation moves the same objects, so it has to end before another one
        // begins.
        Stop();
        // The type is stored as well, because AfterFrame turns the hand for one of the two
        // animations and not for the other.
        switch (animationType_ = animationType) {
        case EFingerAnimationType::MoveCenter: return Tap();
        case EFingerAnimationType::MoveUp: return Stroke();
        }
        throw std::out_of_range("animationType");
    }
    void SetTargetPosition(std::function<Vector3()> targetPosition) { targetPosition_ = std::move(targetPosition); }
    // Leaves the ring and the dot transparent, but not the hand, which disappears when the
    // controller switches off the root. It also stops AfterFrame from following the target, since
    // finger_ no longer runs.
    void Stop() {
        finger_.Kill();
        ring_.Kill();
        circle->Alpha(0);
        point->Color(Color().WithAlpha(0));
    }

    void AfterFrame() override {
        if (!targetPosition_ || !finger_.IsRunning()) return;
        // This stays the position if the cursor is locked or the function below throws, so the
        // hand leaves the screen instead of resting at an outdated place.
        Vector3 target{0, -3000, 0}; // far below the screen
        try {
            if (!GetEngine().input.CursorLocked()) target = targetPosition_(); // else the player uses keys
        } catch (const std::exception& error) {
            Log::Error("[FingerTutorialView] {0}", error.what());
        }
        fingerGroup->GetTransform().Position(target);
        // A stroke has to lead upwards wherever the target is, so Stroke sets its angle once and
        // it is left alone here.
        if (animationType_ == EFingerAnimationType::MoveCenter)
            fingerGroup->GetTransform().LocalEulerAngles({0, 0, AngleAt({target.x, target.y})});
    }

private:
    float AngleAt(Vector2 target) const {
        Rect screen = Rectangle().ScreenRect();
        // Half the size of the hand's group in screen units, and the way from the middle of the
        // screen to the target.
        Vector2 half = fingerGroup->Size() * (Rectangle().GetCanvas()->Scale() / 2), way = target - screen.Center();
        // The hand stays upright as long as its group fits on the screen around the target. On a
        // screen 1920 wide, with half.x at 100, that holds up to 860 to either side of the middle.
        if (std::abs(way.x) + half.x <= screen.width / 2 && std::abs(way.y) + half.y <= screen.height / 2) return 0;
        // With x before y, atan2 measures clockwise from straight up, while a positive rotation
        // turns the other way, hence the minus. For a target at the right edge, way is (900, 0),
        // which gives 90 degrees and, without an offset, a rotation of -90.
        return -angleOffset - std::atan2(way.x, way.y) * Rad2Deg;
    }

    void Tap() {
        const auto& s = moveToCenterSettings;
        Transform& hand = finger->GetTransform();
        Sequence tap = SequenceOf(*this);
        // Runs at the start of each round. In the first one the hand may still be where a stroke
        // has left it.
        tap.Append([&hand, y = s.fingerStartY] { hand.LocalPosition({0, y, 0}); });
        tap.Append(LocalMoveYTo(hand, 0, s.fingerTapTime));
        // Counted from the start of the round: with a tap of 0.5 seconds and an offset of 0.8, the
        // ring starts after 0.4 seconds, shortly before the hand arrives.
        tap.Insert(s.fingerTapTime * s.circleStartOffset, [this] { SpreadRing(); });
        tap.Append(LocalMoveYTo(hand, s.fingerStartY, s.fingerBackTime));
        finger_ = tap.Loops(Tween::Forever);
    }
    void SpreadRing() {
        const auto& s = moveToCenterSettings;
        // The ring is a tween of its own and may last longer than the rest of the round, so one
        // that is still running is ended first.
        ring_.Kill();
        circle->Alpha(0);
        circle->GetTransform().LocalScale({});
        Sequence ring = SequenceOf(*this);
        ring.Append(FadeTo(*circle, 1, s.circleVisibleTime)).Append(FadeTo(*circle, 0, s.circleInvisibleTime));
        // Inserted at 0 and not appended, so that the ring grows while it fades in and out.
        ring.Insert(0, ScaleTo(circle->GetTransform(), Vector3::One() * s.circleScaleValue, s.circleScaleTime));
        ring_ = ring;
    }

    void Stroke() {
        const auto& s = moveUpSettings;
        Transform &hand = finger->GetTransform(), &dot = point->GetTransform();
        // An earlier tap near the edge may have left the group turned.
        fingerGroup->GetTransform().LocalEulerAngles({0, 0, angleOffset});
        // Half of the share goes to appearing and half to disappearing. With an offset of 0.4 and
        // a stroke of 1 second, fade is 0.2: the dot is at its strongest from 0.2 to 0.8. Offsets
        // above 1 would make the wait below negative.
        float fade = s.pointShowOffset * 0.5f * s.fingerMoveUpTime;
        Sequence stroke = SequenceOf(*this);
        // Puts both back to the target in each round. The dot needs it most, because nothing else
        // brings it back.
        stroke.Append([&hand, &dot] {
            hand.LocalPosition({});
            dot.LocalPosition({});
            dot.LocalScale({});
        });
        stroke.Append(FadeTo(*point, s.pointFadeValue, fade)).Join(ScaleTo(dot, Vector3::One(), fade));
        stroke.Wait(s.fingerMoveUpTime - 2 * fade);
        stroke.Append(FadeTo(*point, 0, fade)).Join(ScaleTo(dot, Vector3(), fade));
        // These run beside the fades above for the whole way, from the start to fingerMoveUpTime.
        stroke.Insert(0, LocalMoveYTo(hand, s.fingerEndY, s.fingerMoveUpTime))
            .Insert(0, LocalMoveYTo(dot, s.fingerEndY, s.fingerMoveUpTime));
        // Begins after the stroke, when the dot is already invisible.
        stroke.Append(LocalMoveYTo(hand, 0, s.fingerMoveBackTime));
        finger_ = stroke.Loops(Tween::Forever);
    }

    std::function<Vector3()> targetPosition_;
    EFingerAnimationType animationType_{};
    // finger_ also tells AfterFrame whether the hand is in use.
    Tween finger_, ring_;
};
REGISTER_COMPONENT(FingerTutorialView)

class FingerTutorialController final
    : public Extends<UiController<FingerTutorialView>, IFingerTutorialController, IUiInitializable> {
public:
    // The root stays off until the first Display, even if the window is already open.
    void InitializeUi() override { Hide(); }
    void Display(EFingerAnimationType animationType, std::function<Vector3()> targetPosition) override {
        View().root->SetActive(true);
        View().SetTrigger(animationType);
        View().SetTargetPosition(std::move(targetPosition));
    }
    void Hide() override {
        View().root->SetActive(false);
        View().Stop();
    }
};
REGISTER_SERVICE(FingerTutorialController)

/// A dark frame that covers any screen, with a hole for the target.
class PointingBackgroundView final : public UiView, public IAfterFrameHook {
public:
    Ref<SceneObject> root;
    Ref<RectTransform> maskImageRect; // the hole, a square
    float sizeOffset = 0;             // how much larger the hole is than the target
    DERIVED_FIELDS(PointingBackgroundView, UiView, (root, Required()), (maskImageRect, Required()), sizeOffset)

    void SetTarget(RectTransform& target) { target_ = target; }
    void AfterFrame() override {
        // After Hide, target_ still refers to the last target, so the root decides whether there
        // is anything to follow.
        if (!root->ActiveSelf()) return;
        // Checked anew in each frame, so the hole returns when the player opens the window again.
        bool isThere = target_ && target_->GetObject().ActiveInHierarchy() // the window may have been closed
                       && !GetEngine().input.CursorLocked();
        maskImageRect->GetObject().SetActive(isThere);
        if (!isThere) return;
        Vector2 middle = target_->ToScreen(target_->Rect().Center());
        maskImageRect->GetTransform().Position({middle.x, middle.y, 0});
        // The longer side counts, so that a wide button fits into the square: a target of 200 by
        // 80 with a sizeOffset of 20 gets a hole of 220 by 220.
        float size = std::max(target_->Size().x, target_->Size().y) + sizeOffset;
        maskImageRect->Size({size, size});
    }

private:
    Ref<RectTransform> target_;
};
REGISTER_COMPONENT(PointingBackgroundView)

class PointingBackgroundController final
    : public Extends<UiController<PointingBackgroundView>, IPointingBackgroundController, IUiInitializable> {
public:
    void InitializeUi() override { Hide(); }
    void Display(RectTransform& target) override {
        View().root->SetActive(true);
        View().SetTarget(target);
    }
    void Hide() override { View().root->SetActive(false); }
};
REGISTER_SERVICE(PointingBackgroundController)

} // namespace

// An open window does not yet mean a visible finger: that depends on Display and Hide of its
// controller.
class FingerTutorialWindow final : public TutorialWindowBase, public IPopUp, public INoneHidden {
public:
    std::string Name() const override { return "FingerTutorial"; }

protected:
    void AddControllers() override { AddController<FingerTutorialController>(); }
};
REGISTER_SERVICE(FingerTutorialWindow)

class PointingBackgroundWindow final : public TutorialWindowBase, public IPopUp, public INoneHidden {
public:
    std::string Name() const override { return "PointingBackground"; }

protected:
    void AddControllers() override { AddController<PointingBackgroundController>(); }
};
REGISTER_SERVICE(PointingBackgroundWindow)
