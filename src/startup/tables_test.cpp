/*
 * Tests the data tables from reading and checking to patching and lookups. The shipped tables are
 * checked as they are, while the other cases use small tables, parsed from text or written to a
 * temporary folder that a Resources object reads. Files are therefore written before the load or
 * check that needs them. The lookup tests also fix what happens for unknown keys, which differs
 * between tables: some throw, some log an error and return nothing, and some return zero.
 */
#include "model/tables/patches.h"
#include "startup/table_harness.h"

#include "enemies/ai_trees.h"
#include "enemies/enemy_settings.h"
#include "engine/files/temporary_folder.h"
#include "missions/mission_graph.h"
#include "model/components/phase_settings.h"
#include "model/records/enemy_type.h"
#include "model/records/mission_id.h"
#include "player/player_settings.h"
#include "player/progress/experience_settings.h"
#include "player/progress/perk_settings.h"
#include "player/progress/point_settings.h"
#include "services/purchases/catalogue.h"
#include "waves/waves_settings.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST(Tables, ShippedTablesFitTogether) {
    Resources resources;
    // If this fails, the matcher prints the faults themselves, which name the file and the place.
    EXPECT_THAT(Tables::Check(resources), IsEmpty());
}

TEST(Tables, TheTrainSurvivesThreeEnemiesOfTheFirstWaveForThreeMinutes) {
    Resources resources;
    auto enemies = Tables::Load<IZombieSettingsBase>(resources, "tables/waves/ZombieSettingsBase");
    const Wave wave = Tables::Load<IWavesSettingsBase>(resources, "tables/WavesSettingsBase")->GetFirstWave();
    for (const EnemySpawnPattern& group : wave.enemySpawnPatterns)
        for (EEnemyType type : group.enemyTypes) {
            // Only the first phase counts, and the row must have one, as front() on an empty list
            // is undefined.
            const AiPhaseSettingsVo& phase = enemies->Get(type).phaseSettings.front();
            // Adds up both attacks as if each were used whenever its cooldown allows. An attack
            // with a maximum damage of 10, a multiplier of 1.5 and a cooldown of 2 adds 15 / 2 =
            // 7.5.
            float harm = 0; // highest damage per second
            for (const AiAttackData& attack : {phase.FirstAttack, phase.SecondAttack})
                harm += std::round(attack.Damage.max * attack.ConstructionMultiplier) / attack.AttackCooldown;
            // Three enemies of the same type attack together. With a harm of 5 each they take 15
            // health per second, so the train needs at least 2700 health to last 180 seconds.
            EXPECT_GE(wave.trainMaxHealth / (3 * harm), 180) << NameOf(type);
        }
}

namespace {

/// A data folder with the test's own tables.
struct TablesOfATest : testing::Test {
    TemporaryFolder folder;
    // Uses the path of the folder, so it must be declared after it.
    Resources resources{folder.Path()};
};

} // namespace

