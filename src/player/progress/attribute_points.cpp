/*
 * Lets the player buy points in four attributes and turns the points into strength, maxima and
 * stealth. A command leads to a question with a price. Once paid, a callback raises the number of
 * points, and this change of the component sets off the system that applies the sum of the
 * upgrades. Vitality takes one more step, through the commands that fill up hunger, thirst and
 * vitality. The points and the attributes are on separate entities, matched by uid. Results are
 * worked out from the values at the start, not from the current ones.
 */
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "items/execute_action_service.h"
#include "model/attribute_point.h"
#include "model/attribute_point_action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"
#include "model/systems/component_replaced_system.h"
#include "model/systems/uid_generator.h"
#include "player/player_settings.h"
#include "player/progress/attribute_points_service.h"
#include "player/progress/point_settings.h"
#include "vitals/vitals.h"

namespace {

struct PlayerAttributePointsInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        AttributePointEntity* saved = attributePoint_.playerEntity();
        // A loaded game brings its own points, which must not be covered by zeros.
        if (saved && saved->isLoaded()) return;
        AttributePointEntity& player = attributePoint_.CreateEntity();
        player.isPlayer(true);
        // The attributes are looked up by this uid, so their entity must have the same one.
        player.AddUid(UidGenerator::Next());
        // Zeros are added rather than left out: the systems for the effects react to a component,
        // and with 0 points they still set the values at the start.
        player.AddAttributePoints(0);
        player.AddStealthPoints(0);
        player.AddVitalityPoints(0);
        player.AddStaminaPoints(0);
        player.AddStrengthPoints(0);
    }

    AttributePointContext& attributePoint_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerAttributePointsInitializeSystem)

