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
class MultiContainerItemSlotGetter final : public Implements<IMultiContainerItemSlotGetter> {
public:
    IItemSlot* ItemSlot() const override { return getter_ ? getter_->ItemSlot() : nullptr; }
    void CurrentGetter(IItemSlotGetter* getter) override { getter_ = getter; }

private:
    IItemSlotGetter* getter_ = nullptr;
};

/// All of them together.
class IHandlersMediator {
public:
    virtual ~IHandlersMediator() = default;
    virtual void ActivateHandlers() = 0;
    virtual void DeactivateHandlers() = 0;
};
class InventoryItemHandlerMediator final : public Implements<IHandlersMediator> {
public:
    void ActivateHandlers() override {
        for (IItemHandler* handler : handlers_) handler->Activate();
    }
    void DeactivateHandlers() override {
        for (IItemHandler* handler : handlers_) handler->Deactivate();
    }

private:
    std::vector<IItemHandler*> handlers_ = Need();
};
