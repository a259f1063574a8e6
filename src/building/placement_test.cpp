/*
 * Tests how requests to place a piece or to remove a blockage are answered, with a fixture that is
 * its own placement service. A test puts a request entity into the action context, runs frames of
 * the item world and then looks at the results: the fixture's counter, requests in other contexts,
 * flags on the blockages or the purse's record. `object`, `hasPlace` and `purse.isFull` steer the
 * answers, so they must be set before the frames run.
 */
#include "building/placement_service.h"
#include "crafting/receipts.h"
#include "items/item_harness.h"
#include "items/purse.h"
#include "model/action.h"
#include "model/components/blockage_vo.h"
#include "model/components/craft_request.h"
#include "model/container_action.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/game_mode.h"
#include "model/records/object_type.h"

#include <gtest/gtest.h>

using enum EObjectType;

namespace {

struct PlacementTest : testing::Test, IPlacementService {
    // Must stay above `contexts`, `action` and `game`: members are built in this order, and those
    // are references taken from it.
    ItemWorld world{{"DoPlacementSystem", "EditPlacementSystem", "RemoveBlockageForItemsSystem",
                     "RemoveBlockageForCoinsSystem", "CompleteRemoveBlockageSystem"}};
    Contexts& contexts = world.contexts;
    ActionContext& action = contexts.action();
    GameContext& game = contexts.game();
    Purse purse;
    EObjectType object = WoodenFloor;
    bool hasPlace = true;
    int placed = 0;

    PlacementTest() {
        // The one recipe turns 1 Wood into 3 WoodenFloor. Chest must stay out of it for the end of
        // the first test.
        world.Table<IBlueprintReceiptsBase>(R"({ "receipts": [[1, [["Wood", 1]], ["WoodenFloor", 3]]] })");
        world.container->BindInterfacesTo<BlueprintReceiptService>().AsSingle();
        world.container->BindInterfacesTo<ContainerItemService>().AsSingle();
        world.container->Bind<IPlacementService>().FromInstance(static_cast<IPlacementService&>(*this));
        world.container->Bind<ITransactionService>().FromInstance(purse);
        CraftStationEntity& blueprints = contexts.craftStation().CreateEntity();
        blueprints.AddUid(UidGenerator::Next());
        blueprints.isBlueprint(true);
        contexts.input().ReplacePlacementMode(WoodenFloor, {});
        game.ReplaceGameMode(GameMode::Placement);
        world.Frames();
    }
    // `made` is empty for a plain request. With a value, it names the type that has been crafted,
    // which may no longer be the one in `object`.
    void Place(std::optional<EObjectType> made = {}) {
        action.CreateEntity().AddDoPlacement(made);
        world.Frames();
    }

    EObjectType PlacementObject() const override { return object; }
    std::optional<Uid> ChangePlaceObjectUid() const override { return {}; }
    bool CanPlace() const override { return hasPlace; }
    void BeginPlacementItem(EObjectType) override {}
    void BeginPlacementItemById(Uid) override {}
    DoPlacementResponse DoPlacement() override { return placed++, DoPlacementResponse{.Success = true}; }
    void EndPlacement() override {}
};

} // namespace

TEST_F(PlacementTest, PlacingTakesAPieceFromTheInventoryOrCraftsIt) {
    ContainerItemEntity& floors = world.Put(WoodenFloor, 1, world.inventory, 0);
    hasPlace = false;
    Place();
    EXPECT_EQ(placed, 0);
    hasPlace = true;
    Place();
    EXPECT_EQ(placed, 1);
    auto taken = contexts.containerAction().GetGroup(ContainerActionMatcher::RemoveItemFromContainer());
    // One removal after two requests: the one refused for lack of room must not take a floor.
    ASSERT_EQ(taken.Count(), 1);
    EXPECT_EQ((*taken.begin())->removeItemFromContainer().ItemUid, floors.uid());

    // The floor still exists, as its removal was only requested. Without it, the next request has
    // to craft.
    floors.Destroy();
    Place();
    auto crafts = contexts.craftStationAction().GetGroup(CraftStationActionMatcher::Craft());
    ASSERT_EQ(crafts.Count(), 1);
    // The crafted floors must be there before the callback runs, as it leads to a placement
    // without another call of `Place`.
    world.Put(WoodenFloor, 3, world.inventory, 0);
    (*crafts.begin())->craft().CraftRequest.ExecuteAction(); // runs when the item has been crafted
    world.Frames();
    EXPECT_EQ(placed, 2);
    // There are floors and room, so only the mismatch with `object`, still WoodenFloor, can stop
    // this one.
    Place(WoodenWall);
    EXPECT_EQ(placed, 2) << "the player does not build walls any more";

    object = Chest; // has no recipe
    Place();
    EXPECT_FALSE(contexts.input().hasPlacementMode());
}

TEST_F(PlacementTest, APaidBlockageDisappears) {
    game.ReplaceGameMode(GameMode::Game);
    auto blockage = [&] {
        GameEntity& entity = game.CreateEntity();
        entity.AddUid(UidGenerator::Next());
        entity.AddBlockageVo({.requiredItems = {{Wood, 4}}});
        entity.isCanBeInteracted(true);
        return &entity;
    };
    GameEntity *forItems = blockage(), *forCoins = blockage();
    purse.isFull = false;
    // The first pass cannot pay and must leave both blockages as they were; the second pays for
    // both.
    for (bool isFull : {false, true}) {
        purse.isFull = isFull;
        action.CreateEntity().AddRemoveBlockageForItems(forItems->uid());
        action.CreateEntity().AddRemoveBlockageForCoins(forCoins->uid());
        world.Frames(2);
        for (GameEntity* entity : {forItems, forCoins}) {
            EXPECT_EQ(entity->isInvisible(), isFull);
            EXPECT_EQ(entity->isCanBeInteracted(), !isFull);
        }
    }
    // One payment of each kind, so the failed pass left no trace.
    EXPECT_EQ(purse.Paid(), "40 RemoveBlockage;4 Wood;");
}
