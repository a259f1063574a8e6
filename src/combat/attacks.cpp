/*
 * Carries the player's attacks from the button to their consequences. An attack command makes the
 * strategy for the weapon's type start the reload countdown; later a flag on the player makes a
 * second strategy find what is hit, wear the weapon and ask for damage. Blows and shots leave
 * their result on the weapon entity, and replacing that component is what wakes the effects and
 * crosshair systems, so the strategies need not call them. Signalled damage comes in at the end
 * and becomes HUD feedback, a bus signal and wave statistics.
 */
#include "combat/attack_services.h"
#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "engine/device/vibration.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "engine/scene/camera.h"
#include "engine/signals/signal_bus.h"
#include "items/container_actions.h"
#include "model/action.h"
#include "model/body_parts_action.h"
#include "model/components/hits.h"
#include "model/components/wave_mode_stats.h"
#include "model/components/weapon_vo.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/object_type.h"
#include "model/records/wave_mode_stats.h"
#include "model/screen/hud_panels.h"
#include "model/screen/player_controls.h"
#include "model/signal.h"
#include "model/signals/progress.h"
#include "model/systems/command_system.h"
#include "model/wave.h"
#include "world/bodies_rest.h"
#include "world/camera_holders.h"
#include "world/fx_view.h"
#include "world/game_extensions.h"
#include "world/sound_settings.h"
#include "world/view_pools.h"

namespace {

using M = SignalMatcher;

// --- the start of an attack ---

struct MeleeBeginAttackStrategy final : Implements<IBeginAttackStrategy> {
    EWeaponAttackType AttackType() const override { return EWeaponAttackType::Melee; }
    void BeginAttack(GameEntity& weaponEntity) override {
        // Replace sets the countdown whether or not the weapon already has one, so an attack that
        // begins during an earlier countdown starts it afresh: with a reload time of 1.5 it goes
        // back to 1.5.
        weaponEntity.ReplaceCountdown(weaponEntity.weapon().reloadTimeSec);
        if (GameEntity* player = game_.playerEntity()) player->isMeleeAttacking(true);
    }

    GameContext& game_ = Need();
};
REGISTER_SERVICE(MeleeBeginAttackStrategy)

struct RangeBeginAttackStrategy final : Implements<IBeginAttackStrategy> {
    EWeaponAttackType AttackType() const override { return EWeaponAttackType::Range; }
    void BeginAttack(GameEntity& weaponEntity) override {
        weaponEntity.ReplaceCountdown(weaponEntity.weapon().reloadTimeSec);
    }
};
REGISTER_SERVICE(RangeBeginAttackStrategy)

struct ThrowableBeginAttackStrategy final : Implements<IBeginAttackStrategy> {
    EWeaponAttackType AttackType() const override { return EWeaponAttackType::Throwable; }
    void BeginAttack(GameEntity& weaponEntity) override {
        weaponEntity.ReplaceCountdown(weaponEntity.weapon().reloadTimeSec);
        if (GameEntity* player = game_.playerEntity()) player->isThrowableAttacking(true);
    }

    GameContext& game_ = Need();
};
REGISTER_SERVICE(ThrowableBeginAttackStrategy)

// --- the blow, the shot, the throw ---

/// A blow from hiding does at least double damage. The weapon only wears when it hits.
struct MeleeExecuteAttackStrategy final : Implements<IExecuteAttackStrategy> {
    EWeaponAttackType AttackType() const override { return EWeaponAttackType::Melee; }
    void ExecuteAttack(GameEntity& weaponEntity) override {
        auto attacks = weapons_.CreateAttacks(weaponEntity.weapon());
        // Stored before the checks below, so that a blow into the air also replaces the result of
        // the previous one and still wakes the systems that watch this component.
        weaponEntity.ReplaceWeaponAttackInfos(attacks);
        if (attacks.size() != 1) Log::Error("[MeleeExecuteAttackStrategy] melee should have one shot info");
        // A wrong number of attacks is logged but does not stop the blow: with several, the first
        // decides target and damage, and with none the index below would be out of range.
        if (attacks.empty() || !attacks[0].InteractedInfo) return;

        EHitboxHitInfo hitbox;
        GameEntity* target = attacks_.TryGetTargetFromInfo(*attacks[0].InteractedInfo, hitbox);
        if (!target || !attacks_.IsValidTarget(*target)) return;
        // Must stay below the target check. That is what lets a miss, or a blow at an enemy on the
        // ground or getting up, leave the weapon as it was.
        ContainerActionExtensions::ChangeItemDurability(containerAction_, weaponEntity.uid(), -1);
        attacks_.InteractTarget(*target, attacks);
        attacks_.ApplyDamage(weaponEntity, {target, attacks[0].AttackDamage * Surprise(*target)});
    }

