// The player in the scene.
#pragma once

#include "combat/hands.h"
#include "engine/physics/character_controller.h"
#include "engine/render/model.h"
#include "world/camera_holders.h"
#include "world/linkable_view.h"
#include "world/model_view.h"
#include "world/sound_settings.h"
#include "world/surface_sounds.h"

class BehaviourTree;

class PlayerModelView final : public AModelView {
public:
    ::Animator& Animator() const override { return *animator; }
    const std::vector<Ref<Model>>& Renderers() const override { return renderers; }
    DERIVED_FIELDS(PlayerModelView, AModelView, (animator, Near()), (renderers, Near()))

private:
    Ref<::Animator> animator;
    std::vector<Ref<Model>> renderers;
};

/// Something on the player's model that shows one side of the player: how they walk, swim, fight.
class AModelBehaviour : public Component {
public:
    struct Voice {
        ISoundFxHelper& sounds;
        SurfaceReceiver& surface; // what the player stands on
    };
    void Link(GameEntity& player, const Voice& voice);
    DERIVED_FIELDS(AModelBehaviour, Component, (animator, Near()))

protected:
    /// The view hears of changes already; what it finds it must look at itself.
    virtual void OnLink(GameEntity& /*player*/) {}
    void Play(const AudioClip& clip) { voice_->sounds.PlayOneShot(clip, 1); }
    ESurfaceType Surface() const { return voice_->surface.CurrentSurfaceType(); }

    Ref<Animator> animator;

private:
    std::optional<Voice> voice_;
    Subscription listening_;
};

/// Where things hang on the body.
struct ItemPlace {
    EItemPlace Place{};
    Ref<::Transform> Transform;
    FIELDS(ItemPlace, Place, Transform)
};

/// Walks through the solid world as the rules of movement say, and tells them where that has led.
class PlayerView final : public ObjectView, public IFixedHook, public IAfterFrameHook {
public:
    /// Of the quest that was started last, for developers.
    void SetRunningQuestBehaviourTree(const std::shared_ptr<BehaviourTree>& tree) { runningQuestBehaviourTree_ = tree; }

    void OnPosition(GameEntity& entity, Vector3 value) override;
    void OnRotation(GameEntity& entity, Quaternion value) override;
    void OnVelocity(GameEntity& entity, Vector3 value) override;

    void Fixed() override { step_ = {}; }
    void AfterFrame() override;

    DERIVED_FIELDS(PlayerView, ObjectView, (characterController, Near()), (shown, Required()), itemPlaces,
                   (modelView, Near()), (lookPoint, Required()), (followTarget, Required()), (surfaceReceiver, Near()),
                   (audioSource, Near()))

protected:
    void OnLink(GameEntity& entity) override;

private:
    Ref<CharacterController> characterController;
    Ref<Transform> shown; // everything that can be seen, and from which one sees
    std::vector<ItemPlace> itemPlaces;
    Ref<PlayerModelView> modelView;
    Ref<Transform> lookPoint;    // enemies look at it
    Ref<Transform> followTarget; // the camera follows it
    Ref<SurfaceReceiver> surfaceReceiver;
    Ref<AudioSource> audioSource;

    Needed<Hands::IItemHandler> itemHandler_{this};
    Needed<IItemInHandHandler> itemInHandHandler_{this};
    Needed<IPlayerCameraHolder> cameraHolder_{this};
    Needed<ISoundFxHelper> sounds_{this};
    Needed<IFootstepSoundBase> footsteps_{this};
    std::weak_ptr<BehaviourTree> runningQuestBehaviourTree_; // to be looked at; it ends with its quest

    /// Swimming and climbing go by fixed steps, of which frames have now one and now two. What is shown goes on for the
    /// rest of the frame, so that it moves evenly.
    Vector3 step_;
    Vector3 behind_; // while he pulls himself out of the water
};
