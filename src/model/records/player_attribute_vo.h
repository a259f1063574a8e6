// A price in what keeps the player going.
#pragma once

#include "engine/data/fields.h"
#include "model/records/keys.h"

/// An attribute and an amount of it, as other tables name it.
struct PlayerAttributeVo {
    EPlayerAttribute Type{};
    int Value = 0;

    bool operator==(const PlayerAttributeVo&) const = default;
    FIELDS(PlayerAttributeVo, Type, Value)
};
