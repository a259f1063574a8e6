// What is in a location, as it was placed there. Only the location's set-up may write here.
#pragma once

#include "engine/container/holder.h"
#include "engine/interface.h"
#include "engine/scene/ref.h"
#include "model/records/keys.h"
#include "model/uid.h"

class AMissionTrigger;
class ANoteView;
class BlockageView;
class DollyCartPoint;
class DollyPath;
class DoorView;
class EnemySpawnPointPlace;
class AnyEnemySpawnPointPlace;
class DropContainerInQuestView;
class FurnitureDropContainerView;
struct IFogSettings;
struct IUnderWaterPostProcessingSettings;
class LadderView;
class LocationResourcePlace;
class LootPlace;
class NoiseSourceView;
class PlayerRespawnPlace;
class StationView;
class Transform;
class WaterView;
class WayPointView;
struct HouseWithContainers;

struct ILocationView : Interface {
    /// The `Uid` of the location's own entity.
    virtual Uid LocationUid() const = 0;
    virtual void LocationUid(Uid uid) = 0;
    /// The name of the `ELocationType`.
    virtual std::string LocationName() const = 0;
    virtual ELocationType LocationType() const = 0;
    virtual const std::vector<Ref<PlayerRespawnPlace>>& PlayerRespawnPointViews() const = 0;
    virtual const std::vector<Ref<LootPlace>>& LootPlaces() const = 0;
    virtual const std::vector<Ref<WaterView>>& WaterViews() const = 0;
    virtual const std::vector<Ref<LadderView>>& LadderViews() const = 0;
    virtual const IFogSettings& FogSettings() const = 0;
    virtual const IUnderWaterPostProcessingSettings& UnderWaterPostProcessingSettings() const = 0;
};

struct ITrainView : Interface {
    /// Where the train stands when it arrives.
    virtual Ref<DollyCartPoint> LocomotivePoint() const = 0;
    virtual Ref<DollyPath> LocomotivePath() const = 0;
    /// Marks the plane at which the train leaves the location. The forward axis points out of the location.
    virtual Ref<Transform> OutTransitionPoint() const = 0;
};

struct IMissionTrigger : Interface {
    virtual const std::vector<Ref<AMissionTrigger>>& MissionTriggers() const = 0;
};

/// A location of a regular match.
struct IGameLocationView : ILocationView, ITrainView, IMissionTrigger {
    virtual const std::vector<Ref<BlockageView>>& BlockageViews() const = 0;
    virtual const std::vector<Ref<StationView>>& StationViews() const = 0;
    virtual const std::vector<::HouseWithContainers>& HousesWithContainers() const = 0;
    virtual const std::vector<Ref<LocationResourcePlace>>& LocationResourcePlaces() const = 0;
    virtual const std::vector<Ref<FurnitureDropContainerView>>& ContainersOutsideHouses() const = 0;
    virtual const std::vector<Ref<DropContainerInQuestView>>& BoxesOfMissions() const = 0;
    virtual const std::vector<Ref<DoorView>>& DoorViews() const = 0;
    virtual const std::vector<Ref<ANoteView>>& Notes() const = 0;
    virtual const std::vector<Ref<WayPointView>>& WayPointViews() const = 0;
    virtual const std::vector<Ref<NoiseSourceView>>& NoiseSources() const = 0;
    virtual const std::vector<Ref<EnemySpawnPointPlace>>& EnemySpawnPointViews() const = 0;
};

/// The location of the wave mode.
struct IWaveLocationView : ILocationView, ITrainView {
    virtual const std::vector<Ref<AnyEnemySpawnPointPlace>>& EnemySpawnPlaces() const = 0;
};

// --- holders for the views of the loaded location; empty between two locations ---

class ILocationViewHolder : public IHolderReadOnly<Ref<ILocationView>> {};
class ITrainViewHolder : public IHolderReadOnly<Ref<ITrainView>> {};
class IMissionTriggerHolder : public IHolderReadOnly<Ref<IMissionTrigger>> {};

class IGameLocationViewHolder : public IHolder<Ref<IGameLocationView>> {};
class IWaveLocationViewHolder : public IHolder<Ref<IWaveLocationView>> {};
