// Notes that the device shows at a given time, whether the game runs or not.
#pragma once

#include "engine/time/frame_loop.h"

struct NotificationChannel {
    std::string id, name, description;
};

struct LocalNotification {
    int id = 0; // given when it is scheduled
    std::string title, body;
    std::string group; // the id of a channel
    std::string smallIcon, largeIcon;
    std::optional<int> badge;
    std::chrono::system_clock::time_point deliveryTime;
    bool reschedule = false; // for the device to heed
};

class ILocalNotifications {
public:
    using Listener = std::function<void(const LocalNotification&)>;
    virtual ~ILocalNotifications() = default;

    virtual void Initialize(std::vector<NotificationChannel> channels) = 0;
    /// Its id, or none if the device takes none.
    virtual std::optional<int> Schedule(LocalNotification notification) = 0;
    virtual void Cancel(int id) = 0;
    virtual const std::vector<LocalNotification>& Pending() const = 0;

    /// One was due while the player was in the game.
    virtual Subscription OnDelivered(Listener listener) = 0;
    /// One was due while he was not, and he did not come for it.
    virtual Subscription OnExpired(Listener listener) = 0;
};

/// Delivers by the clock while the game runs. A test may refuse notifications and let them expire.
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
