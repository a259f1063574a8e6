#pragma once

#include "engine/interface.h"
#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"

struct VideoOfferVo {
    std::vector<RewardVo> Rewards;
    FIELDS(VideoOfferVo, Rewards)
};

/// The offers after the tutorial.
struct IStartOffersBase : Interface {
    /// Offers for money, shown one after another.
    virtual const std::vector<EProductName>& GetStartOfferProductIds() const = 0;
    /// An offer for players who have bought one of the start offers.
    virtual EProductName GetSpecialOfferProductId() const = 0;
    /// Rewards for watching a video, for players who have bought no start offer.
    virtual const std::vector<VideoOfferVo>& GetVideoOffers() const = 0;
};

struct IStartOffersService : Interface {
    /// Whether the player has not seen any offers yet.
    virtual bool AreDue() const = 0;
    /// Call it after the tutorial.
    virtual void Display() = 0;
};

// The windows that show the offers. `Open` fills the window and opens it.

struct IIapPurchaseResourcesViewController : Interface {
    virtual void Open(EProductName product, std::function<void()> success, std::function<void()> cancel,
                      std::vector<EIapSourceType> sources) = 0;
};

struct IResourcesForVideoViewController : Interface {
    virtual void Open(const std::vector<RewardVo>& rewards, std::function<void()> success,
                      std::function<void()> cancel) = 0;
};

/// Tells the player that items have arrived in the inbox.
struct IInboxAddingItemsViewController : Interface {
    /// `onClose` may be empty.
    virtual void Show(std::function<void()> onClose) = 0;
};
