// A station is a view in the scene, an entity of the game, and one that crafts; the entities have the same `Uid`.
#pragma once

#include "engine/container/service.h"
#include "engine/scene/ref.h"
#include "model/uid.h"
#include "persistence/tables/keys.h"

class ContainerItemEntity;
class CraftStationContext;
class CraftStationEntity;
class GameEntity;
class StationView;

class IGameStationInitService {
public:
    virtual ~IGameStationInitService() = default;
    /// Saved stations of the owner are found again by the index of their views. Two views of one index are an error.
    virtual void InitStations(const std::vector<Ref<StationView>>& views, Uid ownerUid) = 0;
};

class IStationCraftInitService {
public:
    virtual ~IStationCraftInitService() = default;
    virtual void CreateOrInit(GameEntity& gameStation) = 0;
    virtual void CreateOrInit(CraftStationEntity& craftStation, GameEntity& gameStation) = 0;
};

class IStationSlotService {
public:
    virtual ~IStationSlotService() = default;
    /// Where the station puts what it made. Null as long as it is broken.
    virtual ContainerItemEntity* GetStationSlot(Uid stationUid) const = 0;
    virtual void InitStationSlot(Uid stationUid) = 0;
};

namespace CraftStationExtensions {

/// Belongs to nobody and is not saved.
CraftStationEntity& CreateBlueprintStation(CraftStationContext& context);
CraftStationEntity& CreateStation(CraftStationContext& context, Uid uid, Uid ownerUid, EStationType type);

} // namespace CraftStationExtensions
