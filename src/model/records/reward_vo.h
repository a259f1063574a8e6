/*
 * Describes one reward, which can be compared field by field and turned into text from the same
 * fields.
 */
#pragma once

#include "model/tables/rows.h"

struct RewardVo {
    ERewardType rewardType{};
    EObjectType objectType{}; // only for rewards of type `Object`
    int amount = 0;

    bool operator==(const RewardVo&) const = default;
    FIELDS(RewardVo, rewardType, objectType, amount)
};
inline std::string ToText(const RewardVo& reward) { return FieldsText(reward); }
