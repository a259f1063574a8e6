/*
 * Checks that a harvested resource vanishes and later asks to come back, but not in the player's
 * sight or through a floor. The fixture names the systems to run and sets up a player at the
 * origin with a tree 20 units ahead. A test harvests the tree by giving it a durability of 0, then
 * polls the action context until a respawn request for it turns up or the wait ends.
 */
#include "model/action.h"
#include "model/records/constructions_map.h"
#include "model/records/object_type.h"
#include "model/systems/common_systems.h"
#include "model/tables/tables.h"
#include "player/player_settings.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

/// A tree in front of the player that has been harvested for the last time.
struct RegrowthTest : testing::Test {
    WorldHarness game{{"DestroyObjectSystem", "DestroyResourceSystem", "CountdownRespawnResourcesSystem",
                       "PlayerResourceInFocusSystem", "RespawnOnPendingSystem"}};
    GameEntity* player = nullptr;
    GameEntity* tree = nullptr;

    RegrowthTest() {
        game.container->BindInterfacesTo<DateTimeService>().AsSingle();
        Tables::Bind<IGameSettingsBase>(*game.container);
        game.Frames();
        player = &game.game.CreateEntity();
        player->isPlayer(true);
        player->AddPosition({});
        // The tree lies straight along this direction, so a test turns the player's back to it by
        // negating z.
        player->AddLookDirection({0, 0, 1});
        tree = &game.game.CreateEntity();
        tree->AddUid(UidGenerator::Next());
        tree->AddOwner(UidGenerator::Next());
        tree->AddObjectType(EObjectType::Tree);
        tree->AddInitialPosition({0, 0, 20});
        tree->AddRespawnTime(1);
        tree->isResource(true);
        tree->isCanBeInteracted(true);
    }
    bool IsAskedBack() {
        auto group = game.contexts.action().GetGroup(ActionMatcher::RespawnResource());
        // The count is tested first, so the single entity is fetched only if there is exactly one.
        // Two requests also answer false.
        return group.Count() == 1 && group.GetSingleEntity()->respawnResource().Uid == tree->uid();
    }
};

TEST_F(RegrowthTest, HarvestedResourcesGrowBackOutOfSight) {
    tree->AddDurability(0);
    game.Frames(2);
    EXPECT_TRUE(tree->isInvisible());
    EXPECT_FALSE(tree->isCanBeInteracted());
    // The wait of 3 is longer than the respawn time of 1, so the countdown no longer matters
    // below, and waits of 0.1 are enough.
    EXPECT_FALSE(game.Until([&] { return IsAskedBack(); }, 3)); // nothing grows while the player is watching
    player->ReplaceLookDirection({0, 0, -1});
    GameEntity &ground = game.game.CreateEntity(), &floor = game.game.CreateEntity();
    ground.AddUid(UidGenerator::Next());
    ground.AddPosition({});
    ground.isConstructionContainer(true);
    ground.isOnGround(true);
    floor.AddPlace(ConstructionPlace{0, 0, 42});
    floor.AddParent(ground.uid()); // it has no view yet
    EXPECT_FALSE(game.Until([&] { return IsAskedBack(); }, 0.1f)) << "the tree grows through the player's floor";
    // The ground stays, which shows that it was the floor that held the tree back.
    floor.Destroy();
    EXPECT_TRUE(game.Until([&] { return IsAskedBack(); }, 0.1f));
    EXPECT_FALSE(tree->isDestroyed());
}

TEST_F(RegrowthTest, ASavedResourceContinuesItsCountdown) {
    // The saved 0.2 differs from the respawn time of 1. Nothing may happen within 0.1, and the
    // request must come within 0.3 more; a countdown started afresh would still be running after
    // those 0.4.
    tree->AddCountdown(0.2f);
    tree->AddDurability(0);
    player->ReplaceLookDirection({0, 0, -1});
    EXPECT_FALSE(game.Until([&] { return IsAskedBack(); }, 0.1f));
    EXPECT_TRUE(game.Until([&] { return IsAskedBack(); }, 0.3f));
}

} // namespace
