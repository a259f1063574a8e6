// Lookups that do more than find the first row for a key, and their results for unknown keys.
#include "combat/weapon_settings.h"
#include "crafting/crafting_settings.h"
#include "environment/environment_settings.h"
#include "environment/temperature_settings.h"
#include "items/container_settings.h"
#include "items/icons.h"
#include "items/loot_settings.h"
#include "items/object_settings.h"
#include "items/upkeep_settings.h"
#include "model/records/container_id.h"
#include "model/records/enemy_type.h"
#include "model/records/noise_vo.h"
#include "model/records/object_type.h"
#include "model/records/weapon_module_settings.h"
#include "model/records/weapon_vo.h"
#include "model/tables/patches.h"
#include "places/harvest_tools.h"
#include "places/location_settings.h"
#include "places/locked_doors.h"
#include "startup/build_settings.h"
#include "startup/table_harness.h"
#include "train/map_graph.h"
#include "vitals/equipment_buff_settings.h"
#include "world/presentation.h"
#include "world/sound_settings.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Returns the message of the exception that `ask` throws. If nothing is thrown, the result is an
// empty text, so a lookup that succeeds by mistake fails the comparison with its expected message.
std::string ErrorOf(const std::function<void()>& ask) {
    try {
        ask();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "";
}

} // namespace

TEST(MissingTableRows, AreErrorsIfTheGameCannotContinue) {
    // Campfire has a single upgrade row and Stove has none. One of the cases below therefore fails
    // on the station and the other on the upgrade number 2.
    auto levels = Table<IStationUpgradeBase>(R"({ "values": [["Campfire", [[2, 60, []]]]] })");
    const std::vector<std::pair<std::function<void()>, std::string>> cases{
        {[] { Table<IObjectsSettingBase>()->GetObject(EObjectType::Axe); },
         "[ObjectsSettingBase] No settings for object: Axe"},
        {[] { Table<IObjectBase>()->Get(EObjectType::Axe); }, "[ObjectBase] No object in base: Axe"},
        {[] { Table<IBackpackBase>()->Get(EObjectType::Axe); }, "No settings for backpack Axe"},
        {[] { Table<IChestsBase>()->GetSettingsByType(EObjectType::Axe); }, "[ChestsBase] No settings for chest Axe"},
        {[] { Table<ILockedDoorBase>()->GetByDoorType(EDoorType::Metal); }, "No settings for Metal"},
        {[] { Table<IGrenadeSettingsBase>()->GetFragGrenadeByType(EObjectType::Axe); },
         "[GrenadeSettingsBase] Cannot find settings with type: Axe"},
        {[] { Table<IToolForHarvestBase>()->GetToolSettings(EObjectType::Axe); },
         "[ToolForHarvestBase] No settings for tool: Axe"},
        {[] { Table<IStationsSettingBase>()->GetStationSetting(EObjectType::Axe); },
         "[StationsSettingBase] No settings for station: Axe"},
        {[&] { levels->GetMaxLevel(EStationType::Stove); }, "[StationUpgradeBase] No upgrade settings for Stove"},
        {[&] { levels->GetUpgradeSettings(EStationType::Campfire, 2); }, "[StationUpgradeBase] No upgrade settings 2"},
        {[] { Table<IStationLevelBonusBase>()->GetBonus(EStationType::Stove, 1); },
         "[StationLevelBonusBase] No data for Stove"},
        {[] { Table<ILocationSettingsBase>()->GetTitle(ELocationType::Home); },
         "[LocationSettingsBase] no value for ELocationType Home"},
        {[] { Table<ILocationSettingsBase>()->GetResourceSettings(ELocationType::Home, EObjectType::Tree); },
         "[LocationSettingsBase] no value for ELocationType.HomeEObjectType.Tree"},
        {[] { Table<ILocationBase>()->GetLocationByName("Shore"); },
         "[OasisSpawnBaseScriptable] No oasis with index Shore"},
        {[] { Table<INoiseSettingsBase>()->GetNoise(ENoiseType::TV); },
         "[NoiseSettingsBase] Can't find noise by action: TV"},
        {[] { Table<IPrefabsBase>()->Get("Sun"); }, "[PrefabsBase] Can't find prefab with name: Sun"},
        {[] { Table<IInteractingIconBase>()->Get(InteractType::Note); },
         "[InteractingIconBase] No icon for interact type: Note"},
        {[] { Table<IGameLogsBase>()->GetPatternByLogType(GameLogType::DealDamage); },
         "Pattern for game log type DealDamage does not exist"},
        {[] { Table<IDayHourDegreesBase>()->GetDegreesByDayHour(7); }, "[TemperatureBase] No degrees for dayHour: 7"},
        {[] { Table<ITemperatureDebuffBase>()->GetDebuffById("Hot"); },
         "[TemperatureDebuffBase] No debuff in base: Hot"},
    };
    // The whole message is compared, so a change to the wording of an error needs a change here
    // too.
    for (auto& [ask, error] : cases) EXPECT_EQ(ErrorOf(ask), error);
}

