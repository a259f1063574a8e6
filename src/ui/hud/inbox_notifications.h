// How many stacks wait in the inbox.
#pragma once

#include "engine/canvas/controls.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/events/container.h"
#include "ui/framework/linkable_ui_view.h"

class InboxNotificationsView final : public ListeningUiView<ContainerEntity>, public IContainerCapacityListener {
public:
    // Has to run before the first OnCapacity, which uses items_ without a check. Only the address
    // is kept, so the context must outlive this view.
    void Construct(ContainerItemContext& items) { items_ = &items; }

    Ref<SceneObject> Notifications;
    Ref<Text> TextNotification;

    void OnCapacity(ContainerEntity& container, int) override;
    // Hides the badge until ShowCount gets a number above 0.
    void Reset() override { Notifications->SetActive(false); }
    DERIVED_FIELDS(InboxNotificationsView, LinkableUiView, (Notifications, Required()), (TextNotification, Near()))

protected:
    void Listen(ContainerEntity& container) override;

private:
    void ShowCount(int count);

    ContainerItemContext* items_ = nullptr;
};
