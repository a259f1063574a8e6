// Where saved states are kept from one start of the game to the next.
#pragma once

#include "engine/container/holder.h"
#include "model/records/keys.h"

struct GeneralState;
struct LocationState;

/// A saved game is there, or may be, and cannot be read now. Nothing may take its place. The text is for the player.
struct SaveError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
/// The disk does not tell. A moment later it may.
struct SaveOutOfReach : SaveError {
    using SaveError::SaveError;
};

template <class T>
class IAsyncDao {
public:
    virtual ~IAsyncDao() = default;
    /// Whether the file itself stands there; the one before it may do as well. `Load` knows.
    virtual bool Exists() const = 0;
    /// None if nothing was saved. Throws `SaveError` if that cannot be told.
    virtual std::shared_ptr<const T> Load() = 0;
    /// Returns at once; nobody changes the state from now on. `done` is told on the main thread whether it is safe.
    /// What is handed over in one frame, to different stores too, comes to the disk as one.
    virtual void Save(std::shared_ptr<const T> state, std::function<void(bool saved)> done) = 0;
    virtual void Remove() = 0;
};

/// What goes with the player. There is one file for each match mode; the mode is asked at each call.
class IGeneralStateDao : public IAsyncDao<GeneralState> {};
/// One location. It saves nothing until it has been asked for what it holds, so that a location which is not set up yet
/// never takes the place of the saved one.
class ILocationStateDao : public IAsyncDao<LocationState> {
public:
    /// Reads it for the next `Load`, also for that of another store of this location, which then needs no disk. Throws
    /// as that does. If the disk refuses the last try of two roads to it, that is for good: what was saved is kept
    /// elsewhere, and the location begins anew.
    virtual void LoadAhead(bool /*isLastTry*/) {}
};

/// The state that a new match starts with, until it has been read into the contexts.
class IGeneralStateHolder : public IHolder<std::shared_ptr<const GeneralState>> {};
/// The store of the location that is up.
class ILocationStateDaoHolder : public IHolder<std::shared_ptr<ILocationStateDao>> {};

class ILocationStateDaoFactory {
public:
    virtual ~ILocationStateDaoFactory() = default;
    virtual std::shared_ptr<ILocationStateDao> Create(ELocationType location) = 0;
};
