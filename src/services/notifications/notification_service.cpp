/*
 * Schedules notifications through the device's manager and passes its events on to two callbacks.
 * The constructor registers the channels and subscribes to both events: an expired notification is
 * reported at once, a delivered one in the next frame. The callbacks are read only when an event
 * is reported, so they can be set or replaced long after construction.
 */
#include "services/notifications/notification_service.h"

#include "engine/container/container.h"
#include "engine/log/log.h"
#include "engine/scene/scene_object.h"

NotificationService::NotificationService(ILocalNotifications& manager, IDateTimeService& dateTime, Timers& timers,
                                         std::vector<NotificationChannel> channels)
    : manager_(manager), dateTime_(dateTime), timers_(timers), channels_(std::move(channels)) {
    manager_.Initialize(channels_);
    events_ += manager_.OnDelivered([this](const LocalNotification& notification) {
        // Several deliveries can wait at the same time, each with its own timer. Calling `arrived`
        // tells nextFrame_ that this one is done.
        nextFrame_.Add([&](std::function<void()> arrived) {
            // Copies the ID and the title, because the reference may no longer be valid a frame
            // later.
            return timers_.NextFrame([this, arrived, id = notification.id, title = notification.title] {
                arrived();
                Log::Info("DELIVER: Notification with Title \"{0}\" and ID \"{1}\" shown in foreground.", title, id);
                if (deliveredCallback_) deliveredCallback_(id);
            });
        });
    });
    events_ += manager_.OnExpired([this](const LocalNotification& notification) {
        Log::Info("EXPIRE: Notification with Title \"{0}\" and ID \"{1}\"", notification.title, notification.id);
        if (expiredCallback_) expiredCallback_(notification.id);
    });
}

// Returns the service itself, so both callbacks can be set in one chain. An empty callback ends
// the reports, but the log line is still written.
INotificationService& NotificationService::SetNotificationDeliveredCallback(Callback callback) {
    deliveredCallback_ = std::move(callback);
    return *this;
}

INotificationService& NotificationService::SetNotificationExpiredCallback(Callback callback) {
    expiredCallback_ = std::move(callback);
    return *this;
}

std::optional<int> NotificationService::ScheduleNotification(const Note& note) {
    LocalNotification notification;
    notification.title = note.Title;
    notification.body = note.Body;
    // If there are no channels at all, the group stays empty, since channels_[0] must not be read
    // from an empty list.
    notification.group = note.ChannelId.empty() && !channels_.empty() ? channels_[0].id : note.ChannelId;
    notification.smallIcon = note.SmallIcon;
    notification.largeIcon = note.LargeIcon;
    notification.badge = note.BadgeNumber;
    // Turns the delay into a fixed point in UTC: two hours, scheduled at 10:00 UTC, means 12:00
    // UTC in any time zone.
    notification.deliveryTime = dateTime_.UtcNow().utc + note.FromNow;
    notification.reschedule = note.Reschedule;
    return manager_.Schedule(std::move(notification));
}

bool NotificationService::NotificationExists(int notificationId) const {
    return std::ranges::any_of(manager_.Pending(),
                               [&](auto& notification) { return notification.id == notificationId; });
}

// Looks for the notification first, because the result must tell whether there was anything to
// cancel. An unknown ID never reaches the manager.
bool NotificationService::CancelPendingNotificationItem(int notificationId) {
    bool exists = NotificationExists(notificationId);
    if (exists) manager_.Cancel(notificationId);
    return exists;
}

bool NotificationService::CancelAllPendingNotificationItems(const std::string& group) {
    // Goes through a copy of the list, so that cancelling cannot invalidate the loop.
    for (auto& notification : std::vector(manager_.Pending()))
        if (notification.group == group) manager_.Cancel(notification.id);
    // True even if no pending notification belonged to the group.
    return true;
}

FIELDS_OF(NotificationChannel, id, name, description)

namespace {

struct NotificationInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        // NonLazy creates the service even if nothing asks for it, so it hears the manager's
        // events from the start.
        container.BindInterfacesTo<NotificationService>().AsSingle().NonLazy().WithArguments(channels);
    }
    DERIVED_FIELDS(NotificationInstaller, Component, channels)

    std::vector<NotificationChannel> channels;
};
REGISTER_COMPONENT(NotificationInstaller)

} // namespace
