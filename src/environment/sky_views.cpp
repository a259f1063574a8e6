/*
 * Turns the state of sun and cloud entities into render settings. The views pass on rotation and
 * radius when they are told of them, while the standing sun needs no entity and writes its own
 * settings. For clouds, one overcast value from 0 to 1 drives both the sky and the amount of rain,
 * and new drops have their lives cut to end where they land.
 */
#include "environment/sky_views.h"

#include "engine/engine.h"
#include "engine/tween/scene_tweens.h"
#include "model/game.h"

REGISTER_COMPONENT(SunView)
REGISTER_COMPONENT(CloudsView)
REGISTER_COMPONENT(StandingSun)

void SunView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    // The entity may already have a radius when it is linked, so it is applied at once.
    if (entity.hasRadius()) OnRadius(entity, entity.radius());
}

void SunView::OnRotation(GameEntity& entity, Quaternion value) {
    ObjectView::OnRotation(entity, value);
    GetEngine().render.sun.direction = Quaternion::Euler(lean_) * GetTransform().Forward();
}

void SunView::OnRadius(GameEntity&, float value) { GetEngine().render.sun.strength = value; }

/// Sets everything in each frame, because a match that ends behind the menu clears the mist.
void StandingSun::Frame() {
    auto& render = GetEngine().render;
    render.sun.direction = Quaternion::Euler(height, turn, 0) * Vector3::Forward();
    render.sun.strength = 1;
    // This resets the whole sky, so it must come before the clouds are set.
    render.sky = {}; // without the weather of the last location
    render.sky.clouds = clouds;
    render.sky.cloudTurn = cloudTurn;
    render.fog = {{}, {}, mist, 80, 70, 1};
}

void CloudsView::OnLink(GameEntity& entity) {
    ObjectView::OnLink(entity);
    // Drops the callbacks of an earlier link, so that they don't pile up with the new ones.
    falling_.Clear();
    for (auto& rain : rain_) falling_ += rain->OnUpdate([this](std::vector<Particle>& drops) { Land(drops); });
    bool rains = entity.hasClouds() && entity.clouds().RainEnabled;
    // Weather that is there at the link shows at once, without gathering.
    SetOvercast(rains ? 1 : 0);
    if (rains) OnClouds(entity, true);
}

void CloudsView::OnRotation(GameEntity& entity, Quaternion value) {
    ObjectView::OnRotation(entity, value);
    GetEngine().render.sky.cloudTurn = GetTransform().EulerAngles().y;
}

void CloudsView::Land(std::vector<Particle>& drops) {
    static const uint32_t Solid = Layers::Mask({"Default", "Floor", "Interactable", "Ground", "Train"});
    const RenderSettings& render = GetEngine().render;
    bool hasWater = render.water.color.a > 0;
    float surface = render.globals.Float("WaterSurface");
    for (Particle& drop : drops) {
        if (drop.age > GetEngine().clock.DeltaTime()) continue; // only in the first frame of a drop
        if (hasWater)
            drop.lifetime =
                std::min(drop.lifetime, drop.age + std::max(drop.position.y - drop.size / 2 - surface, 0.f) /
                                                       drop.velocity.Magnitude());
        RaycastHit hit;
        if (!GetEngine().physics.Raycast(drop.position, -Vector3::Up(), hit, 20, Solid, Triggers::Ignore)) continue;
        // The earliest end wins: water, ground or the drop's own lifetime. A new drop of size 1
        // that is 10 metres up and falls at 19 metres a second lands after 9.5 / 19 = 0.5 seconds.
        drop.lifetime =
            std::min(drop.lifetime, drop.age + std::max(hit.distance - drop.size / 2, 0.f) / drop.velocity.Magnitude());
    }
}

void CloudsView::SetOvercast(float overcast) {
    auto& sky = GetEngine().render.sky;
    sky.overcast = overcast;
    sky.clouds = Lerp(fairWeather_, 1, overcast);
    // Squared, so rain lags behind the clouds: at an overcast of 0.5, the share is 0.25.
    for (auto& rain : rain_) rain->share = overcast * overcast;
}

void CloudsView::OnClouds(GameEntity&, bool rainEnabled) {
    if (rainEnabled)
        for (auto& rain : rain_) rain->Play();
    // Two tweens at once would both set the overcast.
    gathering_.Kill();
    gathering_ = ComponentTween(
        *this, [this] { return GetEngine().render.sky.overcast; }, [this](float overcast) { SetOvercast(overcast); },
        rainEnabled ? 1.f : 0.f, gatherTime_);
    // Rain stops only when the sky has cleared; until then its share shrinks with the overcast.
    if (!rainEnabled)
        gathering_.OnComplete([this] {
            for (auto& rain : rain_) rain->Stop();
        });
}
