/*
 * Turns experience into a level and the progress within it; the first row with a higher limit
 * wins, so the rows must be in ascending order.
 */
#include "player/progress/player_level_calculator.h"

int PlayerLevelCalculator::CalcCurrentPlayerLevelByXp(int xp) const {
    auto& rows = progression_.PlayerXpProgressions();
    for (auto& row : rows)
        if (xp < row.XpToNextLevel) return row.PlayerLevel;
    return rows.empty() ? 0 : rows.back().PlayerLevel;
}

int PlayerLevelCalculator::GetPlayerMinXpByLevel(int playerLevel) const {
    for (auto& row : progression_.PlayerXpProgressions())
        if (row.PlayerLevel + 1 == playerLevel) return row.XpToNextLevel;
    return 0;
}

float PlayerLevelCalculator::CalcPlayerLevelProgress(int xp) const {
    int level = CalcCurrentPlayerLevelByXp(xp);
    // With limits 100 and 250, level 2 spans 100 to 249, so 175 gives 75 / 149, rounded to 0.5.
    int min = GetPlayerMinXpByLevel(level), last = GetPlayerMinXpByLevel(level + 1) - 1;
    if (last == min) return 0; // a level with a single point has no progress
    double whole = 0;
    double part = std::modf(static_cast<float>(xp - min) / static_cast<float>(last - min), &whole);
    return static_cast<float>(std::nearbyint(part * 100) / 100);
}
