// Equipping, and opening what was locked.
#include "engine/signals/signal_bus.h"
#include "items/containers.h"
#include "model/action.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signals/items.h"
#include "model/systems/command_system.h"

namespace {

/// Of each type one thing is worn. Weapons and tools go into the player's hands.
class EquipItemSystem final : public ACommandSystem<ActionMatcher::EquipItem> {
public:
    EquipItemSystem(ActionContext& action, ContainerItemContext& items, ContainerContext& container, GameContext& game, SignalBus& bus)
        : ACommandSystem(action), items_(items), container_(container), game_(game), bus_(bus) {}

protected:
    // A command whose item or player no longer exists is dropped without a signal.
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.equipItem().ItemUid;
        ContainerItemEntity* item = items_.GetEntityWithUid(uid);
        GameEntity* player = game_.playerEntity();
        if (!item || !player) return;
        EEquipmentType type = item->hasEquippable() ? item->equippable().Value : EEquipmentType::None;
        if (item->hasEquippable()) {
            // The lookup has to come before the new item is marked as equipped, or it could find
            // that item instead of the old one. Items without an equipment type take nothing off.
            ContainerItemEntity* worn = EcsEquipmentUtils::FindEquippedItem(container_, items_, type);
            if (worn && worn != item) worn->isEquipped(false);
        }
        // Keeps the hands component from being replaced when the same item is equipped again.
        bool isHeld = player->hasItemInHands() && player->itemInHands().ItemUid == uid;
        if (!isHeld && (type == EEquipmentType::Weapon || item->isTool())) player->ReplaceItemInHands(uid);
        // Whoever owned the item before, it belongs to the player from here on.
        item->ReplaceOwner(player->uid().Value);
        item->isEquipped(true);
        bus_.Fire(SignalEquipItem{item->objectType().Value, type});
    }

private:
    ContainerItemContext& items_;
    ContainerContext& container_;
    GameContext& game_;
    SignalBus& bus_;
};

class UnlockDoorSystem final : public ACommandSystem<ActionMatcher::UnlockDoor> {
public:
    UnlockDoorSystem(ActionContext& action, GameContext& game) : ACommandSystem(action), game_(game) {}

protected:
    // Does not ask whether the door was locked, so a repeated command runs the action again.
    void CarryOut(ActionEntity& command) override {
        auto& [uid, successAction] = command.unlockDoor();
        GameEntity* door = game_.GetEntityWithUid(uid);
        if (!door) return;
        door->isLocked(false);
        door->isOpened(true);
        // Runs last, so the action already finds the door unlocked and open.
        if (successAction) successAction();
    }

private:
    GameContext& game_;
};

class UnlockDropContainerSystem final : public ACommandSystem<ActionMatcher::UnlockDropContainer> {
public:
    UnlockDropContainerSystem(ActionContext& action, GameContext& game, SignalBus& bus) : ACommandSystem(action), game_(game), bus_(bus) {}

protected:
    void CarryOut(ActionEntity& command) override {
        auto [uid, source] = command.unlockDropContainer();
        GameEntity* container = game_.GetEntityWithUid(uid);
        // An unlocked container is skipped, so a second command for it sends no further signal.
        if (!container || !container->isDropContainer() || !container->isLocked()) return;
        // With prices of 50 coins and 2 keys, paying by coins reports 50, by keys 2 and by any
        // other source 0. The values must be read before the components are removed below.
        int price = 0;
        if (source == CompleteActionSourceType::Coins && container->hasCoins()) price = container->coins().Value;
        if (source == CompleteActionSourceType::Keys && container->hasKeys()) price = container->keys().Value;
        bus_.Fire(SignalUnlockDropContainer{source, price});
        container->isLocked(false);
        container->isInteracted(true);
        // Both prices go, whichever was paid, since the container is open now.
        if (container->hasKeys()) container->RemoveKeys();
        if (container->hasCoins()) container->RemoveCoins();
    }

private:
    GameContext& game_;
    SignalBus& bus_;
};

/// The locked part of a container.
class UnlockInnerContainerSystem final : public ACommandSystem<ActionMatcher::UnlockInnerContainer> {
public:
    UnlockInnerContainerSystem(ActionContext& action, ContainerContext& containers, SignalBus& bus)
        : ACommandSystem(action), containers_(containers), bus_(bus) {}

protected:
    // Works on the container context, while the system above looks its target up among the game
    // entities.
    void CarryOut(ActionEntity& command) override {
        auto [uid, source] = command.unlockInnerContainer();
        ContainerEntity* container = containers_.GetEntityWithUid(uid);
        // The coins component is required even for other sources, because it is removed below in
        // any case.
        if (!container || !container->isDropContainer() || !container->isLocked() || !container->hasCoins()) return;
        // Only coins count as a price here; a payment by keys is reported as 0.
        int price = source == CompleteActionSourceType::Coins ? container->coins().Value : 0;
        container->isLocked(false);
        container->RemoveCoins();
        // Sends the same signal as for a whole container, so listeners cannot tell the two apart
        // by its type.
        bus_.Fire(SignalUnlockDropContainer{source, price});
    }

private:
    ContainerContext& containers_;
    SignalBus& bus_;
};

} // namespace

REGISTER_GAME_SYSTEM(EquipItemSystem)
REGISTER_GAME_SYSTEM(UnlockDoorSystem)
REGISTER_GAME_SYSTEM(UnlockDropContainerSystem)
REGISTER_GAME_SYSTEM(UnlockInnerContainerSystem)
