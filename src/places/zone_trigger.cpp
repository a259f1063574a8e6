#include "places/zone_trigger.h"

#include "engine/store/analytics_sdk.h"

REGISTER_COMPONENT(ZoneTrigger)

void ZoneTrigger::OnTriggerEnter(Collider&) { analytics_->ReportEvent("zone", Json::Object({{"enter", title}})); }

void ZoneTrigger::OnTriggerExit(Collider&) { analytics_->ReportEvent("zone", Json::Object({{"exit", title}})); }
