/*
 * Tests how things in the scene are kept up to date: a child's view moves under its parent's view,
 * objects near the player are marked, and highlighted models blink. Each test names the systems it
 * needs, if any, lets the world start, changes entities or models and then runs frames until the
 * effect should show.
 */
#include "engine/math/random.h"
#include "engine/render/model.h"
#include "model/tables/tables.h"
#include "player/player_settings.h"
#include "world/linkable_view.h"
#include "world/object_highlight_service.h"
#include "world/presentation.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

TEST(UpkeepTest, AChildWaitsForTheViewOfItsParent) {
    WorldHarness game({"ParentSystem", "RemoveParentSystem"});
    game.Frames();
    GameEntity& train = game.game.CreateEntity();
    train.AddUid(UidGenerator::Next());
    GameEntity& passenger = game.game.CreateEntity();
    passenger.AddPosition({1, 0, 0});
    auto& view = game.engine.scenes.Create("Passenger").Add<ObjectView>();
    view.Link(passenger, game.game);
    // The train has a Uid but no transform yet, so ParentSystem finds nothing to attach to and
    // sets the parent again to retry.
    passenger.AddParent(train.uid());
    game.Frames(3);
    EXPECT_EQ(view.GetTransform().Parent(), nullptr);

    SceneObject& car = game.engine.scenes.Create("Car");
    // The passenger is not touched here, so only that retry can attach it.
    train.AddTransform(car.GetTransform());
    game.Frames(3);
    EXPECT_EQ(view.GetTransform().Parent(), &car.GetTransform());
    // Attaching must not move the passenger from where its entity put it.
    EXPECT_EQ(view.GetTransform().Position(), (Vector3{1, 0, 0}));
    passenger.RemoveParent();
    game.Frames(3);
    EXPECT_EQ(view.GetTransform().Parent(), nullptr);
}

TEST(UpkeepTest, ObjectsNearThePlayerAreMarkedExceptDoors) {
    WorldHarness game({"NearbyPlayerSystem"});
    Tables::Bind<IGameSettingsBase>(*game.container);
    game.Frames();
    GameEntity& player = game.game.CreateEntity();
    player.isPlayer(true);
    player.AddPosition({});
    float reach = game.container->Resolve<IGameSettingsBase>().PlayerSettings().NearbyDistance;
    auto thing = [&](float distance) -> GameEntity& {
        GameEntity& entity = game.game.CreateEntity();
        entity.AddPosition({distance, 0, 0});
        entity.AddLink(nullptr);
        entity.isCanBeInteracted(true);
        return entity;
    };
    // The first lies exactly at the limit, which still counts as near, and the second just beyond
    // it. The third differs by being a door.
    GameEntity &near = thing(reach), &far = thing(reach + 0.01f), &door = thing(1);
    door.AddDoor(EDoorType::Wood);
    game.Frames(60);
    EXPECT_TRUE(near.isNearbyPlayer());
    EXPECT_FALSE(far.isNearbyPlayer());
    EXPECT_FALSE(door.isNearbyPlayer()); // doors have no marker of their own
    // This puts the first object at reach + 1, so its mark has to be taken away again.
    player.ReplacePosition({-1, 0, 0});
    game.Frames(60);
    EXPECT_FALSE(near.isNearbyPlayer());
}

TEST(UpkeepTest, AHighlightedObjectBlinksUntilReset) {
    WorldHarness game;
    Tables::Bind<IEffectSettingsDatabase>(*game.container);
    game.container->BindInterfacesTo<SystemRandomProvider>().AsSingle();
    game.container->BindInterfacesAndSelfTo<ObjectHighlightService>().AsSingle();
    game.Frames();
    auto& crate = game.engine.scenes.Create("Crate").Add<Model>();
    auto& gone = game.engine.scenes.Create("Gone").Add<Model>();
    auto handler = game.container->Resolve<IObjectHighlightService>().Highlight({Ref(crate), Ref(gone)});
    // Getting a handler must not start the blinking by itself.
    EXPECT_FALSE(game.Until([&] { return crate.blink > 0; }, 3));
    handler->Highlight();
    // Destroyed while it is highlighted: the handler has to skip it and go on with the crate.
    gone.GetObject().Destroy();
    // The brightness peaks at 1 halfway through the fade, so passing 0.9 shows that the fade
    // nearly reaches its top.
    EXPECT_TRUE(game.Until([&] { return crate.blink > 0.9f; }, 10));
    handler->RemoveHighlight();
    // The model goes dark within the call, before another frame runs.
    EXPECT_EQ(crate.blink, 0);
    EXPECT_FALSE(game.Until([&] { return crate.blink > 0; }, 3));
}

} // namespace
