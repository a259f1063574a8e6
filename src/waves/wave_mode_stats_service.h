// The player's best results in the wave mode. They are kept after the match.
#pragma once

#include "engine/interface.h"
#include "model/records/wave_mode_stats.h"

struct StatsWithTotalScore {
    int totalScore = 0;
    WaveModeStats value;

    /// Calculates the score of one match.
    static StatsWithTotalScore Of(const WaveModeStats& match) {
        return {match.wavesCompleted * 1000 + match.zomsKilled * 3 + match.damageDealt, match};
    }

    /// Returns the better result for each value, so the values can come from different matches.
    StatsWithTotalScore TakeBetterParams(const StatsWithTotalScore& other) const {
        return {std::max(totalScore, other.totalScore),
                {std::max(value.wavesCompleted, other.value.wavesCompleted),
                 std::max(value.damageDealt, other.value.damageDealt),
                 std::max(value.zomsKilled, other.value.zomsKilled)}};
    }

    bool operator==(const StatsWithTotalScore&) const = default;
    FIELDS(StatsWithTotalScore, totalScore, value)
};

struct IWaveModeStatsService : Interface {
    /// Returns zeros before the first match.
    virtual StatsWithTotalScore LoadStats() = 0;
    virtual void SaveStats(const StatsWithTotalScore& bestStats) = 0;
};
