// Chance. Whoever leaves something to it takes an `IRandomProvider`, so that a test can decide what comes.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "engine/math/range.h"

#include <random>

class IRandomProvider {
public:
    virtual ~IRandomProvider() = default;
    /// 0 to 1.
    virtual float Value() = 0;
    /// `min` to `max` − 1; `min` if there is nothing between them.
    virtual int Range(int min, int max) = 0;
    virtual float Range(float min, float max) = 0;
    /// A point in the circle of radius 1.
    virtual Vector2 GetNormalizedVector2() = 0;
};

/// Never draws the upper end.
class SystemRandomProvider : public Implements<IRandomProvider> {
public:
    /// Where all begin that are made from now on, so that a whole game goes the same way again. Else chance has it.
    static inline std::optional<uint32_t> FirstSeed;
    /// From now on the same numbers come for the same seed.
    void Seed(uint32_t seed) { generator_.seed(seed); }

    float Value() override { return static_cast<float>(Bits()) / (1 << 24); }
    int Range(int min, int max) override;
    float Range(float min, float max) override { return min + (max - min) * Value(); }
    Vector2 GetNormalizedVector2() override;

protected:
    /// As many as a float holds exactly.
    uint32_t Bits() { return generator_() >> 8; }

private:
    std::mt19937 generator_{FirstSeed ? *FirstSeed : std::random_device()()};
};

/// The game's own: it may also draw the upper end of a range of floats.
class EngineRandomProvider final : public SystemRandomProvider {
public:
    float Value() override { return static_cast<float>(Bits()) / ((1 << 24) - 1); }
};
