// Opens loot containers. Some have to be searched first: the player keeps looking at them while a countdown runs.

#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "items/containers.h"
#include "items/execute_action_service.h"
#include "items/loot_views.h"
#include "model/action.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/screen/hud_panels.h"
#include "model/signal.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "world/game_extensions.h"
#include "world/scene_link.h"

// The windows serve here only as type arguments for OpenWindow, so declaring them is enough.
struct ComplexDropContainerWindow;
struct DropContainerWindow;

namespace {

using M = SignalMatcher;

// Shows the search display when the player starts interacting with something that has a search
// time, before any search begins. HideInspectionSystem is its counterpart.
struct ShowInspectionSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Interacting().Added().If(GameMatcher::InspectionTime()); }
    void ExecuteOne(GameEntity& container) override { inspection_.Show(container.uid()); }

    IInspectionController& inspection_ = Need();
};
REGISTER_GAME_SYSTEM(ShowInspectionSystem)

void BreakOff(GameEntity& search) {
    if (!search.hasCountdown()) return; // the search has just ended
    // A finished search and a broken one both show up as a removed Countdown. This flag is what
    // lets CompleteInspectionSystem tell them apart, so it has to be set along with the removal.
    search.isInspectionInterrupted(true);
    search.RemoveCountdown();
}

/// An interrupted search starts from the beginning the next time.
struct CompleteInspectionSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Countdown().Removed().If(GameMatcher::BeingInspected()); }
    void ExecuteOne(GameEntity& container) override {
        container.isBeingInspected(false);
        // The flag is cleared here so that it cannot spoil the next attempt. Since Inspected is
        // not set on this path, OpenContainerAfterInspectionSystem does not react and the
        // container stays shut.
        if (container.isInspectionInterrupted()) container.isInspectionInterrupted(false);
        else container.isInspected(true);
    }
};
REGISTER_GAME_SYSTEM(CompleteInspectionSystem)

struct OpenContainerAfterInspectionSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override {
        return GameMatcher::BeingInspected().Removed().If(GameMatcher::Inspected(), GameMatcher::DropContainer());
    }
    void ExecuteOne(GameEntity& container) override {
        // Sends the same command as the player's own interaction. Inspected is now set, so the
        // command passes the search branch and goes on to the lock or the opening, without a
        // second key press.
        action_.CreateEntity().AddInteractedWithDropContainer(container.uid());
    }

    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(OpenContainerAfterInspectionSystem)

struct InteractingDropContainerFilterSystem final : AInteractingFilterSystem {
    // Turns down objects that are not loot containers. For the rest it passes on whether a search
    // is running, whether one is still needed, and whether the container is known to be empty.
    bool Offer(GameEntity& object) override {
        if (!object.isDropContainer()) return false;
        // A marked container is never reported as empty, whatever it holds.
        bool isEmpty = !object.hasMarked() && ContainerExtensions::IsKnownToBeEmpty(object, container_, containerItem_);
        if (isEmpty) object.isInspected(true); // enemies without loot are searched at a glance
        if (ContainerExtensions::IsOfEnemy(object)) OwnerOf(game_, object)->isInteracting(true);
        // A container without a search time counts as already searched.
        return Mark<DropContainerInteractParameters>(object, InteractType::DropContainer, object.isBeingInspected(),
                                                     object.isInspected() || !object.hasInspectionTime(), isEmpty);
    }

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
};
REGISTER_GAME_SYSTEM(InteractingDropContainerFilterSystem)

struct InteractWithDropContainerSystem final : AInteractWithObjectSystem {
    bool IsOfKind(const GameEntity& object) const override {
        return object.hasObjectType() && object.objectType() == EObjectType::DropContainer;
    }
    void Command(ActionEntity& action, Uid object) override { action.AddInteractedWithDropContainer(object); }
};
REGISTER_GAME_SYSTEM(InteractWithDropContainerSystem)

