/*
 * Moves the player up, down and away from ladders with simulated touches and checks where the
 * player ends up. Starting points are mostly derived from the ladder's transform, so they follow
 * the ladder if it is moved in the scene. Distances are measured along its forward axis: negative
 * values lie on the side of the foot, positive ones beyond the rungs. Interact() puts the player
 * on the ladder, isClimbingOn() covers the last movement over the top, and a second Interact()
 * lets go. The pauses matter, since all of this takes many frames.
 */
#include "model/contexts.h"
#include "model/game.h"
#include "model/systems/action_commands.h"
#include "scenarios/harness/match_play.h"
#include "world/game_extensions.h"

namespace {

class PlayerClimbPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }

    // The scene should hold exactly one ladder with bounds. Several are reported as a failure, but
    // the test goes on with the first one, while none at all ends it.
    GameEntity& GetLadder() {
        auto ladders = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ladder(), GameMatcher::Bounds()));
        EXPECT_EQ(ladders.Count(), 1u);
        if (ladders.Count() == 0) Fail("There is no ladder");
        return **ladders.begin();
    }
    void PutPlayerNearLadder() {
        Transform& ladder = *GetLadder().transform();
        // One unit in front of the foot. The height is fixed at 1, and the pause lets the player
        // settle on the ground.
        Vector3 place = ladder.Position() - ladder.Forward();
        SetPlayerPosition({place.x, 1, place.z});
        Pause(1);
    }
    void InteractWithLadder() {
        Step step(*this, "InteractWithLadder");
        Picture("ladder");
        Interact();
        Pause(1);
        if (!Player().hasOnLadder()) Fail("The player is not on the ladder");
        EXPECT_EQ(Player().onLadder().LadderUid, GetLadder().uid());
    }
};

TEST_F(PlayerClimbPlayableTest, ClimbOnLadder_Test) {
    Load("TestLocation");
    PutPlayerNearLadder();
    InteractWithLadder();
    FakeMoveForward();
    WaitUntil([&] { return Player().isClimbingOn(); }, 8, "ClimbingOn");
    // The stick is released as soon as the movement over the edge begins, so that movement has to
    // finish by itself.
    FakeMoveStop();
    WaitWhile([&] { return Player().isClimbingOn(); }, 2, "ClimbingOn");
    Pause(1);
    EXPECT_GT(Player().position().y, 3);
    EXPECT_FALSE(Player().hasOnLadder());
    Transform& ladder = *GetLadder().transform();
    EXPECT_GT((Player().position() - ladder.Position()).Dot(ladder.Forward()), 0.3f)
        << "the player has not passed the edge";

    // The player now stands above and beyond the ladder and has to turn back to it before climbing
    // down.
    Vector3 toLadder = GameEntityExtensions::GetPosition(GetLadder()) - GameEntityExtensions::GetPosition(Player());
    ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::LookRotation(toLadder));
    Pause(1);
    FakeTouchLeft(150);
    Pause(1);
    InteractWithLadder();
    FakeMoveBackward();
    Pause(1.8f);
    FakeMoveStop();
    Pause(1);
    EXPECT_LT(Player().position().y, 3);
    // The player is still on the ladder, below a height of 3, and this interaction lets go of it.
    Interact();
    Pause(2);
    EXPECT_FALSE(Player().hasOnLadder());
}

/// The player looks past the shoulder and would miss the ladder without help.
TEST_F(PlayerClimbPlayableTest, ThePlayerCanRunAtALadderAndClimbOn) {
    Load("TestLocation");
    const Transform& ladder = *GetLadder().transform();
    // Runs from 6 units away, straight on and from one unit to either side, so the outer two
    // approach at an angle.
    for (float aside : {-1.f, 0.f, 1.f}) {
        SetPlayerPosition(ladder.Position() - ladder.Forward() * 6 + ladder.Right() * aside);
        Pause(0.5f);
        LookAt(ladder.Position() + Vector3{0, 1.6f, 0});
        FakeMoveForward();
        Pause(2.5f);
        EXPECT_LT((Player().position() - ladder.Position()).Dot(ladder.Forward()), 0.2f)
            << "the player has gone through the rungs";
        Interact();
        WaitUntil([&] { return Player().isClimbingOn(); }, 5, "the top");
        WaitWhile([&] { return Player().isClimbingOn(); }, 2, "the climb");
        FakeMoveStop();
    }
}

/// The player stands under a tower and looks past its ladder.
TEST_F(PlayerClimbPlayableTest, ThePlayerCanClimbALadderFromBehind) {
    Load("FishermanVillage");
    DestroyZombies();
    const Transform& ladder = *GetLadder().transform();
    // A positive z in the ladder's own space is the side opposite to the foot.
    SetPlayerPosition(ladder.TransformPoint({0, 0.1f, 2.7f}));
    // Looking straight at the ladder from behind would be a turn of 180 degrees from its forward
    // axis, so 135 degrees aims 45 degrees past it.
    LookAt(Player().lookPoint()->Position() + Quaternion::Euler(0, 135, 0) * ladder.Forward() * 20);
    InteractWithLadder();
    FakeMoveForward();
    WaitUntil([&] { return Player().isClimbingOn(); }, 8, "the top");
}

TEST_F(PlayerClimbPlayableTest, ThePlayerCanWalkAwayFromTheFootOfALadder) {
    Load("TestLocation");
    const Transform& ladder = *GetLadder().transform();
    // The angles run from sideways over straight back (180) to the other side. At each of them,
    // the player must get more than 2 units away in one second instead of being caught by the
    // ladder.
    for (float turn : {90.f, 135.f, 180.f, 225.f, 270.f}) {
        SetPlayerPosition(ladder.Position() - ladder.Forward() * 0.5f);
        Pause(0.3f);
        Vector3 from = Player().position(), way = Quaternion::Euler(0, turn, 0) * ladder.Forward();
        LookAt(from + way * 8 + Vector3{0, 1.5f, 0});
        FakeMoveForward();
        Pause(1);
        FakeMoveStop();
        EXPECT_GT((Player().position() - from).Dot(way), 2) << turn;
    }
}

TEST_F(PlayerClimbPlayableTest, DropFromLadder_Test) {
    Load("TestLocation");
    PutPlayerNearLadder();
    InteractWithLadder();
    FakeMoveForward();
    // One second of climbing leaves the player partway up, so letting go means a fall, and the
    // later pause covers the landing.
    Pause(1);
    FakeMoveStop();
    Pause(1);
    Interact();
    Pause(4);
    EXPECT_FALSE(Player().hasOnLadder());
    SetPlayerPosition(GetLadder().transform()->Position() - Vector3{0, 0, 5});
    Pause(2);
}

} // namespace
