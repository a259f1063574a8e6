/*
 * Checks that visits before Construct leave no events, except that a zone still occupied then
 * reports one entry.
 */
#include "engine/engine.h"
#include "engine/store/analytics_sdk.h"
#include "places/zone_trigger.h"

#include <gmock/gmock.h>

/// Physics reports the player while the location is still loading.
TEST(ZoneTrigger, ArrivingInAZoneIsReportedEvenWhileLoading) {
    Engine engine;
    AnalyticsEmulator analytics(engine.timers);
    auto& zone = engine.scenes.Create("Zone").Add<ZoneTrigger>();
    auto& player = engine.scenes.Create("Player").Add<SphereCollider>();
    zone.title = "Yard";
    // Two finished visits end with isInside_ false and are lost. The third entry leaves it true,
    // so Construct sends exactly one event.
    for (int i = 0; i < 2; i++) {
        zone.OnTriggerEnter(player);
        zone.OnTriggerExit(player);
    }
    zone.OnTriggerEnter(player);
    EXPECT_THAT(analytics.events, testing::IsEmpty());
    zone.Construct(analytics);
    ASSERT_THAT(analytics.events, testing::SizeIs(1));
    EXPECT_EQ(analytics.events[0].second.Find("enter")->AsText(), "Yard");
}
