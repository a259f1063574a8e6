#pragma once

#include "engine/data/fields.h"
#include "model/records/keys.h"

/// An amount of one of the player's attributes, such as the stamina that it costs to break a lock.
struct PlayerAttributeVo {
    EPlayerAttribute Type{};
    int Value = 0;

    bool operator==(const PlayerAttributeVo&) const = default;
    FIELDS(PlayerAttributeVo, Type, Value)
};
