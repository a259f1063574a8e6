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

/// Whether the player sees their own hands in first person. The map and windows may show them from outside.
bool SeesOwnHands(const Engine& engine, const GameEntity* player);

/// A component of the player's model that shows one side of the player: how they walk, swim or fight.
class AModelBehaviour : public Component {
public:
    struct Voice {
        ISoundFxHelper& sounds;
        SurfaceReceiver& surface; // the ground below the player
    };
    void Link(GameEntity& player, const Voice& voice);
    DERIVED_FIELDS(AModelBehaviour, Component, (animator, Near()))

protected:
    /// Read the state at the start here. Later changes are received as events.
    virtual void OnLink(GameEntity& /*player*/) {}
    void Play(const AudioClip& clip) { voice_->sounds.PlayOneShot(clip, 1); }
    ESurfaceType Surface() const { return voice_->surface.CurrentSurfaceType(); }

    Ref<Animator> animator;

private:
    std::optional<Voice> voice_;
    Subscription listening_;
};

/// A place on the body where items are attached.
struct ItemPlace {
    EItemPlace Place{};
    Ref<::Transform> Transform;
    FIELDS(ItemPlace, Place, Transform)
};

/// Moves the player's body as the rules of movement demand, stops it at obstacles, and writes its position to the
/// entity.
class PlayerView final : public ObjectView, public IFixedHook, public IAfterFrameHook {
public:
    /// The tree of the latest quest, for developers.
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
    Ref<Transform> shown; // everything visible, and the player's point of view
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
    std::weak_ptr<BehaviourTree> runningQuestBehaviourTree_; // for debugging; it ends with its quest

    /// Swimming and climbing use fixed steps, and a frame may have one or two of them. The visible body goes on moving
    /// for the rest of the frame, so that it moves evenly.
    Vector3 step_;
    Vector3 behind_; // how far the visible body is behind, while the player climbs out of the water
};
