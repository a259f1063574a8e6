/*
 * Holds the state of the rain behind an interface, so that callers can ask about it and switch it
 * without knowing the clouds. The queries only read stored fields and change nothing.
 */
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/group.h"

struct IRainService : Interface {
    virtual bool CanStartRain() const = 0;
    virtual void CanStartRain(bool canStart) = 0;
    virtual bool HasRain() const = 0;
    /// Returns game seconds, like the next function.
    virtual int RainStartTime() const = 0;
    virtual int LastTimeOfSettingRandomRainState() const = 0;
    virtual void SetRandomRainState(float chance) = 0;
    virtual void SetRainState(bool rains) = 0;
};

class EnvironmentContext;
class GameContext;
class GameEntity;
struct IRandomProvider;

/// Notifies the clouds when rain starts or stops.
class RainService final : public Implements<IRainService> {
public:
    RainService(GameContext& game, EnvironmentContext& environment, IRandomProvider& random);

    bool CanStartRain() const override { return canStartRain_; }
    // Stores the permission and nothing else: rain that already falls goes on.
    void CanStartRain(bool canStart) override { canStartRain_ = canStart; }
    bool HasRain() const override { return hasRain_; }
    int RainStartTime() const override { return rainStartTime_; }
    int LastTimeOfSettingRandomRainState() const override { return lastTimeOfSettingRandomRainState_; }
    void SetRandomRainState(float chance) override;
    void SetRainState(bool rains) override;

private:
    int Now() const;

    Group<GameEntity> clouds_;
    EnvironmentContext& environment_;
    IRandomProvider& random_;
    // At first rain may start, but none falls.
    bool canStartRain_ = true, hasRain_ = false;
    // Both start at 0, so 0 can also mean that nothing has been set yet.
    int rainStartTime_ = 0, lastTimeOfSettingRandomRainState_ = 0;
};
