// How well the player hides, and what enemies notice.
#include "enemies/enemy_settings.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/body_parts.h"
#include "model/buff.h"
#include "model/components/phase_settings.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"
#include "player/player_settings.h"
#include "vitals/buff_model.h"

namespace {

class RecalculateStealthSystem final : public AReactiveSystemWithPool<ActionEntity> {
public:
    RecalculateStealthSystem(ActionContext& action, GameContext& game, BuffContext& buffs, IPlayerGameParameters& parameters)
        : AReactiveSystemWithPool(action), game_(game), buffs_(buffs), parameters_(parameters) {}

protected:
    Trigger GetTrigger() const override { return ActionMatcher::RecalculateStealth().Added(); }
    // Commands that were already answered are marked as destroyed and must not cause another
    // calculation.
    bool Filter(const ActionEntity& command) const override { return command.isRecalculateStealth() && !command.isDestroyed(); }
    /// Once, however many ask for it.
    void Execute(std::span<ActionEntity* const> commands) override {
        // Comes before the check for the player, so that commands do not pile up while there is
        // none.
        for (ActionEntity* command : commands) command->isDestroyed(true);
        GameEntity* player = game_.playerEntity();
        if (!player) return;
        // A player without basic stealth starts at 0, and the mode, the load and the buffs then
        // add to it or take from it. For example, 30 with a bonus of 25 and a penalty of 10 gives
        // 45.
        float stealth = player->hasBasicStealth() ? player->basicStealth().Value : 0;
        if (player->isStealthMode()) stealth += parameters_.StealthBonusInStealthMode();
        if (player->isOverloaded()) stealth -= parameters_.StealthPenaltyIfOverloaded();
        // Buffs of other kinds fail the cast and are passed over, as are destroyed ones that the
        // context still lists.
        for (BuffEntity* buff : buffs_.GetEntitiesWithOwner(player->uid().Value))
            if (auto* model = buff->isDestroyed() ? nullptr : dynamic_cast<StealthBuffModel*>(buff->buffModel().Value.get())) stealth += model->ChangeDelta;
        // The sum is stored without limits. `AiRecalculateRadiusesSystem` copes with both ends:
        // above 100 its sight stops at 0, and a negative value makes enemies see farther than
        // their settings say.
        player->ReplaceStealth(stealth);
    }

private:
    GameContext& game_;
    BuffContext& buffs_;
    IPlayerGameParameters& parameters_;
};

/// At 100 points of stealth nobody notices the player; who was hurt is more watchful.
class AiRecalculateRadiusesSystem final : public ACommandSystem<ActionMatcher::AiRecalculateRadiuses> {
public:
    AiRecalculateRadiusesSystem(ActionContext& action, GameContext& game, AttributeContext& attribute, IZombieSettingsBase& settings)
        : ACommandSystem(action), game_(game), attribute_(attribute), settings_(settings) {}

protected:
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.aiRecalculateRadiuses().Target;
        GameEntity *enemy = game_.GetEntityWithUid(uid), *player = game_.playerEntity();
        AttributeEntity* attributes = attribute_.GetEntityWithUid(uid);
        // An enemy may be gone by the time its command is carried out; then there is nothing to
        // update, and the same holds without attributes or a player.
        if (!enemy || !attributes || !player) return;
        bool isHurt = attributes->health().Value < attributes->activeMaxHealth().Value;
        // The share of the detection radius that remains. At 40 points of stealth it is (100 - 40)
        // / 100 = 0.6, but 1.1 for a hurt enemy, who stops noticing the player only at 150. The
        // lower limit keeps the radiuses from becoming negative.
        float sight = std::max((isHurt ? 150 : 100) - player->stealth().Value, 0.f) / 100;
        const ZombieSettingsVo& settings = settings_.Get(enemy->enemyType().Value);
        float passive = sight * settings.passiveDetectionRadius;
        enemy->ReplaceAiPassiveRadius(passive);
        // The aggressive radius is at most half of the passive one, whatever the settings say.
        // With radiuses of 10 and 8 and a sight of 0.6 the passive one is 6, and the aggressive
        // one is the smaller of 4.8 and 3, so 3.
        enemy->ReplaceAiAggressiveRadius(std::min(sight * settings.aggressiveDetectionRadius, passive / 2));
    }

private:
    GameContext& game_;
    AttributeContext& attribute_;
    IZombieSettingsBase& settings_;
};

class AiRecalculateSpeedSystem final : public ACommandSystem<ActionMatcher::AiRecalculateSpeed> {
public:
    AiRecalculateSpeedSystem(ActionContext& action, GameContext& game, BodyPartsContext& bodyParts)
        : ACommandSystem(action), game_(game), bodyParts_(bodyParts) {}

protected:
    void CarryOut(ActionEntity& command) override {
        GameEntity* enemy = game_.GetEntityWithUid(command.aiRecalculateSpeed().Target);
        // The target can be missing or be something other than an enemy; its speed is then left
        // alone.
        if (enemy && enemy->hasEnemyType()) enemy->ReplaceSpeed(SpeedOf(*enemy));
    }

private:
    // Works the speed out anew from the settings of the current phase instead of changing the old
    // one, so repeated commands do not add up the penalty.
    float SpeedOf(const GameEntity& enemy) const {
        // These states hold the enemy in place and are checked before the settings of the phase
        // are read.
        if (enemy.hasAiAttack() || enemy.isFakeDead() || enemy.isDead() || enemy.isAiWaking()) return 0;
        const AiPhaseSettingsVo& settings = enemy.aiPhaseSettings().Value;
        float speed = enemy.isNearDeath() ? settings.SpeedNearDeath : settings.Speed;
        BodyPartsEntity* parts = bodyParts_.GetEntityWithUid(enemy.uid().Value);
        // The penalty applies when the legs have exactly 0 health left. Enemies without body
        // parts, or without a value for the legs, keep their full speed.
        if (parts && parts->hasLegsHealth() && parts->legsHealth().Value == 0) speed -= settings.DamagedLegsSpeedPenalty;
        // The penalty may be larger than the speed: 0.3 - 0.5 must give 0 and not a negative
        // speed.
        return std::max(speed, 0.f);
    }

    GameContext& game_;
    BodyPartsContext& bodyParts_;
};

} // namespace

REGISTER_GAME_SYSTEM(RecalculateStealthSystem)
REGISTER_GAME_SYSTEM(AiRecalculateRadiusesSystem)
REGISTER_GAME_SYSTEM(AiRecalculateSpeedSystem)
