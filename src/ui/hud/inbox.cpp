/*
 * Shows what waits in the inbox and moves it to the inventory on request. The item entities whose
 * container is the inbox are the shared state: the badge, the button, the window and the service
 * each count or list them anew and keep no total of their own. Taking an item only creates a
 * request entity in the ContainerActionContext; a failed request comes back through its fail
 * action, which offers slots or opens the window. Arrivals come in as SignalAddItemInContainer and
 * lead to a hint that waits for its turn in the news queue.
 */
#include "ui/hud/inbox.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/tween/scene_tweens.h"
#include "engine/windows/window.h"
#include "items/container_service.h"
#include "items/icons.h"
#include "items/item_signals.h"
#include "items/object_localizer.h"
#include "model/components/item_commands.h"
#include "model/components/standard.h"
#include "model/container_action.h"
#include "model/screen/news.h"
#include "model/signals/hint_texts.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "services/offers/start_offers.h"

// --- the badge ---

void InboxNotificationsView::Listen(ContainerEntity& container) {
    listening_ += container.Listen(*this);
    // Draws the first count directly, because the listener only reports later changes.
    OnCapacity(container, container.capacity());
}

// The new capacity serves only as a trigger. The number shown is counted from the item entities,
// and at 0 the badge is hidden.
void InboxNotificationsView::OnCapacity(ContainerEntity& container, int) {
    size_t count = items_->GetEntitiesWithInContainer(container.uid()).Count();
    TextNotification->Value(Format("{0}", count));
    Notifications->SetActive(count > 0);
}

// --- the button in the inventory window ---

void InboxButton::OnLinked() {
    // inbox_ is not checked here, because Frame counts 0 for a null inbox and hides the button.
    pressed_ = button->onClick.Add([this] { inbox_->TakeAll(); });
}
void InboxButton::Frame() {
    int waiting = inbox_ ? inbox_->Count() : 0;
    button->GetObject().SetActive(waiting > 0);
    count->Value(Format("{0}", waiting));
}

// --- the window ---

void InboxItemView::Listen(ContainerItemEntity& item) {
    // A changed count or type redraws this row alone. The whole list is rebuilt only when the
    // capacity of the inbox changes.
    listening_ += item.Listen(*this);
    OnObjectType(item, item.objectType());
    OnCount(item, item.count());
}
void InboxItemView::OnCount(ContainerItemEntity&, int value) { TextCount->Value(Format("{0}", value)); }
void InboxItemView::OnObjectType(ContainerItemEntity&, EObjectType value) {
    ObjectType = value;
    ImageIcon->Sprite(icons_->GetIconObject(value));
    TitleText->Value(names_->GetLocalization(value).title);
}

// TakeAll opens this window on EWindowLayer::Local, and the close button closes that same layer,
// so the two have to be changed together.
struct InboxWindow final : WindowBase {
    InboxWindow() : WindowBase("Inbox", {"InboxViewController"}) {}
};
REGISTER_UI(InboxWindow)

namespace {

/// The inbox has one slot for each stack, so its capacity changes whenever a stack comes or goes.
class InboxViewController final : public Extends<UiController<InboxView>, IInitializable>,
                                  public Object,
                                  public IContainerCapacityListener {
public:
    void Initialize() override {
        closed_ = View().ButtonClose->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Local); });
    }
    void OnCapacity(ContainerEntity&, int) override { Render(); }

protected:
    void OnShow() override {
        // Nothing is rendered while the window is hidden, because OnHide ends the subscription.
        // This call catches up with whatever changed in the meantime.
        Render();
        View().ScrollList->Position(0);
        changes_ = container_.inboxEntity()->Listen(*this);
    }
    void OnHide() override { changes_.End(); }

private:
    void Render() {
        auto waiting = containerItem_.GetEntitiesWithInContainer(container_.inboxEntity()->uid());
        InboxItemCollection& rows = *View().InboxItemCollection;
        // The rows are reused, so the old click handlers must go first. Otherwise one press could
        // also request a stack that the row showed earlier.
        taken_.Clear();
        rows.UnlinkAll();
        rows.Resize(static_cast<int>(waiting.Count()));
        View().empty->SetActive(waiting.Count() == 0);
        size_t next = 0;
        for (ContainerItemEntity* item : waiting) {
            InboxItemView& row = rows[next++];
            row.Link(*item);
            // Captures the uid and not the entity, so that the handler holds no pointer to an item
            // that may be gone when the button is pressed.
            taken_ += row.ButtonTake->onClick.Add([this, uid = item->uid()] { Take(uid); });
        }
    }

    /// If there is no room, offers to buy as many slots as the stack needs, and takes the stack after the purchase.
    void Take(Uid item) {
        Uid inventory = container_.inventoryEntity()->uid();
        MoveItemToAnotherContainerData move{
            item, container_.inboxEntity()->uid(), inventory, ItemToContainerSource::Default, 1, nullptr, nullptr};
        // Runs only if the move fails. Type and count are read at that moment, so the number of
        // missing slots fits the stack as it is then.
        move.FailAction = [this, item, inventory] {
            const ContainerItemEntity* waiting = containerItem_.GetEntityWithUid(item);
            int missing = containers_.GetMissingSlots(waiting->objectType(), waiting->count(), inventory);
            // The callback calls Take again, which builds a fresh request with the same uid. The
            // alert appears only if OfferSlots returns false.
            if (!containers_.OfferSlots(missing, [this, item] { Take(item); })) ShowAlert(bus_, "Inventory is full");
        };
        containerAction_.CreateEntity().AddMoveItemToAnotherContainer(move);
    }

    SignalBus& bus_ = Need();
    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IContainerService& containers_ = Need();
    Subscription closed_, changes_;
    Subscriptions taken_;
};
REGISTER_UI(InboxViewController)

