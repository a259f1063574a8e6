// The actions for the selected stack. Each has its own button.
#pragma once

#include "engine/interface.h"
#include "model/input.h"
#include "model/player_action.h"
#include "ui/items/container_panel.h"
#include "world/tutorial_info.h"

/// Shows its button if the action suits the selected stack.
struct IItemHandler : Interface {
    virtual void Activate() = 0;
    virtual void Deactivate() = 0;
};

/// Returns the selected slot of the panel that was touched last.
struct IMultiContainerItemSlotGetter : IItemSlotGetter {
    virtual void CurrentGetter(IItemSlotGetter* getter) = 0;
};

/// Calls all item handlers together.
struct IHandlersMediator : Interface {
    virtual void ActivateHandlers() = 0;
    virtual void DeactivateHandlers() = 0;
};