// One folder holds many independent faults, because the check has to collect them all and not stop
// at the first.
TEST_F(TablesOfATest, ChecksNameTheFilePlaceAndReason) {
    folder.Write("icons/icons.json", R"({ "heart": [] })");
    // This row makes the enemy type known to the other tables. It has no phases, which is a fault
    // of its own.
    folder.Write("tables/ZombieSettingsBase.json", R"({ "settings": [{ "enemyType": "T1_Zombie_simple" }] })");
    folder.Write("tables/ExperienceByKillBase.json",
                 R"({ "experienceByEnemyKillVos": [["T1_Zombie_simple", 1], ["T1_Zombie_tank", 9]] })");
    folder.Write("tables/ExperienceLevelBase.json", R"({ "levelByExperienceVos": [[1, 0], [2, 10], [1, 20]] })");
    folder.Write("tables/PerkIconsBase.json", R"({ "iconPerks": [["Medic", "heart"], ["IronLungs", "gills"]] })");
    // The wrong name stands on the second line of the file, which is where the 2 in the expected
    // fault comes from.
    folder.Write("tables/SwimmingSettingsBase.json", "{\n  \"swimingSpeed\": 2 }");
    // The misspelled file name leads to two faults: there is no class for this table, and the real
    // PerkBase is missing.
    folder.Write("tables/PerkBas.json", "{}");
    folder.Write("tables/ObjectsSettingBase.json",
                 R"({ "objectSettings": [["BaseballBat", "Item", "Weapon", 12, 1, 60], ["Uzi", "Item", "Weapon"]] })");
    folder.Write("tables/WeaponBase.json", R"({ "weapons": [["Uzi", "Range"]] })");
    // These tables exist but are empty, so the faults concern missing rows and not missing files.
    for (auto table : {"RigSettingsBase", "RepairBase", "LootReplacementBase"})
        folder.Write("tables/" + std::string(table) + ".json", "{}");
    folder.Write("ai/wait.xml", "<behaviortree><root><wait_tim/></root><unparented/></behaviortree>");
    // The file is not named after its table, so the "table" field has to say which one it
    // contains.
    folder.Write("BaseGameLoop/Trees.json",
                 R"({ "table": "AiBTreeSettingsBase", "enemyAiTrees": [[["T1_Zombie_simple"], ["wait"]]] })");
    folder.Write("tables/ResourceLinksDatabase.json", R"({ "links": [["WorldMap", "map"]] })");
    folder.Write("tables/MapGraph.json", R"({ "nodes": { "home": { "LocationNode": { "locationType": "Home" } } } })");
    folder.Write("tables/LocationSceneBase.json", R"({ "startLocation": "Hut", "locationScenes": [["Home", "Hut"]] })");
    for (auto table : {"LocationSettingsBase", "LocationSpawnEnemyBase", "LocationIconsBase"})
        folder.Write("tables/" + std::string(table) + ".json", "{}");
    folder.Write("palette.json", "{}");
    // The box mesh of the parent is accepted. Only the mesh of its child is misspelled, so nested
    // parts must be checked as well.
    folder.Write("templates/map.json", R"({ "Model": { "mesh": "box" }, "/Roof": [{ "Model": { "mesh": "rof" } }] })");

    auto faults = Tables::Check(resources);
    // Each text only has to be part of some fault, so further faults in this sparse folder do not
    // matter.
    for (auto* fault : {
             "tables/ExperienceByKillBase.json: experienceByEnemyKillVos[1].EnemyType: ZombieSettingsBase has no row "
             "for T1_Zombie_tank",
             "tables/ExperienceLevelBase.json: levelByExperienceVos: a second row for 1",
             "tables/PerkIconsBase.json: iconPerks[1].sprite: there is no icon gills",
             "tables/SwimmingSettingsBase.json:2: SwimmingSettingsBase has no field \"swimingSpeed\"; did you mean",
             "tables/ZombieSettingsBase.json: T1_Zombie_simple has no phase",
             "tables/WeaponBase.json: BaseballBat strikes nobody",
             "tables/RigSettingsBase.json: Uzi is carried like a club",
             "tables/RepairBase.json: BaseballBat cannot be repaired",
             "tables/LootReplacementBase.json: BaseballBat needs a row here, as it is made for the hands",
             "tables/PerkBas.json: there is no table class PerkBas",
             "tables/PerkBase.json is missing",
             "BaseGameLoop/Trees.json: wait: there is no task \"wait_tim\"",
             "tables/MapGraph.json: Home has no scene",
             "tables/MapGraph.json: Home has no row in LocationSettingsBase",
             "tables/MapGraph.json: Home has no row in LocationSpawnEnemyBase",
             "tables/MapGraph.json: Home has no row in LocationIconsBase",
             "tables/MapGraph.json: Home has no WorldMapMarker on the travel map",
             "templates/map.json:1: there is no mesh rof",
         })
        EXPECT_THAT(faults, Contains(HasSubstr(fault)));
    // The heart icon exists, so the row for Medic must not be reported along with the wrong one
    // for IronLungs.
    EXPECT_THAT(faults, testing::Not(Contains(HasSubstr("heart"))));
}

