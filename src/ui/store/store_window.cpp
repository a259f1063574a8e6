/*
 * Puts the products on shelves, grouped by category, and gives each category a tab. Control runs
 * both ways: pressing a tab scrolls the shelves to the first slot of its category, and scrolling
 * by hand makes the shelves look for the nearest category and report it, so that its tab lights
 * up. The categories are collected when the UI is initialized, and the shelves are filled once, on
 * the first show that has something to sell. Later shows refresh the notice and the visibility of
 * the perk point products. A purchase only starts here; its result comes back as a signal, which
 * refreshes the notice.
 */
#include "ui/store/store_window.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/tween/scene_tweens.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "model/attribute.h"
#include "player/progress/perk_service.h"
#include "services/purchases/purchases.h"
#include "ui/hud/inbox.h"
#include "ui/missions/quest_elements.h"

struct InboxWindow;

// --- products ---

void AProductView::Parametrize(const InAppProduct& product) {
    ProductName = product.productName;
    icon->Sprite(icons_->Get(ProductName));
    title->Value(product.name);

    StoreProductPtr sold = purchases_->GetProductByName(ProductName);
    description->Value(sold ? sold->description : "#Store Error");
    priceAndCurrency->Value(sold ? "BUY " + sold->priceText : "#Store Error");
    // The discount is asked for only if the store knows the product, since both the lookup and
    // `PriceText` need `sold`.
    Discount discount = sold ? discounts_->GetDiscount(*sold) : Discount();
    if (discount.IsPresent) {
        discountPercent->Value(Format("{0}%", discount.DiscountPercent));
        priceAndCurrencyDiscounted->Value(discount.PriceText(*sold));
    }
    // Switched off as well as on, so the result does not depend on how these parts were set
    // before.
    for (SceneObject* part :
         {&discountPercent->GetObject(), &priceAndCurrencyDiscounted->GetObject(), priceStrikeThrough.Get()})
        part->SetActive(discount.IsPresent);
}

void ProductNormalView::Parametrize(const InAppProduct& product) {
    constexpr size_t Places = 6; // the last one shows how many more there are
    AProductView::Parametrize(product);
    // Six rewards fill all six places. Seven show five and then "+2", because the last place is
    // given up for the count.
    size_t count = product.rewards.size(), shown = count > Places ? Places - 1 : count;
    for (const RewardVo& reward : std::span(product.rewards).first(shown)) {
        RewardView& view = rewardCollection->Create();
        view.rewardIcon->Sprite(IconOf(reward, *rewardIcons_));
        // A single item needs no number, so its text is cleared.
        view.rewardAmount->Value(reward.amount > 1 ? Format("{0}", reward.amount) : "");
    }
    if (shown == count) return;
    RewardView& more = rewardCollection->Create();
    // The extra entry is an ordinary reward view that shows a number in place of an icon.
    more.moreItems->Value(Format("+{0}", count - shown));
    more.rewardIcon->GetObject().SetActive(false);
}

// --- shelves ---

void StoreSlotView::SetCategoryName(const std::string& name) {
    textCategory->Value(name);
    objectCategory->SetActive(!name.empty());
}

void StoreScrollAdapter::OnLinked() {
    // This also fires while a tween moves the shelves; `FindCategory` ignores those calls.
    scrolled_ = onScroll.Add([this](float) { FindCategory(); });
}

void StoreScrollAdapter::OnBeginDrag(PointerEvent& event) {
    // Without this, the tween would go on setting the offset against the player's finger. It also
    // lets `FindCategory` report again.
    scrolling_.Kill();
    ScrollList::OnBeginDrag(event);
}

float StoreScrollAdapter::OffsetOf(const StoreSlotView& slot) {
    // The upper edge of a rectangle, measured from its own pivot. Y grows upwards, so a slot
    // farther down has a lower position and gets a larger offset. With the content's edge at 0, a
    // slot at -300 whose edge is 100 above its pivot gives 0 - 100 + 300 = 200. This needs slots
    // that are placed directly in the content's space.
    auto top = [](const RectTransform& place) { return place.Rect().y + place.Rect().height; };
    return top(Content()) - top(slot.Rectangle()) - slot.GetTransform().LocalPosition().y;
}

