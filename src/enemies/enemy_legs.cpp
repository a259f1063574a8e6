// Where an enemy can be hit, and what happens when its legs are hurt.
#include "enemies/enemy_countdown.h"
#include "enemies/enemy_settings.h"
#include "enemies/enemy_views.h"
#include "engine/log/log.h"
#include "model/body_parts.h"
#include "model/body_parts_action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/change_parameter_system.h"
#include "model/systems/command_system.h"
#include "world/layer_masks.h"

namespace {

/// Runs once for each body. Bodies are reused, and the next enemy keeps the hitboxes.
struct AttachHitboxSystem final : ACommandSystem<BodyPartsActionMatcher::AttachHitboxes> {
    void CarryOut(BodyPartsActionEntity& command) override {
        GameEntity* enemy = game_.GetEntityWithUid(command.attachHitboxes().Target);
        // A missing enemy, an enemy without a model view and a view of another class all end as
        // null here, and so in the same error below.
        auto* model =
            enemy && enemy->hasModelView() ? dynamic_cast<ZombieModelView*>(enemy->modelView().Get()) : nullptr;
        if (!model) Log::Error("[AttachHitboxSystem] ModelView isn't ZombieModelView");
        else if (!model->HasHitboxes()) Attach(*model, enemy->enemyType());
    }

    // Puts each bone on the layer of its zone, gives it a collider sized for the enemy type, and
    // hands the whole list to the model at the end.
    void Attach(ZombieModelView& model, EEnemyType type) const {
        std::vector<Ref<Collider>> hitboxes;
        // A model without this bone simply gets no head hitbox; the other parts are still
        // attached.
        if (SceneObject* head = PartOf(model, EBone::Head, Layers::ZombieHeadLayer)) {
            const HeadHitboxData& data = settings_.GetHeadData(type);
            auto& sphere = head->Add<SphereCollider>();
            sphere.Center(data.center);
            sphere.Radius(data.radius);
            hitboxes.emplace_back(sphere);
        }
        // A hit in the thigh counts as a hit in the body.
        using enum EBone;
        for (EBone bone : {Spine, RightUpperArm, RightLowerArm, RightHand, LeftUpperArm, LeftLowerArm, LeftHand,
                           LeftUpperLeg, RightUpperLeg})
            AddBox(hitboxes, model, bone, Layers::ZombieTorsoLayer, type);
        // Only what lies below the knee goes on the leg layer.
        for (EBone bone : {LeftLowerLeg, LeftFoot, RightLowerLeg, RightFoot})
            AddBox(hitboxes, model, bone, Layers::ZombieLegLayer, type);
        model.Hitboxes(std::move(hitboxes));
    }
    void AddBox(std::vector<Ref<Collider>>& hitboxes, ZombieModelView& model, EBone bone, int layer,
                EEnemyType type) const {
        // The settings are looked up only after the bone is found, so a bone that the model lacks
        // needs no data for its type.
        SceneObject* part = PartOf(model, bone, layer);
        if (!part) return;
        const BodyHitboxData& data = settings_.GetBodyData(type, bone);
        auto& box = part->Add<BoxCollider>();
        box.Center(data.center);
        box.Size(data.size);
        hitboxes.emplace_back(box);
    }
    // More than a lookup: it also moves the bone's object to `layer`, so call it only for a bone
    // that is to become a hitbox.
    static SceneObject* PartOf(const ZombieModelView& model, EBone bone, int layer) {
        Transform* found = model.Bone(bone);
        if (!found) return nullptr;
        found->GetObject().Layer(layer);
        return &found->GetObject();
    }

