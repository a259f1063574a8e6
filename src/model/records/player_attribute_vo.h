// A price in one of the player's attributes.
#pragma once

#include "engine/data/fields.h"
#include "model/records/keys.h"

/// An amount of an attribute, for use in other tables.
struct PlayerAttributeVo {
    EPlayerAttribute Type{};
    int Value = 0;

    bool operator==(const PlayerAttributeVo&) const = default;
    FIELDS(PlayerAttributeVo, Type, Value)
};
