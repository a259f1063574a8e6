// The characters of the first location. The steps of the tutorial use them.

#include "missions/tutorial/tutorial_view.h"

#include "engine/animation/animator.h"
#include "engine/physics/collider.h"
#include "engine/render/particle_system.h"
#include "engine/tween/scene_tweens.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/keys.h"
#include "model/systems/linked_entity_repository.h"
#include "model/systems/uid_generator.h"
#include "train/locomotive_service.h"
#include "world/animation_keys.h"
#include "world/linkable_view.h"
#include "world/model_view.h"
#include "world/sound_fx_helper.h"
#include "world/sound_settings.h"
#include "world/surface_sounds.h"
#include "world/tutorial_service.h"

namespace {

/// Plays the footsteps of an enemy that is only there to be seen. Place it beside the enemy's animator.
struct ZombieSteps final : Component, IClipEventReceiver {
    // Returns true for the one event that it handles. For every other name it plays nothing and
    // returns false.
    bool OnClipEvent(std::string_view method, int) override {
        if (method != "PlayFootstep") return false;
        // The surface is fixed to Ground, as this component does not look at what lies under the
        // enemy. The helper plays through the audio source that `OnLinked` gave it.
        sounds_->PlayOneShot(footsteps_->GetRandomZombieStepClip(ESurfaceType::Ground), 1);
        return true;
    }
    DERIVED_FIELDS(ZombieSteps, Component, (audioSource, Near()))

    void OnLinked() override { sounds_->SetAudioSource(audioSource.Get()); }

    Ref<AudioSource> audioSource;
    Needed<ISoundFxHelper> sounds_{this};
    Needed<IFootstepSoundBase> footsteps_{this};
};
REGISTER_COMPONENT(ZombieSteps)

/// An enemy that stays in its place and does one thing until it is hit. Its blows never hit, as the player is still
/// learning.
class TutorialZombieView final : public ObjectView,
                                 public IModelViewListener,
                                 public IInteractedListener,
                                 public IDeadListener {
public:
    // `TutorialView` divides the enemies by this value: Run belongs to the moving group,
    // everything else to the static one.
    EZombieAction Action() const { return action; }

    // Fits a newly arrived model to this character. It also runs from `OnLink` when the entity
    // already has a model by then. A null value only clears `model_`, and the other methods check
    // for that.
    void OnModelView(GameEntity& entity, const Ref<AModelView>& value) override {
        model_ = value;
        if (!model_) return;
        model_->FootstepHandler().Init(&entity, *sounds_, nullptr, [footsteps = &*footsteps_](ESurfaceType surface) {
            return footsteps->GetRandomZombieStepClip(surface);
        });
        // The controller goes in first, so that the flag below is set on this character's own
        // controller.
        model_->Animator().Controller(animatorController);
        // The name of the enum member is also the name of the animator flag: Agonize sets the flag
        // "Agonize". Renaming a member therefore means renaming the flag in the controllers too.
        model_->Animator().SetBool(Animator::Hash(NameOf(action)), true);
        Transform& body = model_->GetTransform();
        // With its local position and rotation cleared, the model stands exactly where this view
        // was placed in the scene.
        body.Parent(&GetTransform(), false);
        body.LocalPosition({});
        body.LocalRotation({});
        if (coat) {
            // The coat hangs on the spine bone, so it follows the animation and not just the root
            // of the character.
            coat->Parent(model_->Animator().Bone(EBone::Spine), false);
            coat->GetObject().SetActive(true);
        }
        entity.ReplaceTargetPoints(model_->TargetPoints());
    }
    /// Called when the enemy is hit.
    void OnInteracted(GameEntity& entity) override {
        // A hit does nothing before the model has arrived or after death, so no impact or attack
        // starts on a dead enemy.
        if (!model_ || entity.isDead()) return;
        model_->Animator().SetBool(ZombieAnimationKeys::Impact, true);
        const GameEntity* player = game_->playerEntity();
        // An agonizing enemy shows the impact but neither turns nor attacks. The same goes for any
        // enemy while there is no player.
        if (!player || action == EZombieAction::Agonize) return;
        Vector3 way = player->position() - GetTransform().Position();
        // Ends the turn from an earlier hit. Otherwise two tweens would rotate the same transform
        // at once.
        turning_.Kill();
        // The height difference is dropped, so the enemy turns without tilting. If the player is
        // (3, 2, 4) away, it looks along (3, 0, 4).
        turning_ = RotateTo(GetTransform(), Quaternion::LookRotation({way.x, 0, way.z}), 0.5f);
        model_->Animator().SetBool(ZombieAnimationKeys::Attack, true);
    }
    // The collider goes off even when there is no model to animate.
    void OnDead(GameEntity&) override {
        if (model_) model_->Animator().SetBool(ZombieAnimationKeys::Die, true);
        coll->Enabled(false);
    }

    DERIVED_FIELDS(TutorialZombieView, ObjectView, animatorController, (coll, Near()), (audioSource, Near()), action,
                   coat)

protected:
    void OnCreated() override { coll->Enabled(false); } // until the enemy is created
    void OnLink(GameEntity& entity) override {
        ObjectView::OnLink(entity);
        coll->Enabled(true);
        sounds_->SetAudioSource(audioSource.Get());
        // The model may have been added before this view was linked. Handling it here gives the
        // same result in either order.
        if (entity.hasModelView()) OnModelView(entity, entity.modelView());
    }

private:
    std::string animatorController;
    Ref<CapsuleCollider> coll;
    Ref<AudioSource> audioSource;
    EZombieAction action{};
    Ref<Transform> coat; // put on when the character appears
    Ref<AModelView> model_;
    // Kept so that the next hit can stop a turn that is still running.
    Tween turning_;
    Needed<GameContext> game_{this};
    Needed<ISoundFxHelper> sounds_{this};
    Needed<IFootstepSoundBase> footsteps_{this};
};
REGISTER_COMPONENT(TutorialZombieView)

struct TutorialView final : Component, ITutorialView {
    // Works in either order with `OnStarted`. If that ran first, `isOver_` was still false and the
    // borders were closed, so they are opened here. If this runs first, `OnStarted` reads the true
    // value and opens them itself.
    void Construct(ITutorialService& tutorial) {
        isOver_ = tutorial.IsTutorialCompleted();
        if (isOver_) SetStationBordersEnabled(false); // `OnStarted` may have run already, and closed the station
    }
    void SpawnStaticZombies() override {
        for (auto& view : zombieViews)
            if (view && view->Action() != EZombieAction::Run) CreateTutorialZombie(*view);
    }
    void SpawnMovingZombies() override {
        // The same test as in `SpawnStaticZombies`, but reversed, so each view belongs to exactly
        // one of the two groups. These enemies also get a motion component, which starts with its
        // default value.
        for (auto& view : zombieViews)
            if (view && view->Action() == EZombieAction::Run) CreateTutorialZombie(*view).AddMotion({});
    }
    void SetStationBordersEnabled(bool enable) override {
        for (auto& border : stationBorders)
            if (border) {
                // The collider and its object are switched together, so that the fence is seen
                // exactly when it blocks the way.
                border->Enabled(enable);
                border->GetObject().SetActive(enable); // the object has the fence
            }
    }
    DERIVED_FIELDS(TutorialView, Component, stationBorders, (zombieViews, Near()))

