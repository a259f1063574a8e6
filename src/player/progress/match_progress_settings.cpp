/*
 * Holds the level table for the level calculator and checks that it has rows and that their limits
 * ascend.
 */
#include "player/progress/match_progress_settings.h"

#include "model/tables/tables.h"

namespace {

struct PlayerXpProgressionVo final : IPlayerXpProgressionVo {
    std::vector<PlayerLevelProgression> playerXpProgressions;

    const std::vector<PlayerLevelProgression>& PlayerXpProgressions() const override { return playerXpProgressions; }

    void Check(TableCheck& check) const {
        check.Expect(!playerXpProgressions.empty(), "there are no levels");
        // Neighbouring limits must differ by at least 2: after a level that ends at 100, the next
        // may end at 102, but not at 101.
        for (size_t i = 1; i < playerXpProgressions.size(); i++)
            check.Expect(playerXpProgressions[i - 1].XpToNextLevel + 1 < playerXpProgressions[i].XpToNextLevel,
                         "level {0} ends too early", playerXpProgressions[i].PlayerLevel);
    }

    FIELDS(PlayerXpProgressionVo, playerXpProgressions)
};

} // namespace

REGISTER_TABLE(IPlayerXpProgressionVo, PlayerXpProgressionVo)