/// `Points` reads and sets the player's points in the attribute.
#define POINTS(Name, name, Upper)                                                                                      \
    struct Name##Points {                                                                                              \
        using Component = Name##PointsComponent;                                                                       \
        static constexpr auto* Command = &AttributePointActionMatcher::Increment##Name##Points;                        \
        static constexpr auto Attribute = EPlayerAttribute::Name;                                                      \
        static constexpr auto Question = "Do you want to upgrade " Upper "?";                                          \
        static int Of(const AttributePointEntity& e) { return e.name##Points(); }                                      \
        static void Set(AttributePointEntity& e, int value) { e.Replace##Name##Points(value); }                        \
    };
POINTS(Stamina, stamina, "STAMINA")
POINTS(Strength, strength, "STRENGTH")
POINTS(Stealth, stealth, "STEALTH")
POINTS(Vitality, vitality, "VITALITY")
#undef POINTS

// --- buying ---

template <class Points>
class AApplyAttributePointSystem : public ACommandSystem<Points::Command> {
protected:
    void CarryOut(AttributePointActionEntity&) override {
        AttributePointEntity* player = attributePoint_.playerEntity();
        if (!player) return;
        // The next point is the one on offer: with 1 point, the text and the price are those of
        // upgrade 2.
        auto& upgrade = settings_.GetAttributeValueByPoints(Points::Attribute, Points::Of(*player) + 1);
        // Payment may come later, so the callback holds the context and looks up the player again
        // instead of keeping the entity. It also reads the points anew. Without a player it
        // returns false and changes nothing.
        auto raise = [&points = attributePoint_](CompleteActionSourceType) {
            AttributePointEntity* player = points.playerEntity();
            if (!player) return false;
            Points::Set(*player, Points::Of(*player) + 1);
            player->ReplaceAttributePoints(player->attributePoints() - 1);
            return true;
        };
        payment_.Execute(Format("{0}\n{1}", Points::Question, GainOf(Points::Attribute, upgrade)), upgrade.coinsPrice,
                         "", raise, EIapSourceType::UpgradeAttribute);
    }

private:
    AttributePointContext& attributePoint_ = Need();
    IAttributePointSettingsBase& settings_ = Need();
    IExecuteActionService& payment_ = Need();
};

struct ApplyStaminaAttributePointSystem final : AApplyAttributePointSystem<StaminaPoints> {};
REGISTER_GAME_SYSTEM(ApplyStaminaAttributePointSystem)

struct ApplyStrengthAttributePointSystem final : AApplyAttributePointSystem<StrengthPoints> {};
REGISTER_GAME_SYSTEM(ApplyStrengthAttributePointSystem)

struct ApplyStealthAttributePointSystem final : AApplyAttributePointSystem<StealthPoints> {};
REGISTER_GAME_SYSTEM(ApplyStealthAttributePointSystem)

struct ApplyVitalityAttributePointSystem final : AApplyAttributePointSystem<VitalityPoints> {};
REGISTER_GAME_SYSTEM(ApplyVitalityAttributePointSystem)

// --- effects ---

/// Runs whenever a point has been bought, and in the first frame of a game.
template <class Points>
class AByPointsSystem : public AAttributePointComponentReplacedReactiveSystem<typename Points::Component, int> {
protected:
    /// `bonus` is the sum of all points in the attribute. Players who come back from a save are as hungry and hurt as
    /// before, so only the permanent maxima are set. Otherwise the attribute is filled up.
    virtual void Apply(AttributeEntity& player, float bonus, bool isBack) = 0;

    template <class Vital>
    static void Give(AttributeEntity& player, float value, bool isBack) {
        // A returning player with a health of 30 and an active maximum of 80 keeps both, and only
        // the permanent maximum becomes 112.
        if (isBack) Vital::PermanentMax(player, value);
        else Vital::All(player, value);
    }

private:
    // Stands for a component that was not there before. It can't be 0, which is a real number of
    // points.
    static constexpr int None = -1;
    int GetValue(const typename Points::Component* component) const final {
        return component ? component->Value : None;
    }
    // Only the player's points count, and only if attributes with the same uid exist. The player
    // is back when the points appear for the first time and the attributes are loaded. A point
    // bought later in a loaded game goes from 1 to 2, say, and fills up the attribute.
    void OnReplaced(AttributePointEntity& entity, const int& last, const int& next) final {
        AttributeEntity* player = entity.isPlayer() ? attribute_.GetEntityWithUid(entity.uid()) : nullptr;
        if (player)
            Apply(*player, service_.GetDeltaByPoints(Points::Attribute, next), last == None && player->isLoaded());
    }

    AttributeContext& attribute_ = Need();
    IAttributePointsService& service_ = Need();
};

struct StaminaByPointsSystem final : AByPointsSystem<StaminaPoints> {
    void Apply(AttributeEntity& player, float bonus, bool isBack) override {
        Give<StaminaVital>(player, parameters_.Parameters().initialStamina + bonus, isBack);
    }

    IPlayerParametersBase& parameters_ = Need();
};
REGISTER_GAME_SYSTEM(StaminaByPointsSystem)

struct StrengthByPointsSystem final : AByPointsSystem<StrengthPoints> {
    void Apply(AttributeEntity& player, float bonus, bool isBack) override {
        const InitialPlayerParameters& start = parameters_.Parameters();
        // The bonus goes into the permanent maximum alone; strength and its active maximum return
        // to the start. With 10 at the start and a bonus of 12 they are 10, 10 and 22.
        player.ReplaceStrength(start.initialStrength);
        player.ReplaceActiveMaxStrength(start.initialStrength);
        player.ReplacePermanentMaxStrength(start.initialStrength + bonus);
        Give<HealthVital>(player, start.initialHealth + bonus, isBack);

        // A perk lets the player hold more breath than the permanent maximum, and that is kept.
        float more = player.hasPermanentMaxOxygen() ? player.activeMaxOxygen() - player.permanentMaxOxygen() : 0;
        // For a bought point this sets the active maximum too, so `more` has to be worked out
        // before. With an active maximum of 75 and a permanent one of 55 it is 20, and after the
        // upgrade to 62 the active maximum becomes 82.
        Give<OxygenVital>(player, start.initialOxygen + bonus, isBack);
        if (!isBack && more > 0) player.ReplaceActiveMaxOxygen(start.initialOxygen + bonus + more);
    }

    IPlayerParametersBase& parameters_ = Need();
};
REGISTER_GAME_SYSTEM(StrengthByPointsSystem)

struct VitalityByPointsSystem final : AByPointsSystem<VitalityPoints> {
    // The commands would also fill up thirst and hunger, so for a returning player the permanent
    // maxima are set directly. Vitality is filled up in both cases.
    void Apply(AttributeEntity& player, float bonus, bool isBack) override {
        if (isBack) {
            player.ReplacePermanentMaxThirst(parameters_.Parameters().initialThirst + bonus);
            player.ReplacePermanentMaxHunger(parameters_.Parameters().initialHunger + bonus);
        } else {
            attributeAction_.CreateEntity().isRestoreThirst(true);
            attributeAction_.CreateEntity().isRestoreHunger(true);
        }
        attributeAction_.CreateEntity().isRestoreVitality(true);
    }

    IPlayerParametersBase& parameters_ = Need();
    AttributeActionContext& attributeAction_ = Need();
};
REGISTER_GAME_SYSTEM(VitalityByPointsSystem)

struct BasicStealthByPointsSystem final : AByPointsSystem<StealthPoints> {
    // Stealth is kept on the game entity, not with the attributes, and is the bonus alone, without
    // a value at the start.
    void Apply(AttributeEntity&, float bonus, bool) override {
        if (GameEntity* player = game_.playerEntity()) player->ReplaceBasicStealth(bonus);
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(BasicStealthByPointsSystem)

// --- filling up ---

/// Sets the value and the maxima to those at the start, plus the bonus for the points in vitality.
template <auto* Command, class Vital>
class ARestoreSystem : public ACommandSystem<Command> {
protected:
    explicit ARestoreSystem(float start) : start_(start) {}

    // The points are read when the command is carried out, so a point bought just before counts.
    // With 5 at the start and 3 for the points, vitality becomes 8.
    void CarryOut(AttributeActionEntity&) final {
        AttributeEntity* player = attribute_.playerEntity();
        AttributePointEntity* points = attributePoint_.playerEntity();
        if (player && points)
            Vital::All(*player,
                       start_ + service_.GetDeltaByPoints(EPlayerAttribute::Vitality, points->vitalityPoints()));
    }

private:
    AttributeContext& attribute_ = Need();
    AttributePointContext& attributePoint_ = Need();
    IAttributePointsService& service_ = Need();
    const float start_;
};

struct RestoreHungerSystem final : ARestoreSystem<&AttributeActionMatcher::RestoreHunger, HungerVital> {
    // The base class needs the number before the members of this class exist, so the parameters
    // come through the constructor.
    explicit RestoreHungerSystem(IPlayerParametersBase& parameters)
        : ARestoreSystem(parameters.Parameters().initialHunger) {}
};
REGISTER_GAME_SYSTEM(RestoreHungerSystem)

struct RestoreThirstSystem final : ARestoreSystem<&AttributeActionMatcher::RestoreThirst, ThirstVital> {
    explicit RestoreThirstSystem(IPlayerParametersBase& parameters)
        : ARestoreSystem(parameters.Parameters().initialThirst) {}
};
REGISTER_GAME_SYSTEM(RestoreThirstSystem)

struct RestoreVitalitySystem final : ARestoreSystem<&AttributeActionMatcher::RestoreVitality, VitalityVital> {
    explicit RestoreVitalitySystem(IPlayerParametersBase& parameters)
        : ARestoreSystem(parameters.Parameters().initialVitality) {}
};
REGISTER_GAME_SYSTEM(RestoreVitalitySystem)

struct AttributePointsService final : Implements<IAttributePointsService> {
    // Adds up the upgrades from 1 to `points` and stops at the first one missing. With upgrades of
    // 5 and 7, 1 point gives 5, and 2 points give 12, as do 5 points. For 0 or less the sum is 0.
    float GetDeltaByPoints(EPlayerAttribute attribute, int points) override {
        float delta = 0;
        const AttributeUpgrade* upgrade = nullptr;
        for (int i = 1; i <= points && (upgrade = settings_.GetUpgradeNullable(attribute, i)); i++)
            delta += upgrade->delta;
        return delta;
    }

    IAttributePointSettingsBase& settings_ = Need();
};
REGISTER_MATCH_SERVICE(AttributePointsService)

} // namespace