// These lookups log an error and give the caller something to go on with: a default weapon, an
// empty list, a null result or a new bonus.
TEST(MissingTableRows, AreLoggedIfThereIsAReplacement) {
    LogCapture log;
    EXPECT_EQ(Table<IWeaponBase>()->Get(EObjectType::Axe).CritPercent(), 0);
    EXPECT_TRUE(Table<IWeaponAvailableModuleBase>()->Get(EObjectType::Axe).empty());
    EXPECT_FALSE(Table<IWeaponModuleBase>()->Get(EWeaponModuleType::Laser));
    EXPECT_FALSE(Table<IHouseSettingsBase>()->GetSettingsNullable(EContainerID::Box01));
    // Stove has a row here, but its list is empty, so a new bonus with the requested level 3 is
    // returned. A station without a row is an error instead, as the test above shows.
    EXPECT_EQ(Table<IStationLevelBonusBase>(R"({ "values": [["Stove", []]] })")->GetBonus(EStationType::Stove, 3).level,
              3);
    // The matcher also checks order and number: five lookups leave exactly five errors.
    EXPECT_THAT(log.Errors(),
                ElementsAre("[WeaponBase] No weapon Axe", "[WeaponAvailableModuleBase] No available modules Axe",
                            "[WeaponModuleBase] No settings for module Laser",
                            "[HouseSettingsBase] no house container settings for containerID Box01",
                            "[StationLevelBonusBase] No bonuses at all for Stove. Returning new"));
}

TEST(TableLookups, TheCriticalChanceIsRoundedToPercent) {
    // A half goes to the even neighbour: 12.5 percent becomes 12 and 13.5 percent becomes 14.
    // Rounding with std::round would turn the first into 13.
    for (auto [chance, percent] : {std::pair(0.125f, 12), {0.135f, 14}, {0.5f, 50}}) {
        WeaponVo weapon;
        weapon.criticalStrikeProbability = chance;
        EXPECT_EQ(weapon.CritPercent(), percent) << chance;
    }
}

TEST(TableLookups, BonusesAndToolsAreFoundByTheirKeys) {
    // The rows are deliberately out of order. Level 7 gets 30 percent from the row for level 3,
    // because the last row counts and not the one with the highest level.
    auto bonuses = Table<IStationLevelBonusBase>(R"({ "values": [["Stove", [[1, 10], [5, 50], [3, 30]]]] })");
    for (auto [level, percent] : {std::pair(1, 10), {5, 50}, {7, 30}}) // a level without a row gets the last one
        EXPECT_EQ(bonuses->GetBonus(EStationType::Stove, level).processingSpeedBuffPercent, percent);
    auto tools =
        Table<IToolForHarvestBase>(R"({ "toolHarvests": [["Hammer", ["Stone"]], ["Axe", ["Tree", "Stone"]]] })");
    // Both tools can harvest stone, and the tool whose row comes first is returned.
    EXPECT_EQ(tools->GetToolTypeByResource(EObjectType::Stone), EObjectType::Hammer);
    EXPECT_EQ(tools->GetToolTypeByResource(EObjectType::Tree), EObjectType::Axe);
    // A resource that no tool can harvest gives None and not an error.
    EXPECT_EQ(tools->GetToolTypeByResource(EObjectType::Apple), EObjectType::None);
}

