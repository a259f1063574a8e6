// The root of a location. It finds everything that was placed below it.
#pragma once

#include "environment/fog.h"
#include "environment/water_effects.h"
#include "places/marked_places.h"
#include "world/location_parts.h"

/// The base class of all locations. If a file leaves out a list, the view takes everything of that type below it.
template <class Contract>
class ALocationView : public Component, public Contract {
public:
    // Holds a default Uid until LocationInitializeSystem passes in the one of the location entity.
    // It is not among the fields below, so it does not come from the file.
    Uid LocationUid() const override { return locationUid_; }
    void LocationUid(Uid uid) override { locationUid_ = uid; }
    // Built from the enum on each call, so the name follows locationType and cannot differ from
    // it.
    std::string LocationName() const override { return std::string(NameOf(locationType)); }
    ELocationType LocationType() const override { return locationType; }
    // The lists are returned by reference to the fields of the view. They are not copies, so they
    // must not be used after the view is gone.
    const std::vector<Ref<PlayerRespawnPlace>>& PlayerRespawnPointViews() const override { return playerRespawnPlaces; }
    const std::vector<Ref<LootPlace>>& LootPlaces() const override { return lootPlaces; }
    const std::vector<Ref<WaterView>>& WaterViews() const override { return waterViews; }
    const std::vector<Ref<LadderView>>& LadderViews() const override { return ladderViews; }
    const IFogSettings& FogSettings() const override { return fogSettings; }
    const IUnderWaterPostProcessingSettings& UnderWaterPostProcessingSettings() const override {
        return underWaterSettings;
    }
    Ref<DollyCartPoint> LocomotivePoint() const override { return locomotivePoint; }
    Ref<DollyPath> LocomotivePath() const override { return locomotivePath; }
    Ref<Transform> OutTransitionPoint() const override { return outTransitionPoint; }

    // The one field marked as required: scene name, settings and display name are all looked up by
    // it.
    ELocationType locationType{};
    std::vector<Ref<PlayerRespawnPlace>> playerRespawnPlaces;
    std::vector<Ref<LootPlace>> lootPlaces;
    std::vector<Ref<WaterView>> waterViews;
    std::vector<Ref<LadderView>> ladderViews;
    ::FogSettings fogSettings;
    ::UnderWaterPostProcessingSettings underWaterSettings;
    Ref<DollyCartPoint> locomotivePoint;
    Ref<DollyPath> locomotivePath;
    Ref<Transform> outTransitionPoint;
    // A new field has to be named here as well, or it is not read. Near() marks what is searched
    // for below the view when the file leaves it out; outTransitionPoint and the two settings have
    // no such search and keep their default.
    DERIVED_FIELDS(ALocationView, Component, (locationType, Required()), (playerRespawnPlaces, Near()),
                   (lootPlaces, Near()), (waterViews, Near()), (ladderViews, Near()), fogSettings, underWaterSettings,
                   (locomotivePoint, Near()), (locomotivePath, Near()), outTransitionPoint)

private:
    Uid locationUid_;
};

class LocationView final : public ALocationView<IGameLocationView> {
public:
    const std::vector<Ref<BlockageView>>& BlockageViews() const override { return blockagePlaces; }
    const std::vector<Ref<StationView>>& StationViews() const override { return stationViews; }
    // Filled by OnCreated and empty before that, so it should be read once the view has been
    // created.
    const std::vector<::HouseWithContainers>& HousesWithContainers() const override { return houses_; }
    const std::vector<Ref<LocationResourcePlace>>& LocationResourcePlaces() const override {
        return locationResourcePlaces;
    }
    // After OnCreated this holds just the furniture that has no HousePlace above it. The rest is
    // reached through HousesWithContainers.
    const std::vector<Ref<FurnitureDropContainerView>>& ContainersOutsideHouses() const override {
        return containersOutsideHouses;
    }
    const std::vector<Ref<DropContainerInQuestView>>& BoxesOfMissions() const override { return boxesOfMissions; }
    const std::vector<Ref<DoorView>>& DoorViews() const override { return doorViews; }
    const std::vector<Ref<AMissionTrigger>>& MissionTriggers() const override { return missionTriggers; }
    const std::vector<Ref<ANoteView>>& Notes() const override { return notes; }
    const std::vector<Ref<WayPointView>>& WayPointViews() const override { return wayPointViews; }
    const std::vector<Ref<NoiseSourceView>>& NoiseSources() const override { return noiseSources; }
    const std::vector<Ref<EnemySpawnPointPlace>>& EnemySpawnPointViews() const override { return enemySpawnPlaces; }

    std::vector<Ref<BlockageView>> blockagePlaces;
    std::vector<Ref<StationView>> stationViews;
    // Has no accessor of its own. OnCreated pairs each house with the furniture inside it and
    // keeps the result in houses_.
    std::vector<Ref<HousePlace>> housePlaces;
    std::vector<Ref<LocationResourcePlace>> locationResourcePlaces;
    std::vector<Ref<FurnitureDropContainerView>> containersOutsideHouses;
    std::vector<Ref<DropContainerInQuestView>> boxesOfMissions;
    std::vector<Ref<DoorView>> doorViews;
    std::vector<Ref<AMissionTrigger>> missionTriggers;
    std::vector<Ref<ANoteView>> notes;
    std::vector<Ref<WayPointView>> wayPointViews;
    std::vector<Ref<NoiseSourceView>> noiseSources;
    std::vector<Ref<EnemySpawnPointPlace>> enemySpawnPlaces;
    // Names ALocationView as the base, so the fields listed there are read for this view too.
    DERIVED_FIELDS(LocationView, ALocationView, (blockagePlaces, Near()), (stationViews, Near()), (housePlaces, Near()),
                   (locationResourcePlaces, Near()), (containersOutsideHouses, Near()), (boxesOfMissions, Near()),
                   (doorViews, Near()), (missionTriggers, Near()), (notes, Near()), (wayPointViews, Near()),
                   (noiseSources, Near()), (enemySpawnPlaces, Near()))

protected:
    // Needs housePlaces and containersOutsideHouses to be filled already, since it builds one list
    // from the first and removes entries from the second.
    void OnCreated() override;

private:
    std::vector<::HouseWithContainers> houses_;
};

// Adds nothing but the enemy places. WaveLocationInitializeSystem takes just their positions,
// while the places of a LocationView also say which enemy appears.
class WaveLocationView final : public ALocationView<IWaveLocationView> {
public:
    const std::vector<Ref<AnyEnemySpawnPointPlace>>& EnemySpawnPlaces() const override { return enemySpawnPlaces; }

    std::vector<Ref<AnyEnemySpawnPointPlace>> enemySpawnPlaces;
    DERIVED_FIELDS(WaveLocationView, ALocationView, (enemySpawnPlaces, Near()))
};