// --- taking all at once ---

/// Also offers new items on the HUD, as soon as the player has time for it.
struct InboxService final : Implements<IInbox, IInitializable> {
    auto Waiting() const { return containerItem_.GetEntitiesWithInContainer(container_.inboxEntity()->uid()); }

    void Initialize() override {
        arrived_ = bus_.Subscribe<SignalAddItemInContainer>([this](const SignalAddItemInContainer& added) {
            const ContainerEntity* inbox = container_.inboxEntity();
            // Arrivals in other containers are ignored, and so is any arrival while there is no
            // inbox entity.
            if (!inbox || !added.IsInventoryOrInbox || added.ToContainerName != inbox->name()) return;
            if (added.Source == ItemToContainerSource::Mission) TellOfNoRoom(added.ObjectType);
            Offer(added.ObjectType);
        });
    }
    int Count() const override { return static_cast<int>(Waiting().Count()); }
    void TakeAll() override {
        Uid inbox = container_.inboxEntity()->uid(), inventory = container_.inventoryEntity()->uid();
        auto fail = [this] {
            // Each stack has its own request with this same action, so several can fail in a row.
            // The check keeps the window from being opened again while it is already visible.
            if (!view_.IsShow()) OpenWindow<InboxWindow>(bus_, EWindowLayer::Local);
        };
        for (ContainerItemEntity* item : Waiting())
            containerAction_.CreateEntity().AddMoveItemToAnotherContainer(
                {item->uid(), inbox, inventory, ItemToContainerSource::Default, 1, nullptr, fail});
    }

    /// Tells the player at once, because the mission may need the item before the offer comes.
    void TellOfNoRoom(EObjectType type) {
        bus_.Fire(SignalInfoMessage{Format("No room. It went to your inbox: {0}", texts_.GetLocalization(type).title)});
    }
    /// Offers new items once. After that, the badge on the inventory button is enough.
    void Offer(EObjectType type) {
        // There is only one turn_, so a newer arrival overwrites the turn of an older one.
        turn_ = news_.Queue(ENews::Offer, [this, type] {
            turn_.End();
            // The offer may have waited a while, and the player may have emptied the inbox by
            // then.
            if (Count() > 0) Hint(type);
        });
    }
    void Hint(EObjectType type) {
        const HintTexts& texts = HintTexts::GetTexts(EHintType::TakeFromInbox);
        std::string things = texts_.GetLocalization(type).title;
        // With 3 stacks waiting and the title "Wood", the text is "Wood and 2 more". With a single
        // stack it is just the title.
        if (Count() > 1) things = Format("{0} and {1} more", things, Count() - 1);
        SignalDisplayHint hint{Format(texts.Message, things), texts.ButtonText, EHintType::TakeFromInbox};
        hint.ObjectType = type;
        // Accepting the hint takes everything in the inbox, not just the item it names.
        hint.ExecuteAction = [this] { TakeAll(); };
        bus_.Fire(hint);
    }

    SignalBus& bus_ = Need();
    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IObjectLocalizer& texts_ = Need();
    InboxView& view_ = Need();
    INews& news_ = Need();
    Subscription arrived_, turn_;
};
REGISTER_SERVICE(InboxService)

// --- the message that something has arrived ---

/// Belongs to no window: its view always exists, and is only visible for a moment.
class InboxAddingItemsViewController final
    : public Extends<UiController<InboxAddingItemsView>, IInboxAddingItemsViewController, IInitializable> {
public:
    void Initialize() override {
        // The view stays active all the time, so transparency alone hides it between two messages.
        // As no window drives this controller, it sets and processes its state itself.
        View().CanvasGroup->Alpha(0);
        SetState({.IsActive = true});
        ProcessStateOrder();
        ProcessState();
    }
    void Show(std::function<void()> onClose) override {
        constexpr float FadeS = 0.7f, ShownS = 1;
        CanvasGroup& group = *View().CanvasGroup;
        View().notificationsText->Value(
            Format("{0}", containerItem_.GetEntitiesWithInContainer(container_.inboxEntity()->uid()).Count()));
        // Stops a message that is still running. Otherwise two sequences would change the alpha of
        // the same group at once.
        showing_.Kill();
        Sequence showing = SequenceOf(group);
        showing.Append(FadeTo(group, 1, FadeS).Ease(Ease::OutBack));
        // The times add up as follows: fade in from 0 to 0.7 s, fully visible until 1.7 s, then a
        // fade out of another 1.7 s. onClose therefore runs about 3.4 s after the call.
        showing.Insert(FadeS + ShownS, FadeTo(group, 0, FadeS + ShownS).Ease(Ease::InBack));
        showing_ = showing.OnComplete(std::move(onClose));
    }

private:
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    Tween showing_;
};
REGISTER_UI(InboxAddingItemsViewController)

} // namespace

REGISTER_COMPONENT(InboxNotificationsView)
REGISTER_COMPONENT(InboxButton)
REGISTER_COMPONENT(InboxItemView)
REGISTER_COMPONENT(InboxItemCollection)
REGISTER_COMPONENT(InboxView)
REGISTER_COMPONENT(InboxAddingItemsView)
