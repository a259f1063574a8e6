#pragma once

#include "engine/interface.h"
#include "engine/math/math.h"

class GameEntity;

struct IPlayerMoveService : Interface {
    /// The velocity is relative to the direction in which the body faces.
    virtual Vector3 GetPlayerVelocity(GameEntity& player, float speed, const Vector3& velocity) = 0;
    /// Returns how far a jump moves the player in a frame of 1/30 s, forwards and up. Also advances the time of the
    /// jump.
    virtual Vector2 GetPlayerJumpForce(GameEntity& player) = 0;
    /// Returns how far gravity moves the player in this frame. On the ground it presses them down.
    virtual float GetPlayerGravityForce(GameEntity& player) = 0;
    /// Ends the jump if the player has hit something above or below.
    virtual void CheckJumpAction(GameEntity& player) = 0;
};

struct IClimbService : Interface {
    /// Whether the player is near enough to the top of the ladder to climb over it.
    virtual bool CanClimbOn(GameEntity& player, GameEntity& ladder) = 0;
    /// Moves the climber to the ladder's axis.
    virtual void StayOnLadder(GameEntity& climber, GameEntity& ladder) = 0;
};

/// Ends anything that the player is doing: building, climbing, swimming, driving, attacking.
struct ILettingGoService : Interface {
    virtual void LetGo() = 0;
};

struct IPlayerRespawnPointService : Interface {
    virtual void MovePlayerToDefaultRespawnPoint() = 0;
    virtual void MovePlayerToClosestRespawnPoint() = 0;
    /// Takes effect at once, even for the view.
    virtual void SetPlayerPosition(const Vector3& position) = 0;
};

/// Revives a dead player. Each match mode has its own service.
struct IGameReviveService : Interface {
    virtual void Revive() = 0;
};

/// A player who was knocked down gets up again after enough taps.
struct IPlayerSecondBreathService : Interface {
    virtual int ClicksOnButton() const = 0;
    virtual void ClicksOnButton(int clicks) = 0;
};
