// Bought or received items wait in the player's inbox until the player takes them.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/scroll_list.h"
#include "engine/interface.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/events/container.h"
#include "model/events/container_item.h"
#include "ui/framework/linkable_ui_view.h"

struct IIconsDatabase;
struct IObjectLocalizer;

/// A badge with the number of stacks in the inbox.
class InboxNotificationsView final : public ListeningUiView<ContainerEntity>, public IContainerCapacityListener {
public:
    Ref<SceneObject> Notifications;
    Ref<Text> TextNotification;

    void OnCapacity(ContainerEntity& container, int) override;
    void Reset() override { Notifications->SetActive(false); }
    DERIVED_FIELDS(InboxNotificationsView, LinkableUiView, (Notifications, Required()), (TextNotification, Near()))

protected:
    void Listen(ContainerEntity& container) override;

private:
    Needed<ContainerItemContext> items_{this};
};

/// One stack.
class InboxItemView final : public ListeningUiView<ContainerItemEntity>,
                            public IContainerItemCountListener,
                            public IContainerItemObjectTypeListener {
public:
    Ref<Image> ImageIcon;
    Ref<Text> TitleText, TextCount;
    Ref<Button> ButtonTake;
    EObjectType ObjectType{};
    void OnCount(ContainerItemEntity&, int value) override;
    void OnObjectType(ContainerItemEntity&, EObjectType value) override;
    void Reset() override {}
    DERIVED_FIELDS(InboxItemView, LinkableUiView, (ImageIcon, Part()), (TitleText, Part()), (TextCount, Part()),
                   (ButtonTake, Part()))

protected:
    void Listen(ContainerItemEntity& item) override;

private:
    Needed<IIconsDatabase> icons_{this};
    Needed<IObjectLocalizer> names_{this};
};
class InboxItemCollection final : public UiLinkableMonoCollectionBase<InboxItemView> {};
class InboxView final : public UiView {
public:
    Ref<::ScrollList> ScrollList;
    Ref<::InboxItemCollection> InboxItemCollection;
    Ref<Button> ButtonClose;
    Ref<SceneObject> empty; // shown instead of the list while the inbox is empty
    DERIVED_FIELDS(InboxView, UiView, (ScrollList, Near()), (InboxItemCollection, Near()), (ButtonClose, Part()),
                   (empty, Required()))
};

struct IInbox : Interface {
    virtual int Count() const = 0;
    /// Moves everything to the inventory. If there is too little room, the inbox opens with the rest.
    virtual void TakeAll() = 0;
};

/// The button in the inventory window that takes everything. Hidden while the inbox is empty.
class InboxButton final : public Component, public IFrameHook {
public:
    void Construct(IInbox* inbox) { inbox_ = inbox; }
    void Frame() override;

    Ref<Button> button;
    Ref<Text> count;
    DERIVED_FIELDS(InboxButton, Component, (button, Part()), (count, Required()))

protected:
    void OnLinked() override;

private:
    IInbox* inbox_ = nullptr; // null in the wave mode
    Subscription pressed_;
};

/// Appears for a moment after items have arrived.
class InboxAddingItemsView final : public UiView {
public:
    Ref<::CanvasGroup> CanvasGroup;
    Ref<Text> notificationsText;
    DERIVED_FIELDS(InboxAddingItemsView, UiView, (CanvasGroup, Near()), (notificationsText, Part()))
};
