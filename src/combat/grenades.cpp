// Thrown weapons. They fly until they touch something, and stop in the air while a window is open.

#include "combat/weapon_settings.h"
#include "engine/engine.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/scene_object.h"
#include "model/action.h"
#include "model/components/burning_buff.h"
#include "model/components/range.h"
#include "model/game.h"
#include "world/bodies_rest.h"
#include "world/fx_view.h"
#include "world/view_pools.h"

namespace {

class AThrowableWeaponView : public ObjectView, public IContactListener, public IFixedHook {
public:
    /// Pushes the grenade; physics does the rest.
    void OnVelocity(GameEntity&, Vector3 value) override { rigidbody->AddImpulse(value); }
    void Fixed() override {
        if (bool rests = time_->DeltaTime() == 0; rests != rigidbody->IsKinematic()) rigidbody->IsKinematic(rests);
    }
    void OnContact(const Contact&) override {
        GameEntity* grenade = LinkedEntity();
        if (!grenade) return;
        Vector3 position = GetTransform().Position();
        FxType effect = Explode(position);
        effects_->GetItem(effect).GetTransform().Position(position);
        grenade->Destroy();
    }
    DERIVED_FIELDS(AThrowableWeaponView, ObjectView, (rigidbody, Near()), (objectType, Required()))

protected:
    /// Returns the effect for the explosion, and may move it to a better position.
    virtual FxType Explode(Vector3& position) = 0;

    Ref<Rigidbody> rigidbody;
    EObjectType objectType{};
    Needed<ActionContext> action_{this};
    Needed<IGrenadeSettingsBase> settings_{this};

private:
    Needed<IBodyTime> time_{this};
    Needed<IFxRepository> effects_{this};
};

struct FragGrenadeView final : AThrowableWeaponView {
    FxType Explode(Vector3& position) override {
        auto& frag = settings_->GetFragGrenadeByType(objectType);
        action_->CreateEntity().AddFragExplosion(position, frag.damage, frag.damageRadius);
        return frag.fxExplosionType;
    }
};
REGISTER_COMPONENT(FragGrenadeView)

struct IncendiaryGrenadeView final : AThrowableWeaponView {
    FxType Explode(Vector3& position) override {
        position.y -= Height(position); // it breaks at a wall and burns on the ground below
        auto& fire = settings_->GetIncendiaryGrenadeByType(objectType);
        auto& blast = settings_->GetFragGrenadeByType(objectType).damage;
        action_->CreateEntity().AddIncendiaryExplosion(position, blast, fire.buffActivationRadius, fire.fireDuration,
                                                       fire.burningBuff);
        return fire.fxExplosionType;
    }
    /// Returns the height above the ground, or 0 if the ground is more than 8 metres below.
    float Height(const Vector3& position) const {
        static const uint32_t solid = Layers::Mask({"Default", "Ground", "Floor", "Interactable"});
        constexpr float Furthest = 8, Thin = 0.02f;
        std::array<RaycastHit, 8> hits;
        int count =
            GetEngine().physics.SphereCastAll(position, Thin, -Vector3::Up(), hits, Furthest, solid, Triggers::Ignore);
        float height = Furthest;
        for (const RaycastHit& hit : std::span(hits).first(static_cast<size_t>(count)))
            if (hit.object != &GetObject()) height = std::min(height, hit.distance);
        return height < Furthest ? height : 0;
    }
};
REGISTER_COMPONENT(IncendiaryGrenadeView)

} // namespace
