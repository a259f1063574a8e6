#pragma once

#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"

struct VideoOfferVo {
    std::vector<RewardVo> Rewards;
    FIELDS(VideoOfferVo, Rewards)
};

/// What a player is offered after the tutorial.
class IStartOffersBase {
public:
    virtual ~IStartOffersBase() = default;
    /// For money, one after the other.
    virtual const std::vector<EProductName>& GetStartOfferProductIds() const = 0;
    /// For those who bought one.
    virtual EProductName GetSpecialOfferProductId() const = 0;
    /// For a video, for those who did not.
    virtual const std::vector<VideoOfferVo>& GetVideoOffers() const = 0;
};

class IStartOffersService {
public:
    virtual ~IStartOffersService() = default;
    /// The player has not seen any yet.
    virtual bool AreDue() const = 0;
    /// He has finished the tutorial.
    virtual void Display() = 0;
};

// The windows that offers need, as their controllers offer them. `Open` fills the window and opens it.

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

/// The note that something has come into the inbox.
class IInboxAddingItemsViewController {
public:
    virtual ~IInboxAddingItemsViewController() = default;
    /// `onClose` may be empty.
    virtual void Show(std::function<void()> onClose) = 0;
};
