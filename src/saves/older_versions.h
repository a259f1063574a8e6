// What becomes of the states that older versions of the game have saved.
#pragma once

#include "engine/files/files.h"
#include "engine/files/player_prefs.h"
#include "player/player_settings.h"
#include "saves/save_records.h"

// A field that the version did not have yet is absent, false or empty. These fill in what must be something else, step
// by step: each `if` is a change of the game.

void UpgradeGeneralState(GeneralState& state, const Version& from, const InitialPlayerParameters& parameters,
                         IFiles& files, IPlayerPrefsManager& prefs);
void UpgradeLocationState(LocationState& state, const Version& from);
