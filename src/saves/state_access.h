// Converts the entities of the game to the states of its saves and back.
#pragma once

#include "engine/interface.h"
#include "engine/time/gradual.h"
#include "saves/save_records.h"

template <class T>
struct IAccess : Interface {
    /// Creates the entities. Skips entities whose `Uid` already exists in the context.
    virtual void ReadState(const T& state) = 0;
    /// Fills a new state from the present entities.
    virtual void WriteState(T& state) = 0;
};

/// The player's possessions and progress.
class IGeneralStateAccess : public IAccess<GeneralState> {};
/// Everything that belongs to the loaded location.
struct ILocationStateAccess : IAccess<LocationState> {
    /// `ReadState` in steps, because there may be thousands of objects. The state must exist until the end.
    virtual Gradual ReadGradually(const LocationState& state) {
        ReadState(state);
        co_return;
    }
};
