/*
 * Gives tests a location without a scene. The holder returns whatever view the test puts into it,
 * and the location answers for its type, name and uid, while its other queries throw.
 */
#pragma once

#include "engine/data/enums.h"
#include "world/location_parts.h"

/// For tests: holds a location, or none.
struct FakeLocationHolder final : ILocationViewHolder {
    Ref<ILocationView> view;
    Ref<ILocationView> Value() const override { return view; }
};

/// For tests that only use the type and `Uid` of a location.
struct FakeLocation final : Object, ILocationView {
    explicit FakeLocation(ELocationType type) : type(type) {}
    ELocationType type;
    Uid uid;

    Uid LocationUid() const override { return uid; }
    void LocationUid(Uid value) override { uid = value; }
    // Derived from the type, so two fakes of one type share a name.
    std::string LocationName() const override { return NameOf(type); }
    ELocationType LocationType() const override { return type; }
    // Throws instead of returning an empty list, so that a test which needs more than this fake
    // offers fails at once and does not go on with wrong data.
    const std::vector<Ref<PlayerRespawnPlace>>& PlayerRespawnPointViews() const override { throw NotHere(); }
    const std::vector<Ref<LootPlace>>& LootPlaces() const override { throw NotHere(); }
    const std::vector<Ref<WaterView>>& WaterViews() const override { throw NotHere(); }
    const std::vector<Ref<LadderView>>& LadderViews() const override { throw NotHere(); }
    const IFogSettings& FogSettings() const override { throw NotHere(); }
    const IUnderWaterPostProcessingSettings& UnderWaterPostProcessingSettings() const override { throw NotHere(); }

private:
    static std::logic_error NotHere() { return std::logic_error("FakeLocation has only a type and a Uid"); }
};