    /// Players who come back after the tutorial can go where they like.
    void OnStarted() override { SetStationBordersEnabled(!isOver_); }

    // Builds the entity for a view that is already in the scene. Uid, owner and type are in place
    // before `Link` runs, so code that reacts to the link finds them. Afterwards the repository
    // leads from the view's hash to the entity, and the link component from the entity to the
    // view.
    GameEntity& CreateTutorialZombie(TutorialZombieView& view) {
        GameEntity& zombie = game_->CreateEntity();
        zombie.AddUid(UidGenerator::Next());
        // Without a location entity the enemy simply has no owner.
        if (GameEntity* location = game_->locationEntity()) zombie.AddOwner(location->uid());
        zombie.AddEnemyType(EEnemyType::T1_Zombie_simple);
        zombie.isAi(true);
        view.Link(zombie, *game_);
        linkedEntities_->Add(view.Hash(), zombie);
        zombie.ReplaceLink(&view);
        return zombie;
    }

    std::vector<Ref<Collider>> stationBorders;
    std::vector<Ref<TutorialZombieView>> zombieViews;
    Needed<GameContext> game_{this};
    Needed<ILinkedEntityRepository> linkedEntities_{this};
    bool isOver_ = false;
};
REGISTER_COMPONENT(TutorialView)

/// Explodes when the front of the train is `detonateDistAfterTrain` metres beyond the object.
struct TutorialExplosionVfx final : Component, IFrameHook {
    // Compares positions along z only. With the train at 100, a size of 12, the object at 90 and a
    // distance of 20, the front is at 112, which is 22 beyond the object, so it explodes. Exactly
    // 20 is also enough.
    void Frame() override {
        GameEntity* train = locomotive_ ? locomotive_->LocomotiveEntity() : nullptr;
        if (!train || !train->hasTransform()) return;
        float front = train->transform()->Position().z + static_cast<float>(locomotive_->GetLocomotiveSize());
        if (front - GetTransform().Position().z < detonateDistAfterTrain) return;
        // The effect may consist of several particle systems, so all of those under its object are
        // started.
        for (ParticleSystem* part : vfx->GetObject().GetAllInChildren<ParticleSystem>()) part->Play();
        // The helper needs its source before `Play`. The clip comes from that same source, and
        // without one the explosion is silent.
        sound_->SetAudioSource(audioSource_.Get());
        if (audioSource_) sound_->Play(audioSource_->clip, -1);
        // Switches the component off, as the condition stays true while the train drives on and
        // the explosion would start again.
        Enabled(false);
    }
    DERIVED_FIELDS(TutorialExplosionVfx, Component, detonateDistAfterTrain, (vfx, Near()), (audioSource_, Near()))

    float detonateDistAfterTrain = 0;
    Ref<ParticleSystem> vfx;
    Ref<AudioSource> audioSource_;
    Needed<ILocomotiveService> locomotive_{this};
    Needed<ISoundFxHelper> sound_{this};
};
REGISTER_COMPONENT(TutorialExplosionVfx)

} // namespace
