#include "ui/hud/inbox_notifications.h"

#include "engine/data/text.h"
#include "model/components/standard.h"

REGISTER_COMPONENT(InboxNotificationsView)

void InboxNotificationsView::Listen(ContainerEntity& container) {
    listening_ += container.Listen(*this);
    Show(container.capacity().Value);
}

void InboxNotificationsView::OnCapacity(ContainerEntity& container, int) {
    Show(static_cast<int>(items_->GetEntitiesWithInContainer(container.uid().Value).Count()));
}

void InboxNotificationsView::Show(int count) {
    TextNotification->Value(Format("{0}", count));
    Notifications->SetActive(count > 0);
}
