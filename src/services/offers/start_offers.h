#pragma once

#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"

struct VideoOfferVo {
    std::vector<RewardVo> Rewards;
    FIELDS(VideoOfferVo, Rewards)
};

/// The offers after the tutorial.
class IStartOffersBase {
public:
    virtual ~IStartOffersBase() = default;
    /// Offers for money, shown one after another.
    virtual const std::vector<EProductName>& GetStartOfferProductIds() const = 0;
    /// For players who have bought one of them.
    virtual EProductName GetSpecialOfferProductId() const = 0;
    /// For a video, for players who have not bought one.
    virtual const std::vector<VideoOfferVo>& GetVideoOffers() const = 0;
};

class IStartOffersService {
public:
    virtual ~IStartOffersService() = default;
    /// Whether the player has not seen any offers yet.
    virtual bool AreDue() const = 0;
    /// Call it after the tutorial.
    virtual void Display() = 0;
};

// The windows that show the offers. `Open` fills the window and opens it.

class IIapPurchaseResourcesViewController {
public:
    virtual ~IIapPurchaseResourcesViewController() = default;
    virtual void Open(EProductName product, std::function<void()> success, std::function<void()> cancel,
                      std::vector<EIapSourceType> sources) = 0;
};

class IResourcesForVideoViewController {
public:
    virtual ~IResourcesForVideoViewController() = default;
    virtual void Open(const std::vector<RewardVo>& rewards, std::function<void()> success,
                      std::function<void()> cancel) = 0;
};

/// Tells the player that items have arrived in the inbox.
class IInboxAddingItemsViewController {
public:
    virtual ~IInboxAddingItemsViewController() = default;
    /// `onClose` may be empty.
    virtual void Show(std::function<void()> onClose) = 0;
};
