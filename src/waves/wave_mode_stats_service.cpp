/*
 * Keeps the best results as one JSON text in the player preferences. Saving overwrites the whole
 * record without comparing, so a caller first loads the old one and merges the new match into it,
 * as WaveEndGameSystem does.
 */
#include "waves/wave_mode_stats_service.h"

#include "engine/container/named_services.h"
#include "engine/files/player_prefs.h"
#include "engine/log/log.h"

namespace {

constexpr const char* StatsKey = "wave_mode_stats";

struct WaveModeStatsService final : Implements<IWaveModeStatsService> {
    StatsWithTotalScore LoadStats() override {
        if (!playerPrefs_.HasKey(StatsKey)) return {};
        try {
            return FromJson<StatsWithTotalScore>(Json::Parse(playerPrefs_.GetValue<std::string>(StatsKey), StatsKey),
                                                 StatsKey, false);
        } catch (const DataError& e) { // only logged, as every match must be able to end
            Log::Error("[WaveModeStatsService] {0}", e.what());
            // The caller goes on as if there were no results yet.
            return {};
        }
    }
    void SaveStats(const StatsWithTotalScore& bestStats) override {
        playerPrefs_.SetValue(StatsKey, ToJson(bestStats).Dump());
        playerPrefs_.Save();
    }

    IPlayerPrefsManager& playerPrefs_ = Need();
};
REGISTER_SERVICE(WaveModeStatsService)

} // namespace
