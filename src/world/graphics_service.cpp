/*
 * Applies the graphics choices straight to the render settings and the virtual cameras and keeps
 * no copy of them, so each getter reports what is in force.
 */
#include "world/graphics_service.h"

#include "camera/camera_rig.h"
#include "engine/container/named_services.h"
#include "engine/render/render_settings.h"
#include "world/camera_holders.h"

namespace {

struct GraphicsService final : Implements<IGraphicsService> {
    GraphicsService() : shadow_(Picture::Sun().shadow) {}

    bool ShadowEnabled() const override { return render_.sun.shadow > 0; }
    // Puts back the strength that the sun had when the service was made: with 0.8, switching off
    // and on gives 0 and then 0.8.
    void ShadowEnabled(bool enabled) override { render_.sun.shadow = enabled ? shadow_ : 0; }
    int AntiAliasing() const override { return render_.samples; }
    void AntiAliasing(int samples) override { render_.samples = samples; }
    float ViewDistance() const override {
        auto cameras = camera_.VirtualCameras();
        // The first camera speaks for all, as the setter gives them one distance; without cameras
        // the answer is 0.
        return cameras.empty() ? 0 : cameras.front()->farDistance;
    }
    void ViewDistance(float distance) override {
        for (VirtualCamera* camera : camera_.VirtualCameras()) camera->farDistance = distance;
    }

    IPlayerCameraHolder& camera_ = Need();
    RenderSettings& render_ = Need();
    const float shadow_; // strength of shadows
};
REGISTER_MATCH_SERVICE(GraphicsService)

} // namespace
