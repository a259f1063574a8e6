// Between the entities of the game and the states of its saves.
#pragma once

#include "engine/time/gradual.h"
#include "saves/save_records.h"

template <class T>
class IAccess {
public:
    virtual ~IAccess() = default;
    /// Makes the entities. Nothing is made twice: who has an identity that is alive in the context is left out.
    virtual void ReadState(const T& state) = 0;
    /// Fills a new state from the entities as they are now.
    virtual void WriteState(T& state) = 0;
};

/// What the player has and has done.
class IGeneralStateAccess : public IAccess<GeneralState> {};
/// What belongs to the location that is up.
class ILocationStateAccess : public IAccess<LocationState> {
public:
    /// `ReadState` step by step: there may be thousands of things. The state must last as long.
    virtual Gradual ReadGradually(const LocationState& state) {
        ReadState(state);
        co_return;
    }
};
