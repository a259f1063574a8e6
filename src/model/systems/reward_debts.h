// Rewards that are on their way to the player.
#pragma once

#include "engine/ecs/context.h"

/// Who owes the player something says so here, and a save waits for it: what counts as done without its reward would
/// never give it.
class RewardDebts final {
public:
    /// As long as there is such a command.
    template <class TContext>
    void Add(TContext& context, Matcher<EntityOf<TContext>> command) {
        auto due = context.GetGroup(command.NoneOf(TContext::Matcher::Destroyed()));
        debts_.push_back([due] { return due.Count() > 0; });
    }
    bool IsAnyDue() const {
        return std::ranges::any_of(debts_, [](auto& isDue) { return isDue(); });
    }

private:
    std::vector<std::function<bool()>> debts_;
};
