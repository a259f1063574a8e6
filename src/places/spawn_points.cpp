/*
 * Tests points against the navigation mesh and tells analytics when something enters or leaves a
 * zone. A zone can be entered before Construct supplies analytics, so the trigger handlers note
 * the state first and Report stays silent until then.
 */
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

void ZoneTrigger::Construct(IAnalyticsSdk& analytics) {
    analytics_ = &analytics;
    // Makes up for an enter that Report had to drop.
    if (isInside_) Report("enter");
}

void ZoneTrigger::OnTriggerEnter(Collider&) {
    isInside_ = true;
    Report("enter");
}

void ZoneTrigger::OnTriggerExit(Collider&) {
    isInside_ = false;
    Report("exit");
}

void ZoneTrigger::Report(const char* way) {
    if (analytics_) analytics_->ReportEvent("zone", Json::Object({{way, title}}));
}

REGISTER_SERVICE(NavMeshPointValidator)