TEST_F(TablesOfATest, AreUsedUnlessATestReplacesThem) {
    folder.Write("tables/SwimmingSettingsBase.json", R"({ "swimmingSpeed": 1 })");
    folder.Write("tables/waves/SwimmingSettingsBase.json", R"({ "swimmingSpeed": 2 })");
    auto speed = [&](std::string_view path = {}) {
        // Each call uses a new container, so no table from an earlier call can be returned. An
        // empty path means the usual place of the table.
        auto container = std::make_shared<Container>("test");
        container->Bind<Resources>().FromInstance(resources);
        Tables::Bind<ISwimmingSettingsBase>(*container, path);
        return container->Resolve<ISwimmingSettingsBase>().SwimmingSpeed();
    };
    EXPECT_EQ(speed(), 1);
    EXPECT_EQ(speed("tables/waves/SwimmingSettingsBase"), 2);
    ResourceSubstitute::AddSubstitute(Table<ISwimmingSettingsBase>(R"({ "swimmingSpeed": 3 })"));
    // The substitute wins over the file, which still says 1.
    EXPECT_EQ(speed(), 3);
    // Substitutes do not belong to a container or to this fixture. Without this call, later tests
    // in the same process could get the speed of 3.
    ResourceSubstitute::Clear();
}

TEST_F(TablesOfATest, AFileOfAnotherTableIsAnError) {
    // The file name says nothing about the table, so the "table" field decides: loading it as the
    // named table works, and loading it as another one throws.
    folder.Write("BaseGameLoop/Levels.json", R"({ "table": "ExperienceLevelBase" })");
    EXPECT_TRUE(Tables::Load<IExperienceLevelBase>(resources, "BaseGameLoop/Levels"));
    EXPECT_THROW(Tables::Load<IPerkBase>(resources, "BaseGameLoop/Levels"), DataError);
}

// --- patches ---

namespace {

// Gives no patch until a test sets the model. It ignores the parameter, so a model that is set
// answers every request.
struct Remote final : IRemoteSettingsService {
    std::string model;
    std::optional<Json> GetModel(RemoteConfigParameter) override {
        return model.empty() ? std::nullopt : std::optional(Json::Parse(model));
    }
};

} // namespace

TEST(TablePatches, ReplaceOnlyTheirOwnValues) {
    auto container = std::make_shared<Container>("test");
    Remote remote;
    container->Bind<IRemoteSettingsService>().FromInstance(remote);
    container->Bind<IGameSettingsBase>().FromInstance(
        Table<IGameSettingsBase>(R"({ "playerSettings": { "NearbyDistance": 3 }, "mapSettings": { "MaxSpeed": 7 } })"));
    // Refers to the object in the container, so the patches applied below are visible through it.
    auto& table = container->Resolve<IGameSettingsBase>();

    ApplyPatch<IGameSettingsBase>(*container, RemoteConfigParameter::Game); // there is no patch for it
    EXPECT_EQ(table.PlayerSettings().NearbyDistance, 3);
    remote.model = R"({ "playerSettings": { "NearbyDistance": 4 } })";
    ApplyPatch<IGameSettingsBase>(*container, RemoteConfigParameter::Game);
    EXPECT_EQ(table.PlayerSettings().NearbyDistance, 4);
    // The patch does not mention the map settings, so they keep their value.
    EXPECT_EQ(table.MapSettings().MaxSpeed, 7);

    auto camera = Table<ICameraBase>("{}");
    // A table of another kind and a null pointer must both be refused with the same message.
    for (const IPatch* wrong : {dynamic_cast<const IPatch*>(camera.get()), static_cast<const IPatch*>(nullptr)}) {
        try {
            table.ApplyPatch(wrong);
            // FAIL returns from the test and throws nothing, so the handler below does not see it.
            FAIL();
        } catch (const std::invalid_argument& error) {
            EXPECT_STREQ(error.what(), "Patch Settings should have type GameSettingsBase");
        }
    }
}

TEST(TablePatches, RowsAreReplacedByTheirKeys) {
    using KeyAndValue = std::pair<int, int>;
    std::vector<KeyAndValue> rows{{1, 10}, {2, 20}, {3, 30}};
    // Rows are matched by key, whatever their order in the patch. The patch for 9 finds no row and
    // is dropped, not added.
    PatchRows(rows, {{3, 33}, {9, 99}, {1, 11}}, &KeyAndValue::first);
    PatchRows(rows, {}, &KeyAndValue::first);
    // A key that occurs twice in a patch is refused before anything changes: the row for 2 still
    // holds 20 afterwards.
    EXPECT_THROW(PatchRows(rows, {{2, 0}, {2, 1}}, &KeyAndValue::first), std::invalid_argument);
    EXPECT_THAT(rows, ElementsAre(KeyAndValue{1, 11}, KeyAndValue{2, 20}, KeyAndValue{3, 33}));
}

