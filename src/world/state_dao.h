// Stores that keep saved states between two sessions.
#pragma once

#include "engine/container/holder.h"
#include "engine/interface.h"
#include "model/records/keys.h"

struct GeneralState;
struct LocationState;

/// Thrown if a saved game cannot be read, or if it is unknown whether there is one. Do not overwrite the file. The text
/// is for the player.
struct SaveError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
/// Thrown if the disk does not answer. It may do so in a moment, so try again.
struct SaveOutOfReach : SaveError {
    using SaveError::SaveError;
};

template <class T>
struct IAsyncDao : Interface {
    /// Whether the file itself exists. Without it, `Load` may still find the previous version.
    virtual bool Exists() const = 0;
    /// Returns null if nothing was saved. Throws `SaveError` if the file cannot be read.
    virtual std::shared_ptr<const T> Load() = 0;
    /// Returns at once. The state must not change from now on. `done` is called on the main thread, and receives
    /// whether the state is safe. States that are handed over in the same frame, even to different stores, are written
    /// together.
    virtual void Save(std::shared_ptr<const T> state, std::function<void(bool saved)> done) = 0;
    virtual void Remove() = 0;
};

/// The state that travels with the player. There is one file for each match mode; the mode is read at each call.
class IGeneralStateDao : public IAsyncDao<GeneralState> {};
/// The state of one location. It saves nothing until something has been loaded from it, so that a location that is not
/// set up yet never overwrites the saved one.
struct ILocationStateDao : IAsyncDao<LocationState> {
    /// Reads the state and keeps it for the next `Load`, which then needs no disk. `Load` may be called on another
    /// store of this location. Throws the same errors as `Load`. If the last attempt fails on two trips to the
    /// location, the file is set aside for good, and the location uses the previous save or begins anew.
    virtual void LoadAhead(bool /*isLastTry*/) {}
};

/// The state that a new match starts with, until it has been copied into the contexts.
class IGeneralStateHolder : public IHolder<std::shared_ptr<const GeneralState>> {};
/// The store of the loaded location.
class ILocationStateDaoHolder : public IHolder<std::shared_ptr<ILocationStateDao>> {};

struct ILocationStateDaoFactory : Interface {
    virtual std::shared_ptr<ILocationStateDao> Create(ELocationType location) = 0;
};
