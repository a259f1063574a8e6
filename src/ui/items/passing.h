// What a tap does with a stack in an open window that would else have to be dragged.
#pragma once

#include "items/drop_slot_strategy.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "ui/items/loot_windows.h"

class IContainerService;

enum class EPassing { None, Take, PutIn, TakeOff };

class StackPassing final {
public:
    EPassing WayOf(const ContainerItemEntity& item) const;
    /// Who lacks the room to take it is offered more.
    void Pass(const ContainerItemEntity& item);
    /// What the player carries of kinds that the chest before him has already. What he eats, drinks and heals with he
    /// keeps at hand.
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