// --- lookups that do more than find the first row for a key ---

TEST(TableLookups, LevelsAreFoundByExperience) {
    // The rows are out of order on purpose. Each holds a level and the experience it needs, so 39
    // is enough for level 2 (20) but not for level 3 (40).
    auto levels = Table<IExperienceLevelBase>(R"({ "levelByExperienceVos": [[3, 40], [1, 5], [2, 20]] })");
    for (auto [experience, level] : {std::pair(4, 0), {5, 1}, {39, 2}, {40, 3}, {1000, 3}})
        EXPECT_EQ(levels->GetLevelByExperience(experience), level) << experience;
    EXPECT_EQ(levels->MaxLevel(), 3);
    // A level beyond the highest gives 0 and not an error.
    EXPECT_EQ(levels->GetExperienceByLevel(4), 0);
}

TEST(TableLookups, AttributePointsAreFoundByAttributeAndNumber) {
    auto points =
        Table<IAttributePointSettingsBase>(R"({ "attributePointSettings": [["Strength", [[2, 10], [5, 20]]]] })");
    // Points count from 1, so 2 means the second row, whose delta is 5. 0 and 3 lie just outside
    // the two rows and throw. An attribute without rows is a different error.
    EXPECT_EQ(points->GetAttributeValueByPoints(EPlayerAttribute::Strength, 2).delta, 5);
    EXPECT_THROW(points->GetAttributeValueByPoints(EPlayerAttribute::Strength, 0), std::out_of_range);
    EXPECT_THROW(points->GetAttributeValueByPoints(EPlayerAttribute::Strength, 3), std::out_of_range);
    EXPECT_THROW(points->GetAttributeValueByPoints(EPlayerAttribute::Stealth, 1), TableError);
}

TEST(TableLookups, MissingPerksAreLogged) {
    auto perks = Table<IPerkBase>(R"({ "perks": [["Medic", 1, 2, 3]], "medicParams": [[5], [10]] })");
    EXPECT_EQ(perks->GetParameters(EPerkType::Medic)[1]->GetValue(), "10");
    EXPECT_TRUE(perks->HasNextUpgrade(EPerkType::Medic, 1));
    EXPECT_FALSE(perks->HasNextUpgrade(EPerkType::Medic, 2));
    LogCapture log;
    EXPECT_FALSE(perks->Get(EPerkType::IronLungs));
    // This value has no name in the enum, so the log shows the number 9 where the perk above is
    // shown by its name.
    EXPECT_THAT(perks->GetParameters(static_cast<EPerkType>(9)), IsEmpty());
    EXPECT_THAT(log.Errors(), ElementsAre("[PerkBase] No vo for: IronLungs", "[PerkBase] No params for: 9"));
}

TEST(TableLookups, ProductsAreFoundForAMissingAmount) {
    // The "table" field names the class of store, and the error at the end of this test starts
    // with that name.
    auto store = Table<IInAppDatabase>(R"({ "table": "AppleInAppDatabase", "products": [
        { "productName": "Coins_750", "isFrictionless": true, "rewards": [["Coins", "None", 500], ["Coins", "None", 250]] },
        { "productName": "Coins_375", "rewards": [["Coins", "None", 375]] },
        { "productName": "Coins_50", "isFrictionless": true, "rewards": [["Coins", "None", 50], ["Gasoline", "None", 900]] }] })");
    auto found = store->GetSortedProductsWithReward(ERewardType::Coins);
    // Coins_750 has two coin rewards and Coins_50 has one, which makes three. Coins_375 is left
    // out because it is not marked as frictionless, and the gasoline reward does not count as
    // coins.
    ASSERT_EQ(found.size(), 3u); // one of them twice, once for each reward
    EXPECT_EQ(found[0]->productName, EProductName::Coins_50);
    EXPECT_EQ(found[2]->productName, EProductName::Coins_750);
    EXPECT_THAT(store->GetSortedProductsWithReward(ERewardType::PerkPoints), IsEmpty());
    LogCapture log;
    // An unknown product is logged and gives null, while an unknown reward type just gives an
    // empty list.
    EXPECT_FALSE(store->GetProductById("coins"));
    EXPECT_TRUE(log.Has("[AppleInAppDatabase] Cannot find product coins"));
}

