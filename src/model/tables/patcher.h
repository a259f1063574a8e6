// Settings tables that can be changed remotely.
#pragma once

#include "engine/data/enums.h"
#include "engine/interface.h"

/// Sections of the remote configuration.
ENUM(RemoteConfigParameter, InventorySettings, ShowAdSettings, ObjectSpawn, Objects, Maps, Camera, DefaultItems,
     DefaultStructures, DropContainers, Environment, Game, Iaps, InitialPlayerParameters, Oasises, Receipts,
     HarvestTools, Noise, Ai, Chests, TileLootSpawn, DailyQuests, UiPatches, ServiceTypes, Balloon)

/// The patch of a table is a second table of the same class.
struct IPatch : Interface {};

/// The interface of a patchable table extends this.
struct IPatcher : Interface {
    virtual void ApplyPatch(const IPatch* patch) = 0;
};

struct IRemoteConfigParameterGetter : Interface {
    virtual RemoteConfigParameter GetRemoteConfigParameter() const = 0;
};