    // Factor for a blow from hiding. It is 1 once the target has a target of its own, even if the
    // player is still in stealth mode. A stealth of 50 gives 2 + 50 / 100 = 2.5, so a blow of 10
    // does 25; without the stealth component the factor is 2.
    float Surprise(const GameEntity& target) const {
        const GameEntity* player = game_.playerEntity();
        if (!player || !player->isStealthMode() || target.hasTarget()) return 1;
        return 2 + (player->hasStealth() ? player->stealth() / 100 : 0);
    }

    GameContext& game_ = Need();
    ContainerActionContext& containerAction_ = Need();
    IMeleeWeaponService& weapons_ = Need();
    IPlayerAttackService& attacks_ = Need();
};
REGISTER_SERVICE(MeleeExecuteAttackStrategy)

/// Adds up the damage of all pellets, for the first target that is hit.
struct RangeExecuteAttackStrategy final : Implements<IExecuteAttackStrategy> {
    EWeaponAttackType AttackType() const override { return EWeaponAttackType::Range; }
    void ExecuteAttack(GameEntity& weaponEntity) override {
        auto shots = weapons_.CreateShots(weaponEntity.weapon());
        weaponEntity.ReplaceWeaponAttackInfos(shots);
        ContainerActionExtensions::ChangeItemDurability(containerAction_, weaponEntity.uid(), -1);
        SuccessfulHit hit = CalculateHit(weaponEntity.weapon(), shots);
        if (!hit.Target || !attacks_.IsValidTarget(*hit.Target)) return;
        attacks_.InteractTarget(*hit.Target, shots);
        attacks_.ApplyDamage(weaponEntity, hit);
    }

    // Besides summing the damage, this creates the commands that hurt the legs, so it must run
    // once per shot. A pellet that meets nothing attackable adds nothing, and if that holds for
    // all of them Target stays null and the caller stops.
    SuccessfulHit CalculateHit(const WeaponVo& weapon, const std::vector<AttackInfo>& shots) {
        SuccessfulHit hit;
        for (const AttackInfo& shot : shots) {
            EHitboxHitInfo hitbox;
            GameEntity* target =
                shot.InteractedInfo ? attacks_.TryGetTargetFromInfo(*shot.InteractedInfo, hitbox) : nullptr;
            if (!target) continue;
            float damage = shot.AttackDamage;
            // Body part multipliers and critical strikes apply to enemies alone. Other targets,
            // and hits without a body part, take the plain damage of the pellet.
            if (hitbox != EHitboxHitInfo::None && target->hasEnemyType()) {
                damage *= enemies_.Get(target->enemyType()).GetDamageMultiplier(hitbox);
                // Rolled anew for every such pellet. The comparison is strict, so a probability of
                // 0 gives no critical strike even if the random value is 0.
                if (weapon.criticalStrikeProbability > random_.Value()) damage *= weapon.criticalDamageMultiplier;
                // The legs lose the damage after all multipliers, and the same amount also counts
                // towards the total below.
                if (hitbox == EHitboxHitInfo::Leg)
                    bodyPartsAction_.CreateEntity().AddChangeLegsHealth(target->uid(), -damage);
            }
            hit.Damage += damage;
            if (!hit.Target) hit.Target = target;
        }
        return hit;
    }

    ContainerActionContext& containerAction_ = Need();
    BodyPartsActionContext& bodyPartsAction_ = Need();
    IRangeWeaponService& weapons_ = Need();
    IPlayerAttackService& attacks_ = Need();
    IZombieSettingsBase& enemies_ = Need();
    IRandomProvider& random_ = Need();
};
REGISTER_SERVICE(RangeExecuteAttackStrategy)

struct ThrowableExecuteAttackStrategy final : Implements<IExecuteAttackStrategy> {
    EWeaponAttackType AttackType() const override { return EWeaponAttackType::Throwable; }
    void ExecuteAttack(GameEntity& weaponEntity) override {
        ContainerActionExtensions::ChangeItemDurability(containerAction_, weaponEntity.uid(), -1);
        Camera* camera = camera_.GetCamera();
        // The throw follows the camera's view, not the direction in which the player's body faces.
        // No attack infos are stored, so the effects and crosshair systems do not run for a throw.
        weapons_.ThrowObject(weaponEntity, camera ? camera->GetTransform().Forward() : Vector3());
    }

