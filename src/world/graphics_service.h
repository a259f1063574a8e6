// What the player can choose for a quicker or a prettier picture.
#pragma once

#include "engine/container/service.h"

class IGraphicsService {
public:
    virtual ~IGraphicsService() = default;
    virtual bool ShadowEnabled() const = 0;
    virtual void ShadowEnabled(bool enabled) = 0;
    /// Samples: 0, 2, 4 or 8.
    virtual int AntiAliasing() const = 0;
    virtual void AntiAliasing(int samples) = 0;
    /// How far the player's cameras see.
    virtual float ViewDistance() const = 0;
    virtual void ViewDistance(float distance) = 0;
};

class IPlayerCameraHolder;
struct RenderSettings;

class GraphicsService final : public Implements<IGraphicsService> {
public:
    GraphicsService();

    bool ShadowEnabled() const override;
    void ShadowEnabled(bool enabled) override;
    int AntiAliasing() const override;
    void AntiAliasing(int samples) override;
    float ViewDistance() const override;
    void ViewDistance(float distance) override;

private:
    IPlayerCameraHolder& camera_ = Need();
    RenderSettings& render_ = Need();
    const float shadow_; // how dark they are
};
