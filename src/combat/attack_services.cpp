#include "combat/attack_services.h"

#include "combat/weapon_settings.h"
#include "engine/container/named_services.h"
#include "engine/math/random.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/physics/collider.h"
#include "engine/scene/camera.h"
#include "interaction/detect_services.h"
#include "model/action.h"
#include "model/components/hits.h"
#include "model/components/weapon_vo.h"
#include "model/game.h"
#include "model/records/crosshair_state.h"
#include "model/signal.h"
#include "model/systems/linked_entity_repository.h"
#include "model/systems/uid_generator.h"
#include "vitals/damage.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/line_of_sight.h"
#include "world/ray_cast_provider.h"
#include "world/scene_link.h"

Throw::Throw(IRayCastProvider& rays, const GameEntity& player, const ThrowableSettingsVo& settings,
             const Vector3& direction) {
    Vector3 forward = direction.Normalized(), up = Vector3::Up();
    start = player.position() + up * settings.offsetToUpDirection;
    constexpr float Room = 0.15f; // metres between the item and a wall within arm's length
    float ahead = settings.offsetToShotDirection;
    if (RaycastHit wall; Shoot(rays, start, forward, wall, ahead + Room)) ahead = std::max(wall.distance - Room, 0.f);
    start += forward * ahead;
    velocity = (forward + up * settings.throwingVerticalSpeed).Normalized() * settings.throwingSpeed;
}

namespace {

/// Hits the marked enemy or else the one nearest to the crosshair, out of those within reach that nothing hides.
struct MeleeWeaponService final : ADetectService, Implements<IMeleeWeaponService> {
    std::vector<AttackInfo> CreateAttacks(const WeaponVo& weapon) override {
        AttackInfo attack{.AttackDamage = weapon.damage.Random(random_)};
        if (Camera* camera = camera_.GetCamera()) attack.ShotDirection = camera->GetTransform().Forward();
        if (Collider* struck = Strike(weapon.maxAttackDistance)) {
            Transform& part = struck->GetTransform();
            attack.InteractedInfo = InteractedInfo{.HitPoint = part.Position(), .Transform = part};
        }
        return {attack};
    }

    Collider* Strike(float reach) {
        GameEntity* player = game_.playerEntity();
        if (!player || !player->hasLookPoint() || !player->lookPoint()) return nullptr;
        Vector3 feet = player->position(), eyes = player->lookPoint()->Position();
        Quaternion rotation = player->rotation();
        const Camera* camera = camera_.GetCamera();
        // The box starts at the ground and is wider than the player, to include enemies that crawl or that are beside
        // the player in front of the same wall. It is wider on the side of the camera, which looks past one shoulder.
        float past = camera ? (rotation.Inverse() * (camera->GetTransform().Position() - eyes)).x : 0;
        constexpr float Stoop = 0.25f; // metres: half of the extra reach, as players bend down to enemies on the ground
        Vector3 half{1.2f + std::abs(past) / 2, 0.8f, reach / 2 + Stoop};
        std::array<Collider*, 64> near{}; // 64, as a crowd has many limbs
        int count = rays_.OverlapBoxNonAlloc(feet + rotation * Vector3{past / 2, half.y, half.z}, half, near, rotation,
                                             LayerMasks::MeleeWeaponHitTargets, Triggers::Ignore);
        auto found = std::span(near).first(count);
        std::ranges::sort(found, {}, [&](const Collider* collider) {
            const GameEntity* body = GetEntityByTransform(&collider->GetTransform());
            bool isMarked = body && player->hasTarget() && player->target().Uid == body->uid();
            if (!camera) return std::pair(!isMarked, 0.f);
            const Transform& eye = camera->GetTransform();
            return std::pair(!isMarked, Angle(eye.Forward(), collider->Bounds().center - eye.Position()));
        });
        Vector3 chest = feet + (eyes - feet) * 0.7f;
        for (Collider* collider : found) {
            if (IsBehindSomething(*collider, chest)) continue;
            const GameEntity* body = GetEntityByTransform(&collider->GetTransform());
            if (!body || attacks_.IsValidTarget(*body)) return collider;
        }
        return nullptr;
    }
    bool IsBehindSomething(const Collider& collider, const Vector3& from) {
        const Transform& part = collider.GetTransform();
        Vector3 place = part.Position();
        if (HasObstacles(from, place, part)) return true;
        const GameEntity* body = GetEntityByTransform(&part);
        return body && body->hasPosition() && // a hand may stick out through a door that hides the body
               HasObstacles(place, {body->position().x, place.y, body->position().z}, part);
    }