    ContainerActionContext& containerAction_ = Need();
    IThrowableWeaponService& weapons_ = Need();
    IPlayerCameraHolder& camera_ = Need();
};
REGISTER_SERVICE(ThrowableExecuteAttackStrategy)

// --- when attacks happen ---

template <class T>
T* FindStrategy(const std::vector<T*>& strategies, const GameEntity& weapon) {
    for (T* strategy : strategies)
        if (strategy->AttackType() == weapon.weapon().attackType) return strategy;
    return nullptr;
}

struct PlayerBeginAttackSystem final : ACommandSystem<ActionMatcher::Attack> {
    void CarryOut(ActionEntity& command) override {
        // The beginning takes the weapon named by the command, while the execution takes whatever
        // is in the player's hands at that moment.
        GameEntity* weapon = game_.GetEntityWithUid(command.attack().WeaponUid);
        if (!weapon || !weapon->hasWeapon()) return;
        if (auto* strategy = FindStrategy(strategies_, *weapon)) strategy->BeginAttack(*weapon);
    }

    GameContext& game_ = Need();
    std::vector<IBeginAttackStrategy*> strategies_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerBeginAttackSystem)

struct PlayerExecuteAttackSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::PlayerExecuteAttack().Added().If(GameMatcher::Player()); }
    void Execute(std::span<GameEntity* const> players) override {
        // Lowered before the early returns, since the trigger waits for the flag to be added: left
        // standing, it could not be raised again and the next attack would not come.
        players.front()->isPlayerExecuteAttack(false);
        GameEntity* weapon = ThingInHands(game_);
        if (!weapon || !weapon->hasWeapon()) return;
        if (auto* strategy = FindStrategy(strategies_, *weapon)) strategy->ExecuteAttack(*weapon);
    }

    GameContext& game_ = Need();
    std::vector<IExecuteAttackStrategy*> strategies_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerExecuteAttackSystem)

// --- sights and sounds of attacks ---

/// Shows hits on a body and plays their sound, for enemies and for the player.
class BodyImpacts {
public:
    /// Shows the hit on the side of the body from which the blow comes.
    void Show(const Vector3& middle, const Vector3& direction, ESoundFxType sound) {
        // An empty pool costs the visible effect alone; the sound still plays. For a direction
        // along z and a middle at z 1.5, the effect sits at z 1.25.
        if (effects_.HasItem(FxType::SoftBodyHit))
            effects_.GetItem(FxType::SoftBodyHit)
                .GetTransform()
                .Place(middle - direction * 0.25f, Quaternion::LookRotation(-direction));
        audio_.PlayFx(sounds_.GetRandomClip(sound));
    }

private:
    IFxRepository& effects_ = Need();
    IVzAudio& audio_ = Need();
    ISoundBase& sounds_ = Need();
};

class AWeaponAttackSystem : public AReactiveSystemWithPool<GameEntity> {
protected:
    virtual void Show(GameEntity& player, const GameEntity& weapon) = 0;

    // The strategies for blows and shots replace the component on every attack, and a replacement
    // counts as added. Hence repeated attacks with one weapon are each shown.
    Trigger GetTrigger() const final { return GameMatcher::WeaponAttackInfos().Added().If(GameMatcher::Weapon()); }
    void Execute(std::span<GameEntity* const> weapons) final {
        if (GameEntity* player = game_.playerEntity())
            for (GameEntity* weapon : weapons) Show(*player, *weapon);
    }

    GameContext& game_ = Need();
};

/// Shows where a blow hits the body of an enemy. For a shot, shows a spark where it hits and, over longer distances,
/// the trace of its flight.
struct AttackFxSystem final : AWeaponAttackSystem {
    void Show(GameEntity& player, const GameEntity& weapon) override {
        if (weapon.weapon().attackType == EWeaponAttackType::Melee) {
            for (const AttackInfo& blow : weapon.weaponAttackInfos())
                if (GameEntity* struck = blow.InteractedInfo ? attacks_.FindHit(*blow.InteractedInfo) : nullptr;
                    struck && struck->isAi())
                    impacts_.Show(blow.InteractedInfo->HitPoint, blow.ShotDirection, ESoundFxType::Thump);
            return;
        }
        bool isBig = weapon.hasObjectType() && weapon.objectType() == EObjectType::Ak47;
        for (const AttackInfo& shot : weapon.weaponAttackInfos()) {
            // Set before the check for a hit, so a shot into the air counts as a shot too. The
            // flag lasts until AttackCleanupSystem lowers it.
            player.isPlayerShot(true);
            if (!shot.InteractedInfo) continue;
            const InteractedInfo& hit = *shot.InteractedInfo;
            FxView& impact = effects_.GetItem(isBig ? FxType::AttackImpactBig : FxType::AttackImpactMedium);
            impact.GetTransform().Place(hit.HitPoint, Quaternion::LookRotation(hit.HitNormal));
            Trace(hit);
        }
    }

    // Together these mean that a trace needs a flight of about 20 metres: 30 metres take 0.15 s
    // and leave one, 10 metres take 0.05 s and do not.
    static constexpr float Speed = 200, // metres per second
        ShortestFlight = 0.1f;          // seconds: shorter flights leave no trace

