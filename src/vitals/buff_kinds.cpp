/*
 * Turns the numbers of a buff type into a running buff. An `Apply` clones the plain part of its
 * object, gives the clone start and end actions where the type has any, and sends it off with an
 * `ApplyBuff` command; the actions run later, when the buff systems start and end the buff. The
 * actions copy the numbers they need, so the object may change or go away in the meantime.
 * Contexts, timers and view pools are held by reference and must outlive the buff.
 */
#include "vitals/buff_kinds.h"

#include "engine/render/particle_system.h"
#include "model/game.h"
#include "vitals/attribute_commands.h"
#include "vitals/buff_commands.h"
#include "vitals/scale_changes_system.h"

// --- views ---

void ABuffView::OnCreated() {
    for (ParticleSystem* effect : GetObject().GetAllInChildren<ParticleSystem>(true)) effects_.push_back(effect);
}

// Skips effects whose object is gone. Clearing after the stop keeps old particles from showing
// when a pooled view is used again.
void ABuffView::SetActivated(bool activated) {
    for (auto& effect : effects_) {
        if (!effect) continue;
        if (activated) {
            effect->Play();
        } else {
            effect->Stop();
            effect->Clear();
        }
    }
}

// The position and rotation are reset after the parent is set, because they are relative to it:
// the view ends up exactly on its new parent.
void ABuffView::SetParent(Transform* parent) {
    GetTransform().Parent(parent, false);
    GetTransform().LocalPosition({});
    GetTransform().LocalRotation({});
}

REGISTER_COMPONENT(BurnBuffView)

namespace {

/// Returns a function that finds the entity again when its buff starts or ends.
std::function<GameEntity*()> Finder(GameEntity& entity) {
    // Keeps the `Uid` and not the entity, which may be gone when the buff ends. Callers must check
    // the result for null.
    return [&game = static_cast<GameContext&>(entity.ItsContext()), uid = entity.uid()] {
        return game.GetEntityWithUid(uid);
    };
}

// Looks the player up at each call and does nothing if there is none. The `Uid` of the buff is
// dropped, as the change needs only the player.
auto OnPlayer(AttributeContext& attribute, std::function<void(AttributeEntity&)> change) {
    return [&attribute, change = std::move(change)](Uid) {
        if (AttributeEntity* player = attribute.playerEntity()) change(*player);
    };
}

} // namespace

// Wraps the actions that the model already has, so set those first: an action assigned after this
// call would replace the wrapper, and the view would not be spawned or given back.
void ShowOn(GameEntity& subject, BuffModel& model, IBuffViewPool& views) {
    model.ApplyAction = [&model, &views, find = Finder(subject),
                         then = std::move(model.ApplyAction)](Uid buff) { // `&model` is safe: the model owns the action
        // Without a subject or a transform no view is spawned. `View` then stays empty, and the
        // end action has nothing to despawn.
        if (GameEntity* subject = find(); subject && subject->hasTransform()) {
            ABuffView& view = views.Spawn();
            view.SetParent(subject->transform().Get());
            model.View = view;
        }
        // The wrapped action runs even if no view could be shown.
        if (then) then(buff);
    };
    model.RemoveAction = [&model, &views, then = std::move(model.RemoveAction)](Uid buff) {
        if (ABuffView* view = model.View.Get()) views.Despawn(*view);
        if (then) then(buff);
    };
}

// --- speed ---

std::shared_ptr<BuffModel> SpeedBuffModel::Create(GameEntity& subject) const {
    auto model = Clone();
    // Scales the speed of the moment instead of restoring a saved one, so that speed buffs may
    // overlap and end in any order. With factors 0.5 and 2 a speed of 4 goes to 2, then 4; when
    // the first buff ends it is 8, and after the second 4 again.
    auto scale = [find = Finder(subject)](float factor) {
        GameEntity* subject = find();
        if (subject && subject->hasSpeed()) subject->ReplaceSpeed(subject->speed() * factor);
    };
    model->ApplyAction = [scale, factor = speedMultiplier](Uid) { scale(factor); };
    model->RemoveAction = [scale, factor = speedMultiplier](Uid) { scale(1 / factor); };
    return model;
}

void SpeedBuffModel::Apply(GameEntity& subject, BuffActionContext& actions) const {
    BuffActionExtensions::ApplyBuff(actions, subject.uid(), Create(subject));
}

void SpeedBuffModel::Apply(GameEntity& subject, BuffActionContext& actions, IBuffViewPool& views) const {
    auto model = Create(subject);
    ShowOn(subject, *model, views);
    BuffActionExtensions::ApplyBuff(actions, subject.uid(), model);
}

// --- attributes of the player ---

void APlayerParamChangeBuffModel::Apply(AttributeContext& attribute, BuffActionContext& actions) const {
    AttributeEntity* player = attribute.playerEntity();
    if (!player) return;
    auto model = Clone();
    // The virtual method is called now, and only the function it returns is kept for the start of
    // the buff.
    model->ApplyAction = OnPlayer(attribute, ChangeParameter());
    model->RemoveAction = OnPlayer(attribute, RevertParameter());
    BuffActionExtensions::ApplyBuff(actions, player->uid(), model);
}