    GameContext& game_ = Need();
    IPlayerAttackService& attacks_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    IRandomProvider& random_ = Need();
};
REGISTER_SERVICE(MeleeWeaponService)

struct RangeWeaponService final : Implements<IRangeWeaponService> {
    std::vector<AttackInfo> CreateShots(const WeaponVo& weapon) override {
        std::vector<AttackInfo> shots(std::max(weapon.count, 0));
        for (AttackInfo& shot : shots) {
            shot.ShotDirection = Direction(weapon);
            RaycastHit hit;
            if (const Collider* near = AtMuzzle(shot.ShotDirection))
                shot.InteractedInfo = InteractedInfo{.HitPoint = near->Bounds().center,
                                                     .HitNormal = -shot.ShotDirection,
                                                     .Transform = near->GetTransform()};
            else if (auto eyes = Eyes(); eyes && Shoot(rays_, *eyes, shot.ShotDirection, hit, weapon.maxAttackDistance))
                shot.InteractedInfo = InteractedInfo{hit.point, hit.normal, hit.distance, hit.object->GetTransform()};
            shot.AttackDamage = weapon.damage.Random(random_);
        }
        return shots;
    }

    std::optional<Vector3> Eyes() const {
        const GameEntity* player = game_.playerEntity();
        return player && player->hasLookPoint() && player->lookPoint() ? std::optional(player->lookPoint()->Position())
                                                                       : std::nullopt;
    }
    /// Returns a body at the muzzle. A shot that begins inside a body would otherwise pass through it.
    const Collider* AtMuzzle(const Vector3& direction) {
        auto from = Eyes();
        if (!from) return nullptr;
        constexpr float Muzzle = 0.03f;
        std::array<Collider*, 8> near{};
        int count =
            rays_.OverlapSphereNonAlloc(*from, Muzzle, near, LayerMasks::MeleeWeaponHitTargets, Triggers::Ignore);
        for (const Collider* part : std::span(near).first(count))
            if ((part->Bounds().center - *from).Dot(direction.Flat()) > 0) return part;
        return nullptr;
    }
    /// Returns the direction to where the crosshair points, with a little spread.
    Vector3 Direction(const WeaponVo& weapon) {
        auto variation = [&] { return random_.Range(-0.01f, 0.01f) * weapon.spread / 1.5f; };
        float x = variation(), y = variation();
        GameEntity* player = game_.playerEntity();
        Camera* camera = camera_.GetCamera();
        if (!camera || !player || !player->hasLookPoint() || !player->lookPoint()) return {};
        Vector3 way = AimPoint(*player, *camera, weapon.maxAttackDistance) - player->lookPoint()->Position();
        return Quaternion::LookRotation(way) * Vector3{x, y, 1}.Normalized();
    }
    /// Returns the first of these:
    /// 1. the enemy under the crosshair
    /// 2. an enemy at arm's length, even if the crosshair has moved to another one
    /// 3. the enemy that the crosshair has moved to
    /// 4. an enemy at arm's length that is visible beside the crosshair
    /// 5. whatever is behind the crosshair, as the player shoots from beside the camera
    Vector3 AimPoint(const GameEntity& player, const Camera& camera, float reach) {
        Vector3 from = StartOfSight(camera_), forward = camera.GetTransform().Forward();
        RaycastHit hit;
        bool isHit = Shoot(rays_, from, forward, hit, reach) &&
                     Aside(player, hit.point, forward) < AtShoulder; // enemies beside the player do not count
        bool hitsEnemy = isHit && Layers::Has(LayerMasks::MeleeWeaponHitTargets, hit.object->Layer());
        const Collider* near = hitsEnemy ? nullptr : AtArmsLength(player, forward);
        const GameEntity* crosshair = game_.crosshairEntity();
        bool hasMoved = player.hasTarget() && crosshair && crosshair->hasCrosshairTarget() &&
                        crosshair->hasCrosshairState() && crosshair->crosshairState() == ECrosshairState::Focused;
        if (hasMoved && (!near || BodyOf(*near)->uid() == player.target().Uid)) return crosshair->crosshairTarget();
        if (!near && !hitsEnemy && !player.isFirstPerson()) near = BesideTheCrosshair(player, camera.GetTransform());
        if (near) return near->Bounds().center;
        return isHit ? hit.point : from + forward * reach;
    }
    static constexpr float Beside = 35, AtShoulder = 60; // degrees from the line of sight
    static float Aside(const GameEntity& player, const Vector3& point, const Vector3& forward) {
        return Angle(point - player.lookPoint()->Position(), forward);
    }
    /// Returns a part of an enemy at arm's length, or null. With the camera behind the player, the crosshair cannot
    /// point at enemies this close.
    const Collider* AtArmsLength(const GameEntity& player, const Vector3& forward) {
        constexpr float Up = 0.25f; // looking up further than this ignores enemies at the player's feet
        auto aside = [&](const Collider& part) { return Aside(player, part.Bounds().center, forward); };
        std::vector<const Collider*> parts = InFrontOf(player, 0.55f);
        bool isHidden = !player.isFirstPerson() && forward.y < Up; // by the player's back
        bool isAimedAt = std::ranges::any_of(parts, [&](const Collider* part) { return aside(*part) < Beside; });
        return isHidden || isAimedAt ? Nearest(player, parts, aside) : nullptr;
    }
    /// The camera looks past the player's shoulder, so an enemy at the shoulder is nearly under the crosshair.
    const Collider* BesideTheCrosshair(const GameEntity& player, const Transform& eye) {
        constexpr float Near = 25; // degrees
        auto aside = [&](const Collider& part) { return Angle(part.Bounds().center - eye.Position(), eye.Forward()); };
        std::vector<const Collider*> parts = InFrontOf(player, 1.3f);
        std::erase_if(parts, [&](const Collider* part) { return aside(*part) > Near; });
        return Nearest(player, parts, aside);
    }
    /// Returns the parts of enemies at arm's length, up to `aside` metres to either side. Leaves out enemies that would
    /// take no damage.
    std::vector<const Collider*> InFrontOf(const GameEntity& player, float aside) {
        Vector3 half{aside, 0.9f, 0.7f},
            middle = player.position() + player.rotation() * Vector3{0, half.y, half.z + 0.2f};
        std::array<Collider*, 64> near{}; // 64, as a crowd has many limbs
        int count = rays_.OverlapBoxNonAlloc(middle, half, near, player.rotation(), LayerMasks::MeleeWeaponHitTargets,
                                             Triggers::Ignore);
        std::vector<const Collider*> parts(near.begin(), near.begin() + count);
        std::erase_if(parts, [&](const Collider* part) {
            const GameEntity* body = BodyOf(*part);
            return !body || !attacks_.IsValidTarget(*body);
        });
        return parts;
    }
    /// Returns the part with the smallest `aside`, but prefers torsos to limbs. Null if that part is behind a wall.
    const Collider* Nearest(const GameEntity& player, const std::vector<const Collider*>& parts,
                            const std::function<float(const Collider&)>& aside) {
        if (parts.empty()) return nullptr;
        const Collider* best = *std::ranges::min_element(parts, {}, [&](const Collider* part) {
            return std::pair(part->GetObject().Layer() != Layers::ZombieTorsoLayer, aside(*part));
        });
        return HasLineOfFire(rays_, player.lookPoint()->Position(), best->Bounds().center) ? best : nullptr;
    }
    const GameEntity* BodyOf(const Collider& part) const {
        return LinkedEntityOf(linkedEntities_, &part.GetTransform());
    }

