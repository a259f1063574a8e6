/*
 * Chooses which stretch of water is visible to the player's camera, and works out where the
 * surface cuts the picture so that the part below it can be coloured. The service remembers the
 * stretch it switched to and treats the first other one in the scenes as the location's own. The
 * effect keeps its own copy of the chosen settings, and after each frame it writes area, colour
 * and surface line to the shared render settings. The two halves share no state.
 */
#include "environment/water_effects.h"

#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "world/camera_holders.h"

REGISTER_COMPONENT(WaterDepthTextureGrab)
REGISTER_COMPONENT(UnderWaterPostProcessing)
REGISTER_MATCH_SERVICE(WaterDepthTextureGrabService)

// --- the surface of water ---

void WaterDepthTextureGrab::OnLinked() {
    if (camera_) SetTargetCamera(*camera_);
    else Clear();
}

void WaterDepthTextureGrab::SetTargetCamera(Camera&) {
    if (waterRenderer_) waterRenderer_->Enabled(true);
}

void WaterDepthTextureGrab::Clear() {
    if (waterRenderer_) waterRenderer_->Enabled(false);
}

IWaterDepthTextureGrab* WaterDepthTextureGrabService::Main() const {
    for (auto* grab : scenes_.FindAll<IWaterDepthTextureGrab>())
        if (switched_ != grab) return grab;
    return nullptr;
}

void WaterDepthTextureGrabService::SwitchTo(IWaterDepthTextureGrab& grab) {
    // This must be set before `Main` is called, which skips the stretch stored here. Otherwise
    // `Main` could return the new water itself, and it would be hidden.
    switched_ = grab;
    if (auto* main = Main()) main->Clear();
    if (Camera* camera = camera_.GetCamera()) grab.SetTargetCamera(*camera);
}

bool WaterDepthTextureGrabService::SwitchToMain() {
    // The location's water has to be found while `switched_` is still set, for the same reason.
    auto* main = Main();
    if (switched_) switched_->Clear();
    switched_ = nullptr;
    Camera* camera = camera_.GetCamera();
    if (camera && main) main->SetTargetCamera(*camera);
    // Without a camera the other water is hidden all the same, but the location's own is not shown
    // yet.
    return camera;
}

// --- under water ---

void UnderWaterPostProcessing::SetSettings(const IUnderWaterPostProcessingSettings* settings) {
    const IUnderWaterPostProcessingSettings& chosen = settings ? *settings : defaultSettings_;
    settings_.underWaterMaterial = chosen.UnderWaterMaterial();
    settings_.waterPlaneTransform = chosen.WaterPlaneTransform();
    Enabled(!settings_.IsEmpty());
}

void UnderWaterPostProcessing::OnDisabled() { GetEngine().render.water = {}; }

// The rectangle lies on the ground, so its second axis is the world's z. A lake centred on x 10
// and z 20 that measures 4 by 6 starts at 8 and 17. The settings must not be empty here.
Rect UnderWaterPostProcessing::Area() const {
    constexpr float Endless = 1e6f;
    const Model* lake = settings_.waterPlaneTransform->GetObject().GetInParent<Model>();
    if (!lake) return {-Endless, -Endless, 2 * Endless, 2 * Endless};
    Vector3 corner = lake->GetTransform().TransformPoint(lake->offset) - lake->size / 2;
    return {corner.x, corner.z, lake->size.x, lake->size.z};
}

bool UnderWaterPostProcessing::IsInDryHole() const {
    constexpr float FeetToHead = 1.5f;
    const Transform* head = player_ ? player_->Follow() : nullptr;
    // The test is made at the feet: with the surface at 0, a head at 1.2 puts them at -0.3, which
    // counts as below.
    return head && head->Position().y - FeetToHead <= settings_.waterPlaneTransform->Position().y &&
           !Area().Contains({head->Position().x, head->Position().z});
}

void UnderWaterPostProcessing::AfterFrame() {
    Camera* camera = GetObject().Get<Camera>();
    if (settings_.IsEmpty()) SetSettings(nullptr); // the water is gone
    if (!camera || settings_.IsEmpty()) return;

    if (IsInDryHole()) return OnDisabled();

    // The points where the surface crosses the plane right in front of the camera.
    const Transform& eye = camera->GetTransform();
    Vector3 forward = eye.Forward(), flat = forward.Flat().Normalized();
    Vector3 near = eye.Position() + forward * camera->nearDistance;
    float surface = settings_.waterPlaneTransform->Position().y;
    // Starts from a point on the surface one unit ahead and finds how far to go back along `flat`
    // to reach the near plane. For a level view with a near distance of 0.3 that is 0.7, so the
    // crossing lies 0.3 ahead of the eye. If `approach` is 0 there is nothing to divide by, and -1
    // leads to the branch without a crossing.
    Vector3 origin = eye.Position() + flat;
    origin.y = surface;
    float approach = -flat.Dot(forward), distance = approach == 0 ? -1 : (near - origin).Dot(forward) / approach;

    auto& water = GetEngine().render.water;
    water.area = Area();
    water.color = settings_.underWaterMaterial->color.WithAlpha(settings_.underWaterMaterial->alpha);
    GetEngine().render.globals.Float("WaterSurface", surface);
    // The second point lies one unit to the camera's right, so the line between them tilts when
    // the camera rolls.
    auto from = camera->WorldToViewport(origin - flat * distance),
         to = camera->WorldToViewport(origin - flat * distance + eye.Right());
    if (distance > 0 && from && to) {
        water.from = {from->x, from->y};
        water.to = {to->x, to->y};
    } else { // no crossing: all or none of the picture is under water
        // A line along the top edge puts the whole picture under water, and one along the bottom
        // edge none of it.
        float height = near.y < surface ? 1.f : 0.f;
        water.from = {0, height};
        water.to = {1, height};
    }
}
