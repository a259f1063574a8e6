/*
 * Runs doors in a small world with the real location systems and fake sounds and highlights. A
 * test first builds views with `Door` and, where needed, entities with `Saved`, then calls
 * `Frames`, which configures the location, links the two sides and lets the leaves turn. Later
 * changes are made on the entity, and the results are read from the yaw of the view, the count of
 * sounds and the log.
 */
#include "engine/log/log.h"
#include "model/environment.h"
#include "model/tables/tables.h"
#include "places/doors.h"
#include "places/location_view.h"
#include "places/location_view_holders.h"
#include "places/locked_doors.h"
#include "world/fake_highlights.h"
#include "world/pools.h"
#include "world/sound_fx_helper.h"
#include "world/sound_settings.h"
#include "world/world_harness.h"

#include <gmock/gmock.h>

namespace {

// Stands in for both sound services, so one counter covers every way to play a clip.
struct Sounds final : ISoundFxHelper, ISoundBase {
    int played = 0;
    bool IsPlaying() const override { return false; }
    void SetAudioSource(AudioSource*) override {}
    void Play(const AudioClip&, float) override { played++; }
    void PlayOneShot(const AudioClip&, float) override { played++; }
    void Stop() override {}
    AudioClip GetRandomClip(ESoundFxType) const override { return {}; }
};

struct DoorsTest : testing::Test {
    LogCapture log;
    WorldHarness game{{"LocationInitializeSystem", "ConfigureDoorsOnLocationSystem"}};
    FxRepository effects{std::vector<IFxObjectPool*>()};
    FakeHighlights highlights;
    Sounds sounds;
    // The scene belongs to `game`, which must therefore be declared earlier.
    LocationView& location = game.engine.scenes.Create("Location").Add<LocationView>();

    DoorsTest() {
        Tables::Bind<ILockedDoorBase>(*game.container);
        game.container->BindInterfacesTo<GameLocationViewHolder>().AsSingle();
        // Without a location in the holder, `InitializeLocation` returns early and no door is
        // linked.
        game.container->Resolve<IGameLocationViewHolder>().Value(Ref<IGameLocationView>(&location));
        game.contexts.environment().isEnvironment(true);
        game.contexts.environment().environmentEntity()->AddLocationType(ELocationType::FishermanVillage);
    }
    // Members are destroyed after this body, and the fakes go before `game`. Disposing here
    // happens while the fakes still exist.
    ~DoorsTest() override { game.container->Dispose(); }

