/*
 * Controls the fog that the renderer draws for a camera. The service looks for a fog effect in the
 * scenes and passes calls on to it. The effect keeps its own copy of the settings, and each change
 * ends in Show(), which writes the whole state to the renderer. The blends work through the same
 * setters, one step at a time, and need no access to the renderer.
 */
#include "environment/fog.h"

#include "engine/container/named_services.h"
#include "engine/ecs/system.h"
#include "engine/engine.h"
#include "model/game_ecs_systems.h"
#include "world/location_parts.h"

REGISTER_COMPONENT(CameraFogPostEffect)
REGISTER_MATCH_SERVICE(FogService)

static ICameraFogService* FogIn(const Scenes& scenes) {
    auto& [all] = scenes.KnownOf<ICameraFogService>(); // cached, because this runs ten times a second
    return all.empty() ? nullptr : all.front();
}

// Nothing is remembered here: when the answer is false, the caller has to ask again once a camera
// exists.
bool FogService::SetEnabled(bool enabled) {
    auto* fog = FogIn(scenes_);
    if (fog) fog->Enabled(enabled);
    return fog;
}

bool FogService::SetFog(const IFogSettings& settings) {
    auto* fog = FogIn(scenes_);
    if (fog) fog->SetFog(&settings);
    return fog;
}

// --- the effect ---

void CameraFogPostEffect::Show() {
    auto& drawn = GetEngine().render.fog;
    // All three have to hold. Otherwise the strength becomes 0, while colours and distances are
    // still written.
    bool isOn = IsActive() && isWanted_ && isConfigured_;
    auto& [upColor, downColor, depthStrength] = fog_.materialSettings;
    drawn.color = upColor;
    drawn.deepColor = downColor;
    drawn.strength = isOn ? depthStrength : 0;
    drawn.top = fog_.topPosition.y;
    // Keeps both distances above zero, even if the settings hold 0.
    drawn.edge = std::max(fog_.distanceSettings.diffusionDistance, 0.01f);
    drawn.depth = std::max(fog_.distanceSettings.downDistance, 0.01f);
}

void CameraFogPostEffect::Enabled(bool enabled) {
    isWanted_ = enabled;
    Show();
}

// Like the setters for distance and top, this leaves isConfigured_ alone. The values are stored,
// but no fog shows before SetFog() has received settings.
void CameraFogPostEffect::MaterialSettings(const FogMaterialSettings& settings) {
    fog_.materialSettings = settings;
    Show();
}

void CameraFogPostEffect::DistanceSettings(const FogDistanceSettings& settings) {
    fog_.distanceSettings = settings;
    Show();
}

void CameraFogPostEffect::TopPosition(const Vector3& position) {
    fog_.topPosition = position;
    Show();
}

void CameraFogPostEffect::SetFog(const IFogSettings* settings) {
    // Null clears just this flag. The old values stay and can still be read, for instance as the
    // start of a blend.
    isConfigured_ = settings;
    if (settings) {
        fog_.materialSettings = settings->MaterialSettings();
        fog_.distanceSettings = settings->DistanceSettings();
        fog_.topPosition = settings->TopPosition();
    }
    Show();
}

// --- blends ---

namespace CameraFogServiceExtensions {

void SetFogWithOffset(ICameraFogService& fog, const IFogSettings& settings, const Vector3& topOffset) {
    fog.SetFog(&settings);
    // Has to follow SetFog(), which replaces the top. A top of 60 with an offset of 5 gives 65,
    // and repeating the call does not add the offset twice.
    fog.TopPosition(fog.TopPosition() + topOffset);
}

// The tweens are tied to an Object, so the cast throws for a fog service that is not one.
static const Object& Effect(const ICameraFogService& fog) { return dynamic_cast<const Object&>(fog); }

Tween DoTopDistance(Tweens& tweens, ICameraFogService& fog, const Vector3& endTopPosition, float duration) {
    return tweens.To(
        Effect(fog), [&fog] { return fog.TopPosition(); }, [&fog](const Vector3& top) { fog.TopPosition(top); },
        endTopPosition, duration);
}

Tween DoMaterialSettings(Tweens& tweens, ICameraFogService& fog, const FogMaterialSettings& end, float duration) {
    // Copies the start now, because each step overwrites the values in the fog. From a strength of
    // 0.4 to 0.8, a part of 0.5 gives 0.6. The fog itself is held by reference.
    return tweens.Start(Effect(fog), duration, [&fog, start = fog.MaterialSettings(), end]() -> Tweens::Step {
        return [&fog, start, end](float part) {
            fog.MaterialSettings({Lerp(start.upColor, end.upColor, part), Lerp(start.downColor, end.downColor, part),
                                  Lerp(start.depthStrength, end.depthStrength, part)});
        };
    });
}

Tween DoDistanceSettings(Tweens& tweens, ICameraFogService& fog, const FogDistanceSettings& end, float duration) {
    return tweens.Start(Effect(fog), duration, [&fog, start = fog.DistanceSettings(), end]() -> Tweens::Step {
        return [&fog, start, end](float part) {
            fog.DistanceSettings({Lerp(start.downDistance, end.downDistance, part),
                                  Lerp(start.diffusionDistance, end.diffusionDistance, part)});
        };
    });
}

Sequence DoSettings(Tweens& tweens, ICameraFogService& fog, const IFogSettings& end, const Vector3& topOffset,
                    float duration) {
    // These blends use the single setters, so a fog without settings stays invisible throughout.
    // The offset raises the final top alone.
    Sequence blend = tweens.Sequence(Effect(fog));
    blend.Append(DoMaterialSettings(tweens, fog, end.MaterialSettings(), duration))
        .Join(DoDistanceSettings(tweens, fog, end.DistanceSettings(), duration))
        .Join(DoTopDistance(tweens, fog, end.TopPosition() + topOffset, duration));
    return blend;
}

} // namespace CameraFogServiceExtensions
