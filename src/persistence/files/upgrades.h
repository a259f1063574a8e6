// What becomes of the states that older versions of the game have saved.
#pragma once

#include "engine/files/files.h"
#include "foundation/vzutils/prefs/player_prefs.h"
#include "persistence/records/save_records.h"
#include "persistence/tables/player_settings.h"

// A field that the version did not have yet is absent, false or empty. These fill in what must be something else, step
// by step: each `if` is a change of the game.

void UpgradeGeneralState(GeneralState& state, const Version& from, const InitialPlayerParameters& parameters, IFiles& files,
                         IPlayerPrefsManager& prefs);
void UpgradeLocationState(LocationState& state, const Version& from);
