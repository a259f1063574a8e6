// The base of most systems here. A command is an entity: it is carried out once and removed at the end of the frame.
#pragma once

#include "engine/ecs/reactive_system.h"

namespace command_system_detail {
template <class TEntity>
TEntity EntityOf(Matcher<TEntity> (*)());
}

/// `Command` names the component: `ACommandSystem<ActionMatcher::RespawnResource>`. Skips commands that an earlier
/// system flagged as destroyed.
template <auto* Command, class TEntity = decltype(command_system_detail::EntityOf(Command))>
class ACommandSystem : public AEachReactiveSystem<TEntity> {
protected:
    explicit ACommandSystem(Context<TEntity>& context = Need()) : AEachReactiveSystem<TEntity>(context) {}

    /// The command is already flagged as destroyed, but can still be read.
    virtual void CarryOut(TEntity& command) = 0;

    typename AReactiveSystemWithPool<TEntity>::Trigger GetTrigger() const final { return Command().Added(); }
    void ExecuteOne(TEntity& command) final {
        command.isDestroyed(true);
        CarryOut(command);
    }
};
