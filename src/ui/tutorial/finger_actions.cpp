// A finger points at the control that the player should press. Until then, nothing else can be touched.
#include "engine/log/log.h"
#include "engine/scene/scenes.h"
#include "missions/actions/quest_params.h"
#include "missions/steps/quest_nodes.h"
#include "ui/framework/touch_filter.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/stick.h"
#include "ui/items/player_panels.h"
#include "ui/train/map_window.h"
#include "ui/tutorial/finger_tutorial.h"
#include "ui/tutorial/view_parts.h"

namespace {

// Turns a step of a quest into a lesson. Fill allows touches on the target, points the finger at
// it and leaves a cleanup function with the quest. Subclasses supply just the target and a few
// settings through GetFingerData.
class ADisplayFingerPreSa : public APreStepAction {
public:
    void Fill(TreeBuilder& tree, QuestEntity& quest, Scenes& scenes, IUiFilter& filter,
              IPointingBackgroundController& background, IFingerTutorialController& finger) {
        // The target is looked up when the step runs and not when the tree is built, so a window
        // that opened in between can be searched too.
        tree.Once(std::string(Kind()), [this, &quest, &scenes, &filter, &background, &finger] {
            FingerData data = GetFingerData(scenes);
            // Both checks come before the first change to the filter. A lesson that fails here
            // logs an error and leaves the controls, the dark frame and an earlier finger as they
            // were.
            if (!data.target) return Log::Error(Format("[{0}] FingerData is null", Kind()));
            // The parameter exists from the moment a finger is displayed until it is removed. A
            // second lesson in between would share one finger and one filter with the first, so it
            // is refused.
            if (QuestParams::Has(quest, QuestParams::Finger))
                return Log::Error(Format("[{0}] Previous finger was not deleted", Kind()));

            filter.SetFilter(IdsOf(*data.target));
            // Unlike the target, these are optional: FindViewPart gives null for a part that the
            // current scene lacks, and such entries are skipped. The code counts on SetFilter
            // adding to what earlier calls have allowed.
            for (SceneObject* allowed : data.alsoAllowed)
                if (allowed) filter.SetFilter(IdsOf(*allowed));
            // A target inside a window gets no such additions, so there the filter holds just the
            // target and alsoAllowed.
            if (IsOnHud(*data.target)) AllowAtAnyTime(scenes, filter);
            // The finger asks for its position long after this step has returned, so the function
            // below keeps its own Ref instead of pointing into data.
            Ref target = RectTransform::Of(*data.target);
            if (data.darkens) background.Display(*target);
            finger.Display(data.animation, [target] {
                constexpr Vector3 nowhere{0, -3000, 0}; // off the screen while its window is closed
                return target->GetObject().ActiveInHierarchy() ? PlaceToPress(*target) : nowhere;
            });
            // Players who close the window instead must be able to open it again.
            std::function<void()> show;
            // With a darkened window as the target, show stays empty and the use button stays
            // visible. That is why the cleanup tests show before calling it.
            if (!data.darkens || IsOnHud(*data.target)) show = HideUseButton(scenes);
            // The cleanup undoes the steps above and is stored under the same key that the check
            // for a previous finger reads. It holds references to the services, so they must
            // outlive the lesson.
            QuestParams::Leave(quest, QuestParams::Finger, [&background, &finger, &filter, show] {
                background.Hide();
                finger.Hide();
                // Takes no IDs: it ends the filter as a whole, including what AllowAtAnyTime and
                // alsoAllowed have added.
                filter.DropFilter();
                if (show) show();
            });
        });
    }

protected:
    // The order of the fields matters. Subclasses return {object} to set just the target, and the
    // designated initializers must follow the same order. A default FingerData has no target,
    // which Fill treats as a failure.
    struct FingerData {
        SceneObject* target = nullptr;
        std::vector<SceneObject*> alsoAllowed;
        // False leaves the world visible around the target. It also makes Fill hide the use
        // button, wherever the target lies.
        bool darkens = true;
        EFingerAnimationType animation = EFingerAnimationType::MoveCenter;
    };
    // Called once per lesson. Returning a null target is allowed and cancels the lesson with an
    // error in the log.
    virtual FingerData GetFingerData(const Scenes& scenes) const = 0;

private:
    // Climbs from the target itself through its parents, so a button deep inside the view is
    // recognised as well as the view's own object.
    static bool IsOnHud(const SceneObject& target) {
        for (const SceneObject* part = &target; part; part = part->Parent())
            if (part->Get<AInteractView>() || part->Get<MoveView>()) return true;
        return false;
    }
    /// Returns the middle of the control, or a point just below its key label, which the hand must not cover.
    static Vector3 PlaceToPress(const RectTransform& target) {
        // Takes the horizontal centre of the part and a height in the part's own coordinates.
        // TransformPoint then applies the part's position, scale and rotation.
        auto middle = [](const RectTransform& part, float height) {
            Vector2 centre = part.Rect().Center();
            return part.GetTransform().TransformPoint({centre.x, height, 0});
        };
        const SceneObject* key = target.GetObject().Find("KeyCap");
        // Without a visible key label there is nothing to keep clear, so the finger goes to the
        // centre of the control.
        if (!key || !key->ActiveInHierarchy()) return middle(target, target.Rect().Center().y);
        constexpr float Gap = 4;
        const RectTransform& cap = RectTransform::Of(*key);
        // Rect().y is the lower edge of the label. If that is -10, the finger points at -14, in
        // the label's own units, so the gap scales with the label.
        return middle(cap, cap.Rect().y - Gap);
    }
};

// --- pointing at a certain button ---

#define FINGER(Class, part)                                                                                            \
    class Class final : public ADisplayFingerPreSa {                                                                   \
    public:                                                                                                            \
        DERIVED_FIELDS(Class, APreStepAction)                                                                          \
                                                                                                                       \
    protected:                                                                                                         \
        FingerData GetFingerData(const Scenes& scenes) const override { return {FindViewPart(scenes, part)}; }         \
    };                                                                                                                 \
    REGISTER_QUEST_NODE(Class)

// The text before the first dot names a view, and what follows names fields that FindViewPart goes
// through one after another. These classes keep the defaults: a dark frame and a tapping finger.
// Quest data refers to actions by class name, as the test does with DeleteFingerPostSa, so a
// renamed class must be renamed there too.
FINGER(ButtonCraftDisplayFingerPreSa, "InteractView.ButtonCraft")
FINGER(ButtonInventoryDisplayFingerPreSa, "InteractView.ButtonInventory")
FINGER(ButtonMapDisplayFingerPreSa, "InteractView.ButtonMap")
FINGER(JumpDisplayFingerPreSa, "InteractView.ButtonJump")
FINGER(StealthDisplayFingerPreSa, "InteractView.ButtonStealth")

FINGER(CloseViewDisplayFingerPreSa, "CloseView.ButtonClose")
FINGER(TakeAllDisplayFingerPreSa, "DropContainerView.TakeAllItemsButton")
FINGER(ButtonPutOnDisplayFingerPreSa, "InventoryView.ButtonPutOn")
FINGER(ButtonUseDisplayFingerPreSa, "InventoryView.ButtonUse")
FINGER(FastTravelDisplayFingerPreSa, "TravelView.ButtonFastTravel")
FINGER(RemoveBlockageDisplayFingerPreSa, "BlockageRemoveView.OfferForActionView.buttonResource")

FINGER(RestorableFillDisplayFingerPreSa, "RestorableItemsView.FillButton")
FINGER(RestorableStartDisplayFingerPreSa, "RestorableItemsView.RestoreButton")
FINGER(RestorableSkipTimeDisplayFingerPreSa, "RestorableTimeView.ButtonSkipRestorationTime")
FINGER(StationCraftSkipAllDisplayFingerPreSa, "StationCraftStartView.ButtonSpeedUpAll")
FINGER(StationCraftSkipOneDisplayFingerPreSa, "StationCraftStartView.ButtonSpeedUpOne")
FINGER(StationCraftStartDisplayFingerPreSa, "StationCraftStartView.ButtonStart")
FINGER(StationCraftTakeDisplayFingerPreSa, "StationCraftStartView.ButtonTake")
FINGER(StationOpenUpgradeDisplayFingerPreSa, "StationMenuChangeView.OpenUpgrade")
FINGER(StationUpgradeForItemsDisplayFingerPreSa, "StationUpgradeView.ButtonUpgradeItems")

// --- while the player needs to see the world ---

struct DisplayMonologueContinueFingerPreSa final : ADisplayFingerPreSa {
    FingerData GetFingerData(const Scenes& scenes) const override {
        // Without the dark frame, the filter alone keeps the player from touching other controls.
        return {.target = FindViewPart(scenes, "QuestMonologueView.buttonContinue"), .darkens = false};
    }
};
REGISTER_QUEST_NODE(DisplayMonologueContinueFingerPreSa)

struct InteractDisplayFingerPreSa final : ADisplayFingerPreSa {
    FingerData GetFingerData(const Scenes& scenes) const override {
        // The finger points at attackLinkableButton. Its neighbour interactLinkableButton is
        // hidden meanwhile, because darkens is false.
        return {.target = FindViewPart(scenes, "InteractView.attackLinkableButton"),
                .alsoAllowed = {FindViewPart(scenes, "TouchpadView")},
                .darkens = false};
    }
};
REGISTER_QUEST_NODE(InteractDisplayFingerPreSa)

/// Allows everything that moves the player.
struct MoveViewDisplayFingerPreSa final : ADisplayFingerPreSa {
    FingerData GetFingerData(const Scenes& scenes) const override {
        // The finger starts its stroke at the inner touch part. The stick around it has to be
        // allowed separately, since IdsOf covers an object and what is below it, but not its
        // parents.
        return {.target = FindViewPart(scenes, "MoveView.stick.touch"),
                .alsoAllowed = {FindViewPart(scenes, "MoveView.stick"), FindViewPart(scenes, "TouchpadView"),
                                FindViewPart(scenes, "InteractView.ButtonJump"),
                                FindViewPart(scenes, "InteractView.ButtonStealth"),
                                FindViewPart(scenes, "InteractView.ButtonTogglePerson")},
                .darkens = false,
                .animation = EFingerAnimationType::MoveUp};
    }
};
REGISTER_QUEST_NODE(MoveViewDisplayFingerPreSa)

// --- pointing at one of many buttons ---

struct MapMarkerDisplayFingerPreSa final : ADisplayFingerPreSa {
    // Set in the quest data and read when the step runs.
    InValue<ELocationType> locationType;
    DERIVED_FIELDS(MapMarkerDisplayFingerPreSa, APreStepAction, locationType)

