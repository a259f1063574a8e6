// Notifications that the device shows at a given time, even if the game is not running.
#pragma once

#include "engine/interface.h"
#include "engine/time/frame_loop.h"

struct NotificationChannel {
    std::string id, name, description;
};

struct LocalNotification {
    int id = 0; // set when it is scheduled
    std::string title, body;
    std::string group; // the id of a channel
    std::string smallIcon, largeIcon;
    std::optional<int> badge;
    std::chrono::system_clock::time_point deliveryTime;
    bool reschedule = false; // passed on to the device
};

struct ILocalNotifications : Interface {
    using Listener = std::function<void(const LocalNotification&)>;

    virtual void Initialize(std::vector<NotificationChannel> channels) = 0;
    /// Returns the notification's id, or none if the device refuses the notification.
    virtual std::optional<int> Schedule(LocalNotification notification) = 0;
    virtual void Cancel(int id) = 0;
    virtual const std::vector<LocalNotification>& Pending() const = 0;

    /// Called when a notification was due while the player was in the game.
    virtual Subscription OnDelivered(Listener listener) = 0;
    /// Called when a notification was due while the player was away, and they did not open it.
    virtual Subscription OnExpired(Listener listener) = 0;
};

/// Delivers notifications by the clock while the game runs. Tests can refuse notifications and let them expire.
class NotificationsEmulator final : public ILocalNotifications {
public:
    NotificationsEmulator(FrameLoop& loop, const Clock& clock)
        : clock_(clock), hook_(loop.On(EPhase::Posted, [this] { DeliverDue(); })) {}

    void Initialize(std::vector<NotificationChannel> list) override { channels = std::move(list); }
    std::optional<int> Schedule(LocalNotification notification) override;
    void Cancel(int id) override { Take(id); }
    const std::vector<LocalNotification>& Pending() const override { return pending_; }
    Subscription OnDelivered(Listener listener) override { return delivered_.Add(std::move(listener)); }
    Subscription OnExpired(Listener listener) override { return expired_.Add(std::move(listener)); }

    void Expire(int id);

    bool refuses = false;
    std::vector<NotificationChannel> channels;

private:
    std::optional<LocalNotification> Take(int id);
    void DeliverDue();

    const Clock& clock_;
    Subscription hook_;
    std::vector<LocalNotification> pending_;
    Observers<const LocalNotification&> delivered_, expired_;
    int lastId_ = 0;
};
