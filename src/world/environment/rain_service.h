/*
 * An interface to read and change the rain: whether it may start, whether it falls, and when its
 * state was last set at random.
 */
#pragma once

class IRainService {
public:
    virtual ~IRainService() = default;
    virtual bool CanStartRain() const = 0;
    virtual void CanStartRain(bool canStart) = 0;
    virtual bool HasRain() const = 0;
    /// In game seconds, as below.
    virtual int RainStartTime() const = 0;
    virtual int LastTimeOfSettingRandomRainState() const = 0;
    virtual void SetRandomRainState(float chance) = 0;
    virtual void SetRainState(bool rains) = 0;
};