    DoorView& Door(int index, EDoorType type) {
        SceneObject& object = game.engine.scenes.Create("Door");
        auto& door = object.Add<DoorView>();
        door.Give<IFxRepository, IObjectHighlightService, ISoundBase, ISoundFxHelper, GameContext>(
            effects, highlights, sounds, sounds, game.game);
        door.Index(index);
        door.doorType = type;
        // The leaf is the door object itself, so the tests can read its yaw from the view's own
        // transform.
        door.doorTransform = object.GetTransform();
        location.doorViews.push_back(door);
        return door;
    }
    // Makes an entity as a save would leave it: it has an index but no view. Its type is `Default`
    // whatever the view says, which shows whether the type is taken from the view.
    GameEntity& Saved(int index) {
        GameEntity& door = game.game.CreateEntity();
        door.AddUid(UidGenerator::Next());
        door.AddIndex(index);
        door.AddDoor(EDoorType::Default);
        return door;
    }
};

TEST_F(DoorsTest, ASavedDoorIsFoundByItsIndex) {
    DoorView &first = Door(4, EDoorType::Wood), &second = Door(2, EDoorType::Wood),
             &simple = Door(0, EDoorType::Default);
    // The views are listed as 4, 2, 0 and the saved doors as 2, 0, so matching by order would
    // fail.
    GameEntity& saved = Saved(2); // the player has unlocked it
    Saved(0).isLocked(true);      // it had a lock when it was saved
    game.Frames();
    EXPECT_EQ(second.LinkedEntity(), &saved);
    EXPECT_EQ(saved.door(), EDoorType::Wood);
    EXPECT_FALSE(saved.isLocked());
    // Nothing was saved for index 4, so this is a new door and takes its lock from the table.
    EXPECT_TRUE(first.LinkedEntity()->isLocked());
    EXPECT_FALSE(simple.LinkedEntity()->isLocked());
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

TEST_F(DoorsTest, ADuplicateIndexAffectsOnlyItsOwnDoor) {
    DoorView &first = Door(0, EDoorType::Wood), &same = Door(0, EDoorType::Wood), &other = Door(1, EDoorType::Wood);
    GameEntity &saved = Saved(1), &again = Saved(1);
    game.Frames();
    EXPECT_TRUE(first.LinkedEntity());
    EXPECT_FALSE(same.LinkedEntity());
    EXPECT_TRUE(other.LinkedEntity() == &saved || other.LinkedEntity() == &again);
    // One is the new door for index 0, the other is the survivor of the two saved with index 1.
    EXPECT_EQ(game.game.GetGroup(GameMatcher::Door()).Count(), 2u);
    // One error is for the views that share an index, one for the saved doors.
    EXPECT_THAT(log.Errors(), testing::SizeIs(2));
}

TEST_F(DoorsTest, ADoorMakesASoundWhenItMovesNotWhenItIsLoaded) {
    DoorView& door = Door(0, EDoorType::Default);
    // A turned door shows that the yaw is relative to its closed position: 180 - 90 gives 90 when
    // open.
    door.GetTransform().EulerAngles({0, 180, 0});
    GameEntity& saved = Saved(0);
    saved.isOpened(true);
    game.Frames(50);
    EXPECT_NEAR(door.GetTransform().EulerAngles().y, 90, 0.1f);
    EXPECT_EQ(sounds.played, 0);
    saved.isOpened(false);
    game.Frames(50);
    EXPECT_NEAR(door.GetTransform().EulerAngles().y, 180, 0.1f);
    EXPECT_EQ(sounds.played, 1);
}

TEST_F(DoorsTest, ADoorOpensAwayFromThePlayerIfThereIsRoom) {
    DoorView& door = Door(0, EDoorType::Default);
    GameEntity& player = game.game.CreateEntity();
    player.isPlayer(true);
    game.Frames();
    constexpr float Inwards = 270, Outwards = 90;
    struct {
        Vector3 player;
        std::optional<Vector3> crate;
        float yaw;
        const char* what;
    } cases[] = {
        {{0.5f, 0, -1.5f}, {}, Inwards, "from outside"},
        {{0.5f, 0, 1.5f}, {}, Outwards, "from inside"},
        {{0.5f, 0, 1.5f}, Vector3{0.5f, 1, -0.8f}, Inwards, "a crate stands outside"},
    };
    for (auto& [place, crate, yaw, what] : cases) {
        SceneObject* thing = crate ? &game.engine.scenes.Create("Crate") : nullptr;
        if (thing) {
            thing->GetTransform().Position(*crate);
            thing->Add<BoxCollider>();
        }
        player.ReplacePosition(place);
        // The side is chosen at the moment of opening, so the player and the crate must be in
        // place before this.
        door.LinkedEntity()->isOpened(true);
        game.Frames(50);
        EXPECT_NEAR(door.GetTransform().EulerAngles().y, yaw, 0.1f) << what;
        door.LinkedEntity()->isOpened(false);
        game.Frames(50);
        // The leaf may turn but must not shift, even after it has met a crate.
        EXPECT_EQ(door.GetTransform().Position(), Vector3()) << what;
        if (thing) thing->Destroy();
    }
}

TEST_F(DoorsTest, APlayerBehindAnOpenDoorPushesItToTheOtherSide) {
    DoorView& door = Door(0, EDoorType::Default);
    GameEntity& player = game.game.CreateEntity();
    player.isPlayer(true);
    player.AddPosition({0.5f, 0, -1.5f});
    game.Frames();
    door.LinkedEntity()->isOpened(true);
    game.Frames(50);
    // These places are in the doorway, beyond it, and round the end of the open leaf.
    for (Vector3 passed : {Vector3{0.5f, 0, 0}, Vector3{0.5f, 0, 1.5f}, Vector3{-0.4f, 0, 1.6f}}) {
        player.ReplacePosition(passed);
        game.Frames(50);
        EXPECT_NEAR(door.GetTransform().EulerAngles().y, 270, 0.1f)
            << "the door moves, but the player is not in its way";
    }
    // The same x as the last place above, but z is 0.5 instead of 1.6, which puts the player
    // behind the leaf.
    player.ReplacePosition({-0.4f, 0, 0.5f});
    game.Frames(50);
    EXPECT_NEAR(door.GetTransform().EulerAngles().y, 90, 0.1f);
    // Being pushed changes the side of the leaf, not the state of the door.
    EXPECT_TRUE(door.LinkedEntity()->isOpened());
}

} // namespace
