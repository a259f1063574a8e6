/*
 * Gives an entity the persistent buffs of its body as soon as a model view is added to it. The
 * system asks the view for these buffs, lets each one build its model, marks the model as
 * persistent and endless, and applies it under the entity's uid. The one buff defined here raises
 * the maximum of health.
 */
#include "engine/ecs/reactive_system.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "vitals/buff_commands.h"
#include "vitals/vitals.h"
#include "world/model_view.h"
#include "world/persistent_buff.h"

namespace {

struct MaxHealthIncreasePersistentBuff final : APersistentBuff {
    struct BuffParameters {
        // With the default, a permanent maximum of 100 becomes 120.
        float maxHealthMultiplier = 1.2f;
        FIELDS(BuffParameters, maxHealthMultiplier)
    };
    BuffParameters parameters;

    std::shared_ptr<BuffModel> CreateBuff(AttributeContext& attribute) override {
        auto model = std::make_shared<BuffModel>("Max Health Increased");
        // The uid and the multiplier are copied, so the action does not depend on this component
        // later. The context is held by reference and must outlive the model.
        model->ApplyAction = [&attribute, owner = modelView->Uid(), multiplier = parameters.maxHealthMultiplier](Uid) {
            AttributeEntity* entity = attribute.GetEntityWithUid(owner);
            // Fills health up as well, since `All` writes the value and both maxima. The result
            // replaces the permanent maximum, so a second run would start from 120 and give 144.
            if (entity && entity->hasPermanentMaxHealth())
                HealthVital::All(*entity, entity->permanentMaxHealth() * multiplier);
        };
        return model;
    }
    DERIVED_FIELDS(MaxHealthIncreasePersistentBuff, APersistentBuff, parameters)
};
REGISTER_COMPONENT(MaxHealthIncreasePersistentBuff)

struct PersistenceBuffInitializeSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::ModelView().Added(); }
    void ExecuteOne(GameEntity& entity) override {
        AModelView* body = entity.modelView().Get();
        // The view may no longer exist when the system gets to react.
        if (!body) return;
        for (APersistentBuff* buff : body->PersistentBuffs()) {
            auto model = buff->CreateBuff(attribute_);
            // Both fields have to be set before `ApplyBuff`, which takes the model over.
            model->IsPersistent = true;
            model->DurationS = BuffModel::Endless;
            BuffActionExtensions::ApplyBuff(buffAction_, entity.uid(), std::move(model));
        }
    }

    AttributeContext& attribute_ = Need();
    BuffActionContext& buffAction_ = Need();
};
REGISTER_GAME_SYSTEM(PersistenceBuffInitializeSystem)

} // namespace
