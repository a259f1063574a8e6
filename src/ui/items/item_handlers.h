// What the player does with the stack that he has chosen: one button each.
#pragma once

#include "model/input.h"
#include "model/player_action.h"
#include "ui/items/container_panel.h"
#include "world/tutorial_info.h"

/// Each offers its button if it suits the chosen stack.
class IItemHandler {
public:
    virtual ~IItemHandler() = default;
    virtual void Activate() = 0;
    virtual void Deactivate() = 0;
};

/// The panel that was touched last says which stack is meant.
class IMultiContainerItemSlotGetter : public IItemSlotGetter {
public:
    virtual void CurrentGetter(IItemSlotGetter* getter) = 0;
};

/// All of them together.
class IHandlersMediator {
public:
    virtual ~IHandlersMediator() = default;
    virtual void ActivateHandlers() = 0;
    virtual void DeactivateHandlers() = 0;
};
