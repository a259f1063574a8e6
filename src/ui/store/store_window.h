// The store: shelves with all products, sorted by category.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/scroll_list.h"
#include "engine/tween/tween.h"
#include "engine/windows/view_collections.h"
#include "services/purchases/catalogue.h"

struct IDiscountService;
struct IIconsDatabase;
struct IPurchaseService;
class InboxNotificationsView;

/// A product with its price, as the platform's store reports it.
class AProductView : public UiView {
public:
    virtual void Parametrize(const InAppProduct& product);

    EProductName ProductName{};
    Ref<Image> icon;
    Ref<Button> buttonBuy;
    Ref<Text> title, description, priceAndCurrency, priceAndCurrencyDiscounted, discountPercent;
    Ref<SceneObject> priceStrikeThrough;
    DERIVED_FIELDS(AProductView, UiView, (icon, Part()), (buttonBuy, Part()), (title, Part()), (description, Part()),
                   (priceAndCurrency, Part()), (priceAndCurrencyDiscounted, Part()), (discountPercent, Part()),
                   (priceStrikeThrough, Required()))

private:
    Needed<IPurchaseService> purchases_{this};
    Needed<IDiscountService> discounts_{this};
    Needed<IStoreProductIcons> icons_{this};
};
class ProductSmallView final : public AProductView {};

class RewardView final : public UiView {
public:
    Ref<Image> rewardIcon;
    Ref<Text> rewardAmount, moreItems;
    DERIVED_FIELDS(RewardView, UiView, (rewardIcon, Part()), (rewardAmount, Part()), (moreItems, Part()))
};
class RewardCollection final : public UiListCollection<RewardView> {};
/// A product that contains several items, and shows them.
class ProductNormalView final : public AProductView {
public:
    void Parametrize(const InAppProduct& product) override;

    Ref<RewardCollection> rewardCollection;
    DERIVED_FIELDS(ProductNormalView, AProductView, (rewardCollection, Part()))

private:
    Needed<IIconsDatabase> rewardIcons_{this};
};

class ProductsCollection final : public UiListCollection<AProductView, InAppProduct> {};
/// Holds two small products side by side, or one large product. The first slot of a category shows its name.
class StoreSlotView final : public UiView {
public:
    void SetCategoryName(const std::string& name);
    bool HasRoom() const { return smallProductsCollection->Count() == 1; }

    Ref<ProductsCollection> smallProductsCollection, normalProductsCollection;
    Ref<Text> textCategory;
    Ref<SceneObject> objectCategory;
    DERIVED_FIELDS(StoreSlotView, UiView, (smallProductsCollection, Part()), (normalProductsCollection, Part()),
                   (textCategory, Part()), (objectCategory, Required()))
};
class StoreSlotCollection final : public UiListCollection<StoreSlotView> {};

/// The shelves. While the player scrolls, they report which category is in sight.
class StoreScrollAdapter final : public ScrollList {
public:
    Ref<StoreSlotCollection> slots;
    Observers<ECategoryType> OnCategoryChanged;

    bool IsFilled() const { return slots->Count() > 0; }
    void Begin(ECategoryType category, const StoreSlotView& slot) { firstSlots_.emplace_back(category, &slot); }
    void SetCurrentCategory(ECategoryType category) { current_ = category; }
    void SmoothScrollTo(ECategoryType category, float seconds);
    void OnBeginDrag(PointerEvent& event) override;
    DERIVED_FIELDS(StoreScrollAdapter, ScrollList, (slots, Near()))

protected:
    void OnLinked() override;

private:
    /// From the start of the shelves to the slot's upper edge.
    float OffsetOf(const StoreSlotView& slot);
    void FindCategory();

    std::vector<std::pair<ECategoryType, const StoreSlotView*>> firstSlots_; // in the order of the shelves
    ECategoryType current_ = ECategoryType::None;
    Tween scrolling_; // to a category
    Subscription scrolled_;
};

class CategoryView final : public UiView {
public:
    void Select(bool isSelected);

    Ref<Button> categoryButton;
    Ref<Image> categoryIcon;
    Ref<Text> categoryName;
    DERIVED_FIELDS(CategoryView, UiView, (categoryButton, Part()), (categoryIcon, Part()), (categoryName, Part()))
};
class CategoryCollection final : public UiListCollection<CategoryView> {};

class StoreView final : public UiView {
public:
    Ref<Button> ButtonInbox, ButtonClose;
    Ref<Text> TextNotice;
    Ref<::InboxNotificationsView> InboxNotifications;
    Ref<StoreScrollAdapter> storeScrollAdapter;
    Ref<CategoryCollection> categoryCollection;
    float ScrollDuration = 0.7f; // seconds to reach a category
    DERIVED_FIELDS(StoreView, UiView, (ButtonInbox, Part()), (ButtonClose, Part()), (TextNotice, Part()),
                   (InboxNotifications, Near()), (storeScrollAdapter, Near()), (categoryCollection, Near()),
                   ScrollDuration)
};
