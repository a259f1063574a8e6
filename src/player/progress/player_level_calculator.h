// Finds the level for an amount of experience, using the table of match progress.
#pragma once

#include "engine/container/service.h"
#include "player/progress/match_progress_settings.h"

struct IPlayerLevelCalculator : Interface {
    virtual int CalcCurrentPlayerLevelByXp(int xp) const = 0;
    /// From 0 to 1, in hundredths.
    virtual float CalcPlayerLevelProgress(int xp) const = 0;
};

class PlayerLevelCalculator final : public Implements<IPlayerLevelCalculator> {
public:
    explicit PlayerLevelCalculator(IPlayerXpProgressionVo& progression) : progression_(progression) {}
    int CalcCurrentPlayerLevelByXp(int xp) const override;
    float CalcPlayerLevelProgress(int xp) const override;
    int GetPlayerMinXpByLevel(int playerLevel) const;

private:
    const IPlayerXpProgressionVo& progression_;
};
