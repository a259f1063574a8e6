/*
 * Makes noises at a position or on an entity, finds one within a radius of a listener, and removes
 * them all. Noises are game entities, which the service tracks as a group.
 */
#pragma once

#include "characters/player/noise_service.h"
#include "engine/container/service.h"
#include "model/game.h"

class INoiseSettingsBase;

class NoiseService final : public Implements<INoiseService> {
public:
    NoiseService(GameContext& game, INoiseSettingsBase& settings);

    GameEntity* GetNoiseInRange(const Vector3& listener, float radius) override;
    void CreateNoise(const Vector3& position, ENoiseType type) override;
    void CreateNoiseOnSource(GameEntity& entity) override;
    void DestroyAllNoise() override;

private:
    GameContext& game_;
    INoiseSettingsBase& settings_;
    Group<GameEntity> noises_;
};
