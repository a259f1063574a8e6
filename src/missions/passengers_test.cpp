/*
 * Lets a passenger take a place in an empty carriage, hides the group, puts a barrel there and
 * expects another place when the group is shown again.
 */
#include "engine/physics/collider.h"
#include "model/components/constructions_map.h"
#include "model/game.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

/// Two missions show the same passengers. The player may have put something into the carriage in the meantime.
TEST(Passengers, FindFreePlacesEachTimeTheyAppear) {
    WorldHarness world;
    GameEntity& carriage = world.game.CreateEntity();
    carriage.isCarriage(true);
    carriage.AddConstructionsMap({});
    carriage.AddBounds({{}, {1.5f, 1, 1.5f}});
    SceneObject &passengers = world.engine.scenes.Create("Passengers"), &child = world.engine.scenes.Create("Child");
    child.Parent(&passengers, false);
    passengers.Add(*ComponentType::Find("PassengersView")).Give<GameContext>(world.game);
    world.Frames();
    Vector3 before = child.GetTransform().Position();

    // Showing them again rearranges them only because they had already started in the first
    // frames.
    passengers.SetActive(false);
    SceneObject& barrel = world.engine.scenes.Create("Barrel");
    // The place is checked with a box one unit above it, so the barrel's centre goes there.
    barrel.GetTransform().Position(before + Vector3::Up());
    barrel.Add<BoxCollider>().Size({0.4f, 1, 0.4f});
    passengers.SetActive(true);
    world.Frames();
    EXPECT_GT(Distance(child.GetTransform().Position(), before), 0.4f) << "the child stands in the barrel";
}
