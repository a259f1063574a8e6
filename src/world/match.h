// Services for a match, which is a running game: the frame rate and the sky.
#pragma once

#include "engine/container/service.h"

struct ITimeProvider;

struct FpsData {
    double MinFps = 0, MaxFps = 0, AvgFps = 0;
};

struct IFpsService : Interface {
    virtual float GetFps() const = 0;
    /// Rounded to two decimal places.
    virtual FpsData CalcMatchFpsData(const std::vector<float>& samples) const = 0;
};

class FpsService final : public Implements<IFpsService> {
public:
    float GetFps() const override;
    FpsData CalcMatchFpsData(const std::vector<float>& samples) const override;

private:
    ITimeProvider& time_ = Need();
};

struct ISkyService : Interface {
    /// Throws for an unknown name.
    virtual void SetSky(std::string_view name) = 0;
};
