// Limits the player's controls while the tutorial explains a step.
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/scene/camera.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/tween/scene_tweens.h"
#include "missions/actions/quest_params.h"
#include "missions/steps/quest_nodes.h"
#include "ui/framework/touch_filter.h"
#include "ui/hud/stick.h"
#include "ui/tutorial/view_parts.h"
#include "world/camera_holders.h"

namespace {

// --- walking ---

struct StopPlayerMovePreSa final : APreStepAction {
    void Fill(TreeBuilder& tree, QuestEntity&, MoveView& move) {
        // Resets the stick but keeps its handler, so the player can go on using it. Therefore
        // nothing is left with the quest to undo.
        tree.Once("StopPlayerMovePreSa", [&move] { move.Stick().Reset(); });
    }
};
REGISTER_QUEST_NODE(StopPlayerMovePreSa)

struct BlockMovementPreSa final : APreStepAction {
    void Fill(TreeBuilder& tree, QuestEntity& quest, MoveView& move) {
        tree.Once("BlockMovementPreSa", [&quest, &move] {
            // Leaves the way back with the quest under a key. UnblockMovementPostSa knows only
            // this key and needs no access to the view.
            QuestParams::Leave(quest, QuestParams::BlockedStick, [&move] { move.Stick().SetDefaultStick(); });
            move.Stick().Reset();
            // Set after the reset, so that the stick is reset while its former handler is still in
            // place.
            move.Stick().SetStickHandler(std::make_unique<EmptyStickHandler>());
        });
    }
};
REGISTER_QUEST_NODE(BlockMovementPreSa)

struct UnblockMovementPostSa final : APostStepAction {
    void Fill(TreeBuilder& tree, QuestEntity& quest) {
        tree.Once("UnblockMovementPostSa", [&quest] { QuestParams::Remove(quest, QuestParams::BlockedStick); });
    }
};
REGISTER_QUEST_NODE(UnblockMovementPostSa)

// --- touching ---

struct BlockNonMoveOrInteractUiElementsPreSa final : APreStepAction {
    void Fill(TreeBuilder& tree, QuestEntity& quest, Scenes& scenes, IUiFilter& filter) {
        tree.Once("BlockNonMoveOrInteractUiElementsPreSa", [&quest, &scenes, &filter] {
            // The same pattern as for the stick: the undo is kept under TouchFilter, the key that
            // RemoveAllBlockUiPostSa removes.
            QuestParams::Leave(quest, QuestParams::TouchFilter, [&filter] { filter.DropFilter(); });
            for (auto part :
                 {"MoveView", "TouchpadView", "InteractView.interactLinkableButton",
                  "InteractView.attackLinkableButton", "InteractView.ButtonJump", "InteractView.ButtonStealth",
                  "InteractView.ButtonTogglePerson", "InteractView.ButtonInGameMenu"})
                if (SceneObject* allowed = FindViewPart(scenes, part)) filter.SetFilter(IdsOf(*allowed));
        });
    }
};
REGISTER_QUEST_NODE(BlockNonMoveOrInteractUiElementsPreSa)

struct RemoveAllBlockUiPostSa final : APostStepAction {
    void Fill(TreeBuilder& tree, QuestEntity& quest) {
        tree.Once("RemoveAllBlockUiPostSa", [&quest] { QuestParams::Remove(quest, QuestParams::TouchFilter); });
    }
};
REGISTER_QUEST_NODE(RemoveAllBlockUiPostSa)

// --- looking around ---

/// A hand that moves across the touchpad, or a mouse for players with a keyboard. It is hidden with the touchpad.
class FingerMoveTutorialView final : public Widget, public IFrameHook {
public:
    // Repeats one stroke across the middle. With a distance of 500, a stroke from left to right
    // runs from -250 to 250, and the other direction swaps the ends. With a move of 1 second, a
    // round takes 0.2 + 1 + 0.2 + 0.3 = 1.7 seconds.
    void Play(SceneObject* touchpad, bool fromRightToLeft) {
        touchpad_ = touchpad;
        float from = fromRightToLeft ? distance / 2 : -distance / 2;
        Place(from);
        auto strokes = SequenceOf(*this);
        // Each round ends at the far side, so the next must first put the hand back. The hand has
        // faded out by then, and the jump is not seen.
        strokes.Append([this, from] { Place(from); });
        strokes.Append(FadeTo(*hand, 1, 0.2f));
        strokes.Append(AnchoredMoveTo(RectTransform::Of(hand->GetObject()), {-from, 0}, seconds));
        strokes.Append(FadeTo(*hand, 0, 0.2f));
        strokes.Wait(0.3f).Loops(Tween::Forever);
    }
    // Checked every frame, because the touchpad can be hidden or shown during the tutorial.
    // Without a touchpad the hand stays hidden.
    void Frame() override { hand->GetObject().SetActive(touchpad_ && touchpad_->ActiveInHierarchy()); }
    DERIVED_FIELDS(FingerMoveTutorialView, Widget, (hand, Required()), distance, seconds)

private:
    void Place(float x) { RectTransform::Of(hand->GetObject()).AnchoredPosition({x, 0}); }

