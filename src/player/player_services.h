// What others ask of the player's body.
#pragma once

#include "engine/math/math.h"

class GameEntity;

class IPlayerMoveService {
public:
    virtual ~IPlayerMoveService() = default;
    /// Reads the stick's direction relative to where the body faces.
    virtual Vector3 GetPlayerVelocity(GameEntity& player, float speed, const Vector3& velocity) = 0;
    /// How far a jump carries the player in this frame, forwards and up. Moves its clock on.
    virtual Vector2 GetPlayerJumpForce(GameEntity& player) = 0;
    /// How far gravity moves the player in this frame; on the ground it presses them down.
    virtual float GetPlayerGravityForce(GameEntity& player) = 0;
    /// Ends the jump when the player has hit something above or below.
    virtual void CheckJumpAction(GameEntity& player) = 0;
};

class IClimbService {
public:
    virtual ~IClimbService() = default;
    /// Whether the top of the ladder is near enough to climb over it.
    virtual bool CanClimbOn(GameEntity& player, GameEntity& ladder) = 0;
    /// Puts the climber on the ladder's axis.
    virtual void StayOnLadder(GameEntity& climber, GameEntity& ladder) = 0;
};

/// Ends whatever the player is doing: building, climbing, swimming, driving, an attack.
class ILettingGoService {
public:
    virtual ~ILettingGoService() = default;
    virtual void LetGo() = 0;
};

class IPlayerRespawnPointService {
public:
    virtual ~IPlayerRespawnPointService() = default;
    virtual void MovePlayerToDefaultRespawnPoint() = 0;
    virtual void MovePlayerToClosestRespawnPoint() = 0;
    /// Takes effect at once, also for the view.
    virtual void SetPlayerPosition(const Vector3& position) = 0;
};

/// Brings a dead player back; each match mode has its own way.
class IGameReviveService {
public:
    virtual ~IGameReviveService() = default;
    virtual void Revive() = 0;
};

/// A player who was knocked down gets up after enough taps.
class IPlayerSecondBreathService {
public:
    virtual ~IPlayerSecondBreathService() = default;
    virtual int ClicksOnButton() const = 0;
    virtual void ClicksOnButton(int clicks) = 0;
};
