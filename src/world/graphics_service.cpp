#include "world/graphics_service.h"

#include "engine/container/named_services.h"
#include "engine/render/render_settings.h"
#include "engine/scene/camera_rig.h"
#include "world/camera_holders.h"

GraphicsService::GraphicsService() : shadow_(Picture::Sun().shadow) {}

bool GraphicsService::ShadowEnabled() const { return render_.sun.shadow > 0; }
void GraphicsService::ShadowEnabled(bool enabled) { render_.sun.shadow = enabled ? shadow_ : 0; }

int GraphicsService::AntiAliasing() const { return render_.samples; }
void GraphicsService::AntiAliasing(int samples) { render_.samples = samples; }

float GraphicsService::ViewDistance() const {
    auto cameras = camera_.VirtualCameras();
    return cameras.empty() ? 0 : cameras.front()->farDistance;
}
void GraphicsService::ViewDistance(float distance) {
    for (VirtualCamera* camera : camera_.VirtualCameras()) camera->farDistance = distance;
}

REGISTER_SERVICE(GraphicsService)
