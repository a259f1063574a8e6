// How the player goes up and down ladders.
#pragma once

#include "characters/player/player_services.h"
#include "engine/container/service.h"
#include "persistence/tables/player_settings.h"

class ClimbService final : public Implements<IClimbService> {
public:
    explicit ClimbService(IClimbingSettingsBase& settings) : settings_(settings) {}

    bool CanClimbOn(GameEntity& player, GameEntity& ladder) override;
    void StayOnLadder(GameEntity& climber, GameEntity& ladder) override;

private:
    // Only a reference, so the settings must outlive the service. Nothing about a climb is stored
    // here: player and ladder come with each call.
    IClimbingSettingsBase& settings_;
};