void StoreScrollAdapter::SmoothScrollTo(ECategoryType category, float seconds) {
    auto first = std::ranges::find(firstSlots_, category, &std::pair<ECategoryType, const StoreSlotView*>::first);
    // A category without slots has no entry here, and the shelves stay where they are.
    if (first == firstSlots_.end()) return;
    Stop();
    scrolling_.Kill();
    // A category near the end may start beyond the farthest offset. If it starts at 900 and
    // `Reach()` is 700, the shelves go to 700.
    scrolling_ = ComponentTween(
        *this, [this] { return Offset(); }, [this](float offset) { Offset(offset); },
        std::min(OffsetOf(*first->second), Reach()), seconds);
}

void StoreScrollAdapter::FindCategory() {
    // During a tween the goal is already chosen. Reports on the way would light up the tabs of the
    // categories passed.
    if (scrolling_.IsRunning() || firstSlots_.empty()) return;
    // At the start of the shelves this is the first category, at the end the last one.
    float target = Position() * ContentLength() - Length() / 2;
    // Measured to the middle of each category's first slot. With 3000 of content and a view of
    // 600, `target` runs from -300 to 2700 as the position goes from 0 to 1.
    auto distance = [&](auto& entry) {
        return std::abs(OffsetOf(*entry.second) + entry.second->Rectangle().Size().y / 2 - target);
    };
    ECategoryType nearest = std::ranges::min_element(firstSlots_, {}, distance)->first;
    // Scrolling calls this again and again, but observers should hear only of changes. `current_`
    // is set before they are told, because they may set it themselves.
    if (nearest == current_) return;
    current_ = nearest;
    OnCategoryChanged.Notify(nearest);
}

void CategoryView::Select(bool isSelected) {
    // Only the alpha changes, so the icon and the name keep their own colours.
    float alpha = isSelected ? 1 : 0.5f;
    categoryIcon->Color(categoryIcon->Color().WithAlpha(alpha));
    categoryName->Color(categoryName->Color().WithAlpha(alpha));
}

// --- the window ---

struct StoreWindow final : WindowBase {
    StoreWindow()
        : WindowBase("Store", {"SurvivalPointsLimitViewController", "GameIapPurchaseStatusViewController",
                               "SurvivalPointsViewController", "PerkPointsViewController", "StoreViewController"}) {}
};
REGISTER_UI(StoreWindow)

