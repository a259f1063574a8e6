// Tests the nodes that find what a step is about.
#include "missions/steps/entities_of_interest.h"
#include "missions/steps/quest_harness.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "world/linkable_view.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct EntitiesOfInterestTest : testing::Test {
    QuestWorld world;
    GameContext& game = world.game;

    // Things differ in x alone, so x decides which of them is nearer to the player.
    GameEntity& Thing(EObjectType type, float x) {
        GameEntity& thing = game.CreateEntity();
        thing.AddUid(UidGenerator::Next());
        thing.AddObjectType(type);
        thing.AddPosition({x, 0, 0});
        return thing;
    }
    GameEntity& Loot(EObjectType type, float x) {
        GameEntity& loot = Thing(type, x);
        loot.isLoot(true);
        return loot;
    }
    // The items are separate entities in the item context, tied to the crate by its uid. A null
    // `place` makes a crate without a parent.
    GameEntity& Crate(GameEntity* place, std::vector<EObjectType> items) {
        GameEntity& crate = Thing(EObjectType::DropContainer, 0);
        crate.isDropContainer(true);
        crate.AddParentTransform({});
        if (place) crate.AddParent(place->uid());
        for (EObjectType type : items) {
            ContainerItemEntity& item = world.contexts.containerItem().CreateEntity();
            item.AddObjectType(type);
            item.AddInContainer(crate.uid());
        }
        return crate;
    }
    // Builds a graph with a single node called "it" and asks that node. The cast to a reference
    // throws if the node is not a collector, which fails the test with a clear cause.
    std::vector<GameEntity*> Collect(std::string_view collector) {
        graph = std::make_unique<Graph>();
        graph->Read(Json::Parse("{ \"it\": " + std::string(collector) + " }"), "test.json");
        return dynamic_cast<AEntitiesOfInterestCollector&>(*graph->Find("it")).GetAllEntities(*world.container);
    }
    // Keeps the node of the last Collect alive, so that a test can ask the same node again. The
    // next Collect replaces it.
    std::unique_ptr<Graph> graph;
};

TEST_F(EntitiesOfInterestTest, LootIsFoundByTypeAndDistance) {
    // The farthest plank is created first, so the order of creation and the order by distance give
    // different results.
    GameEntity &far = Loot(EObjectType::Plank, 5), &near = Loot(EObjectType::Plank, -2),
               &asNear = Loot(EObjectType::Plank, 2);
    // Nearer than any plank among the loot, so a search that ignored the type would return it.
    Loot(EObjectType::Wood, 1);
    Thing(EObjectType::Plank, 1); // an object in the world, but not loot
    EXPECT_THAT(Collect(R"({ "NearestOneEoiCollector": { "objectTypeOutput": "Plank" } })"), ElementsAre(&near));
    // Two planks are wanted, and the ones at 5 and -2 come back because they were created first,
    // although the one at 2 is nearer than the one at 5.
    EXPECT_THAT(Collect(R"({ "FirstNEoiCollector": { "objectTypeInput": "Plank", "amount": 2 } })"),
                ElementsAre(&far, &near));
    // Here the type comes from another node, and 9 are asked for where 3 exist, so all three are
    // returned.
    EXPECT_THAT(
        Collect(
            R"({ "FirstNEoiCollector": { "objectTypeInput": { "ObjectTypeNode": { "value": "Plank" } }, "amount": 9 } })"),
        ElementsAre(&far, &near, &asNear));
    EXPECT_THAT(Collect(R"({ "NearestOneEoiCollector": { "objectTypeOutput": "Nail" } })"), ElementsAre());
}

TEST_F(EntitiesOfInterestTest, AContainerIsFoundByItsItems) {
    GameEntity &farm = Thing(EObjectType::None, 0), &enemy = Thing(EObjectType::None, 0);
    farm.AddName("Farm");
    enemy.AddEnemyType(EEnemyType::T1_Zombie_simple);
    // Right place and right contents, but it is owned by an enemy and must not be found.
    Crate(&farm, {EObjectType::Apple, EObjectType::Axe}).AddOwner(enemy.uid());
    // Also expected to be left out: it has one apple too many. The extra nail in `meant`, a type
    // that was not asked for, does no harm.
    Crate(&farm, {EObjectType::Apple, EObjectType::Apple, EObjectType::Axe});
    GameEntity &elsewhere = Crate(nullptr, {EObjectType::Apple, EObjectType::Axe}),
               &meant = Crate(&farm, {EObjectType::Apple, EObjectType::Axe, EObjectType::Nail});
    EXPECT_THAT(
        Collect(
            R"({ "MultipleItemsInDropContainerEoiCollector": { "objectTypes": ["Apple", "Axe"], "locationName": "Farm" } })"),
        ElementsAre(&meant));
    // With no location given, the crate without a parent is the one expected, and those on the
    // farm are not.
    EXPECT_THAT(Collect(R"({ "MultipleItemsInDropContainerEoiCollector": { "objectTypes": ["Apple", "Axe"] } })"),
                ElementsAre(&elsewhere));
}

TEST_F(EntitiesOfInterestTest, AnObjectIsFoundByItsCurrentName) {
    auto named = [&] {
        GameEntity& thing = Thing(EObjectType::Note, 0);
        LinkableView& view = world.engine.scenes.Create("Letter").Add<ObjectView>();
        view.Link(thing, game);
        return std::pair(&thing, &view);
    };
    // Asked before the object exists. The miss must not stick, since the same node has to find the
    // object in the next step.
    EXPECT_THAT(Collect(R"({ "EntityByViewNameEoiCollector": { "viewName": "Letter" } })"), ElementsAre());
    auto [first, view] = named();
    auto& collector = dynamic_cast<AEntitiesOfInterestCollector&>(*graph->Find("it"));
    EXPECT_THAT(collector.GetAllEntities(*world.container), ElementsAre(first));
    // The node still refers to this object. The frames run before its successor is created, so
    // that the second search has to give up the old reference and look for the name again.
    view->GetObject().Destroy();
    world.Frames();
    auto second = named();
    EXPECT_THAT(collector.GetAllEntities(*world.container), ElementsAre(second.first));
}

} // namespace
