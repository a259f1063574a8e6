// Notifications that the device shows at a given time, even if the game is not running.
#pragma once

#include "engine/container/service.h"
#include "engine/store/local_notifications.h"
#include "engine/streams/pending.h"
#include "engine/time/date_time.h"
#include "engine/time/timers.h"

struct INotificationService : Interface {
    using Callback = std::function<void(int notificationId)>;
    /// A new callback replaces the previous one. "Delivered" means that the notification appeared while the player was
    /// in the game.
    virtual INotificationService& SetNotificationDeliveredCallback(Callback callback) = 0;
    virtual INotificationService& SetNotificationExpiredCallback(Callback callback) = 0;

    struct Note {
        std::string Title, Body;
        std::chrono::seconds FromNow{};
        std::optional<int> BadgeNumber;
        bool Reschedule = false;
        std::string ChannelId; // empty: the first channel
        std::string SmallIcon, LargeIcon;
    };
    /// None if the device does not accept notifications.
    virtual std::optional<int> ScheduleNotification(const Note& note) = 0;
    /// False if the notification is no longer pending.
    virtual bool CancelPendingNotificationItem(int notificationId) = 0;
    virtual bool CancelAllPendingNotificationItems(const std::string& group) = 0;
};

class NotificationService final : public Implements<INotificationService> {
public:
    NotificationService(ILocalNotifications& manager, IDateTimeService& dateTime, Timers& timers,
                        std::vector<NotificationChannel> channels);

    INotificationService& SetNotificationDeliveredCallback(Callback callback) override;
    INotificationService& SetNotificationExpiredCallback(Callback callback) override;
    std::optional<int> ScheduleNotification(const Note& note) override;
    bool CancelPendingNotificationItem(int notificationId) override;
    bool CancelAllPendingNotificationItems(const std::string& group) override;
    bool NotificationExists(int notificationId) const;

private:
    ILocalNotifications& manager_;
    IDateTimeService& dateTime_;
    Timers& timers_;
    std::vector<NotificationChannel> channels_;
    Callback deliveredCallback_, expiredCallback_;
    Pending nextFrame_;
    Subscriptions events_;
};