    ILinkedEntityRepository& linkedEntities_ = Need();
    IPlayerAttackService& attacks_ = Need();
    GameContext& game_ = Need();
    IRayCastProvider& rays_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    IRandomProvider& random_ = Need();
};
REGISTER_SERVICE(RangeWeaponService)

struct ThrowableWeaponService final : Implements<IThrowableWeaponService> {
    void ThrowObject(GameEntity& weaponEntity, const Vector3& direction) override {
        GameEntity* player = game_.playerEntity();
        if (!player) return;
        const ThrowableSettingsVo& settings = settings_.Get(weaponEntity.weapon().type);
        Throw flight(rays_, *player, settings, direction);
        GameEntity& thrown = game_.CreateEntity();
        thrown.AddUid(UidGenerator::Next());
        if (const GameEntity* location = game_.locationEntity()) thrown.AddOwner(location->uid());
        thrown.AddPosition(flight.start);
        thrown.AddPrefab(settings.prefabNameToSpawn);
        thrown.isInstantiate(true);
        thrown.ReplaceVelocity(flight.velocity);
    }

    GameContext& game_ = Need();
    IRayCastProvider& rays_ = Need();
    IThrowableSettingsBase& settings_ = Need();
};
REGISTER_SERVICE(ThrowableWeaponService)

struct PlayerAttackService final : Implements<IPlayerAttackService> {
    GameEntity* FindHit(const InteractedInfo& info) const override {
        return LinkedEntityOf(linkedEntities_, info.Transform.Get());
    }
    GameEntity* TryGetTargetFromInfo(const InteractedInfo& info, EHitboxHitInfo& hitbox) const override {
        hitbox = EHitboxHitInfo::None;
        GameEntity* target = FindHit(info);
        if (!target || !target->isAimable()) return nullptr;
        if (info.Transform) hitbox = HitboxInfoByLayer(info.Transform->GetObject().Layer());
        return target;
    }
    bool IsValidTarget(const GameEntity& target) const override {
        return !target.isAiWaking() && !target.isDead() && !target.isFakeDead();
    }