namespace {

/// The products are fixed when a match starts. They are put on the shelves when the player first opens the store.
class StoreViewController final : public Extends<UiController<StoreView>, IUiInitializable> {
public:
    void InitializeUi() override {
        for (ECategoryType category : categories_.Categories()) {
            // A category is listed only if something in it is for sale, and only once even if the
            // list repeats it. The order of `Categories()` becomes the order of the tabs and
            // shelves.
            bool isSold = std::ranges::count(purchases_.AvailableProducts(), category, &InAppProduct::categoryType) > 0;
            if (isSold && !std::ranges::count(available_, category)) available_.push_back(category);
        }
        pressed_ += View().ButtonClose->onClick.Add([this] { Close(); });
        pressed_ += View().ButtonInbox->onClick.Add([this] { OpenWindow<InboxWindow>(bus_, EWindowLayer::Local); });
        View().InboxNotifications->Link(*container_.inboxEntity());
        news_ = bus_.Subscribe<SignalInAppPurchase>([this] { ShowNotice(); });
    }

protected:
    void OnShow() override {
        ShowNotice();
        // Has to come before the loop below, because filling the shelves also fills `perkPoints_`.
        FillShelves();
        // Players who have enough points for all perks do not need more.
        bool lacksPoints = attribute_.playerEntity()->perkPoints() < perks_.CostOfTheRest();
        // Having exactly the cost is enough: with 10 points and 10 still to spend, the products
        // are hidden. They come back if a later show finds too few points.
        for (auto& product : perkPoints_) product->GetObject().SetActive(lacksPoints);
    }

private:
    void FillShelves() {
        StoreScrollAdapter& shelves = *View().storeScrollAdapter;
        // Filling twice would double the tabs, the slots and their handlers. The check for an
        // empty list also protects `front()` below.
        if (shelves.IsFilled() || available_.empty()) return;
        for (ECategoryType category : available_) {
            AddTab(category);
            Fill(shelves, category);
        }
        pressed_ += shelves.OnCategoryChanged.Add([this](ECategoryType category) { SetCategory(category); });
        SetCategory(available_.front());
    }
    void ShowNotice() { View().TextNotice->Value(store_.Notice()); }
    void AddTab(ECategoryType category) {
        CategoryView& tab = View().categoryCollection->Create();
        tab.categoryIcon->Sprite(icons_.Get(category));
        tab.categoryName->Value(ToUpper(NameOf(category)));
        // The tab lights up at once, not on arrival. It stays lit on the way, because the shelves
        // report nothing while their tween runs.
        pressed_ += tab.categoryButton->onClick.Add([this, category] {
            View().storeScrollAdapter->SmoothScrollTo(category, View().ScrollDuration);
            SetCategory(category);
        });
    }
    // Products with fewer than two rewards share slots in pairs, and each larger one gets its own.
    // Small A, large B, small C and small D give three slots: A with C, then B, then D. So C moves
    // ahead of B, and no gap is left beside A.
    void Fill(StoreScrollAdapter& shelves, ECategoryType category) {
        StoreSlotView* first = nullptr; // of this category
        StoreSlotView* small = nullptr; // the latest slot for small products
        for (const InAppProduct& product : purchases_.AvailableProducts()) {
            if (product.categoryType != category) continue;
            bool isSmall = product.rewards.size() < 2;
            StoreSlotView* slot = isSmall && small && small->HasRoom() ? small : nullptr;
            if (!slot) {
                slot = &shelves.slots->Create();
                slot->SetCategoryName(first ? "" : ToUpper(NameOf(category)));
                // Only the first slot carries the name and is registered. The shelves keep its
                // address, so the slots must not be removed while the shelves are in use.
                if (!first) shelves.Begin(category, *(first = slot));
                if (isSmall) small = slot;
            }
            AProductView& view =
                (isSmall ? slot->smallProductsCollection : slot->normalProductsCollection)->Create(product);
            // A product without rewards also counts as small, hence the check before `front()`.
            if (isSmall && !product.rewards.empty() && product.rewards.front().rewardType == ERewardType::PerkPoints)
                perkPoints_.push_back(view);
            // The handler keeps a copy of the name and does not depend on `product` after the
            // loop.
            pressed_ +=
                view.buttonBuy->onClick.Add([this, name = product.productName] { purchases_.PurchaseProduct(name); });
        }
    }
    // Tabs are created in the order of `available_`, so an index means the same category in both.
    // Telling the shelves keeps them from reporting this category again.
    void SetCategory(ECategoryType selected) {
        for (size_t i = 0; i < available_.size(); i++)
            (*View().categoryCollection)[i].Select(available_[i] == selected);
        View().storeScrollAdapter->SetCurrentCategory(selected);
    }
    void Close() { CloseWindow(bus_, EWindowLayer::Local); }

    IStore& store_ = Need();
    IPurchaseService& purchases_ = Need();
    IStoreCategoryList& categories_ = Need();
    IStoreCategoryIcons& icons_ = Need();
    IPerkService& perks_ = Need();
    SignalBus& bus_ = Need();
    AttributeContext& attribute_ = Need();
    ContainerContext& container_ = Need();
    std::vector<ECategoryType> available_;
    std::vector<Ref<AProductView>> perkPoints_; // products that contain only perk points
    Subscriptions pressed_;
    Subscription news_;
};
REGISTER_UI(StoreViewController)

} // namespace

REGISTER_COMPONENT(ProductSmallView)
REGISTER_COMPONENT(ProductNormalView)
REGISTER_COMPONENT(RewardView)
REGISTER_COMPONENT(RewardCollection)
REGISTER_COMPONENT(ProductsCollection)
REGISTER_COMPONENT(StoreSlotView)
REGISTER_COMPONENT(StoreSlotCollection)
REGISTER_COMPONENT(StoreScrollAdapter)
REGISTER_COMPONENT(CategoryView)
REGISTER_COMPONENT(CategoryCollection)
REGISTER_COMPONENT(StoreView)
