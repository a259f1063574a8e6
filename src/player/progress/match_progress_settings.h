// Levels and the experience that they need. Only used by the calculator of the player's level.
#pragma once

#include "engine/interface.h"
#include "model/tables/rows.h"

struct PlayerLevelProgression {
    int PlayerLevel = 0;
    int XpToNextLevel = 0; // the experience at which the level ends
    FIELDS(PlayerLevelProgression, (PlayerLevel, Key()), XpToNextLevel)
};
inline std::string ToText(const PlayerLevelProgression& row) { return FieldsText(row); }

struct IPlayerXpProgressionVo : Interface {
    /// In ascending order.
    virtual const std::vector<PlayerLevelProgression>& PlayerXpProgressions() const = 0;
};
