// Progress and rewards of single matches. Only the calculator of the player's level reads them.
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

struct RewardXpCoefficients {
    float A = 0, B = 0, C = 0;
    FIELDS(RewardXpCoefficients, A, B, C)
};
inline std::string ToText(const RewardXpCoefficients& coefficients) { return FieldsText(coefficients); }

class IPlayerGameRewardVo {
public:
    virtual ~IPlayerGameRewardVo() = default;
    virtual const RewardXpCoefficients& XpForFollowersCoeffs() const = 0;
    virtual const RewardXpCoefficients& XpForEliminationsCoeffs() const = 0;
    virtual float CoinsPerCapturedFollower() const = 0;
    virtual float CoinsPerElimination() const = 0;
};

struct PopularLevel {
    int Level = 0, FollowersCount = 0, Mass = 0;
    float Radius = 0, AiSpeedCoeff = 0;
    FIELDS(PopularLevel, (Level, Key()), FollowersCount, Mass, Radius, AiSpeedCoeff)
};
inline std::string ToText(const PopularLevel& level) { return FieldsText(level); }

class IPopularLevels {
public:
    virtual ~IPopularLevels() = default;
    virtual float BasicSpeed() const = 0;
    virtual float PlayerSpeedCoeff() const = 0;
    virtual const std::vector<PopularLevel>& PopularLevels() const = 0;
};
