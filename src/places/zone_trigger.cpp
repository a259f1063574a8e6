/*
 * Reports at once if analytics is there; events before Construct are dropped.
 */
#include "places/zone_trigger.h"

#include "engine/store/analytics_sdk.h"

REGISTER_COMPONENT(ZoneTrigger)

void ZoneTrigger::Construct(IAnalyticsSdk& analytics) {
    analytics_ = &analytics;
    // The visit under way is reported late, as its entry found no analytics.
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
