// A station consists of a view in the scene, a `GameEntity` and a `CraftStationEntity`. Both entities have the same
// `Uid`.
#pragma once

#include "engine/container/service.h"
#include "engine/scene/ref.h"
#include "model/records/keys.h"
#include "model/uid.h"

class ContainerItemContext;
class ContainerItemEntity;
class CraftStationContext;
class CraftStationEntity;
class GameContext;
class GameEntity;
struct ILinkedEntityRepository;
struct IRestorableFactory;
struct IRestoreStrategy;
struct IStationCraftService;
struct IStationSlotService;
class RestorableContext;
class StationView;

struct IGameStationInitService : Interface {
    /// Finds saved stations of the owner by the index of their views. Throws if two views have the same index.
    virtual void InitStations(const std::vector<Ref<StationView>>& views, Uid ownerUid) = 0;
};

class GameStationInitService final : public Implements<IGameStationInitService> {
public:
    GameStationInitService(GameContext& game, ILinkedEntityRepository& linkedEntities, IRestorableFactory& restorables,
                           IStationSlotService& slots);
    void InitStations(const std::vector<Ref<StationView>>& views, Uid ownerUid) override;

private:
    void Init(StationView& view, GameEntity& station, Uid ownerUid);

    GameContext& game_;
    ILinkedEntityRepository& linkedEntities_;
    IRestorableFactory& restorables_;
    std::shared_ptr<IRestoreStrategy> strategy_;
};

struct IStationCraftInitService : Interface {
    virtual void CreateOrInit(GameEntity& gameStation) = 0;
    virtual void CreateOrInit(CraftStationEntity& craftStation, GameEntity& gameStation) = 0;
};

class StationCraftInitService final : public Implements<IStationCraftInitService> {
public:
    void CreateOrInit(GameEntity& gameStation) override;
    void CreateOrInit(CraftStationEntity& craftStation, GameEntity& gameStation) override;

private:
    CraftStationContext& craftStation_ = Need();
    RestorableContext& restorable_ = Need();
    IStationSlotService& slots_ = Need();
    IStationCraftService& crafts_ = Need();
};

struct IStationSlotService : Interface {
    /// Returns the slot for the station's products. Null while the station is broken.
    virtual ContainerItemEntity* GetStationSlot(Uid stationUid) const = 0;
    virtual void InitStationSlot(Uid stationUid) = 0;
};

class StationSlotService final : public Implements<IStationSlotService> {
public:
    ContainerItemEntity* GetStationSlot(Uid stationUid) const override;
    void InitStationSlot(Uid stationUid) override;

private:
    /// Returns the slot from the save.
    ContainerItemEntity* TryFindExisting(Uid stationUid) const;

    CraftStationContext& craftStation_ = Need();
    ContainerItemContext& containerItem_ = Need();
};

namespace CraftStationExtensions {

/// Creates the station for crafting by hand. It has no owner and is not saved.
CraftStationEntity& CreateBlueprintStation(CraftStationContext& context);
CraftStationEntity& CreateStation(CraftStationContext& context, Uid uid, Uid ownerUid, EStationType type);

} // namespace CraftStationExtensions