    GameContext& game_ = Need();
    IAiHitboxSettingsBase& settings_ = Need();
};
REGISTER_GAME_SYSTEM(AttachHitboxSystem)

// --- the legs ---

/// An enemy whose legs have no health left limps until they have healed.
struct ChangeLegsHealthSystem final : ABodyPartsChangeParameterSystem<float> {
    Trigger GetTrigger() const override { return BodyPartsActionMatcher::ChangeLegsHealth().Added(); }
    Uid GetTarget(const BodyPartsActionEntity& command) const override { return command.changeLegsHealth().Target; }
    // The delta is added to the health, so damage must come as a negative number.
    float GetDelta(const BodyPartsActionEntity& command) const override { return command.changeLegsHealth().Delta; }
    void UpdateParameter(BodyPartsEntity& legs, const float& delta) override {
        // Without a maximum there is nothing to clamp to, so legs that lack either value are left
        // alone.
        if (!legs.hasLegsHealth() || !legs.hasLegsMaxHealth()) return;
        // With a maximum of 40 and 15 left, a delta of -25 gives 0, not -10, and a delta of 50
        // gives 40.
        float health = std::clamp(legs.legsHealth() + delta, 0.f, legs.legsMaxHealth());
        legs.ReplaceLegsHealth(health);
        GameEntity* enemy = game_.GetEntityWithUid(legs.uid());
        // The exact comparison works because the clamp returns precisely 0 at the lower end.
        // Another hit on legs already at 0 passes here again and restarts the full recovery time.
        // The timer then leads to `LegsDamaged` through the systems below.
        if (health == 0 && enemy && enemy->hasEnemyType())
            legs.ReplaceLegsRecovery(settings_.Get(enemy->enemyType()).legsRecoveryTimeS);
    }

    GameContext& game_ = Need();
    IZombieSettingsBase& settings_ = Need();
};
REGISTER_GAME_SYSTEM(ChangeLegsHealthSystem)

struct LegsRecoveryCountdownSystem final
    : AEnemyCountdownSystem<BodyPartsContext, BodyPartsMatcher::LegsRecovery, &BodyPartsEntity::legsRecovery,
                            &BodyPartsEntity::ReplaceLegsRecovery, &BodyPartsEntity::RemoveLegsRecovery> {};
REGISTER_GAME_SYSTEM(LegsRecoveryCountdownSystem)

struct LegsRecoveryToDamagedLegsSystem final : AEachReactiveSystem<BodyPartsEntity> {
    // Turns the presence of the timer into the flag `LegsDamaged`, which the healing, the speed
    // and `UpdateLegsDamageSystem` go by.
    Trigger GetTrigger() const override {
        return BodyPartsMatcher::LegsRecovery().AddedOrRemoved().If(BodyPartsMatcher::Uid());
    }
    // The flag is copied from the timer rather than toggled, so running twice for one change does
    // no harm.
    void ExecuteOne(BodyPartsEntity& legs) override { legs.isLegsDamaged(legs.hasLegsRecovery()); }
};
REGISTER_GAME_SYSTEM(LegsRecoveryToDamagedLegsSystem)

struct LegsHealSystem final : AEachReactiveSystem<BodyPartsEntity> {
    // The end of the countdown arrives here in two steps: the timer is removed, then the flag.
    Trigger GetTrigger() const override {
        return BodyPartsMatcher::LegsDamaged().Removed().If(BodyPartsMatcher::LegsMaxHealth());
    }
    // The legs heal to the full in one step, not bit by bit. `WalkingSpeed` looks at the health
    // and not at the flag, so its penalty ends only with this write.
    void ExecuteOne(BodyPartsEntity& legs) override { legs.ReplaceLegsHealth(legs.legsMaxHealth()); }
};
REGISTER_GAME_SYSTEM(LegsHealSystem)

/// Legs do not heal while the enemy has a target.
struct UpdateLegsDamageSystem final : IExecuteSystem {
    // Puts the timer back to its full length on each run while there is a target. With a recovery
    // time of 8 s and 3 s left, an enemy that finds a target is back at 8, and the whole 8 s must
    // pass after it has lost the target.
    void Execute() override {
        for (BodyPartsEntity* legs : damaged_.GetEntities()) {
            GameEntity* enemy = game_.GetEntityWithUid(legs->uid());
            // The type is checked because the settings are looked up by it.
            if (enemy && enemy->hasEnemyType() && enemy->hasTarget())
                legs->ReplaceLegsRecovery(settings_.Get(enemy->enemyType()).legsRecoveryTimeS);
        }
    }

    GameContext& game_ = Need();
    IZombieSettingsBase& settings_ = Need();
    BodyPartsContext& bodyParts_ = Need();
    // Holds damaged legs only. Legs that are merely hurt, with some health left, have no timer to
    // put back.
    Group<BodyPartsEntity> damaged_ = bodyParts_.GetGroup(
        BodyPartsMatcher::AllOf(BodyPartsMatcher::LegsDamaged()).NoneOf(BodyPartsMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(UpdateLegsDamageSystem)

} // namespace
