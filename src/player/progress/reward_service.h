// Gives the player what they have bought or earned.
#pragma once

#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"

class IRewardService {
public:
    virtual ~IRewardService() = default;
    virtual void Collect(const RewardVo& reward, ERewardClaimSourceType source) = 0;
};

/// Gives one type of reward.
class IRewardResolver {
public:
    virtual ~IRewardResolver() = default;
    /// Returns false if the reward is of another type.
    virtual bool Resolve(const RewardVo& reward, ERewardClaimSourceType source) = 0;
};