/// A container is first searched, then unlocked, then opened. If a mission keeps it closed, it only opens with the
/// mission.
struct InteractedWithDropContainerSystem final : ACommandSystem<ActionMatcher::InteractedWithDropContainer> {
    // Each command moves the container by one step. Take a locked container with a 3-second
    // search: the first command starts the countdown, the end of the search sends another that
    // offers the unlock, and the unlock itself marks it as interacted. A command during the 3
    // seconds breaks the search off instead.
    void CarryOut(ActionEntity& command) override {
        GameEntity* container = game_.GetEntityWithUid(command.interactedWithDropContainer().ContainerUid);
        if (!container) return;
        auto* box = ViewOf<const DropContainerInQuestView>(container);
        // Comes before the search check, so a box that the mission keeps shut shows its text and
        // cannot even be searched.
        if (box && container->isLocked()) return bus_.Fire(SignalInfoMessage{box->shut});
        if (!container->isInspected() && container->hasInspectionTime()) {
            if (container->isBeingInspected()) return BreakOff(*container);
            // CompleteInspectionSystem reacts to the end of a Countdown only while BeingInspected
            // is set, so the two belong together.
            container->isBeingInspected(true);
            container->ReplaceCountdown(container->inspectionTime().ConstTimeS);
        } else if (container->isLocked()) {
            OfferToUnlock(*container);
        } else {
            container->isInteracted(true);
        }
    }

    void OfferToUnlock(const GameEntity& container) {
        if (!container.hasCoins())
            Log::Error("[InteractedWithDropContainerSystem] Container has no coins {0}", ToText(container));
        // The answer may come after the container has gone or been unlocked, so the callback keeps
        // the uid and looks the entity up again instead of holding on to a reference. Returning
        // false means that no unlock command was created. The two contexts are captured by
        // reference and must outlive the callback.
        auto unlock = [&action = action_, &game = game_, uid = container.uid()](CompleteActionSourceType source) {
            const GameEntity* container = game.GetEntityWithUid(uid);
            if (!container || !container->isLocked()) return false;
            action.CreateEntity().AddUnlockDropContainer(uid, source);
            return true;
        };
        // A container without coins is still offered, at a price of 0, after the error above has
        // been logged.
        payment_.Execute("Do you want to open container?", container.hasCoins() ? container.coins() : 0,
                         "OpenLockedContainer", unlock, EIapSourceType::OpenDropContainer);
    }

    ActionContext& action_ = Need();
    GameContext& game_ = Need();
    SignalBus& bus_ = Need();
    IExecuteActionService& payment_ = Need();
};
REGISTER_GAME_SYSTEM(InteractedWithDropContainerSystem)

struct InterruptInspectingSystem final : ALookAwaySystem {
    // The object can be null, and looking away from something that is not being searched changes
    // nothing.
    void LookAway(ActionEntity&, Uid, GameEntity* object) override {
        if (object && object->isBeingInspected()) BreakOff(*object);
    }
};
REGISTER_GAME_SYSTEM(InterruptInspectingSystem)

/// Ends a search when the player falls, opens a window or is attacked, as the loot would cover the view.
struct InterruptInspectingByEventsSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override {
        return GameMatcher::WindowOpened().Added() | GameMatcher::PlayerKnocked().Added() |
               GameMatcher::PlayerDead().Added() |
               GameMatcher::AllOf(GameMatcher::Player(), GameMatcher::Interacted()).Added();
    }
    // The event alone is reason enough, so it does not matter whether the entity that caused it
    // still has the component.
    bool Filter(const GameEntity&) const override { return true; }
    // The entities that caused the events are ignored; every running search is broken off.
    // BreakOff leaves BeingInspected in place, so the group does not change while it is being
    // walked through.
    void Execute(std::span<GameEntity* const>) override {
        for (GameEntity* search : searches_.GetEntities()) BreakOff(*search);
    }

    GameContext& game_ = Need();
    // Must stay declared after `game_`, because members are initialized in the order of their
    // declaration and this one uses it.
    Group<GameEntity> searches_ = game_.GetGroup(GameMatcher::BeingInspected());
};
REGISTER_GAME_SYSTEM(InterruptInspectingByEventsSystem)

struct HideInspectionSystem final : ALookAwaySystem {
    // Uses the same condition as ShowInspectionSystem, so it hides the display whether the search
    // was running, finished or never started.
    void LookAway(ActionEntity&, Uid, GameEntity* object) override {
        if (object && object->hasInspectionTime()) hud_.Hide();
    }

