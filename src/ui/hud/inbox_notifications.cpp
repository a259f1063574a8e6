/*
 * Shows on a badge how many stacks a container holds, counting the item entities anew whenever its
 * capacity changes.
 */
#include "ui/hud/inbox_notifications.h"

#include "engine/data/text.h"
#include "model/components/standard.h"

REGISTER_COMPONENT(InboxNotificationsView)

void InboxNotificationsView::Listen(ContainerEntity& container) {
    listening_ += container.Listen(*this);
    ShowCount(container.capacity().Value);
}

void InboxNotificationsView::OnCapacity(ContainerEntity& container, int) {
    ShowCount(static_cast<int>(items_->GetEntitiesWithInContainer(container.uid().Value).Count()));
}

void InboxNotificationsView::ShowCount(int count) {
    TextNotification->Value(Format("{0}", count));
    // A count of 0 hides the whole badge.
    Notifications->SetActive(count > 0);
}
