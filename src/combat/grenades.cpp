// What the player throws. It flies until it touches something.

#include "combat/weapon_settings.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/scene_object.h"
#include "model/action.h"
#include "model/components/burning_buff.h"
#include "model/components/range.h"
#include "model/game.h"
#include "world/fx_view.h"
#include "world/view_pools.h"

namespace {

class AThrowableWeaponView : public ObjectView, public IContactListener {
public:
    void Construct(ActionContext& action, IGrenadeSettingsBase& settings, IFxRepository& effects) {
        action_ = &action;
        settings_ = &settings;
        effects_ = &effects;
    }
    /// A push; physics does the rest.
    void OnVelocity(GameEntity&, Vector3 value) override { rigidbody->AddImpulse(value); }
    void OnContact(const Contact&) override {
        GameEntity* grenade = LinkedEntity();
        if (!grenade) return;
        effects_->GetItem(Explode(GetTransform().Position())).GetTransform().Position(GetTransform().Position());
        grenade->Destroy();
    }
    DERIVED_FIELDS(AThrowableWeaponView, ObjectView, (rigidbody, Near()), (objectType, Required()))

protected:
    /// Gives the effect that goes with it.
    virtual FxType Explode(const Vector3& position) = 0;

    Ref<Rigidbody> rigidbody;
    EObjectType objectType{};
    ActionContext* action_ = nullptr;
    IGrenadeSettingsBase* settings_ = nullptr;

private:
    IFxRepository* effects_ = nullptr;
};

class FragGrenadeView final : public AThrowableWeaponView {
    FxType Explode(const Vector3& position) override {
        auto& frag = settings_->GetFragGrenadeByType(objectType);
        action_->CreateEntity().AddFragExplosion(position, frag.damage, frag.damageRadius);
        return frag.fxExplosionType;
    }
};
REGISTER_COMPONENT(FragGrenadeView)

class IncendiaryGrenadeView final : public AThrowableWeaponView {
    FxType Explode(const Vector3& position) override {
        auto& fire = settings_->GetIncendiaryGrenadeByType(objectType);
        auto& blast = settings_->GetFragGrenadeByType(objectType).damage;
        action_->CreateEntity().AddIncendiaryExplosion(position, blast, fire.buffActivationRadius, fire.fireDuration,
                                                       fire.burningBuff);
        return fire.fxExplosionType;
    }
};
REGISTER_COMPONENT(IncendiaryGrenadeView)

} // namespace
