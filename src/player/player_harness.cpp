/*
 * Builds the world in which tests of the player's systems run. The constructor fills the settings
 * tables from short JSON texts, binds services and the harness's own objects, and marks the body
 * as the player. Attributes are created separately, when a test first asks for them, and carry the
 * same uid as the body.
 */
#include "player/player_harness.h"

#include "engine/container/named_services.h"
#include "model/game.h"
#include "model/systems/bootstrap.h"

// The base comes first, because the body is created from its contexts. The body exists before any
// table or service does.
PlayerWorld::PlayerWorld(std::vector<std::string_view> systems)
    : SystemHarness(std::move(systems)), body(contexts.game().CreateEntity()) {
    Table<IPlayerParametersBase>(
        R"({ "parameters": { "initialHealth": 100, "initialHunger": 100, "initialThirst": 100, "initialStamina": 100,
        "initialStrength": 10, "initialOxygen": 50, "initialVitality": 5, "initialCoins": 7, "initialFuel": 30 } })");
    // The buff names are all different, and matching hunger and thirst rules have different
    // amounts: "Hunger" takes 1 and "Thirst" 2, "Starving" takes 3 and "Dry" 4. A mix-up between
    // two rules therefore shows in a test's numbers.
    Table<IPlayerAttributesBase>(R"({
        "healthSettings": { "decreaseHungerBuff": [0.25, ["WoundsHungry", -1, 1]], "decreaseThirstBuff": [0.25, ["WoundsThirsty", -1, 1]] },
        "staminaSettings": { "restoreStaminaCurrentFromActiveMaxBuff": ["Rest", 0.1, 1], "decreaseStaminaActiveMaxBuff": ["Tired", 0.01, 2],
                             "stopStaminaRegWhenZero": ["OutOfBreath", 5], "staminaDecreaseByActions": [["Move", 0, 4], ["Harvest", 0.1, 6]] },
        "hungerSettings": { "decreaseHungerBuff": ["Hunger", -1, 2], "decreaseHungerActiveMaxBuff": ["HungerWears", 0.02, 2],
                            "increaseHealthBuff": [0.8, ["WellFed", 1, 1]], "stopStaminaRegBuff": ["TooHungry", 0.25],
                            "decreaseHealthWhenZeroHungerBuff": ["Starving", -3, 1] },
        "thirstSettings": { "decreaseThirstBuff": ["Thirst", -2, 2], "decreaseThirstActiveMaxBuff": ["ThirstWears", 0.03, 2],
                            "increaseStaminaRegSpeedBuff": ["Refreshed", 0.8, 2], "decreaseStaminaRegSpeedBuff": ["Parched", 0.25, 0.5],
                            "decreaseHealthWhenZeroThirstBuff": ["Dry", -4, 1] },
        "exhaustionSettingsVo": {
            "healthExhaustion": { "minActiveMaxHealth": [0.4], "activeMaxHealthDecreaseByDamageMultiplier": 0.5 },
            "hungerExhaustion": { "minActiveMaxHunger": [0.5], "craftExhaustion": [-0.02], "resourceExtractionExhaustion": [-0.01] },
            "thirstExhaustion": { "minActiveMaxThirst": [0.5], "craftExhaustion": [-0.04], "resourceExtractionExhaustion": [-0.03] },
            "staminaExhaustion": { "minActiveMaxStamina": [0.5], "resourceExtractionExhaustion": [-0.05] } },
        "oxygenSettingsVo": { "changeOxygenUnderWaterPerSecond": [1.5, -10], "regenerateOxygenAboveTheWater": [15],
                              "changeHealthWhenZeroOxygenBuff": ["Drowning", -8, 1] } })");
    Table<IAttributePointSettingsBase>(R"({ "attributePointSettings": [
        ["Strength", [[5, 10], [7, 20]]], ["Stamina", [[3, 10], [4, 20]]], ["Vitality", [[1, 10], [2, 20]]], ["Stealth", [[10, 10], [20, 20]]] ] })");
    // Three different factors, so that swapping two of them changes the result.
    Table<IProgressSettingsBase>(R"({ "experienceCoefficient": 1.5, "thirstCoefficient": 2, "hungerCoefficient": 3 })");

    // The table has to exist for whoever resolves it, even though it has no entries.
    Table<IIconsDatabase>("{}");
    // Clock and bus are bound as instances, so tests and systems share the same objects.
    container->Bind<Clock>().FromInstance(clock);
    container->Bind<SignalBus>().FromInstance(bus);
    // Systems may send these signals in tests that do not listen to them.
    DeclareSignals<SignalChangeVirtualCurrencyBalance, SignalPlayerLevelUp, SignalDisplayHint>(
        *container, {.subscriberNeeded = false});
    container->BindInterfacesTo<BlowService>().AsSingle();
    container->BindInterfacesTo<ApplyOrRemoveBuffService>().AsSingle();
    container->BindInterfacesAndSelfTo<ChangeHealthBuffFactory>().AsSingle();
    container->BindInterfacesAndSelfTo<ChangeStaminaRegBuffFactory>().AsSingle();
    BindFactories<ChangeHealthIntervalBuffFactory, ChangeHungerIntervalBuffFactory, ChangeThirstIntervalBuffFactory,
                  ChangeStaminaIntervalBuffFactory, ChangeHungerActiveMaxIntervalBuffFactory,
                  ChangeThirstActiveMaxIntervalBuffFactory, ChangeStaminaActiveMaxIntervalBuffFactory>();
    BindServices(*container, {"AttributePointsService"});
    container->Bind<ITutorialService>().FromInstance(tutorial);
    // One object serves both interfaces, so buffs and messages end up in a single text in the
    // order in which they happen.
    container->Bind<IBuffsViewController>().FromInstance(screen);
    container->Bind<IDisplayLogViewController>().FromInstance(screen);

    auto game = std::make_unique<GameFeature>();
    // The binding comes before the move, because the pointer is null afterwards. The feature
    // itself stays at its address, so the bound reference remains valid.
    container->Bind<IGameFeature>().FromInstance(*game);
    feature = std::move(game);

    // Attributes() uses the same uid, which links the body to its vitals.
    body.AddUid(player);
    body.isPlayer(true);
}

PlayerWorld::~PlayerWorld() = default;

// Later calls return the same entity with whatever a test has done to it; they do not refill the
// vitals. The isPlayer mark is what lets the next call find it.
AttributeEntity& PlayerWorld::Attributes() {
    if (AttributeEntity* there = contexts.attribute().playerEntity()) return *there;
    AttributeEntity& made = contexts.attribute().CreateEntity();
    made.AddUid(player);
    made.isPlayer(true);
    Whole(made);
    return made;
}

// This sets strength and oxygen to 100 too, although the table above starts them at 10 and 50.
// Tests that need the table's values have to set them up another way.
void PlayerWorld::Whole(AttributeEntity& entity) {
    HealthVital::All(entity, 100);
    HungerVital::All(entity, 100);
    ThirstVital::All(entity, 100);
    StaminaVital::All(entity, 100);
    StrengthVital::All(entity, 100);
    OxygenVital::All(entity, 100);
}
