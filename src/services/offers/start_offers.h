#pragma once

#include "persistence/tables/reward_vo.h"
#include "services/purchases/purchase_types.h"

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