    void Trace(const InteractedInfo& hit) {
        Transform* from = camera_.GetProjectilePlace();
        float flight = hit.Distance / Speed;
        if (!from || flight < ShortestFlight) return;
        FxView& view = effects_.GetItem(FxType::ProjectileMedium);
        GameEntity& projectile = game_.CreateEntity();
        projectile.AddProjectile(view);
        projectile.AddPosition(from->Position());
        projectile.AddRotation(Quaternion::LookRotation(hit.HitPoint - from->Position()));
        projectile.AddDeathTime(time_.Time() + flight);
        projectile.AddSpeed(Speed);
        view.Link(projectile, game_);
    }

    IFxRepository& effects_ = Need();
    IPlayerAttackService& attacks_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    const IBodyTime& time_ = Need();
    BodyImpacts impacts_;
};
REGISTER_GAME_SYSTEM(AttackFxSystem)

struct WeaponCrosshairSystem final : AWeaponAttackSystem {
    void Show(GameEntity&, const GameEntity& weapon) override {
        auto& attacks = weapon.weaponAttackInfos();
        // One call for the whole attack, however many pellets hit. It comes before OnShoot, so a
        // shot that hits reports the hit first and then the shot.
        if (std::ranges::any_of(attacks, [&](const AttackInfo& attack) { return HitsSomething(attack); }))
            crosshair_.OnHit();
        if (weapon.weapon().attackType == EWeaponAttackType::Range) crosshair_.OnShoot();
    }

    bool HitsSomething(const AttackInfo& attack) const {
        GameEntity* hit = attack.InteractedInfo ? attacks_.FindHit(*attack.InteractedInfo) : nullptr;
        return hit && (hit->isAi() ? !hit->isAiWaking() : hit->hasObjectType()); // no damage while an enemy gets up
    }

    IPlayerAttackService& attacks_ = Need();
    IWeaponCrosshairHandler& crosshair_ = Need();
};
REGISTER_GAME_SYSTEM(WeaponCrosshairSystem)

struct AttackCleanupSystem final : ICleanupSystem {
    void Cleanup() override {
        if (GameEntity* player = game_.playerShotEntity()) player->isPlayerShot(false);
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(AttackCleanupSystem)

struct SignalDamageSystem final : ACommandSystem<M::SignalDamage> {
    void CarryOut(SignalEntity& signal) override {
        const SignalDamageComponent& blow = signal.signalDamage();
        GameEntity* player = game_.playerEntity();
        // A dead or absent player ends the handling altogether: hits on enemies are then neither
        // signalled nor counted.
        if (!player || player->isPlayerDead()) return;
        if (blow.Target == player->uid()) {
            hud_.AddTakeDamage(player->lookDirection(), blow.Direction);
            vibration_.Vibrate();
            impacts_.Show(player->position() + Vector3::Up() * 1.2f, blow.Direction, ESoundFxType::ThumpSoft);
        }

        GameEntity* target = game_.GetEntityWithUid(blow.Target);
        if (!target || !target->hasEnemyType()) return;
        // Sent before the check for wave statistics, so listeners hear of the damage in other
        // modes too. The weapon is the one the attacker holds when the signal is handled.
        bus_.Fire(SignalDealDamageEnemy{blow.Target, WeaponOf(blow.Attacker), target->enemyType(), target->isDead(),
                                        blow.Damage});
        if (!wave_.hasWaveStats()) return;
        // Works on a copy and puts it back with Replace, so that whoever watches the component
        // learns of the change. Damage is rounded per blow: two blows of 5.4 add 5 each, 10 in
        // all.
        WaveModeStats stats = wave_.waveStats();
        stats.damageDealt += RoundToInt(blow.Damage);
        wave_.ReplaceWaveStats(stats);
    }

    // Falls back to None whenever a link is absent: no such attacker, empty hands, an item that no
    // longer exists or one without an object type.
    EObjectType WeaponOf(Uid attacker) const {
        GameEntity* entity = game_.GetEntityWithUid(attacker);
        GameEntity* weapon =
            entity && entity->hasItemInHands() ? game_.GetEntityWithUid(entity->itemInHands().ItemUid) : nullptr;
        return weapon && weapon->hasObjectType() ? weapon->objectType() : EObjectType::None;
    }

    GameContext& game_ = Need();
    WaveContext& wave_ = Need();
    SignalBus& bus_ = Need();
    IDamageViewController& hud_ = Need();
    IVibrationService& vibration_ = Need();
    BodyImpacts impacts_;
};
REGISTER_GAME_SYSTEM(SignalDamageSystem)

} // namespace