    IInspectionController& hud_ = Need();
};
REGISTER_GAME_SYSTEM(HideInspectionSystem)

struct UnlockDropContainerSystem final : ACommandSystem<ActionMatcher::UnlockDropContainer> {
    // The price reported depends on how the player paid. With 50 coins and 2 keys on the
    // container, Coins gives 50, Keys gives 2 and any other source gives 0.
    void CarryOut(ActionEntity& command) override {
        auto [uid, source] = command.unlockDropContainer();
        GameEntity* container = game_.GetEntityWithUid(uid);
        // A repeated command finds the container unlocked and stops here, so the signal is not
        // fired twice for one unlock.
        if (!container || !container->isDropContainer() || !container->isLocked()) return;
        int price = 0;
        if (source == CompleteActionSourceType::Coins && container->hasCoins()) price = container->coins();
        if (source == CompleteActionSourceType::Keys && container->hasKeys()) price = container->keys();
        bus_.Fire(SignalUnlockDropContainer{source, price});
        container->isLocked(false);
        // Marks the container as interacted straight away, so the player does not have to interact
        // again after paying.
        container->isInteracted(true);
        if (container->hasKeys()) container->RemoveKeys();
        if (container->hasCoins()) container->RemoveCoins();
    }

    GameContext& game_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(UnlockDropContainerSystem)

/// The inner container is the locked part of a loot container.
struct UnlockInnerContainerSystem final : ACommandSystem<ActionMatcher::UnlockInnerContainer> {
    // Works on the container entity, as an inner container has no game entity of its own. It needs
    // the coins component even when another source paid, and then reports a price of 0. Nothing is
    // marked as interacted, so unlocking the inner part does not open anything by itself.
    void CarryOut(ActionEntity& command) override {
        auto [uid, source] = command.unlockInnerContainer();
        ContainerEntity* container = container_.GetEntityWithUid(uid);
        if (!container || !container->isDropContainer() || !container->isLocked() || !container->hasCoins()) return;
        // Has to be read before RemoveCoins takes the component away.
        int price = source == CompleteActionSourceType::Coins ? container->coins() : 0;
        container->isLocked(false);
        container->RemoveCoins();
        bus_.Fire(SignalUnlockDropContainer{source, price});
    }

    ContainerContext& container_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(UnlockInnerContainerSystem)

struct OpenDropContainerInteractedSystem final : AOpenInteractedSystem {
    bool IsOfKind(const GameEntity& object) const override { return object.isDropContainer(); }
    bool WorksWhileSwimming() const override { return true; }
    void Open(GameEntity& container, Uid uid) override {
        // Covers containers that had no search time and so were never marked by a search.
        // LeftInBoxes counts only inspected boxes, so a mission box without this mark would not
        // have its contents remembered.
        container.isInspected(true);
        signal_.CreateEntity().AddSignalOpenDropContainer(uid);
    }
};
REGISTER_GAME_SYSTEM(OpenDropContainerInteractedSystem)

struct SignalOpenDropContainerSystem final : ACommandSystem<M::SignalOpenDropContainer> {
    // Chooses the window by whether another container names this one as its owner. With none it is
    // a plain container, with one it is complex, and with more an error is logged and no window
    // opens.
    void CarryOut(SignalEntity& signal) override {
        Uid main = signal.signalOpenDropContainer().ContainerUid;
        if (!container_.GetEntityWithUid(main)) return;
        auto inner = container_.GetEntitiesWithOwner(main).GetEntities();
        if (inner.size() > 1)
            return Log::Error("[SignalOpenDropContainerSystem] Main container should contain only one inner container");
        if (inner.empty()) {
            // OpenWindow is not given the uid, so this signal is what tells listeners which
            // container is meant, and it goes out first.
            bus_.Fire(SignalOpenDropContainer{main});
            OpenWindow<DropContainerWindow>(bus_, EWindowLayer::Local);
        } else {
            // The inner uid comes first and the main one second.
            bus_.Fire(SignalOpenComplexContainer{inner[0]->uid(), main});
            OpenWindow<ComplexDropContainerWindow>(bus_, EWindowLayer::Local);
        }
    }

    ContainerContext& container_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(SignalOpenDropContainerSystem)

} // namespace
