// The base of most systems here. One entity is one command: it is carried out once and goes at the end of the frame.
#pragma once

#include "engine/ecs/reactive_system.h"

namespace command_system_detail {
template <class TEntity>
TEntity EntityOf(Matcher<TEntity> (*)());
}

/// `Command` names it: `ACommandSystem<ActionMatcher::RespawnResource>`. A command that an earlier system flagged as
/// destroyed is passed over.
template <auto* Command, class TEntity = decltype(command_system_detail::EntityOf(Command))>
class ACommandSystem : public AEachReactiveSystem<TEntity> {
protected:
    explicit ACommandSystem(Context<TEntity>& context = Need()) : AEachReactiveSystem<TEntity>(context) {}

    /// The command is flagged as destroyed already, and can be read.
    virtual void CarryOut(TEntity& command) = 0;

    typename AReactiveSystemWithPool<TEntity>::Trigger GetTrigger() const final { return Command().Added(); }
    void ExecuteOne(TEntity& command) final {
        command.isDestroyed(true);
        CarryOut(command);
    }
};
