// Gives the player what he bought or earned.
#pragma once

#include "persistence/tables/reward_vo.h"
#include "services/purchases/purchase_types.h"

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
