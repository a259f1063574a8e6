/*
 * Tests the service with an emulated manager that shares the fixture's clock and frame loop. One
 * test follows notifications through the manager's pending list, the other collects the callbacks'
 * reports as text and checks in which frame they arrive.
 */
#include "services/notifications/notification_service.h"
#include "services/services_harness.h"

namespace {

struct NotificationServiceTest : ServicesFixture {
    // A fixed start time keeps the results independent of the day on which the test runs.
    NotificationServiceTest() { clock.UtcNow(std::chrono::system_clock::time_point{}); }
    NotificationsEmulator manager{loop, clock};
    // "craft" comes first, so it is the channel of notes that name none.
    NotificationService service{manager, dateTime, timers, {{"craft", "Crafting", ""}, {"offers", "Offers", ""}}};
    LogCapture log;
};

TEST_F(NotificationServiceTest, NotificationsAreScheduledInChannelsAndCanBeCancelled) {
    using std::chrono::hours;
    auto plain = *service.ScheduleNotification({.Title = "Ready", .FromNow = hours(2)});
    auto offer =
        *service.ScheduleNotification({.Title = "Offer", .FromNow = hours(3), .BadgeNumber = 4, .ChannelId = "offers"});
    EXPECT_EQ(manager.Pending()[0].group, "craft");
    EXPECT_FALSE(manager.Pending()[0].badge);
    EXPECT_EQ(manager.Pending()[0].deliveryTime, clock.UtcNow() + hours(2));
    EXPECT_EQ(manager.Pending()[1].badge, 4);

    // A group without notifications still counts as success and must leave the others alone.
    EXPECT_TRUE(service.CancelAllPendingNotificationItems("nothing"));
    EXPECT_TRUE(service.CancelAllPendingNotificationItems("offers"));
    EXPECT_TRUE(service.NotificationExists(plain) && !service.NotificationExists(offer));
    EXPECT_FALSE(service.CancelPendingNotificationItem(offer));
    EXPECT_TRUE(service.CancelPendingNotificationItem(plain));
    EXPECT_TRUE(manager.Pending().empty());
    // From here on the emulator accepts nothing, which the service passes on as a missing ID.
    manager.refuses = true;
    EXPECT_FALSE(service.ScheduleNotification({}));
}

TEST_F(NotificationServiceTest, ReportsDeliveredAndExpiredNotifications) {
    service.SetNotificationDeliveredCallback([this](int id) { heard += Format("delivered {0} ", id); })
        .SetNotificationExpiredCallback([this](int id) { heard += Format("expired {0} ", id); });
    // Without a delay, this notification is due at once. It gets ID 1 and the next one ID 2.
    service.ScheduleNotification({.Title = "Now"});
    manager.Expire(*service.ScheduleNotification({.FromNow = std::chrono::hours(1)}));
    // Heard also clears the text, so each check sees only what is new.
    EXPECT_EQ(Heard(), "expired 2 ");
    // The first frame lets the manager deliver; the service then waits one more before it calls
    // back.
    Frames(1);
    EXPECT_EQ(Heard(), "") << "the notification is reported a frame too early";
    Frames(1);
    EXPECT_EQ(Heard(), "delivered 1 ");
    EXPECT_TRUE(log.Has("DELIVER: Notification with Title \"Now\" and ID \"1\" shown in foreground."));
}

} // namespace
