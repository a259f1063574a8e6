// The levels that an amount of experience stands for. Only the calculator of the player's level reads them.
#pragma once

#include "model/tables/rows.h"

struct PlayerLevelProgression {
    int PlayerLevel = 0;
    int XpToNextLevel = 0; // the experience at which the level ends
    FIELDS(PlayerLevelProgression, (PlayerLevel, Key()), XpToNextLevel)
};
inline std::string ToText(const PlayerLevelProgression& row) { return FieldsText(row); }

class IPlayerXpProgressionVo {
public:
    virtual ~IPlayerXpProgressionVo() = default;
    /// In rising order.
    virtual const std::vector<PlayerLevelProgression>& PlayerXpProgressions() const = 0;
};
