// Shows where the grenade in the player's hand would land if it were thrown now.

#include "combat/attack_services.h"
#include "combat/item_in_hand.h"
#include "combat/weapon_settings.h"
#include "engine/engine.h"
#include "engine/render/model.h"
#include "engine/scene/camera.h"
#include "model/components/weapon_vo.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "world/bodies_rest.h"
#include "world/camera_holders.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"

namespace {

/// A ring as wide as the area of damage. It changes colour when the player is inside.
struct LandingMark final : Component, IAfterFrameHook {
    void AfterFrame() override {
        auto landing = Landing();
        ring->GetObject().SetActive(landing.has_value());
        if (!landing) return;
        constexpr float AboveGround = 0.06f;
        ring->GetTransform().Place(*landing + Vector3::Up() * AboveGround, {});
        float radius = Radius();
        ring->size = {radius, 1, radius};
        ring->material = Distance(*landing, game_->playerEntity()->position()) < radius ? near : far;
    }
    DERIVED_FIELDS(LandingMark, Component, ring, far, near)

    std::optional<Vector3> Landing() {
        const Camera* camera = camera_->GetCamera();
        auto* held = GetObject().GetInParent<ItemInHand>();
        if (!camera || !held || !held->CanBeUsed() || BodiesRest(*game_)) return {}; // the player cannot throw now
        const GameEntity& thing = *held->LinkedEntity();
        if (!thing.hasWeapon()) return {};
        type_ = thing.weapon().type;

        Throw flight(*rays_, *game_->playerEntity(), throws_->Get(type_), camera->GetTransform().Forward());
        constexpr float Step = 0.1f, // seconds between two points of the flight
            Longest = 4,             // seconds: a grenade that flies longer gets no ring
            Thick = 0.1f;            // metres: radius of the grenade
        RaycastHit hit;
        for (float time = 0; time < Longest; time += Step) {
            Vector3 way = flight.velocity * Step + Physics::Gravity() * (Step * Step / 2);
            if (Meets(flight.start, way, Thick, hit)) {
                // The grenade may hit a wall or a body, but the ring is on the ground.
                Vector3 at = hit.point + hit.normal * Thick;
                float below = type_ == EObjectType::IncendiaryGrenade ? 8 : 4; // metres: fire falls to the ground
                return Meets(at, Vector3::Up() * -below, 0.01f, hit) ? hit.point : at;
            }
            flight.start += way;
            flight.velocity += Physics::Gravity() * Step;
        }
        return {};
    }
    bool Meets(const Vector3& from, const Vector3& way, float thick, RaycastHit& hit) {
        return GetEngine().physics.SphereCast(from, thick, way.Normalized(), hit, way.Magnitude(),
                                              LayerMasks::RangeWeaponHitTargets, Triggers::Ignore);
    }
    float Radius() const {
        return type_ == EObjectType::IncendiaryGrenade
                   ? grenades_->GetIncendiaryGrenadeByType(type_).buffActivationRadius
                   : grenades_->GetFragGrenadeByType(type_).damageRadius;
    }

    Ref<Model> ring;
    Material far, near;
    EObjectType type_{};
    Needed<GameContext> game_{this};
    Needed<IPlayerCameraHolder> camera_{this};
    Needed<IRayCastProvider> rays_{this};
    Needed<IThrowableSettingsBase> throws_{this};
    Needed<IGrenadeSettingsBase> grenades_{this};
};
REGISTER_COMPONENT(LandingMark)

} // namespace
