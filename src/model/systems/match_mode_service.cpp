/*
 * Stores the chosen mode as a number in the player preferences and decides which systems join a
 * match. A missing entry reads as Regular.
 */
#include "model/systems/match_mode_service.h"

static constexpr const char* MatchModeKey = "MatchMode";

EMatchMode MatchModeService::CurrentMode() const {
    auto mode = static_cast<EMatchMode>(playerPrefs_.GetValue(MatchModeKey, static_cast<int>(EMatchMode::Regular)));
    return mode == EMatchMode::Waves ? mode : EMatchMode::Regular; // even if the file contains an unknown value
}

void MatchModeService::SetMode(EMatchMode mode) {
    playerPrefs_.SetValue(MatchModeKey, static_cast<int>(mode));
    playerPrefs_.Save();
}

// A system marked Waves is left out of a Regular match, and the reverse. Other marks join both
// modes.
bool TakesPart(const GameSystem& system, EMatchMode mode) {
    switch (system.mark) {
    case ESystemMark::Regular: return mode == EMatchMode::Regular;
    case ESystemMark::Waves: return mode == EMatchMode::Waves;
    default: return true;
    }
}
