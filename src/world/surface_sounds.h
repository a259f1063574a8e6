// Footsteps that match the ground.
#pragma once

#include "engine/animation/animator.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "model/records/keys.h"
#include "world/sound_fx_helper.h"

class GameEntity;

/// Put this on a trigger. It says which surface is inside.
class SurfaceTypeTrigger final : public Component {
public:
    ESurfaceType surfaceType{};
    DERIVED_FIELDS(SurfaceTypeTrigger, Component, surfaceType)
};

/// Finds the surface on which a character stands. Place it beside the character's collider. Triggers do not notice
/// enemies, so for an enemy the surface is looked up at each call.
class SurfaceReceiver final : public Component, public ITriggerListener {
public:
    ESurfaceType CurrentSurfaceType() const;
    void CurrentSurfaceType(ESurfaceType type) { current_ = type; }

    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;
    /// If the character is still inside another trigger, that one reports itself in the next step.
    void OnTriggerExit(Collider&) override { current_ = ESurfaceType::Ground; }

    DERIVED_FIELDS(SurfaceReceiver, Component, )

private:
    ESurfaceType current_{};
};

/// Plays footsteps. Put this beside a character's animator, whose clips call it when a foot comes down.
class FootstepHandler final : public Component, public IClipEventReceiver {
public:
    using GetClip = std::function<AudioClip(ESurfaceType)>;
    /// Without an entity, no steps are heard.
    void Init(GameEntity* entity, ISoundFxHelper& sounds, SurfaceReceiver* surface, GetClip getClip);
    bool OnClipEvent(std::string_view method, int value) override;

    DERIVED_FIELDS(FootstepHandler, Component, )

private:
    void PlayFootstep();

    GameEntity* entity_ = nullptr;
    Subscription destroyed_;
    ISoundFxHelper* sounds_ = nullptr;
    Ref<SurfaceReceiver> surface_;
    GetClip getClip_;
};
