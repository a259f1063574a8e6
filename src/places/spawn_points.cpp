#include "places/spawn_points.h"

#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "engine/store/analytics_sdk.h"

REGISTER_COMPONENT(PlayerSpawnPoint)
REGISTER_COMPONENT(BotSpawnPoint)
REGISTER_COMPONENT(SpawnerBehaviour)
REGISTER_COMPONENT(ZoneTrigger)

bool NavMeshPointValidator::Validate(const Vector3& point) {
    NavMeshHit hit;
    if (!engine_.navigation.SamplePosition(point, hit, 0.5f, settings_.NavMeshAreaMask)) return false;
    return engine_.navigation.FindClosestEdge(point, hit, settings_.NavMeshAreaMask) && hit.distance > 0.1f;
}

void ZoneTrigger::OnTriggerEnter(Collider&) { analytics_->ReportEvent("zone", Json::Object({{"enter", title}})); }

void ZoneTrigger::OnTriggerExit(Collider&) { analytics_->ReportEvent("zone", Json::Object({{"exit", title}})); }

REGISTER_SERVICE(NavMeshPointValidator)
