// Random numbers. Use an `IRandomProvider` for everything random, so that tests can decide the result.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "engine/math/range.h"

#include <random>

struct IRandomProvider : Interface {
    /// A random number from 0 to 1.
    virtual float Value() = 0;
    /// From `min` to `max` − 1. Returns `min` if the range is empty.
    virtual int Range(int min, int max) = 0;
    virtual float Range(float min, float max) = 0;
    /// A random point in the circle of radius 1.
    virtual Vector2 GetNormalizedVector2() = 0;
};

/// Never returns the upper end of a range, except when a float is rounded up to it.
class SystemRandomProvider : public Implements<IRandomProvider> {
public:
    /// The seed of all providers that are made from now on, so that a whole game can be repeated. If unset, the seed is
    /// random.
    static inline std::optional<uint32_t> FirstSeed;
    void Seed(uint32_t seed) { generator_.seed(seed); }

    float Value() override { return static_cast<float>(Bits()) / (1 << 24); }
    int Range(int min, int max) override;
    float Range(float min, float max) override { return min + (max - min) * Value(); }
    Vector2 GetNormalizedVector2() override;

protected:
    /// As many bits as a float can hold exactly.
    uint32_t Bits() { return generator_() >> 8; }

private:
    std::mt19937 generator_{FirstSeed ? *FirstSeed : std::random_device()()};
};

/// The game's own provider. For floats, it can also return the upper end of a range.
class EngineRandomProvider final : public SystemRandomProvider {
public:
    float Value() override { return static_cast<float>(Bits()) / ((1 << 24) - 1); }
};
