// What the use button does with doors, containers and their kin, and what ends when the player looks away.
#include "enemies/noises.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "items/execute_action_service.h"
#include "model/action.h"
#include "model/components/hits.h"
#include "model/components/interact_info.h"
#include "model/components/noise.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/screen/hud_panels.h"
#include "model/screen/item_windows.h"
#include "model/signals/missions.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "world/layer_masks.h"
#include "world/location_parts.h"
#include "world/ray_cast_provider.h"

// Turns use commands into changes on game entities, and into signals, a window or a payment offer.
// Four of the use systems find their target by the uid in the command and do nothing if it is
// gone; the one for items ignores the command's data and marks whatever is in focus. Three further
// systems answer one look-away command through a common base: two end a running search, the third
// clears the focus and destroys the command, so it has to run after them. The systems do not call
// each other; they meet in the flags and components of the entities.
class BlockageRemoveWindow;

namespace {

/// The window asks what the player pays for the way.
class InteractedWithBlockageSystem final : public ACommandSystem<ActionMatcher::InteractedWithBlockage> {
public:
    InteractedWithBlockageSystem(ActionContext& action, GameContext& game, SignalBus& bus, IBlockageRemoveViewController& window)
        : ACommandSystem(action), game_(game), bus_(bus), window_(window) {}

protected:
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.interactedWithBlockage().BlockageUid;
        GameEntity* blockage = game_.GetEntityWithUid(uid);
        if (!blockage) return;
        // Both flags are set when the question is asked, not when it is answered.
        blockage->isInteracted(true);
        blockage->isOpened(true);
        // The window gets its blockage before it opens, so that it never shows without one or with
        // the previous one.
        window_.Configure(uid);
        OpenWindow<BlockageRemoveWindow>(bus_, EWindowLayer::Local);
    }

private:
    GameContext& game_;
    SignalBus& bus_;
    IBlockageRemoveViewController& window_;
};

// Each use flips the door, so the same command opens and closes it. A locked door keeps its state
// and only sends a signal that carries its uid and door value.
class InteractedWithDoorSystem final : public ACommandSystem<ActionMatcher::InteractedWithDoor> {
public:
    InteractedWithDoorSystem(ActionContext& action, GameContext& game, SignalBus& bus, ILocationViewHolder& location)
        : ACommandSystem(action), game_(game), bus_(bus), location_(location) {}

protected:
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.interactedWithDoor().DoorUid;
        GameEntity* door = game_.GetEntityWithUid(uid);
        if (!door) return;
        if (door->isLocked()) return bus_.Fire(SignalShowLockedDoor{uid, door->door().Value});
        door->isOpened(!door->isOpened());
        auto location = location_.Value();
        // Sent after the flip, so listeners get the new state: a closed door that is used reports
        // true. A door without an index reports 0, the same as one whose index is 0, and the name
        // is empty while there is no location.
        bus_.Fire(SignalDoorInteracted{door->hasIndex() ? door->index().Value : 0, location ? location->LocationName() : "", door->isOpened()});
    }

private:
    GameContext& game_;
    SignalBus& bus_;
    ILocationViewHolder& location_;
};

/// First it is searched, then unlocked, then opened.
class InteractedWithDropContainerSystem final : public ACommandSystem<ActionMatcher::InteractedWithDropContainer> {
public:
    InteractedWithDropContainerSystem(ActionContext& action, GameContext& game, IExecuteActionService& payment)
        : ACommandSystem(action), action_(action), game_(game), payment_(payment) {}

protected:
    void CarryOut(ActionEntity& command) override {
        GameEntity* container = game_.GetEntityWithUid(command.interactedWithDropContainer().ContainerUid);
        if (!container) return;
        // A container without an inspection time counts as searched. With a time of 3, use starts
        // a countdown of 3; once it is inspected, use leads to the unlock offer if it is locked,
        // and otherwise marks it as interacted.
        if (!container->isInspected() && container->hasInspectionTime()) {
            container->isBeingInspected(!container->isBeingInspected());
            // Only switching the search on sets the countdown, and always to the full time:
            // progress of an earlier search is not kept.
            if (container->isBeingInspected()) container->ReplaceCountdown(container->inspectionTime().ConstTimeS);
        } else if (container->isLocked()) {
            OfferToUnlock(*container);
        } else {
            container->isInteracted(true);
        }
    }

private:
    void OfferToUnlock(const GameEntity& container) {
        if (!container.hasCoins()) Log::Error("[{0}] Container has no coins {1}", "InteractedWithDropContainerSystem", ToText(container));
        // The callback holds the uid, not the entity, because the container may be gone by the
        // time it is called. It refers to the action context itself and not to this system, so the
        // context must outlive it. Unlocking is left to whoever handles the new command.
        auto unlock = [&action = action_, uid = container.uid().Value](CompleteActionSourceType source) {
            action.CreateEntity().AddUnlockDropContainer(uid, source);
        };
        payment_.Execute("Do you want to open container?", container.hasCoins() ? container.coins().Value : 0, "OpenLockedContainer", unlock,
                         EIapSourceType::OpenDropContainer);
    }

    ActionContext& action_;
    GameContext& game_;
    IExecuteActionService& payment_;
};

