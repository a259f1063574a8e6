// Brings a place up and leaves it again.
#pragma once

#include "engine/container/service.h"
#include "persistence/tables/keys.h"

/// One location is up at a time, as a scene on top of the game's. What it does takes many frames.
class ILocationService {
public:
    virtual ~ILocationService() = default;
    /// From the request until the location is set up.
    virtual bool IsLocationWaitLoad() const = 0;
    /// A location is up and can be played.
    virtual bool IsLocationLoaded() const = 0;
    virtual void PreloadTransitionTunnel() = 0;
    /// Leaves the location that is up first. Refused while another request is under way.
    virtual void LoadLocation(ELocationType locationType) = 0;
    /// `onCompleted` is called when its scene is gone.
    virtual void LeaveLocation(std::function<void()> onCompleted) = 0;
};

/// Which scene a new match opens first.
class ILocationSceneNameProvider {
public:
    virtual ~ILocationSceneNameProvider() = default;
    /// Reads the saved game each time.
    virtual std::string SceneName() = 0;
};

/// Those who prepare for a location: told when its scene stands and the train is there, before it is set up.
class IOnLoadLocationHandler {
public:
    virtual ~IOnLoadLocationHandler() = default;
    virtual void OnLoadLocation() = 0;
};
/// Told when the entities of a location are gone, before its scene is.
class IOnUnloadLocationHandler {
public:
    virtual ~IOnUnloadLocationHandler() = default;
    virtual void OnUnloadLocation() = 0;
};
