#include "player/progress/match_progress_settings.h"

#include "model/tables/tables.h"

namespace {

class PlayerXpProgressionVo final : public IPlayerXpProgressionVo {
    std::vector<PlayerLevelProgression> playerXpProgressions;

public:
    const std::vector<PlayerLevelProgression>& PlayerXpProgressions() const override { return playerXpProgressions; }

    void Check(TableCheck& check) const {
        check.Expect(!playerXpProgressions.empty(), "there are no levels");
        for (size_t i = 1; i < playerXpProgressions.size(); i++)
            check.Expect(playerXpProgressions[i - 1].XpToNextLevel + 1 < playerXpProgressions[i].XpToNextLevel,
                         "level {0} ends too early", playerXpProgressions[i].PlayerLevel);
    }

    FIELDS(PlayerXpProgressionVo, playerXpProgressions)
};

class PlayerGameRewardVo final : public IPlayerGameRewardVo {
    RewardXpCoefficients xpForFollowersCoeffs, xpForEliminationsCoeffs;
    int coinsPerCapturedFollower = 0, coinsPerElimination = 0;

public:
    const RewardXpCoefficients& XpForFollowersCoeffs() const override { return xpForFollowersCoeffs; }
    const RewardXpCoefficients& XpForEliminationsCoeffs() const override { return xpForEliminationsCoeffs; }
    float CoinsPerCapturedFollower() const override { return static_cast<float>(coinsPerCapturedFollower); }
    float CoinsPerElimination() const override { return static_cast<float>(coinsPerElimination); }

    FIELDS(PlayerGameRewardVo, xpForFollowersCoeffs, xpForEliminationsCoeffs, coinsPerCapturedFollower,
           coinsPerElimination)
};

class ScriptablePopularLevels final : public IPopularLevels {
    float basicSpeed = 0, playerSpeedCoeff = 0;
    std::vector<PopularLevel> popularLevels;

public:
    float BasicSpeed() const override { return basicSpeed; }
    float PlayerSpeedCoeff() const override { return playerSpeedCoeff; }
    const std::vector<PopularLevel>& PopularLevels() const override { return popularLevels; }

    FIELDS(ScriptablePopularLevels, basicSpeed, playerSpeedCoeff, popularLevels)
};

} // namespace

REGISTER_TABLE(IPlayerXpProgressionVo, PlayerXpProgressionVo)
REGISTER_TABLE(IPlayerGameRewardVo, PlayerGameRewardVo)
REGISTER_TABLE(IPopularLevels, ScriptablePopularLevels)
