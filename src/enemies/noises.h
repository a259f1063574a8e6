// Noises that enemies hear.
#pragma once

#include "engine/math/math.h"
#include "model/records/keys.h"

class GameEntity;

class INoiseService {
public:
    virtual ~INoiseService() = default;
    /// Of the noises that reach a listener who hears that far, the one with the smallest radius; null for silence.
    virtual GameEntity* GetNoiseInRange(const Vector3& listener, float radius) = 0;
    virtual void CreateNoise(const Vector3& position, ENoiseType type) = 0;
    /// Does nothing for what is no source of noise.
    virtual void CreateNoiseOnSource(GameEntity& entity) = 0;
    /// The entities stay.
    virtual void DestroyAllNoise() = 0;
};
