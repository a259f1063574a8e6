// The life of a buff. A command starts it; time or another command ends it.
#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "model/attribute.h"
#include "model/buff.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/scheduler.h"
#include "model/screen/hud_panels.h"
#include "model/systems/command_system.h"
#include "model/systems/uid_generator.h"
#include "vitals/buff_commands.h"
#include "vitals/buff_services.h"
#include "world/bodies_rest.h"

// The groups follow the pending commands, which lets the service see buffs that are about to start
// or end and not just the active ones.
ApplyOrRemoveBuffService::ApplyOrRemoveBuffService(BuffContext& buffs, BuffActionContext& actions)
    : buff_(buffs), buffAction_(actions), starts_(actions.GetGroup(BuffActionMatcher::ApplyBuff())),
      removals_(actions.GetGroup(BuffActionMatcher::RemoveBuff())) {}

void ApplyOrRemoveBuffService::TryApplyBuff(Uid owner, const std::string& buffName,
                                            const std::function<std::shared_ptr<BuffModel>()>& createBuff) {
    // Both checks are needed. A buff asked for earlier in the same frame exists only as a command,
    // so `Find` alone would let a second one through.
    if (!Find(owner, buffName) && !IsStarting(owner, buffName))
        BuffActionExtensions::ApplyBuff(buffAction_, owner, createBuff());
}

// `Find` skips a buff that already has a removal command, so calling this twice in a frame adds
// only one.
void ApplyOrRemoveBuffService::TryRemoveBuff(Uid owner, const std::string& buffName) {
    if (BuffEntity* buff = Find(owner, buffName)) BuffActionExtensions::RemoveBuff(buffAction_, buff->uid());
}

BuffEntity* ApplyOrRemoveBuffService::Find(Uid owner, const std::string& buffName) const {
    for (BuffEntity* buff : buff_.GetEntitiesWithOwner(owner)) {
        if (!buff->hasBuffModel() || buff->isDestroyed() || buff->buffModel()->Name != buffName) continue;
        bool ends = false;
        for (BuffActionEntity* removal : removals_)
            ends |= !removal->isDestroyed() && removal->removeBuff().BuffUid == buff->uid();
        // A buff about to end does not count, so its successor of the same name can be requested
        // in the same frame. A persistent buff still counts, because `RemoveBuffSystem` ignores
        // the command.
        if (!ends || buff->buffModel()->IsPersistent) return buff;
    }
    return nullptr;
}

// Compares the owner too: the same name on another subject is no obstacle.
bool ApplyOrRemoveBuffService::IsStarting(Uid owner, const std::string& buffName) const {
    for (BuffActionEntity* start : starts_)
        if (!start->isDestroyed() && start->applyBuff().SubjectUid == owner &&
            start->applyBuff().Model->Name == buffName)
            return true;
    return false;
}

namespace {

// Makes the entity of the buff. `BuffAppliedSystem` reacts to the model but also reads the `Uid`
// and the owner, so all of them must be set here.
struct ApplyBuffSystem final : ACommandSystem<BuffActionMatcher::ApplyBuff> {
    void CarryOut(BuffActionEntity& command) override {
        auto& [subject, model] = command.applyBuff();
        if (!game_.GetEntityWithUid(subject)) return; // the subject has died in the meantime
        BuffEntity& buff = buff_.CreateEntity();
        buff.AddUid(UidGenerator::Next());
        // Endless buffs get a countdown as well. Their duration is the largest float, and taking a
        // frame's time from it rounds back to the same number, so it never runs out.
        buff.AddCountdown(model->DurationS);
        buff.AddBuffModel(model);
        buff.AddOwner(subject);
    }

    BuffContext& buff_ = Need();
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(ApplyBuffSystem)

struct RemoveBuffSystem final : ACommandSystem<BuffActionMatcher::RemoveBuff> {
    void CarryOut(BuffActionEntity& command) override {
        BuffEntity* buff = buff_.GetEntityWithUid(command.removeBuff().BuffUid);
        // The buff may be gone already, for example after two commands for it. Persistent buffs
        // stay, also when the command comes from `BuffCountdownSystem` or
        // `EntityRemoveAllBuffsSystem`. The flag only marks the buff; `BuffRemovedSystem` then
        // undoes its effects.
        if (buff && buff->hasBuffModel() && !buff->buffModel()->IsPersistent) buff->isDestroyed(true);
    }

