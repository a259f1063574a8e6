/*
 * Runs a locomotive lever view and the train service in a stepped engine, and checks that stopping
 * the train also brings the lever's speed to zero. The test pulls and releases the lever through
 * one helper and stops the train at two moments: during a pull and while the speed is still
 * falling.
 */
#include "train/train_views.h"

#include "engine/engine.h"
#include "model/game.h"
#include "places/location_view_holders.h"
#include "world/fake_highlights.h"
#include "world/sound_fx_helper.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

struct NoEffects final : IFxHelper {
    bool IsInitialized() const override { return true; }
    void Init(std::vector<Ref<ParticleSystem>>, std::vector<Ref<SceneObject>>, std::vector<Ref<AudioSource>>) override {
    }
    void SetInProcess(bool) override {}
};

TEST(Lever, AStoppedTrainDoesNotRollOn) {
    WorldHarness game;
    FakeHighlights highlights;
    NoEffects effects;
    GameLocationViewHolder nowhere;
    auto& view = *game.engine.scenes.Instantiate("world/locomotive").GetInChildren<LocomotiveMoveHandleView>();
    view.Give<IObjectHighlightService, IFxHelper>(highlights, effects);
    game.game.isLocomotive(true);
    // The lever takes this uid as its owner, so the locomotive needs it first.
    game.game.locomotiveEntity()->AddUid(UidGenerator::Next());
    GameEntity& lever = game.game.CreateEntity();
    lever.AddOwner(game.game.locomotiveEntity()->uid());
    lever.AddUseHandle(nullptr);
    lever.AddSpeed(0);
    view.Link(lever, game.game);
    LocomotiveService train(game.game, nowhere);
    auto move = [&](bool isPulled, int seconds) {
        lever.isUsed(isPulled);
        if (isPulled) view.OnUsed(lever);
        else view.OnUsedRemoved(lever);
        // Ten steps of 0.1 s make one second of game time.
        for (int i = 0; i < 10 * seconds; i++) game.engine.Step(0.1f);
    };

    move(true, 1);
    train.StopMove();
    game.engine.Step(0.1f); // the levers move before the view learns of it
    // The release comes after the stop, so a view that still held the old speed would show up here
    // as a lever above zero.
    move(false, 1);
    EXPECT_EQ(lever.speed(), 0) << "stopped while the player was pulling the lever";

    move(true, 4);
    EXPECT_EQ(lever.speed(), 1);
    move(false, 1);
    EXPECT_GT(lever.speed(), 0) << "the train needs some time to stop";
    train.StopMove();
    game.engine.Step(0.1f);
    EXPECT_EQ(lever.speed(), 0) << "stopped while it was coming to rest";
}

} // namespace
