// How the player dies, gets up again and comes back.
#pragma once

#include "characters/ai/ai_respawn_service.h"
#include "characters/player/noise_service.h"
#include "characters/player/player_services.h"
#include "engine/container/service.h"
#include "model/game.h"
#include "persistence/tables/player_settings.h"
#include "player/buffs/buff_services.h"
#include "ui/framework/windows_controller.h"

// Only references to these are used below, so declarations are enough here.
class ActionContext;
class AttributeContext;
class AttributeEntity;

class PlayerRespawnPointService final : public Implements<IPlayerRespawnPointService> {
public:
    explicit PlayerRespawnPointService(GameContext& game);

    void MovePlayerToDefaultRespawnPoint() override;
    void MovePlayerToClosestRespawnPoint() override;
    void SetPlayerPosition(const Vector3& position) override;

private:
    GameContext& game_;
    // Members are initialised in the order of their declaration, so the group can be made from
    // `game_` only while it stands below it.
    Group<GameEntity> places_;
};

// Keeps the number of clicks and gives the second breath. The constructor and the getter do
// nothing but store and return, so `ActivateSecondBreath`, which is private, can be reached only
// through the setter.
class PlayerSecondBreathService final : public Implements<IPlayerSecondBreathService> {
public:
    PlayerSecondBreathService(GameContext& game, AttributeContext& attribute, IChangeHealthBuffFactory& buffFactory,
                              IApplyOrRemoveBuffService& buffs, ISecondBreathSettingsBase& settings)
        : game_(game), attribute_(attribute), buffFactory_(buffFactory), buffs_(buffs), settings_(settings) {}

    int ClicksOnButton() const override { return clicks_; }
    void ClicksOnButton(int clicks) override;

private:
    void ActivateSecondBreath();

    GameContext& game_;
    AttributeContext& attribute_;
    IChangeHealthBuffFactory& buffFactory_;
    IApplyOrRemoveBuffService& buffs_;
    ISecondBreathSettingsBase& settings_;
    // Belongs to the service and not to the player's entity, so replacing that entity does not by
    // itself set the count back to 0.
    int clicks_ = 0;
};

/// For regular matches.
class GameReviveService final : public Implements<IGameReviveService> {
public:
    GameReviveService(GameContext& game, AttributeContext& attribute, IPlayerRespawnPointService& respawnPoints, IWindowsController& windows,
                      INoiseService& noises, IAiRespawnService& enemies, ActionContext& action);

    // Takes no player, so the one to revive has to be found through the members below.
    void Revive() override;

private:
    void ResetPlayer();

    // The services and contexts are held by reference and must outlive this object; only the group
    // is a member by value.
    GameContext& game_;
    AttributeContext& attribute_;
    IPlayerRespawnPointService& respawnPoints_;
    IWindowsController& windows_;
    INoiseService& noises_;
    IAiRespawnService& enemies_;
    ActionContext& action_;
    Group<GameEntity> usables_;
};