    void InteractTarget(GameEntity& target, const std::vector<AttackInfo>& attackInfos) override {
        std::vector<InteractedInfo> hits;
        for (const AttackInfo& attack : attackInfos)
            if (attack.InteractedInfo) hits.push_back(*attack.InteractedInfo);
        target.isInteracted(true);
        target.ReplaceInteractedInfo(std::move(hits));
    }

    void ApplyDamage(const GameEntity& weaponEntity, const SuccessfulHit& hit) override {
        if (hit.Target->isFurniture()) return; // the player's own constructions only shake
        Uid target = hit.Target->uid();
        auto damage = static_cast<float>(RoundToInt(hit.Damage));
        GameEntity* attacker = OwnerOf(game_, weaponEntity);
        blows_.Strike(target, damage, attacker);
        if (!attacker) return;
        Push(*hit.Target, attacker->lookDirection(), weaponEntity.weapon().reloadTimeSec);
        if (attacker->isPlayer() && hit.Target->isAi()) Show(*hit.Target);
    }

    /// Turns the camera to an enemy that was hit outside the picture. This happens in doorways, where the camera may be
    /// as close to the enemy as the player is.
    void Show(const GameEntity& target) {
        constexpr float Seen = 35; // degrees
        Camera* camera = camera_.GetCamera();
        if (!camera) return;
        const Transform& eye = camera->GetTransform();
        Vector3 way = GameEntityExtensions::GetPosition(target) - eye.Position();
        if (Angle(way.Flat(), eye.Forward().Flat()) > Seen)
            action_.ReplaceLookTo(target.uid(), {}, Vector3::Up() * 1.3f);
    }
    /// Pushes the enemy back a little, but not so much that a series of shots could keep it away.
    static void Push(GameEntity& target, const Vector3& direction, float secondsToNext) {
        constexpr float Most = 0.15f, // metres for one hit
            Speed = 0.3f;             // metres per second, for a series of shots
        float metres = std::min(Most, secondsToNext * Speed);
        NavMeshAgent* agent = target.hasNavMeshAgent() ? target.navMeshAgent().Get() : nullptr;
        if (agent) agent->Move(direction.Flat().Normalized() * metres);
    }
    static EHitboxHitInfo HitboxInfoByLayer(int layer) {
        if (layer == Layers::ZombieHeadLayer) return EHitboxHitInfo::Head;
        if (layer == Layers::ZombieTorsoLayer) return EHitboxHitInfo::Torso;
        return layer == Layers::ZombieLegLayer ? EHitboxHitInfo::Leg : EHitboxHitInfo::None;
    }

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    ILinkedEntityRepository& linkedEntities_ = Need();
    IBlowService& blows_ = Need();
};
REGISTER_SERVICE(PlayerAttackService)

} // namespace
