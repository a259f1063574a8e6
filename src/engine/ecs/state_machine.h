// States that are entered and left. The owner of the machine keeps the current state.
#pragma once

#include "engine/interface.h"

#include <map>
#include <stdexcept>
#include <vector>

template <class TOwner, class TState>
struct IFsmState : Interface {
    virtual TState State() const = 0;
    virtual void Enter(TOwner& owner) = 0;
    virtual void Execute(TOwner& owner) = 0;
    virtual void Exit(TOwner& owner) = 0;
};

template <class TOwner, class TState>
struct IStateMachine : Interface {
    virtual void Execute(TState current, TState next, TOwner& owner) = 0;
};

template <class TOwner, class TState>
class DefaultStateMachine : public IStateMachine<TOwner, TState> {
public:
    explicit DefaultStateMachine(const std::vector<IFsmState<TOwner, TState>*>& states) {
        for (auto state : states)
            if (!states_.emplace(state->State(), state).second)
                throw std::invalid_argument("[DefaultStateMachine] two states have the same key");
    }

    /// Enters `next` if it is a different state, then runs it. Throws if there is no such state.
    void Execute(TState current, TState next, TOwner& owner) override {
        auto& state = Find(next);
        if (current != next) {
            Find(current).Exit(owner);
            state.Enter(owner);
        }
        state.Execute(owner);
    }

private:
    IFsmState<TOwner, TState>& Find(TState key) const {
        auto found = states_.find(key);
        if (found == states_.end()) throw std::out_of_range("[DefaultStateMachine] no state for a key");
        return *found->second;
    }
    std::map<TState, IFsmState<TOwner, TState>*> states_;
};