    BuffContext& buff_ = Need();
};
REGISTER_GAME_SYSTEM(RemoveBuffSystem)

struct BuffCountdownSystem final : IExecuteSystem {
    void Execute() override {
        // Countdowns stand still while this holds, so buffs last longer by that time.
        if (BodiesRest(game_)) return;
        for (BuffEntity* buff : buffs_.GetEntities()) {
            buff->ReplaceCountdown(buff->countdown().CurrentTimeS - time_.DeltaTime());
            if (buff->countdown().CurrentTimeS > 0) continue;
            // Takes the buff out of the group, so that the removal command is sent once and not
            // again in later frames.
            buff->RemoveCountdown();
            BuffActionExtensions::RemoveBuff(buffAction_, buff->uid());
        }
    }

    GameContext& game_ = Need();
    BuffContext& buff_ = Need();
    Group<BuffEntity> buffs_ = buff_.GetGroup(BuffMatcher::Countdown());
    BuffActionContext& buffAction_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(BuffCountdownSystem)

static bool IsShown(const BuffEntity& buff, const AttributeContext& attribute) {
    // The HUD shows only the player's own buffs, and only those with an icon. Adding and removing
    // use the same test, so the two match.
    AttributeEntity* player = attribute.playerEntity();
    return buff.buffModel()->Sprite && player && buff.owner().Uid == player->uid();
}

struct BuffAppliedSystem final : AEachReactiveSystem<BuffEntity> {
    Trigger GetTrigger() const override { return BuffMatcher::BuffModel().Added(); }
    void ExecuteOne(BuffEntity& buff) override {
        auto model = buff.buffModel();
        // Gets the `Uid` of the buff, so that the action can start a job under the same `Uid` for
        // `BuffRemovedSystem` to find.
        if (model->ApplyAction) model->ApplyAction(buff.uid());
        if (hud_ && IsShown(buff, attribute_)) hud_->AddBuff(buff);
    }

    AttributeContext& attribute_ = Need();
    IBuffsViewController* hud_ = Need(); // null if there is no HUD
};
REGISTER_GAME_SYSTEM(BuffAppliedSystem)

struct BuffRemovedSystem final : AEachReactiveSystem<BuffEntity> {
    Trigger GetTrigger() const override { return BuffMatcher::Destroyed().Added(); }
    // A buff entity without a model is left out, because `ExecuteOne` uses the model unchecked.
    bool Filter(const BuffEntity& buff) const override { return buff.isDestroyed() && buff.hasBuffModel(); }
    void ExecuteOne(BuffEntity& buff) override {
        Uid uid = buff.uid();
        // Interval buffs run as a scheduler job with the `Uid` of the buff; ending it here stops
        // their changes. Other buffs have no such job, and the lookup gives null.
        if (SchedulerEntity* job = scheduler_.GetEntityWithUid(uid)) job->isDestroyed(true);
        auto model = buff.buffModel();
        if (model->RemoveAction) model->RemoveAction(uid);
        if (hud_ && IsShown(buff, attribute_)) hud_->RemoveBuff(buff);
    }

    AttributeContext& attribute_ = Need();
    SchedulerContext& scheduler_ = Need();
    IBuffsViewController* hud_ = Need(); // null if there is no HUD
};
REGISTER_GAME_SYSTEM(BuffRemovedSystem)

struct EntityRemoveAllBuffsSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Dead().Added(); }
    void ExecuteOne(GameEntity& entity) override {
        // Sends commands instead of destroying the buffs directly, so they end the usual way:
        // persistent ones are spared, and the others run their `RemoveAction`.
        for (BuffEntity* buff : buff_.GetEntitiesWithOwner(entity.uid()))
            BuffActionExtensions::RemoveBuff(buffAction_, buff->uid());
    }

    BuffContext& buff_ = Need();
    BuffActionContext& buffAction_ = Need();
};
REGISTER_GAME_SYSTEM(EntityRemoveAllBuffsSystem)

} // namespace

REGISTER_MATCH_SERVICE(ApplyOrRemoveBuffService)
