// Who is in a place only until a mission is done.
#include "engine/scene/scenes.h"
#include "missions/mission_service.h"
#include "model/game_ecs_systems.h"
#include "model/systems/location_initialize_system.h"

namespace {

/// Is gone from the day on which its mission was done, also if another mission has once brought it here.
class UntilMission final : public Component {
public:
    EMissionId missionId{};
    DERIVED_FIELDS(UntilMission, Component, (missionId, Required()))
};
REGISTER_COMPONENT(UntilMission)

class UntilMissionSystem final : public ALocationInitializeSystem {
protected:
    void InitializeLocation() override {
        for (UntilMission* thing : scenes_.FindAll<UntilMission>(true))
            if (missions_.IsMissionCompleted(thing->missionId)) thing->GetObject().SetActive(false);
    }

private:
    IMissionService& missions_ = Need();
    Scenes& scenes_ = Need();
};
REGISTER_GAME_SYSTEM(UntilMissionSystem)

} // namespace
