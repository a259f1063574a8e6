/*
 * Turns explosion commands into blows, sound and fire on the ground. An incendiary command splits
 * into a blast and a burning area, each carried out by a system of its own. The fire lives on as a
 * scheduled action under a shared name, by which the last system finds it to put it out.
 */
#include "engine/audio/sound_player.h"
#include "engine/ecs/reactive_system.h"
#include "engine/math/range.h"
#include "model/action.h"
#include "model/buff.h"
#include "model/components/burning_buff.h"
#include "model/components/range.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"
#include "vitals/buff_commands.h"
#include "vitals/damage.h"
#include "world/scheduler.h"
#include "world/view_pools.h"

namespace {

// Both systems that use this group read the position without a check, so the matcher has to demand
// one.
static Group<GameEntity> Characters(GameContext& game) {
    using M = GameMatcher;
    return game.GetGroup(M::AllOf(M::Position()).AnyOf(M::Ai(), M::Player()).NoneOf(M::Destroyed()));
}

struct IncendiaryExplosionSystem final : ACommandSystem<ActionMatcher::IncendiaryExplosion> {
    void CarryOut(ActionEntity& command) override {
        auto& [position, damage, radius, duration, buff] = command.incendiaryExplosion();
        action_.CreateEntity().AddFragExplosion(position, damage, radius);
        action_.CreateEntity().AddBurningInArea(position, radius, duration, buff);
    }

    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(IncendiaryExplosionSystem)

/// Hurts everyone within the radius, most at the centre. It can be heard from further away.
struct FragExplosionSystem final : ACommandSystem<ActionMatcher::FragExplosion> {
    void CarryOut(ActionEntity& command) override {
        auto& [position, damage, radius] = command.fragExplosion();
        for (GameEntity* character : characters_) {
            float distance = Distance(character->position(), position);
            // Damage falls in a straight line from max at the centre to min at the edge: with max
            // 100, min 20 and radius 5, a character 2.5 away takes 60. The strict test also keeps
            // a zero radius out of the division.
            if (distance < radius)
                blows_.Strike(character->uid(), damage.max + (damage.min - damage.max) * distance / radius);
        }
        constexpr float Loud = 12, Faintest = 0.2f; // full volume within `Loud` metres, and never less than `Faintest`
        const GameEntity* player = game_.playerEntity();
        // Without a player the distance counts as 0, so the sound has full volume.
        float away = player && player->hasPosition() ? Distance(player->position(), position) : 0;
        // At 24 metres the volume is 12 / 24 = 0.5; from 60 metres on it stays at 0.2.
        audio_.PlayFx(AudioClip{"World/Explosion"}, std::clamp(Loud / std::max(away, 1.f), Faintest, 1.f));
    }

    IVzAudio& audio_ = Need();
    GameContext& game_ = Need();
    Group<GameEntity> characters_ = Characters(game_);
    IBlowService& blows_ = Need();
};
REGISTER_GAME_SYSTEM(FragExplosionSystem)

static constexpr const char* GroundFire = "GroundFire";

/// Burns everyone in the area once a second. Ends early if the player leaves the location.
struct BurningInAreaSystem final : ACommandSystem<ActionMatcher::BurningInArea> {
    void CarryOut(ActionEntity& command) override {
        const BurningInAreaComponent& fire = command.burningInArea();
        // Copies the values, since the action runs on after the command was handled. Distances are
        // measured anew at each tick, so someone who walks in later burns too.
        auto burn = [this, place = Place(), position = fire.Position, radius = fire.DamageRadius,
                     buff = fire.BurningBuff] {
            // This only skips the tick; the action itself goes on until its time is up or
            // FiresGoOutSystem destroys it.
            if (Place() != place) return;
            for (GameEntity* character : characters_)
                if ((character->position() - position).SqrMagnitude() < radius * radius)
                    BuffActionExtensions::ApplyBurningBuff(buffAction_, character->uid(), buff);
        };
        // The cast drops the fraction: a duration of 4.7 becomes 4.
        SchedulerExtensions::CreateIntervalActionWithTimer(scheduler_, burn, 1, static_cast<int>(fire.FireDuration))
            .AddName(GroundFire);
    }

    Uid Place() const {
        const GameEntity* location = game_.locationEntity();
        return location ? location->uid() : Uid();
    }

    GameContext& game_ = Need();
    Group<GameEntity> characters_ = Characters(game_);
    SchedulerContext& scheduler_ = Need();
    BuffActionContext& buffAction_ = Need();
};
REGISTER_GAME_SYSTEM(BurningInAreaSystem)

/// Ends all fires and temporary buffs when the player is revived or arrives in a location, so that the player neither
/// burns nor lacks breath.
struct FiresGoOutSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override {
        return GameMatcher::PlayerDead().Removed() | GameMatcher::Location().Added();
    }
    void Execute(std::span<GameEntity* const>) override {
        effects_.EndAll();
        // The loop relies on a fire marked as destroyed no longer being found by name; otherwise
        // it would never end.
        while (SchedulerEntity* fire = SchedulerExtensions::GetEntityByName(scheduler_, GroundFire))
            fire->isDestroyed(true);
        const GameEntity* player = game_.playerEntity();
        if (!player) return;
        // Buffs without a model and endless ones stay.
        for (BuffEntity* buff : buff_.GetEntitiesWithOwner(player->uid()))
            if (buff->hasBuffModel() && buff->buffModel()->DurationS < BuffModel::Endless)
                BuffActionExtensions::RemoveBuff(buffAction_, buff->uid());
    }

    GameContext& game_ = Need();
    BuffContext& buff_ = Need();
    BuffActionContext& buffAction_ = Need();
    SchedulerContext& scheduler_ = Need();
    IFxRepository& effects_ = Need();
};
REGISTER_GAME_SYSTEM(FiresGoOutSystem)

} // namespace
