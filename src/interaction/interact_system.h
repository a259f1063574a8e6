// The base of what reacts to the use button.
#pragma once

#include "engine/ecs/reactive_system.h"
#include "model/components/interact_info.h"
#include "model/game.h"
#include "model/input.h"

/// The first one in the list of systems whose business it is takes the request; the others do not see it any more.
class AInteractSystem : public AReactiveSystemWithPool<InputEntity> {
public:
    AInteractSystem(InputContext& input, GameContext& game) : AReactiveSystemWithPool(input), game_(game) {}

protected:
    /// True if it was its business.
    virtual bool TakePress() = 0;

    /// Null while the player looks at nothing of use.
    const InteractInfo* Info() const {
        auto& info = game_.interactInfo().Value;
        return info ? &*info : nullptr;
    }
    /// Null if it is gone, too.
    GameEntity* ObjectInFocus() const {
        const InteractInfo* info = Info();
        return info && info->Parameters ? game_.GetEntityWithUid(info->Parameters->GetInteractedObjectUid()) : nullptr;
    }

    Trigger GetTrigger() const final { return InputMatcher::Interact().Added(); }
    bool Filter(const InputEntity& entity) const override { return entity.isInteract() && !entity.isDestroyed() && game_.hasInteractInfo(); }
    void Execute(std::span<InputEntity* const> requests) final {
        for (InputEntity* request : requests)
            if (TakePress()) request->isDestroyed(true);
    }

    GameContext& game_;
};