    Ref<CanvasGroup> hand;
    Ref<SceneObject> touchpad_;
    float distance = 500, seconds = 1;
};
REGISTER_COMPONENT(FingerMoveTutorialView)

struct DisplayMoveFingerPreSa final : APreStepAction {
    bool directionRightToLeft = false;
    DERIVED_FIELDS(DisplayMoveFingerPreSa, APreStepAction, directionRightToLeft)

    void Fill(TreeBuilder& tree, QuestEntity& quest, Scenes& scenes, IUiCameraHolder& camera, IUiFilter& filter) {
        tree.Once("DisplayMoveFinger", [this, &quest, &scenes, &camera, &filter] {
            // The key holds the cleanup of a single finger, so a second one is refused while the
            // first is still there.
            if (QuestParams::Has(quest, QuestParams::Finger))
                return Log::Error("[DisplayMoveFingerPreSa] Previous finger was not deleted");
            // Climbs from the camera's object to its topmost ancestor, which becomes the parent of
            // the finger.
            SceneObject* canvas = &camera.GetCamera()->GetObject();
            while (canvas->Parent()) canvas = canvas->Parent();
            Ref finger = scenes.Instantiate("ui/FingerMoveTutorialView", {.parent = canvas});
            bool isAtDesk = scenes.GetEngine().input.IsAtDesk();
            finger->Find("Hand/Finger")->SetActive(!isAtDesk);
            finger->Find("Hand/Mouse")->SetActive(isAtDesk);
            SceneObject* touchpad = FindViewPart(scenes, "TouchpadView");
            finger->Get<FingerMoveTutorialView>()->Play(touchpad, directionRightToLeft);
            // HideUseButton runs right here, while the closure is being made, and not at the
            // cleanup. What it returns is kept as show and called at the end to undo the hiding.
            QuestParams::Leave(quest, QuestParams::Finger, [finger, &filter, show = HideUseButton(scenes)] {
                // The finger may already have been destroyed by other means, so it is tested
                // first.
                if (finger) finger->Destroy();
                filter.DropFilter();
                show();
            });
            // Without a touchpad no filter is set for it, but AllowAtAnyTime is still applied.
            if (touchpad) filter.SetFilter(IdsOf(*touchpad));
            AllowAtAnyTime(scenes, filter);
        });
    }
};
REGISTER_QUEST_NODE(DisplayMoveFingerPreSa)

// --- how to pay for a blockage ---

ENUM(Buttons, Resource, Money)

void ShowPrice(const Scenes& scenes, bool resource, bool money) {
    if (auto* button = FindViewPart(scenes, "BlockageRemoveView.OfferForActionView.buttonResource"))
        button->SetActive(resource);
    if (auto* button = FindViewPart(scenes, "BlockageRemoveView.OfferForActionView.buttonMoney"))
        button->SetActive(money);
}

/// Allows only one way to pay, from the next time the window opens.
struct InitBlockageRemoveUiViewPreSa final : APreStepAction {
    Buttons buttons{};
    DERIVED_FIELDS(InitBlockageRemoveUiViewPreSa, APreStepAction, buttons)

    void Fill(TreeBuilder& tree, QuestEntity&, Scenes& scenes, SignalBus& signalBus) {
        // Listens instead of running once, because the buttons are to be set when a window opens
        // on the Local layer. The step lasts until done is called.
        tree.Listen("InitBlockageRemoveUiViewPreSa", [this, &scenes, &signalBus](std::function<void()> done) {
            return signalBus.Subscribe<SignalOpenWindow>(
                [this, &scenes, done](const SignalOpenWindow&) {
                    // Exactly one comparison can be true, so at most one button remains: Resource
                    // gives true and false, Money the reverse. This happens before done lets the
                    // tree go on.
                    ShowPrice(scenes, buttons == Buttons::Resource, buttons == Buttons::Money);
                    done();
                },
                EWindowLayer::Local);
        });
    }
};
REGISTER_QUEST_NODE(InitBlockageRemoveUiViewPreSa)

struct ResetBlockageRemoveUiViewPostSa final : APostStepAction {
    void Fill(TreeBuilder& tree, QuestEntity&, Scenes& scenes) {
        // Shows both ways again. InitBlockageRemoveUiViewPreSa leaves no undo with the quest, so
        // the restriction lasts until a step such as this one lifts it.
        tree.Once("ResetBlockageRemoveUiViewPostSa", [&scenes] { ShowPrice(scenes, true, true); });
    }
};
REGISTER_QUEST_NODE(ResetBlockageRemoveUiViewPostSa)

} // namespace
