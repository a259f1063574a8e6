// Converts states from older versions of the game.
#pragma once

#include "engine/files/files.h"
#include "engine/files/player_prefs.h"
#include "player/player_settings.h"
#include "saves/save_records.h"

// Fields that the old version did not have are absent, false or empty. These functions fill in fields that need another
// value. Each `if` is one change of the game.

void UpgradeGeneralState(GeneralState& state, const Version& from, const InitialPlayerParameters& parameters,
                         IFiles& files, IPlayerPrefsManager& prefs);
void UpgradeLocationState(LocationState& state, const Version& from);