    FingerData GetFingerData(const Scenes& scenes) const override {
        // The first marker of the wanted type wins if several places share that type.
        if (auto* map = scenes.FindFirst<MapView>(true))
            for (MapMarkerView* marker : *map->MarkerCollection)
                if (marker->LocationType == locationType.Get()) return {&marker->GetObject()};
        // Reached both without a map and with a map that lacks such a marker. Fill then logs its
        // own error and changes nothing.
        Log::Error(Format("[{0}] No marker found: {1}", Kind(), locationType.Get()));
        return {};
    }
};
REGISTER_QUEST_NODE(MapMarkerDisplayFingerPreSa)

struct InventoryItemDisplayFingerPreSa final : ADisplayFingerPreSa {
    InValue<EObjectType> requiredType;
    DERIVED_FIELDS(InventoryItemDisplayFingerPreSa, APreStepAction, requiredType)

    FingerData GetFingerData(const Scenes& scenes) const override {
        auto* inventory = scenes.FindFirst<InventoryView>(true);
        // A slot of a closed inventory cannot be pressed. Pointing at it would block the other
        // controls while the finger waits off the screen.
        if (!inventory || !inventory->IsShow()) {
            Log::Error(Format("[{0}] Inventory is hidden, {1}", Kind(), requiredType.Get()));
            return {};
        }
        // A missing slot ends in the same way as a hidden inventory: no target, so no lesson and
        // no filter.
        if (auto* slot = inventory->GetSlotOfType(requiredType.Get())) return {&slot->GetObject()};
        Log::Error(Format("[{0}] Slot for {1} is null", Kind(), requiredType.Get()));
        return {};
    }
};
REGISTER_QUEST_NODE(InventoryItemDisplayFingerPreSa)

// --- removing the finger ---

/// Allows all controls again, even if other steps have blocked them.
struct DeleteFingerPostSa final : APostStepAction {
    void Fill(TreeBuilder& tree, QuestEntity& quest, IUiFilter& filter) {
        tree.Once("DeleteFinger", [&quest, &filter] {
            // Ends the lesson that Fill has left under this key, which also frees the key for the
            // next finger.
            QuestParams::Remove(quest, QuestParams::Finger);
            // Needed in addition to the cleanup, because a filter can be set although no finger
            // was displayed.
            filter.DropFilter();
        });
    }
};
REGISTER_QUEST_NODE(DeleteFingerPostSa)

} // namespace
