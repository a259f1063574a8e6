// Moves a stack between open containers with one tap instead of a drag.
#pragma once

#include "items/drop_slot_strategy.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "ui/items/loot_windows.h"

struct IContainerService;

enum class EPassing { None, Take, PutIn, TakeOff };

class StackPassing final {
public:
    EPassing WayOf(const ContainerItemEntity& item) const;
    /// Offers to buy slots if the player has no room for the item.
    void Pass(const ContainerItemEntity& item);
    /// Returns the carried items of which the open chest already has some, except food, drink and medicine.
    std::vector<const ContainerItemEntity*> KnownToChest() const;
    void PutAwayKnown();

private:
    void Move(Uid item, Uid target);
    void Move(const ContainerItemEntity& item, Uid target, std::function<void()> onNoRoom);
    void TakeOff(Uid item);

    ContainerContexts contexts_;
    IContainerService& containers_ = Need();
    SignalBus& bus_ = Need();
    Lazy<ChestViewController> chest_ = Need();
};
