/*
 * Keeps scheduled notifications in a list until they are cancelled, expire or fall due by the
 * clock. Each leaves the list through `Take` before listeners hear of it.
 */
#include "engine/store/local_notifications.h"

std::optional<int> NotificationsEmulator::Schedule(LocalNotification notification) {
    if (refuses) return std::nullopt;
    notification.id = ++lastId_;
    pending_.push_back(std::move(notification));
    return lastId_;
}

std::optional<LocalNotification> NotificationsEmulator::Take(int id) {
    auto found = std::ranges::find_if(pending_, [id](auto& n) { return n.id == id; });
    if (found == pending_.end()) return std::nullopt;
    auto taken = std::move(*found);
    pending_.erase(found);
    return taken;
}

void NotificationsEmulator::Expire(int id) {
    if (auto notification = Take(id)) expired_.Notify(*notification);
}

void NotificationsEmulator::DeliverDue() {
    if (pending_.empty()) return;
    // Collects the ids first, because `Take` erases from the list and listeners may change it too.
    // One that a listener cancels meanwhile is skipped.
    std::vector<int> due;
    for (auto& notification : pending_)
        if (notification.deliveryTime <= clock_.UtcNow()) due.push_back(notification.id);
    for (int id : due)
        if (auto notification = Take(id)) delivered_.Notify(*notification);
}