/// Uses all that the player looks at, at the point where they look.
class InteractedWithItemSystem final : public ACommandSystem<ActionMatcher::InteractedWithItem> {
public:
    InteractedWithItemSystem(ActionContext& action, GameContext& game, IRayCastProvider& rays)
        : ACommandSystem(action), inFocus_(game.GetGroup(GameMatcher::Interacting())), rays_(rays) {}

protected:
    void CarryOut(ActionEntity&) override {
        // One ray serves the whole loop: several objects in focus all get the same point, normal,
        // distance and hash, even where the ray met just one of them.
        RayCastHitPoint hit = rays_.GetHitPoint(LayerMasks::Interactable);
        for (GameEntity* object : inFocus_) {
            // The group is matched on Interacting, which the loop leaves alone, so its members do
            // not change while it is walked.
            object->isInteracted(true);
            object->ReplaceInteractedInfo({{hit.point, hit.normal, hit.distance, hit.objectHash, {}}});
        }
    }

private:
    Group<GameEntity> inFocus_;
    IRayCastProvider& rays_;
};

/// A radio, a car: on and off.
class InteractedWithNoiseSourceSystem final : public ACommandSystem<ActionMatcher::InteractedWithNoiseSource> {
public:
    InteractedWithNoiseSourceSystem(ActionContext& action, GameContext& game, INoiseService& noises) : ACommandSystem(action), game_(game), noises_(noises) {}

protected:
    void CarryOut(ActionEntity& command) override {
        GameEntity* source = game_.GetEntityWithUid(command.interactedWithNoiseSource().SourceUid);
        if (!source) return;
        // Having the noise component is itself the "on" state; no separate flag is kept here that
        // could disagree with it.
        if (source->hasNoise()) source->RemoveNoise();
        else noises_.CreateNoiseOnSource(*source);
    }

private:
    GameContext& game_;
    INoiseService& noises_;
};

// --- the player looks away; the last system takes the command ---

class ALookAwaySystem : public AReactiveSystemWithPool<ActionEntity> {
protected:
    // Derived systems supply only LookAway; trigger, filter and loop are final, so all of them
    // react to the same commands.
    ALookAwaySystem(ActionContext& action, GameContext& game) : AReactiveSystemWithPool(action), game_(game) {}
    virtual void LookAway(ActionEntity& command, Uid uid, GameEntity* object) = 0;

    Trigger GetTrigger() const final { return ActionMatcher::RemoveInteractingFromItem().Added(); }
    // A command destroyed by one system is turned away by those that filter after it.
    bool Filter(const ActionEntity& command) const final { return command.hasRemoveInteractingFromItem() && !command.isDestroyed(); }
    void Execute(std::span<ActionEntity* const> commands) final {
        for (ActionEntity* command : commands) {
            Uid uid = command->removeInteractingFromItem().ItemUid;
            // The object may be null if it no longer exists. The call is made all the same, since
            // the uid alone is enough to clear the interact info.
            LookAway(*command, uid, game_.GetEntityWithUid(uid));
        }
    }

    GameContext& game_;
};

// A countdown is the sign of a running search here. Without one nothing is flagged, so looking
// away from a container that was already searched does not count as an interruption.
class InterruptInspectingSystem final : public ALookAwaySystem {
public:
    InterruptInspectingSystem(ActionContext& action, GameContext& game) : ALookAwaySystem(action, game) {}

protected:
    void LookAway(ActionEntity&, Uid, GameEntity* object) override {
        if (!object || !object->hasCountdown()) return;
        object->isInspectionInterrupted(true);
        object->RemoveCountdown();
    }
};

class HideInspectionSystem final : public ALookAwaySystem {
public:
    HideInspectionSystem(ActionContext& action, GameContext& game, IInspectionController& hud) : ALookAwaySystem(action, game), hud_(hud) {}

protected:
    void LookAway(ActionEntity&, Uid, GameEntity* object) override {
        // Tests the inspection time, which stays on the object, and not the countdown, which the
        // interrupting system removes. The order of these two therefore does not matter.
        if (object && object->hasInspectionTime()) hud_.Hide();
    }

private:
    IInspectionController& hud_;
};

class RemoveInteractingFromItemSystem final : public ALookAwaySystem {
public:
    RemoveInteractingFromItemSystem(ActionContext& action, GameContext& game) : ALookAwaySystem(action, game) {}

protected:
    void LookAway(ActionEntity& command, Uid uid, GameEntity* object) override {
        // Comes before the early return below, so the command is used up even if the object or the
        // interact info is missing.
        command.isDestroyed(true);
        if (object) {
            object->isInteracting(false);
            // The focus is taken off the owner too, if the object has one and it still exists.
            if (GameEntity* owner = object->hasOwner() ? game_.GetEntityWithUid(object->owner().Uid) : nullptr) owner->isInteracting(false);
        }
        if (!game_.hasInteractInfo()) return;
        auto& info = game_.interactInfo().Value;
        // Cleared only if it still describes the object looked away from. If the player turned
        // from 5 to 7 and the info already names 7, the command for 5 leaves it in place.
        if (info && info->Parameters && info->Parameters->GetInteractedObjectUid() == uid) game_.ReplaceInteractInfo(std::nullopt);
    }
};

} // namespace

REGISTER_GAME_SYSTEM(InteractedWithBlockageSystem)
REGISTER_GAME_SYSTEM(InteractedWithDoorSystem)
REGISTER_GAME_SYSTEM(InteractedWithDropContainerSystem)
REGISTER_GAME_SYSTEM(InteractedWithItemSystem)
REGISTER_GAME_SYSTEM(InteractedWithNoiseSourceSystem)
REGISTER_GAME_SYSTEM(InterruptInspectingSystem)
REGISTER_GAME_SYSTEM(HideInspectionSystem)
REGISTER_GAME_SYSTEM(RemoveInteractingFromItemSystem)
