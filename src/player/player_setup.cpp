// The player's attributes when a game starts. Loaded players keep theirs; only what is not saved is created again.
#include "items/transaction_service.h"
#include "model/action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "player/player_settings.h"
#include "player/progress/experience_settings.h"
#include "vitals/attribute_commands.h"
#include "vitals/player_appears_system.h"

namespace {

// Prepares the attribute entity of the player, whether it was loaded or is new. It needs the
// game's player entity to exist already, because it reads the uid from there without a check.
struct PlayerAttributeInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        // Null for a new player. A loaded one is reused, so that its saved values survive.
        AttributeEntity* saved = attribute_.playerEntity();
        AttributeEntity& player = saved ? *saved : attribute_.CreateEntity();
        player.AddUid(game_.playerEntity()->uid());
        // The level is worked out from the experience and not trusted to the save. A new player
        // has no experience component yet and gets level 0.
        player.AddLevel(player.hasExperience() ? levels_.GetLevelByExperience(player.experience()) : 0);
        player.isPlayer(true);
        // A player who was saved with a health that the screen shows as 0 starts again with full health.
        if (player.hasHealth() && player.health() < 0.5f) player.isLoaded(false);

        // The limits are set at every start, so they follow the current table and not the save.
        attribute_.SetSurvivalPointsLimit(limit_.PointsGain(), limit_.TotalLimit(), limit_.ExtraLimit());
        // The reset is requested through an entity of its own, which another system can pick up.
        action_.CreateEntity().isStartSurvivalPointsResetLimit(true);
    }

    AttributeContext& attribute_ = Need();
    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    IExperienceLevelBase& levels_ = Need();
    ISurvivalPointsLimit& limit_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerAttributeInitializeSystem)

struct InitializeSerializableAttributesSystem final : APlayerAppearsSystem {
    // Fills only the gaps. A save with a health of 40 but no coins keeps the 40 and gets the
    // initial coins. Each active maximum that is missing starts at the initial value of its vital,
    // not at the saved current value.
    void SetUp(AttributeEntity& player) override {
        const InitialPlayerParameters& start = parameters_.Parameters();
        if (!player.hasCoins()) player.AddCoins(start.initialCoins);
        if (!player.hasHealth()) player.AddHealth(start.initialHealth);
        if (!player.hasActiveMaxHealth()) player.AddActiveMaxHealth(start.initialHealth);
        if (!player.hasOxygen()) player.AddOxygen(start.initialOxygen);
        if (!player.hasActiveMaxOxygen()) player.AddActiveMaxOxygen(start.initialOxygen);
        if (!player.hasStamina()) player.AddStamina(start.initialStamina);
        if (!player.hasActiveMaxStamina()) player.AddActiveMaxStamina(start.initialStamina);
        if (!player.hasHunger()) player.AddHunger(start.initialHunger);
        if (!player.hasActiveMaxHunger()) player.AddActiveMaxHunger(start.initialHunger);
        if (!player.hasThirst()) player.AddThirst(start.initialThirst);
        if (!player.hasActiveMaxThirst()) player.AddActiveMaxThirst(start.initialThirst);
        if (!player.hasTrainFuel()) player.AddTrainFuel(start.initialFuel);
        if (!player.hasSurvivalPoints()) player.AddSurvivalPoints(start.initialSurvivalPoints);
        // Perk points and experience start at 0 whatever the parameters say, which agrees with the
        // level 0 given to a new player.
        if (!player.hasPerkPoints()) player.AddPerkPoints(0);
        if (!player.hasExperience()) player.AddExperience(0);
    }

    IPlayerParametersBase& parameters_ = Need();
};
REGISTER_GAME_SYSTEM(InitializeSerializableAttributesSystem)

struct InitializeNonSerializableAttributeSystem final : APlayerAppearsSystem {
    // Armour is added for loaded players too, without a check, so this code relies on it not being
    // part of the save.
    void SetUp(AttributeEntity& player) override {
        using namespace AttributeActionExtensions;
        player.AddArmor(0);
        player.AddActiveMaxArmor(0);
        player.AddPermanentMaxArmor(0);
        // Loaded players stop here, so the changes below are not applied on top of their saved
        // vitals.
        if (player.isLoaded()) return;
        Uid uid = player.uid();
        // The amounts are read from the player's own components. For a new player,
        // InitializeSerializableAttributesSystem adds those, so it has to run before this system.
        // The changes go through the attribute action context and do not write to the player here.
        ChangeHealth(attributeAction_, uid, player.health());
        ChangeOxygen(attributeAction_, uid, player.oxygen());
        ChangeStamina(attributeAction_, uid, player.stamina());
        ChangeHunger(attributeAction_, uid, player.hunger());
        ChangeThirst(attributeAction_, uid, player.thirst());
    }

    AttributeActionContext& attributeAction_ = Need();
};
REGISTER_GAME_SYSTEM(InitializeNonSerializableAttributeSystem)

} // namespace
