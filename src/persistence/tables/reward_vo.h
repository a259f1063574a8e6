/*
 * A plain table record for one reward, compared by value and open to the JSON reader through
 * FIELDS.
 */
#pragma once

#include "engine/data/fields.h"
#include "persistence/tables/keys.h"

struct RewardVo {
    ERewardType rewardType{};
    EObjectType objectType{}; // for a reward of objects
    int amount = 0;

    bool operator==(const RewardVo&) const = default;
    FIELDS(RewardVo, rewardType, objectType, amount)
};
