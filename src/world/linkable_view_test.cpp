/*
 * Runs views, a pool and the spawning systems together in a small world, and checks what each side
 * keeps when the other goes. Tests change an entity's components, let frames pass so that the
 * systems and listeners react, and then look at the scene object. Most get their view from a pool
 * of apples; one links a view by hand.
 */
#include "model/components/hits.h"
#include "model/records/object_type.h"
#include "model/systems/linked_entity_repository.h"
#include "world/bodies_rest.h"
#include "world/fake_highlights.h"
#include "world/interactable_view.h"
#include "world/pools.h"
#include "world/spawn_service.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

struct LinkableViewTest : testing::Test {
    WorldHarness game{{"instantiation.cpp", "BodyTime"}};
    FakeHighlights highlights;
    // Optional, so that a test can put in a repository with pools by `emplace`. The new one takes
    // the same place in memory, to which the views' references point.
    std::optional<FxRepository> effects{std::vector<IFxObjectPool*>()};
    ObjectPool pool{EObjectType::Apple};

    /// Spawns every view from the pool of apples.
    struct Apples final : ISpawnService<GameEntity, ILinkable> {
        ObjectPool& pool;
        explicit Apples(ObjectPool& pool) : pool(pool) {}
        ILinkable* Spawn(GameEntity&) override { return &pool.Spawn(); }
    } apples{pool};

    LinkableViewTest() {
        pool.ItemsFrom([this] {
            SceneObject& object = game.engine.scenes.Create("Apple");
            object.Add<Model>();
            auto& view = object.Add<InteractableView>();
            view.Give<IFxRepository, IObjectHighlightService>(*effects, highlights);
            // Shares ownership with an empty pointer, so it points to the view but never deletes
            // it. The scene owns the object.
            return std::shared_ptr<InteractableView>(std::shared_ptr<void>(), &view);
        });
        game.container->Bind<ISpawnService<GameEntity, ILinkable>>().FromInstance(apples);
        game.Frames();
    }
    // `game` is declared first and therefore destroyed last. Without this call its container would
    // still be running after the pool and `apples`, to which it refers, are gone.
    ~LinkableViewTest() override { game.container->Dispose(); }
    // Only marks the entity for a view. The view is there once frames have passed, so callers run
    // `Frames` before `ViewOf`.
    GameEntity& Apple(Vector3 position = {1, 2, 3}) {
        GameEntity& apple = game.game.CreateEntity();
        apple.AddUid(UidGenerator::Next());
        apple.AddPosition(position);
        apple.AddRotation(Quaternion::Euler(0, 90, 0));
        apple.isInstantiate(true);
        return apple;
    }
    static InteractableView& ViewOf(const GameEntity& entity) {
        // The cast to a reference throws if the link holds another kind of view.
        return dynamic_cast<InteractableView&>(*entity.link().View);
    }
    GameEntity* Found(int64_t hash) { return game.container->Resolve<ILinkedEntityRepository>().TryGet(hash); }
};

TEST_F(LinkableViewTest, AViewFollowsItsEntity) {
    GameEntity& apple = Apple();
    game.Frames();
    Transform& view = ViewOf(apple).GetTransform();
    EXPECT_EQ(view.Position(), (Vector3{1, 2, 3}));
    EXPECT_NEAR(view.EulerAngles().y, 90, 0.01f);
    EXPECT_EQ(apple.transform().Get(), &view);
    // The test set no local position: `OnPosition` added it while linking.
    EXPECT_EQ(apple.localPosition(), (Vector3{1, 2, 3}));
    EXPECT_EQ(Found(view.InstanceId()), &apple);

    apple.ReplacePosition({5, 0, 0});
    game.Frames();
    EXPECT_EQ(view.Position(), (Vector3{5, 0, 0}));
    apple.ReplaceVelocity({0, 1, 0}); // one step, whatever the frame's length
    game.Frames(1, 0.1f);
    // Scaled by the frame of 0.1 seconds, the step would have ended at a height of 0.1 instead of
    // 1.
    EXPECT_EQ(view.Position(), (Vector3{5, 1, 0}));
    EXPECT_EQ(apple.position(), (Vector3{5, 1, 0}));
}

TEST_F(LinkableViewTest, ALocalPositionOverridesTheWorldPosition) {
    SceneObject& cart = game.engine.scenes.Create("Cart");
    cart.GetTransform().Position({10, 0, 0});
    SceneObject& box = game.engine.scenes.Create("Box", &cart);
    auto& view = box.Add<ObjectView>();
    GameEntity& entity = game.game.CreateEntity();
    entity.AddPosition({7, 7, 7});
    entity.AddLocalPosition({0, 1, 0});
    view.Link(entity, game.game);
    // The cart's (10, 0, 0) plus the local (0, 1, 0). Nothing remains of (7, 7, 7), in the view or
    // in the entity.
    EXPECT_EQ(box.GetTransform().Position(), (Vector3{10, 1, 0}));
    EXPECT_EQ(entity.position(), (Vector3{10, 1, 0}));
}

