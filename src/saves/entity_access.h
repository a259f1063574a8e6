// Copies entities of one kind into a save and back.
#pragma once

#include "engine/data/fields.h"
#include "engine/ecs/context.h"
#include "engine/log/log.h"
#include "model/game.h"

namespace EntityAccess {

inline constexpr auto All = [](const auto&) { return true; };
inline constexpr auto Nothing = [](auto&) {};

template <class TContext>
auto Living(TContext& context, Matcher<EntityOf<TContext>> matcher) {
    if constexpr (requires { TContext::Matcher::Destroyed(); })
        matcher = matcher.NoneOf(TContext::Matcher::Destroyed());
    return context.GetGroup(matcher);
}

/// Returns a matcher for all constructions of the player, even if their type is no longer in any table. A falling
/// construction continues to fall in the next match.
inline Matcher<GameEntity> Constructions() { return GameMatcher::Place(); }

/// Saves a new end time for a process, such as a craft: now plus the time left. The old end time would be wrong if the
/// device's clock was changed in the meantime.
struct EndsAnew {
    int64_t now; // unix seconds

    void operator()(const auto& entity, auto& state) const {
        if (state.Timestamp && entity.hasCountdown())
            state.Timestamp = now + std::llround(std::max(entity.countdown().CurrentTimeS, 0.f));
    }
};
inline constexpr auto AsItIs = [](const auto&, auto& state) {
    static_assert(
        !requires { state.Timestamp; }, "see EndsAnew");
};

/// Saves the only entity that matches, if there is one. `complete` adds data that is not in its components.
template <class TContext, class TState, class Complete = decltype(AsItIs)>
void WriteOne(TContext& context, Matcher<EntityOf<TContext>> matcher, TState& state, Complete complete = AsItIs) {
    auto group = Living(context, matcher);
    if (group.Count() > 1) throw std::logic_error("[ASingleGameAccess] Has more one entity.");
    for (auto* entity : group) {
        TState::Copiers::GetState(*entity, state);
        complete(*entity, state);
    }
}

template <class TContext, class TState, class Filter, class Complete = decltype(AsItIs)>
void WriteAll(TContext& context, Matcher<EntityOf<TContext>> matcher, std::vector<TState>& states, Filter isSaved,
              Complete complete = AsItIs) {
    for (auto* entity : Living(context, matcher)) {
        if (!isSaved(*entity)) continue;
        TState::Copiers::GetState(*entity, states.emplace_back());
        complete(*entity, states.back());
    }
}

/// Creates an entity from its state. `complete` adds components that are not saved.
template <class TContext, class TState, class Complete>
void ReadOne(TContext& context, const TState& state, Complete complete) {
    if constexpr (requires { state.Uid; })
        if (auto* same = state.Uid ? context.GetEntityWithUid(*state.Uid) : nullptr) {
            if (!same->isDestroyed()) return;
            same->Destroy(); // at once, not at the end of the frame, as the new entity has its `Uid`
        }
    auto& entity = context.CreateEntity();
    try {
        TState::Copiers::SetState(entity, state);
        complete(entity);
    } catch (const std::exception& error) {
        Log::Error("obj: {0}, state: {1}, e: {2}", ToText(entity), ToJson(state, {.skipDefaults = true}).Dump(),
                   error.what());
        entity.Destroy();
    }
}

template <class TContext, class TStates, class Complete, class Filter>
void ReadAll(TContext& context, const TStates& states, Complete complete, Filter isKnown) {
    size_t nameless = 0; // entries without a `Uid`, which are skipped
    for (auto& state : states) {
        if constexpr (requires { state.Uid; })
            if (!state.Uid && ++nameless) continue;
        if (isKnown(state)) ReadOne(context, state, complete);
    }
    if (nameless > 0)
        Log::Error("[{0}] {1} entities were saved without a Uid, and are not loaded", context.Name(), nameless);
}

} // namespace EntityAccess
