// Objects that are in a location only after a mission is completed, or only before.
#include "engine/scene/scenes.h"
#include "missions/mission_service.h"
#include "model/game_ecs_systems.h"
#include "model/systems/location_initialize_system.h"

namespace {

/// Visible from the first arrival after its mission was completed. Before that it is switched off, unless the mission
/// shows it.
class SinceMission final : public Component {
public:
    EMissionId missionId{};
    DERIVED_FIELDS(SinceMission, Component, (missionId, Required()))
};
REGISTER_COMPONENT(SinceMission)

/// Hidden from the first arrival after its mission was completed, even if another mission has brought it here.
class UntilMission final : public Component {
public:
    EMissionId missionId{};
    DERIVED_FIELDS(UntilMission, Component, (missionId, Required()))
};
REGISTER_COMPONENT(UntilMission)

struct WhatMissionsLeaveSystem final : ALocationInitializeSystem {
    void InitializeLocation() override {
        auto [come, go] = scenes_.FindAllOf<SinceMission, UntilMission>(true);
        Switch(come, true);
        Switch(go, false);
    }

    template <class T>
    void Switch(const std::vector<T*>& things, bool on) {
        for (T* thing : things)
            if (missions_.IsMissionCompleted(thing->missionId)) thing->GetObject().SetActive(on);
    }

    IMissionService& missions_ = Need();
    Scenes& scenes_ = Need();
};
REGISTER_GAME_SYSTEM(WhatMissionsLeaveSystem)

} // namespace