// Whichever is destroyed first, neither the view nor the entity keeps anything of the other.
TEST_F(LinkableViewTest, AReusedViewKeepsNothingOfItsOldEntity) {
    GameEntity& apple = Apple();
    // Set before there is a view, so no listener hears of it and `OnLink` has to hide the apple.
    apple.isInvisible(true);
    game.Frames();
    InteractableView& view = ViewOf(apple);
    apple.isNearbyPlayer(true);
    game.Frames();
    EXPECT_TRUE(highlights.handlers[0]->on);

    apple.isDestroyed(true);
    game.Frames();
    EXPECT_EQ(view.LinkedEntity(), nullptr);
    // The view went back to its pool instead of being destroyed, so `view` can still be used
    // below.
    EXPECT_EQ(view.GetTransform().Position(), PoolPosition);
    EXPECT_EQ(Found(view.Hash()), nullptr);
    EXPECT_TRUE(highlights.handlers[0]->disposed);

    GameEntity& next = Apple({4, 0, 0});
    game.Frames();
    // The checks that follow depend on this: only the same object could carry something over from
    // the first apple.
    EXPECT_EQ(&ViewOf(next), &view);
    EXPECT_EQ(view.GetTransform().Position(), (Vector3{4, 0, 0}));
    EXPECT_TRUE(view.GetObject().Get<Model>()->Enabled()); // the previous apple was invisible
    EXPECT_EQ(Found(view.Hash()), &next);
}

TEST_F(LinkableViewTest, AnEntityCanExistWithoutItsView) {
    GameEntity& apple = Apple();
    game.Frames();
    InteractableView& view = ViewOf(apple);
    // Takes away the view alone. `RemoveLinkSystem` removes the link, and the view answers by
    // unlinking and returning to the pool.
    apple.isInstantiate(false);
    game.Frames();
    EXPECT_EQ(view.GetTransform().Position(), PoolPosition);
    EXPECT_EQ(Found(view.Hash()), nullptr);
    EXPECT_FALSE(apple.hasLink() || apple.hasTransform() || apple.hasGamePositionListener() ||
                 apple.hasNearbyPlayerListener());
    // Plain values stay, and from them the next view is placed.
    EXPECT_TRUE(apple.hasPosition() && apple.hasLocalPosition() && apple.hasRotation());

    apple.isInstantiate(true); // it can be shown again
    game.Frames();
    EXPECT_EQ(&ViewOf(apple), &view);
}

TEST_F(LinkableViewTest, AnEntitySurvivesItsSceneObject) {
    GameEntity& apple = Apple();
    game.Frames();
    // Read beforehand, since the link through which the view is found is gone afterwards.
    int64_t hash = ViewOf(apple).Hash();
    ViewOf(apple).GetObject().Destroy();
    game.Frames();
    EXPECT_EQ(Found(hash), nullptr);
    EXPECT_FALSE(apple.hasLink() || apple.hasTransform() || apple.hasGamePositionListener());
    EXPECT_TRUE(apple.hasPosition());
    // The entity lives on without a listener. These last steps have no expectation of their own:
    // they must just run without reaching for the destroyed view.
    apple.ReplacePosition({9, 9, 9});
    game.Frames();
    apple.isDestroyed(true);
    game.Frames();
}

TEST_F(LinkableViewTest, AHitEffectAppearsWhereItLandedAndEndsSoon) {
    FxObjectPool hits(FxType::WoodHit);
    hits.ItemsFrom([&] {
        auto& view = game.engine.scenes.Create("Hit").Add<FxView>();
        view.Give<IFxRepository, IBodyTime>(*effects, game.container->Resolve<IBodyTime>());
        return std::shared_ptr<FxView>(std::shared_ptr<void>(), &view);
    });
    // Done before the first apple is spawned, because the repository made with the fixture has no
    // pool for any effect.
    effects.emplace(std::vector<IFxObjectPool*>{&hits});
    GameEntity& apple = Apple();
    game.Frames();
    ViewOf(apple).hitEffect = FxType::WoodHit;
    // The third touch is empty, so its hit point is zero and it is skipped. That leaves the second
    // as the last to place the effect: at (2, 0, 0), facing along its normal, the x axis.
    apple.AddInteractedInfo(
        {{.HitPoint = {1, 0, 0}, .HitNormal = {0, 1, 0}}, {.HitPoint = {2, 0, 0}, .HitNormal = {1, 0, 0}}, {}});
    // Set after the touches were added, because `OnInteracted` reads them and shows nothing if
    // they are missing.
    apple.isInteracted(true);
    game.Frames();
    FxView* hit = game.engine.scenes.FindFirst<FxView>();
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->GetTransform().Position(), (Vector3{2, 0, 0}));
    EXPECT_NEAR(hit->GetTransform().Forward().x, 1, 1e-5f);
    game.Frames(30); // more than half a second
    // The effect returned to its pool by itself; nothing here gave it back.
    EXPECT_EQ(hits.IdleCount(), 1u);
    EXPECT_FALSE(hit->GetObject().ActiveSelf());
}

} // namespace
