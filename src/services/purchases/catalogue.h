// The products that the game sells, and how the store shows them.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/interface.h"
#include "engine/store/store.h"
#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"

/// Products of the category `None` are sold, but not listed.
ENUM(ECategoryType, Money, Best, Equipment, None)

struct InAppProduct {
    EProductName productName{};
    std::string productId; // in the platform's store
    std::string name;
    EStoreProductType type{};
    ECategoryType categoryType{};
    int priority = 0;            // lower numbers come first
    int discountPercent = 0;     // shown if it is at least 1
    bool isFrictionless = false; // offered to players who are short of its contents
    std::vector<RewardVo> rewards;

    FIELDS(InAppProduct, (productName, Defines()), productId, name, type, categoryType, priority, discountPercent,
           isFrictionless, rewards)
};

struct IInAppDatabase : Interface {
    virtual const std::vector<InAppProduct>& GetProducts() const = 0;
    /// Returns null and logs an error if there is no such product.
    virtual const InAppProduct* GetProduct(EProductName productName) const = 0;
    virtual int GetTotalRewardAmountByType(const InAppProduct& product, ERewardType rewardType) const = 0;
    /// Returns frictionless products that contain this reward, the smallest amount first.
    virtual std::vector<const InAppProduct*> GetSortedProductsWithReward(ERewardType rewardType) const = 0;
    virtual const InAppProduct* GetProductById(std::string_view productId) const = 0;
    virtual const std::vector<ECategoryType>& CategoriesExceptNone() const = 0;
};

struct IStoreProductIcons : Interface {
    /// Returns null and logs an error if the product has none.
    virtual std::shared_ptr<const Sprite> Get(EProductName productName) const = 0;
};

struct IStoreCategoryIcons : Interface {
    /// Throws if the category has none.
    virtual std::shared_ptr<const Sprite> Get(ECategoryType categoryType) const = 0;
};

/// The tabs of the store, in their order.
struct IStoreCategoryList : Interface {
    virtual const std::vector<ECategoryType>& Categories() const = 0;
};
