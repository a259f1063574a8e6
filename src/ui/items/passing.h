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

private:
    void Move(Uid item, Uid target);
    void TakeOff(Uid item);

    ContainerContexts contexts_;
    IContainerService& containers_ = Need();
    SignalBus& bus_ = Need();
    Lazy<ChestViewController> chest_ = Need();
};
