// What a mission has changed in a place for good.
#include "engine/scene/scenes.h"
#include "missions/mission_service.h"
#include "model/game_ecs_systems.h"
#include "model/systems/location_initialize_system.h"

namespace {

/// Stands there from the day on which its mission was done. Until then it is switched off, or its mission shows it.
class SinceMission final : public Component {
public:
    EMissionId missionId{};
    DERIVED_FIELDS(SinceMission, Component, (missionId, Required()))
};
REGISTER_COMPONENT(SinceMission)

class SinceMissionSystem final : public ALocationInitializeSystem {
protected:
    void InitializeLocation() override {
        for (SinceMission* thing : scenes_.FindAll<SinceMission>(true))
            if (missions_.IsMissionCompleted(thing->missionId)) thing->GetObject().SetActive(true);
    }

private:
    IMissionService& missions_ = Need();
    Scenes& scenes_ = Need();
};
REGISTER_GAME_SYSTEM(SinceMissionSystem)

} // namespace
