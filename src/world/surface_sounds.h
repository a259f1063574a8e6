// Steps sound as the ground does.
#pragma once

#include "engine/animation/animator.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "model/records/keys.h"
#include "world/sound_fx_helper.h"

class GameEntity;

/// On a trigger: what the ground in it is made of.
class SurfaceTypeTrigger final : public Component {
public:
    ESurfaceType surfaceType{};
    DERIVED_FIELDS(SurfaceTypeTrigger, Component, surfaceType)
};

/// Beside a character's collider: knows what the character stands on. Who is no body of its own, as enemies are none,
/// hears of no triggers and looks when it is asked.
class SurfaceReceiver final : public Component, public ITriggerListener {
public:
    ESurfaceType CurrentSurfaceType() const;
    void CurrentSurfaceType(ESurfaceType type) { current_ = type; }

    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;
    /// If the character still stands in another one, that says so in the next step.
    void OnTriggerExit(Collider&) override { current_ = ESurfaceType::Ground; }

    DERIVED_FIELDS(SurfaceReceiver, Component, )

private:
    ESurfaceType current_{};
};

/// Beside a character's animator, whose clips say when a foot comes down.
class FootstepHandler final : public Component, public IClipEventReceiver {
public:
    using GetClip = std::function<AudioClip(ESurfaceType)>;
    /// The entity may be null: then nothing is heard.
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