void APlayerParamChangeBuffModel::Apply(GameEntity& subject, BuffActionContext& actions, IBuffViewPool& views) const {
    auto model = Clone();
    ShowOn(subject, *model, views);
    BuffActionExtensions::ApplyBuff(actions, subject.uid(), model);
}

APlayerParamChangeBuffModel::Change MaxHealthChangeBuffModel::ChangeParameter() const {
    return [multiplier = maxHealthMultiplier](AttributeEntity& player) {
        float before = player.activeMaxHealth();
        player.ReplaceActiveMaxHealth(before * multiplier);
        player.ReplaceHealth(before);
    };
}
// Copies the permanent maximum back instead of dividing by the multiplier, so no value from the
// start has to be remembered.
APlayerParamChangeBuffModel::Change MaxHealthChangeBuffModel::RevertParameter() const {
    return [](AttributeEntity& player) { player.ReplaceActiveMaxHealth(player.permanentMaxHealth()); };
}

void APlayerIntervalParamChangeBuffModel::Apply(AttributeContext& attribute, BuffActionContext& actions,
                                                Timers& timers) const {
    AttributeEntity* player = attribute.playerEntity();
    if (!player) return;
    auto model = Clone();
    // Shared by both actions: the start action fills it, and the end action stops the timer
    // through it. A copy in each closure would leave the end action with an empty subscription.
    auto timer = std::make_shared<Subscription>();
    model->ApplyAction = [timer, &timers, tick = OnPlayer(attribute, ChangeParam())](Uid buff) {
        *timer = timers.Every(APPLY_INTERVAL_S, [tick, buff] { tick(buff); });
    };
    model->RemoveAction = [timer, revert = OnPlayer(attribute, RevertParam())](Uid buff) {
        // The timer ends before the values are put back; a later tick would lower them again with
        // no buff left to undo it.
        timer->End();
        revert(buff);
    };
    BuffActionExtensions::ApplyBuff(actions, player->uid(), model);
}

void APlayerIntervalParamChangeBuffModel::Apply(GameEntity& subject, BuffActionContext& actions,
                                                IBuffViewPool& views) const {
    auto model = Clone();
    ShowOn(subject, *model, views);
    BuffActionExtensions::ApplyBuff(actions, subject.uid(), model);
}

// At 0.5 per tick and one tick every 30 seconds, a buff of 70 seconds ticks twice and lowers both
// maxima by 1.
APlayerIntervalParamChangeBuffModel::Change InfectionBuffModel::ChangeParam() const {
    return [less = decreasePerTick](AttributeEntity& player) {
        player.ReplaceActiveMaxHealth(player.activeMaxHealth() - less);
        player.ReplaceActiveMaxThirst(player.activeMaxThirst() - less);
    };
}
APlayerIntervalParamChangeBuffModel::Change InfectionBuffModel::RevertParam() const {
    return [](AttributeEntity& player) {
        player.ReplaceActiveMaxHealth(player.permanentMaxHealth());
        player.ReplaceActiveMaxThirst(player.permanentMaxThirst());
    };
}

// --- health ---

void HealthChangeProcessorBuffModel::Apply(GameEntity& subject, AttributeActionContext& attributeActions,
                                           BuffActionContext& actions, IGameFeature& feature) const {
    using System = ScaleChangesSystem<HealthChange, ChangeHealthSystem>;
    // The unary plus turns both lambdas into plain function pointers, which gives the two branches
    // one type. A delta of 0 counts as neither healing nor damage.
    auto counts = changeType == EHealthChangeType::Heal ? +[](float delta) { return delta > 0; }
                                                        : +[](float delta) { return delta < 0; };
    // The system is created here but joins only when the buff starts. The two actions share its
    // ownership, so it lives as long as the model does.
    std::shared_ptr<System> system = CreateSystem<System>(attributeActions, feature, subject.uid(), multiplier, counts);
    auto model = Clone();
    model->ApplyAction = [system](Uid) { system->Join(); };
    model->RemoveAction = [system](Uid) { system->Leave(); };
    BuffActionExtensions::ApplyBuff(actions, subject.uid(), model);
}

void PeriodicChangeHealthBuffModel::Apply(GameEntity& enemy, AttributeActionContext& attributeActions,
                                          BuffActionContext& actions, IRandomProvider& random, Timers& timers,
                                          IBuffViewPool& views) const {
    auto model = Clone();
    auto timer = std::make_shared<Subscription>();
    model->ApplyAction = [=, &timers, &attributeActions, &random, find = Finder(enemy), interval = applyIntervalS,
                          damage = damagePerTick](Uid) {
        *timer = timers.Every(interval, [&attributeActions, &random, find, damage] {
            // The enemy may disappear between two ticks; the tick then does nothing. The damage is
            // drawn anew for each tick.
            if (GameEntity* enemy = find())
                AttributeActionExtensions::ChangeHealth(attributeActions, enemy->uid(), damage.Random(random));
        });
    };
    model->RemoveAction = [timer](Uid) { timer->End(); };
    // Comes after both actions are set, since it wraps them.
    ShowOn(enemy, *model, views);
    BuffActionExtensions::ApplyBuff(actions, enemy.uid(), model);
}