TEST(TableLookups, LocationsAreFoundByTypeOrName) {
    // Home has two rows and only the second has resources, so the lookup must not stop at the
    // first row of the right type.
    auto settings = Table<ILocationSettingsBase>(R"({ "values": [
        { "locationType": "Home" }, { "locationType": "Home", "locationResources": [["Tree", 1, 2, 3, []]] }] })");
    EXPECT_EQ(settings->GetResourceSettings(ELocationType::Home, EObjectType::Tree).maxDurability, 2);

    auto places =
        Table<ILocationBase>(R"({ "tutorialLocation": { "Name": "Clearing", "rect": [0.5, 1.5, 10.5, 3.49] } })");
    // The numbers are rounded to whole ones, with halves going to the even neighbour: 0.5 becomes
    // 0, 1.5 becomes 2, 10.5 becomes 10 and 3.49 becomes 3.
    EXPECT_EQ(places->GetLocationByName("Clearing").Rect(), (Rect{0, 2, 10, 3}));
    // Names are compared with regard to case.
    EXPECT_THROW(places->GetLocationByName("clearing"), std::invalid_argument);
}

TEST(TableLookups, TemperaturesAreReadFromTexts) {
    using enum EWeatherStatusType;
    LogCapture log;
    EXPECT_EQ(Temperature::Parse("2C"), (Temperature{2, Cold}));
    // A text can hold a value for heat and one for cold. The second argument chooses which of them
    // is returned.
    EXPECT_EQ(Temperature::Parse("12H3C", Heat), (Temperature{12, Heat}));
    EXPECT_EQ(Temperature::Parse("12H3C", Cold), (Temperature{3, Cold}));
    // Both letters look the same in a table, so either must be read as cold.
    EXPECT_EQ(Temperature::Parse("12H3С", Cold), (Temperature{3, Cold})); // the last letter is Cyrillic
    // The cold part has no number. This gives the default value without an error in the log.
    EXPECT_EQ(Temperature::Parse("12HC", Cold), Temperature());
    EXPECT_EQ(log.Errors().size(), 0u);
    // This text and the next also give the default value, but they are logged, which makes two
    // errors in all.
    EXPECT_EQ(Temperature::Parse("2X"), Temperature());
    EXPECT_EQ(Temperature::Parse("12C"), Temperature());
    EXPECT_EQ(log.Errors().size(), 2u);

    auto steps = Table<ITemperatureBase>(R"({ "temperatureValues": [["1H", 0, 10], ["2H", 20, 30], ["3H", 25, 40]] })");
    // Both ends of a range belong to it, so 10 gives 1 and 40 gives 3. 25 lies in two ranges and
    // gets the first. Between the ranges the nearer one counts: 17 is 3 away from 20 and 7 away
    // from 10, so it gives 2. 15 is equally far from both and gives 1.
    for (auto [degrees, multiplier] : {std::pair(10, 1), {25, 2}, {40, 3}, {15, 1}, {17, 2}})
        EXPECT_EQ(steps->GetTemperatureByDegrees(degrees).Multiplier, multiplier) << degrees;
    EXPECT_TRUE(log.Has("[TemperatureBase] No exact temperature for degrees: 15"));
}

TEST(TableLookups, BuffsAreFoundByItem) {
    // The key of each buff object names the class to create, so one list can hold buffs of
    // different types.
    auto buffs = Table<IEquipmentBuffsSettingsBase>(R"({ "settings": [
        ["Sneakers", [{ "StealthEquipmentBuff": { "name": "Soft soles", "delta": 10 } }, { "NoJacketEquipmentBuff": {} }]], ["Jeans", []]] })");
    auto* sneakers = buffs->TryGet(EObjectType::Sneakers);
    // Stops the test here if the list is missing or short, since the next lines index into it.
    ASSERT_TRUE(sneakers && sneakers->size() == 2);
    auto* stealth = dynamic_cast<const StealthEquipmentBuff*>((*sneakers)[0].get());
    ASSERT_TRUE(stealth);
    EXPECT_EQ(stealth->name, "Soft soles");
    EXPECT_EQ(stealth->delta, 10);
    // An item with an empty list is found, while an item without a row gives null. Callers can
    // tell the two apart.
    EXPECT_TRUE(buffs->TryGet(EObjectType::Jeans)->empty());
    EXPECT_FALSE(buffs->TryGet(EObjectType::Shirt));
    // A Model is not accepted as a buff. The error comes while the table is read, before any
    // lookup.
    EXPECT_THROW(Table<IEquipmentBuffsSettingsBase>(R"({ "settings": [["Jeans", [{ "Model": {} }]]] })"), DataError);
}

