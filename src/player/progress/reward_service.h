// Gives the player what they have bought or earned.
#pragma once

#include "engine/interface.h"
#include "model/records/purchase_types.h"
#include "model/records/reward_vo.h"

struct IRewardService : Interface {
    virtual void Collect(const RewardVo& reward, ERewardClaimSourceType source) = 0;
};

/// Gives one type of reward.
struct IRewardResolver : Interface {
    /// Returns false if the reward is of another type.
    virtual bool Resolve(const RewardVo& reward, ERewardClaimSourceType source) = 0;
};
