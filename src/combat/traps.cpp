// Traps that the player builds against the dead. They harm everyone.

#include "building/furniture_view.h"
#include "combat/weapon_settings.h"
#include "engine/engine.h"
#include "model/action.h"
#include "model/body_parts_action.h"
#include "model/components/range.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "vitals/damage.h"
#include "world/bodies_rest.h"
#include "world/fx_view.h"
#include "world/game_extensions.h"
#include "world/view_pools.h"

namespace {

class ATrapView : public FurnitureView, public IFrameHook {
public:
    void Construct(GameContext& game) {
        using M = GameMatcher;
        characters_ = game.GetGroup(
            M::AllOf(M::Position()).AnyOf(M::Ai(), M::Player()).NoneOf(M::Destroyed(), M::Dead(), M::FakeDead()));
    }
    void Frame() final {
        GameEntity* entity = LinkedEntity();
        if (BodiesRest(*game_)) return;
        if (!entity || !entity->hasPlace() || entity->isEditingPlacement() || entity->isHidden() ||
            entity->isDestroyed())
            return;
        if ((wait_ -= GetEngine().clock.DeltaTime()) > 0) return;
        wait_ = Pause();
        Look(*entity);
    }

protected:
    /// Seconds between two checks.
    virtual float Pause() const = 0;
    virtual void Look(GameEntity& trap) = 0;

    std::optional<Group<GameEntity>> characters_;

private:
    Needed<GameContext> game_{this};
    float wait_ = 0;
};

/// Explodes under anyone who steps on it. The player has time to step back after placing it.
struct MineView final : ATrapView {
    void OnHidden(GameEntity& entity) override {
        ATrapView::OnHidden(entity);
        isArmed_ = false; // otherwise the mine would explode under a player who moves it
    }

    float Pause() const override { return 0.1f; }
    void Look(GameEntity& mine) override {
        constexpr float Step = 0.8f, StepBack = 2;
        Vector3 at = GetTransform().Position();
        bool isTouched = false, isPlayerNear = false;
        for (const GameEntity* character : *characters_) {
            float distance = Distance(character->position(), at);
            isTouched |= distance < Step;
            isPlayerNear |= character->isPlayer() && distance < StepBack;
        }
        isArmed_ |= !isPlayerNear;
        if (!isArmed_ || !isTouched) return;
        const FragGrenadeVo& charge = settings_->GetFragGrenadeByType(EObjectType::ExplosiveMine);
        action_->CreateEntity().AddFragExplosion(at, charge.damage, charge.damageRadius);
        effects_->GetItem(charge.fxExplosionType).GetTransform().Position(at);
        mine.isDestroyed(true);
    }

    bool isArmed_ = false;
    Needed<ActionContext> action_{this};
    Needed<IGrenadeSettingsBase> settings_{this};
    Needed<IFxRepository> effects_{this};
};
REGISTER_COMPONENT(MineView)

/// Hurts anyone who comes too close. It also hurts the legs of enemies, until they limp.
struct BarbedWireView final : ATrapView {
    float Pause() const override { return 1; }
    void Look(GameEntity&) override {
        for (const GameEntity* character : *characters_) {
            Vector3 from = GetTransform().InverseTransformPoint(character->position());
            float reach = character->isPlayer() ? Touch : ArmsLength; // enemies tear at the wire with their hands
            if (std::abs(from.x) > HalfLength + reach || std::abs(from.z) > reach || std::abs(from.y) > 1) continue;
            blows_->Strike(character->uid(), Harm);
            if (character->isAi()) bodyParts_->CreateEntity().AddChangeLegsHealth(character->uid(), -HarmToLegs);
        }
    }

    static constexpr float HalfLength = 1.45f, // metres from the middle to each end
        Touch = 0.55f,                         // metres from the wire within which it hurts the player
        ArmsLength = 1.2f;                     // metres from the wire within which it hurts enemies
    static constexpr float Harm = 2,           // health lost per second
        HarmToLegs = 10;                       // health of the legs lost per second
    Needed<BodyPartsActionContext> bodyParts_{this};
    Needed<IBlowService> blows_{this};
};
REGISTER_COMPONENT(BarbedWireView)

} // namespace
