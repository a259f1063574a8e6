// Gives the player what he bought or earned.
#pragma once

#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"

class IRewardService {
public:
    virtual ~IRewardService() = default;
    virtual void Collect(const RewardVo& reward, ERewardClaimSourceType source) = 0;
};

/// Grants one kind of reward.
class IRewardResolver {
public:
    virtual ~IRewardResolver() = default;
    /// False if it is of another kind.
    virtual bool Resolve(const RewardVo& reward, ERewardClaimSourceType source) = 0;
};
