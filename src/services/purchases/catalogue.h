// What the game sells, and how the store shows it.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/store/store.h"
#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"

/// A product of the category `None` is sold, but not listed.
ENUM(ECategoryType, Money, Best, Equipment, None)

struct InAppProduct {
    EProductName productName{};
    std::string productId; // as the platform's store knows it
    std::string name;
    EStoreProductType type{};
    ECategoryType categoryType{};
    int priority = 0;            // smaller comes first
    int discountPercent = 0;     // shown from 1 on
    bool isFrictionless = false; // offered to a player who is short of what it gives
    std::vector<RewardVo> rewards;

    FIELDS(InAppProduct, (productName, Defines()), productId, name, type, categoryType, priority, discountPercent,
           isFrictionless, rewards)
};

class IInAppDatabase {
public:
    virtual ~IInAppDatabase() = default;
    virtual const std::vector<InAppProduct>& GetProducts() const = 0;
    /// Null, and an error in the log, for one that is not sold.
    virtual const InAppProduct* GetProduct(EProductName productName) const = 0;
    virtual int GetTotalRewardAmountByType(const InAppProduct& product, ERewardType rewardType) const = 0;
    /// Frictionless products that give some of it, those that give least first.
    virtual std::vector<const InAppProduct*> GetSortedProductsWithReward(ERewardType rewardType) const = 0;
    virtual const InAppProduct* GetProductById(std::string_view productId) const = 0;
    virtual const std::vector<ECategoryType>& CategoriesExceptNone() const = 0;
};

class IStoreProductIcons {
public:
    virtual ~IStoreProductIcons() = default;
    /// None, and an error in the log, for a product without one.
    virtual std::shared_ptr<const Sprite> Get(EProductName productName) const = 0;
};

class IStoreCategoryIcons {
public:
    virtual ~IStoreCategoryIcons() = default;
    /// An error for a category without one.
    virtual std::shared_ptr<const Sprite> Get(ECategoryType categoryType) const = 0;
};

/// The tabs of the store, in their order.
class IStoreCategoryList {
public:
    virtual ~IStoreCategoryList() = default;
    virtual const std::vector<ECategoryType>& Categories() const = 0;
};