TEST(TableLookups, SoundsAreChosenAtRandom) {
    auto zombies = Table<IZombieSoundBase>(
        R"({ "sounds": [{ "enemyType": "T1_Zombie_fast", "calm": [0.5, ["A", "B"]], "death": [1, []] }] })");
    std::set<std::string> heard;
    float volume = 0;
    // If both sounds are equally likely, the chance that 100 draws miss one of them is 2 ×
    // 0.5^100, which is practically zero. The set sorts the names, so the order of the draws does
    // not matter.
    for (int i = 0; i < 100; i++) heard.insert(zombies->GetRandomCalm(EEnemyType::T1_Zombie_fast, volume).name);
    EXPECT_THAT(heard, ElementsAre("A", "B"));
    EXPECT_EQ(volume, 0.5f);
    // The row gives death sounds a volume of 1, but its list is empty. There is no sound then, and
    // the volume is set to 0.
    EXPECT_FALSE(zombies->GetRandomDeath(EEnemyType::T1_Zombie_fast, volume));
    EXPECT_EQ(volume, 0);
    // An enemy type without a row gives no sound and does not throw.
    EXPECT_FALSE(zombies->GetRandomCalm(EEnemyType::T1_Zombie_tank, volume));
}

TEST(TableLookups, ScenesAreFoundByTheirShortNames) {
    // The short name lies between the last slash and the last dot, so the dot in the folder "b.c"
    // must not cut it. Menu is listed with false, so a false result does not tell a listed scene
    // from an unknown one.
    auto build = Table<IBuildSetting>(R"({ "scenes": [["a/b.c/Village.json", true], ["Menu", false]] })");
    EXPECT_TRUE(build->IfScenePreProcessBuild("Village"));
    EXPECT_FALSE(build->IfScenePreProcessBuild("Menu"));
    EXPECT_FALSE(build->IfScenePreProcessBuild("b"));
}

TEST(TableLookups, ATravelNodeConnectsTwoLocations) {
    auto map = Table<IMapGraph>(R"({ "nodes": {
        "village": { "LocationNode": { "locationType": "FishermanVillage", "travelOutput": [
            { "TravelNode": { "cost": 10, "travelTimeS": 120, "output": "station.travelInput" } }] } },
        "station": { "LocationNode": { "locationType": "Station" } } } })");
    // The travel node is written inside the output of the village but counts as a node of its own.
    // It comes right after its owner, at index 1, and the station follows.
    ASSERT_EQ(map->Nodes().size(), 3u);
    auto* leg = dynamic_cast<TravelNode*>(map->Nodes()[1].get());
    ASSERT_TRUE(leg);
    EXPECT_EQ(leg->input.First<LocationNode>()->locationType, ELocationType::FishermanVillage);
    // The file names the connection only on the output side. The station's input must still lead
    // back to the same travel node.
    EXPECT_EQ(leg->output.First<LocationNode>()->travelInput.First<TravelNode>(), leg);
}

TEST(TablePatches, AWeatherPatchChangesOnlyHungerAndThirst) {
    auto table = Table<IEnvironmentSettings>(
        R"({ "decreaseHungerPerSec": 1, "decreaseThirstPerSec": 2, "realSecondToGameSeconds": 60 })");
    auto patch = Table<IEnvironmentSettings>(R"({ "decreaseThirstPerSec": 3, "realSecondToGameSeconds": 1 })");
    table->ApplyPatch(dynamic_cast<const IPatch*>(patch.get()));
    // The patch has no value for hunger, so its default of 0 replaces the 1. The time scale stays
    // at 60 although the patch contains a 1 for it.
    EXPECT_EQ(table->DecreaseHungerPerSec(), 0);
    EXPECT_EQ(table->DecreaseThirstPerSec(), 3);
    EXPECT_EQ(table->RealSecondToGameSeconds(), 60);
}
