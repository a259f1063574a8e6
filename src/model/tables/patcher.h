// Settings tables that can be changed remotely.
#pragma once

#include "engine/data/enums.h"

/// Sections of the remote configuration.
ENUM(RemoteConfigParameter, InventorySettings, ShowAdSettings, ObjectSpawn, Objects, Maps, Camera, DefaultItems,
     DefaultStructures, DropContainers, Environment, Game, Iaps, InitialPlayerParameters, Oasises, Receipts,
     HarvestTools, Noise, Ai, Chests, TileLootSpawn, DailyQuests, UiPatches, ServiceTypes, Balloon)

/// The patch of a table is a second table of the same class.
class IPatch {
public:
    virtual ~IPatch() = default;
};

/// The interface of a patchable table extends this.
class IPatcher {
public:
    virtual ~IPatcher() = default;
    virtual void ApplyPatch(const IPatch* patch) = 0;
};

class IRemoteConfigParameterGetter {
public:
    virtual ~IRemoteConfigParameterGetter() = default;
    virtual RemoteConfigParameter GetRemoteConfigParameter() const = 0;
};
