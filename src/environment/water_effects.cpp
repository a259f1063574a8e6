#include "environment/water_effects.h"

#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "world/camera_holders.h"

REGISTER_COMPONENT(WaterDepthTextureGrab)
REGISTER_COMPONENT(UnderWaterPostProcessing)
REGISTER_SERVICE(WaterDepthTextureGrabService)

// --- the surface ---

void WaterDepthTextureGrab::OnLinked() {
    if (camera_) SetTargetCamera(*camera_);
    else Clear();
}

void WaterDepthTextureGrab::SetTargetCamera(Camera& camera) {
    target_ = camera;
    if (waterRenderer_) waterRenderer_->Enabled(true);
}

void WaterDepthTextureGrab::Clear() {
    target_ = nullptr;
    if (waterRenderer_) waterRenderer_->Enabled(false);
}

IWaterDepthTextureGrab* WaterDepthTextureGrabService::Main() const {
    for (auto* grab : scenes_.FindAll<IWaterDepthTextureGrab>())
        if (switched_ != grab) return grab;
    return nullptr;
}

void WaterDepthTextureGrabService::SwitchTo(IWaterDepthTextureGrab& grab) {
    switched_ = grab;
    if (auto* main = Main()) main->Clear();
    if (Camera* camera = camera_.GetCamera()) grab.SetTargetCamera(*camera);
}

bool WaterDepthTextureGrabService::SwitchToMain() {
    auto* main = Main();
    if (switched_) switched_->Clear();
    switched_ = nullptr;
    Camera* camera = camera_.GetCamera();
    if (camera && main) main->SetTargetCamera(*camera);
    return camera;
}

// --- below it ---

void UnderWaterPostProcessing::SetSettings(const IUnderWaterPosyProcessingSettings* settings) {
    const IUnderWaterPosyProcessingSettings& chosen = settings ? *settings : defaultSettings_;
    settings_.underWaterMaterial = chosen.UnderWaterMaterial();
    settings_.waterPlaneTransform = chosen.WaterPlaneTransform();
    Enabled(!settings_.IsEmpty());
}

void UnderWaterPostProcessing::OnDisabled() { GetEngine().render.water = {}; }

bool UnderWaterPostProcessing::IsInDryHole() const {
    constexpr float FeetToHead = 1.5f;
    const Transform &surface = *settings_.waterPlaneTransform, *head = player_ ? player_->Follow() : nullptr;
    const Model* lake = surface.GetObject().GetInParent<Model>();
    if (!head || !lake || head->Position().y - FeetToHead > surface.Position().y) return false;
    Vector3 off = head->Position() - lake->GetTransform().TransformPoint(lake->offset);
    return std::abs(off.x) > lake->size.x / 2 || std::abs(off.z) > lake->size.z / 2;
}

void UnderWaterPostProcessing::AfterFrame() {
    Camera* camera = GetObject().Get<Camera>();
    if (settings_.IsEmpty()) SetSettings(nullptr); // the water is gone
    if (!camera || settings_.IsEmpty()) return;

    if (IsInDryHole()) return OnDisabled();

    // Where the surface crosses the plane right before the eye.
    const Transform& eye = camera->GetTransform();
    Vector3 forward = eye.Forward(), flat = Vector3{forward.x, 0, forward.z}.Normalized();
    Vector3 near = eye.Position() + forward * camera->nearDistance;
    float surface = settings_.waterPlaneTransform->Position().y;
    Vector3 origin = eye.Position() + flat;
    origin.y = surface;
    float approach = -flat.Dot(forward), distance = approach == 0 ? -1 : (near - origin).Dot(forward) / approach;

    auto& water = GetEngine().render.water;
    water.color = settings_.underWaterMaterial->color.WithAlpha(settings_.underWaterMaterial->alpha);
    GetEngine().render.globals.Float("WaterSurface", surface);
    auto from = camera->WorldToViewport(origin - flat * distance),
         to = camera->WorldToViewport(origin - flat * distance + eye.Right());
    if (distance > 0 && from && to) {
        water.from = {from->x, from->y};
        water.to = {to->x, to->y};
    } else { // it crosses nothing: all or none of the picture is under water
        float height = near.y < surface ? 1.f : 0.f;
        water.from = {0, height};
        water.to = {1, height};
    }
}
