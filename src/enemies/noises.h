#pragma once

#include "engine/interface.h"
#include "engine/math/math.h"
#include "model/records/keys.h"

class GameEntity;

struct INoiseService : Interface {
    /// Returns the noise with the smallest radius that can be heard from `listener`. Null if there is none.
    virtual GameEntity* GetNoiseInRange(const Vector3& listener, float radius) = 0;
    virtual void CreateNoise(const Vector3& position, ENoiseType type) = 0;
    /// Does nothing if the entity is not a source of noise.
    virtual void CreateNoiseOnSource(GameEntity& entity) = 0;
    /// Ends all noises. Their sources stay.
    virtual void DestroyAllNoise() = 0;
};
