// How the player walks, jumps and falls.
#pragma once

#include "characters/player/player_services.h"
#include "engine/container/service.h"
#include "engine/ecs/interval_execute_system.h"
#include "persistence/tables/player_settings.h"
#include "ui/hud/player_controls.h"

/// Displacements are for one frame. Those of a jump are added once a frame whatever its length: the game runs at 30 frames
/// a second, and the tables are made for that.
class PlayerMoveService final : public Implements<IPlayerMoveService> {
public:
    PlayerMoveService(IPlayerGameParameters& parameters, IMoveController& controller, ITimeProvider& time)
        : parameters_(parameters), controller_(controller), time_(time) {}

    Vector3 GetPlayerVelocity(GameEntity& player, float speed, const Vector3& velocity) override;
    Vector2 GetPlayerJumpForce(GameEntity& player) override;
    float GetPlayerGravityForce(GameEntity& player) override;
    void CheckJumpAction(GameEntity& player) override;

private:
    float GetGravity(float seconds) const;

    IPlayerGameParameters& parameters_;
    IMoveController& controller_;
    ITimeProvider& time_;
};