TEST(TableLookups, HitboxesAreFoundByEnemyTypeAndBone) {
    auto boxes = Table<IAiHitboxSettingsBase>(
        R"({ "bodySettings": [{ "enemyTypes": ["T1_Zombie_fast"], "lowerLeg": [[0, 1, 0], [1, 1, 1]] }] })");
    // The table has one entry for the lower leg, which serves both legs.
    for (EBone bone : {EBone::LeftLowerLeg, EBone::RightLowerLeg})
        EXPECT_EQ(boxes->GetBodyData(EEnemyType::T1_Zombie_fast, bone).center, (Vector3{0, 1, 0}));
    // A known enemy without data for the bone fails with the same type of error as an enemy
    // without a row.
    EXPECT_THROW(boxes->GetBodyData(EEnemyType::T1_Zombie_fast, EBone::Head), TableError);
    EXPECT_THROW(boxes->GetHeadData(EEnemyType::T1_Zombie_tank), TableError);
}

TEST_F(TablesOfATest, BehaviourTreesAreReadFromXmlFiles) {
    folder.Write("ai/watch.xml", R"(<behaviortree>
        <root x="0" y="0" guid="r">
            <selector x="1" y="2" guid="s"> <!-- a remark -->
                <has_target x="1" y="3" guid="h"/>
                <wait_time x="1" y="3" guid="w" minWaitTime="2" maxWaitTime="2.5"/>
            </selector>
        </root>
        <unparented><attack x="0" y="0" guid="a"/></unparented>
    </behaviortree>)");
    folder.Write("tables/AiBTreeSettingsBase.json",
                 R"({ "enemyAiTrees": [[["T1_Zombie_fast"], ["watch", "watch"]]] })");
    auto table = Tables::Load<IAiBTreeSettingsBase>(resources);
    auto& trees = table->Get(EEnemyType::T1_Zombie_fast);
    ASSERT_EQ(trees.size(), 2u);
    EXPECT_EQ(trees[0].Name, "watch");
    // The root element is only a wrapper, so the task of the tree is the selector inside it. The
    // attack under "unparented" is not part of the tree.
    const BTreeTask& selector = trees[0].Task;
    EXPECT_EQ(selector.TaskName, "selector");
    // The XML comment inside the selector must not count as a child.
    ASSERT_EQ(selector.ChildTasks.size(), 2u);
    // The position and the guid belong to the editor's data and are not kept as values, so this
    // task has none.
    EXPECT_THAT(selector.ChildTasks[0].Values, IsEmpty());
    // The values stay texts and are ordered by name, which puts the maximum first although the
    // file begins with the minimum.
    EXPECT_THAT(selector.ChildTasks[1].Values,
                ElementsAre(std::pair("maxWaitTime", "2.5"), std::pair("minWaitTime", "2")));
    EXPECT_THROW(table->Get(EEnemyType::T1_Zombie_tank), TableError);
}

TEST_F(TablesOfATest, AMissionBelongsToTheFirstListThatNamesIt) {
    for (std::string id : {"Tutorial", "Pitfall", "NewHome"})
        folder.Write("missions/" + id + ".json", R"({ "missionId": ")" + id + "\" }");
    // Pitfall is in two lists. The story missions come first, so it is a story mission, and it is
    // counted once among the three missions.
    folder.Write("tables/MissionGraphBase.json", R"({ "firstTutorialMission": "missions/Tutorial",
        "storyMissions": ["missions/Pitfall", "missions/NewHome"], "sideMissions": ["missions/Pitfall"] })");
    auto missions = Tables::Load<IMissionGraphBase>(resources);
    EXPECT_EQ(missions->GetMissionType(EMissionId::Pitfall), EMissionType::Story);
    EXPECT_EQ(missions->AllMissions().size(), 3u);
    EXPECT_EQ(missions->GetTutorialFirstMission()->missionId, EMissionId::Tutorial);
    EXPECT_FALSE(missions->HasMissionById(EMissionId::Tutorial)); // the first mission only counts if it is also listed
    // An unlisted first mission is only reachable through GetTutorialFirstMission, so a search by
    // its id fails even though its file was loaded.
    EXPECT_THROW(missions->GetMissionById(EMissionId::Tutorial), TableError);
}
