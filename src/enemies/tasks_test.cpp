/*
 * Puts a player, enemies, buildings and a train into a small simulated yard and checks what the
 * words of the enemies' behaviour do there. yard.Does runs a word once and gives its result;
 * yard.Mind keeps the word as a task, so that a test can tick it over many frames and see what it
 * remembers. What a word changed is then read from the enemy's components or from the AI service.
 * Time passes with yard.Frames, at about 0.02 s a frame, and `random` fixes the draws, near the
 * middle of their range unless a test sets its part.
 */
#include "enemies/mind_yard.h"
#include "model/components/standard.h"
#include "world/ray_cast_provider.h"

#include <gtest/gtest.h>

namespace {

// Google Test makes a new one for each test, so neither entities nor a changed random part carry
// over.
struct EnemyTasks : testing::Test {
    // Must stay the first member: the two references below are resolved from its container, and
    // members are initialised in the order of declaration.
    MindYard yard;
    FakeRandom& random = yard.container->Resolve<FakeRandom>();
    IAiService& ai = yard.container->Resolve<IAiService>();

    static void Target(GameEntity& enemy, const GameEntity& target) { enemy.ReplaceTarget(target.uid()); }
};

TEST_F(EnemyTasks, CheckTheTypeAndStateOfTheTarget) {
    GameEntity &player = yard.Player(), &wall = yard.Wall({0, 0, 8}), &train = yard.Locomotive({8, 0, 0});
    GameEntity& gone = yard.Thing({});
    // Read before the thing is destroyed, to get a target that leads nowhere for the last row.
    Uid none = gone.uid();
    gone.Destroy();
    struct {
        std::optional<Uid> target;
        bool has, isPlayer, isConstruction, available, near;
    } cases[] = {
        {{}, false, false, false, false, false},       {player.uid(), true, true, false, true, true},
        {wall.uid(), true, false, true, false, false}, {train.uid(), true, false, false, false, true},
        {none, true, false, false, false, false},
    };
    GameEntity& enemy = yard.Enemy({0, 0, 2.5f});
    // 2 m from the enemy, while the train itself is more than 8 m away. The train's row expects
    // `near`, so the distance must be taken to this point.
    enemy.AddTrainTargetPoint({2, 0, 2.5f});
    for (auto& c : cases) {
        // The row without a target has to be the first, as no row removes the target of the one
        // before.
        if (c.target) enemy.ReplaceTarget(*c.target);
        if (c.target == wall.uid()) wall.AddLookPoint(wall.transform());
        EXPECT_EQ(yard.Does("has target", enemy), c.has);
        EXPECT_EQ(yard.Does("is player target", enemy), c.isPlayer);
        EXPECT_EQ(yard.Does("is construction target", enemy), c.isConstruction);
        EXPECT_EQ(yard.Does("is target available", enemy), c.available);
        EXPECT_EQ(yard.Does("is target in attack distance", enemy), c.near);
    }
    Target(enemy, player);
    player.isPlayerDead(true);
    EXPECT_FALSE(yard.Does("is target available", enemy));
}

TEST_F(EnemyTasks, SeeOnlyAhead) {
    GameEntity& enemy = yard.Enemy({});
    enemy.ReplaceLookDirection(Vector3::Right());
    // 45° to the side and 5 m up. Passing at 45.01 and failing at 44.9 shows that height is left
    // out and that the angle counts to one side only.
    GameEntity& target = yard.Player({1, 5, 1});
    EXPECT_FALSE(ai.IsTargetInAttackAngle(enemy, 180)) << "no target yet";
    Target(enemy, target);
    EXPECT_TRUE(ai.IsTargetInAttackAngle(enemy, 45.01f));
    EXPECT_FALSE(ai.IsTargetInAttackAngle(enemy, 44.9f));

    auto place = [&](float degrees) {
        target.transform()->Position(Quaternion::Euler(0, degrees, 0) * Vector3{4, 0, 0});
    };
    struct {
        float degrees;
        bool attack, look;
    } cases[] = {{0, true, true}, {59, true, true}, {61, true, false}, {-89, true, false}, {91, false, false}};
    for (auto& c : cases) {
        place(c.degrees);
        EXPECT_EQ(yard.Does("is target in attack angle", enemy), c.attack) << c.degrees; // the wider one of 60° and 90°
        EXPECT_EQ(yard.Does("is target in look range", enemy), c.look) << c.degrees;     // 60 in its table
    }
    // Without any sideways offset there is no direction to compare, and the target counts as
    // ahead.
    target.transform()->Position({0, 3, 0});
    EXPECT_TRUE(ai.IsTargetInAttackAngle(enemy, 0)) << "right above";
}

TEST_F(EnemyTasks, NoticeATargetNearbyAndFollowItFarther) {
    GameEntity &enemy = yard.Enemy({}), &player = yard.Player({0, 0, 7});
    EXPECT_FALSE(yard.Does("is player in radius", enemy));
    // Nothing moves here: the same 7 m are too far for a player not yet noticed and near enough
    // for one who is the target.
    Target(enemy, player);
    EXPECT_TRUE(yard.Does("is player in radius", enemy));
    player.isDead(true);
    EXPECT_FALSE(yard.Does("is player in radius", enemy));
}

TEST_F(EnemyTasks, TheAttackThatIsReadyDecidesHowFarAnEnemyReaches) {
    GameEntity& enemy = yard.Enemy({});
    EXPECT_EQ(ai.GetCurrentMaxAttackDistance(enemy), 3);
    // With the second attack cooling down, only the 2 m of the first are left. When both cool
    // down, the answer is 3 again, not 0.
    enemy.AddAiSecondAttackCooldown(1);
    EXPECT_EQ(ai.GetCurrentMaxAttackDistance(enemy), 2);
    enemy.AddAiFirstAttackCooldown(1);
    EXPECT_EQ(ai.GetCurrentMaxAttackDistance(enemy), 3);
    EXPECT_EQ(ai.GetPotentialMaxAttackDistance(enemy), 3);
}

TEST_F(EnemyTasks, TurnToTheTarget) {
    GameEntity& enemy = yard.Enemy({});
    EXPECT_FALSE(yard.Does("look to target", enemy));
    Target(enemy, yard.Player({4, 2, 0}));
    EXPECT_TRUE(yard.Does("look to target", enemy)); // for 0.02 s, at three times the usual 120° per second
    EXPECT_NEAR(enemy.rotation().EulerAngles().y, 7.2f, 0.01f);
    // With the one above, 13 turns of 7.2° would make 93.6°, so the last must stop at 90°.
    for (int i = 0; i < 12; i++) yard.Does("look to target", enemy);
    EXPECT_NEAR(enemy.rotation().EulerAngles().y, 90, 0.01f);
    EXPECT_NEAR(enemy.rotation().EulerAngles().x, 0, 0.01f);
}

TEST_F(EnemyTasks, WarnAPlayerWhoLooksAway) {
    GameEntity &player = yard.Player(), &enemy = yard.Enemy({0, 0, -1.5f});
    auto isWarned = yard.Mind("is target warned", enemy, {{"seconds", "1.5"}});
    // Ticks before it lets a frame pass, so a word that succeeds at once gives 0. Gives up after 5
    // s.
    auto waits = [&] { // seconds
        float before = yard.engine.clock.Time();
        while (isWarned->Tick(0.02f) == ETaskStatus::Failure && yard.engine.clock.Time() < before + 5) yard.Frames();
        return yard.engine.clock.Time() - before;
    };
    EXPECT_EQ(waits(), 5) << "an enemy without a target has warned somebody";
    Target(enemy, player);
    // 4 s without a tick, more than the 3 s that HeldTime lets pass, so the count begins again.
    yard.Frames(200);
    EXPECT_NEAR(waits(), 1.5f, 0.05f);
    EXPECT_EQ(waits(), 0) << "the enemy warns the player twice";
    yard.Frames(200);
    EXPECT_NEAR(waits(), 1.5f, 0.05f) << "the enemy does not warn the player again after being away";
    yard.Frames(200);
    // Starts the count. 50 frames make 1 s, the 100 with the window open must add nothing, and so
    // 0.5 of the 1.5 s remain.
    isWarned->Tick(0.02f);
    yard.Frames(50);
    yard.game.isWindowOpened(true); // enemies do not think then
    yard.Frames(100);
    yard.game.isWindowOpened(false);
    EXPECT_NEAR(waits(), 0.5f, 0.05f) << "the time while a window was open counts";
    // Away again, so that the count is back at 0 and only the player's look, now turned to the
    // enemy, can explain the immediate warning.
    yard.Frames(200);
    player.ReplaceLookDirection(-Vector3::Forward());
    EXPECT_EQ(waits(), 0) << "the enemy warns a player who sees it";
}

TEST_F(EnemyTasks, CountHowLongAnEnemyCannotBeShot) {
    yard.Player();
    GameEntity& enemy = yard.Enemy({0, 0, 6});
    auto isInCover = yard.Mind("is in cover", enemy, {{"seconds", "5"}});
    // Returns the last answer only, but ticks in every frame, since a long gap between ticks would
    // restart the count.
    auto isCoveredAfter = [&](float seconds) {
        ETaskStatus status{};
        for (float end = yard.engine.clock.Time() + seconds; yard.engine.clock.Time() < end; yard.Frames())
            status = isInCover->Tick(0.02f);
        return status == ETaskStatus::Success;
    };
    EXPECT_FALSE(isCoveredAfter(6)) << "nothing is between the player and the enemy";
    SceneObject& wall = yard.Box({0, 1, 3}, {4, 2, 0.2f}, "Default");
    EXPECT_FALSE(isCoveredAfter(4.5f));
    EXPECT_TRUE(isCoveredAfter(1));
    wall.SetActive(false);
    // A moment in the open is enough: it wipes out the 5.5 s before, so that 4.5 s more are too
    // few for the 5 needed.
    EXPECT_FALSE(isCoveredAfter(0.1f));
    wall.SetActive(true);
    EXPECT_FALSE(isCoveredAfter(4.5f)) << "the time before the player saw it counts";
}

TEST_F(EnemyTasks, ChooseAnAttackThatIsReadyAndReachesTheTarget) {
    GameEntity& player = yard.Player();
    // The first attack reaches 2 m, the second 3 m. If both will do, a part of 0.5 picks the first
    // and 0.4 the second. The other rows use 1, so that a second attack there is not down to
    // chance.
    struct {
        const char* what;
        float distance;
        bool firstCools, secondCools;
        float random;
        std::optional<EAttackType> chosen;
    } cases[] = {
        {"both, by chance", 1.5f, false, false, 0.5f, EAttackType::First},
        {"both, by chance", 1.5f, false, false, 0.4f, EAttackType::Second},
        {"one cools down", 1.5f, true, false, 1, EAttackType::Second},
        {"one reaches", 2.5f, false, false, 1, EAttackType::Second},
        {"the one that reaches cools down", 2.5f, false, true, 1, {}},
        {"none reaches", 3.2f, false, false, 1, {}},
    };
    for (auto& c : cases) {
        GameEntity& enemy = yard.Enemy({0, 0, c.distance});
        if (c.firstCools) enemy.AddAiFirstAttackCooldown(1);
        if (c.secondCools) enemy.AddAiSecondAttackCooldown(1);
        random.part = c.random;
        EXPECT_FALSE(yard.Does("attack", enemy)) << "no target";
        Target(enemy, player);
        EXPECT_EQ(yard.Does("attack", enemy), c.chosen.has_value()) << c.what;
        EXPECT_EQ(yard.Does("is attacking", enemy), c.chosen.has_value()) << c.what;
        if (c.chosen) {
            EXPECT_EQ(enemy.aiCurrentAttackData().attackType, *c.chosen) << c.what;
        }
        EXPECT_EQ(player.isInteracted(), c.chosen.has_value()) << "other enemies must hear the blow, and only that";
        // Taken back by hand, or the next row would see this blow.
        player.isInteracted(false);
        // The next enemy stands on the same line to the player, where this one could block its
        // blow.
        enemy.transform()->GetObject().Destroy();
        yard.Frames();
    }
}

TEST_F(EnemyTasks, DoNotStrikeThroughOtherEnemiesOrObstacles) {
    GameEntity &enemy = yard.Enemy({0, 0, 2}), &player = yard.Player();
    Target(enemy, player);
    SceneObject& plank = yard.Box({0, 1.5f, 1}, {1, 0.5f, 0.1f}, "Default");
    EXPECT_FALSE(yard.Does("attack", enemy));
    plank.Layer(Layers::PlayerLayer); // something in the player's hands
    EXPECT_TRUE(yard.Does("attack", enemy));
    plank.Layer(Layers::AiLayer);
    EXPECT_FALSE(yard.Does("attack", enemy));
    // Now 0.2 m from the enemy instead of 1 m, and still on the enemies' layer.
    plank.GetTransform().Position({0, 1.5f, 1.8f});
    EXPECT_TRUE(yard.Does("attack", enemy)) << "another enemy right beside it blocks the blow";

    Target(enemy, yard.Locomotive({9, 0, 0})); // too large to miss, wherever it stands
    enemy.AddTrainTargetPoint({9, 0, 0});
    EXPECT_TRUE(yard.Does("attack", enemy));
}

TEST_F(EnemyTasks, SetAndRemoveTargets) {
    GameEntity& enemy = yard.Enemy({});
    EXPECT_FALSE(yard.Does("set target player", enemy));
    EXPECT_FALSE(yard.Does("set target train", enemy));
    EXPECT_FALSE(yard.Does("move to target", enemy));

    GameEntity& player = yard.Player({0, 0, 4});
    EXPECT_TRUE(yard.Does("set target player", enemy));
    EXPECT_EQ(ai.GetTarget(enemy), &player);
    EXPECT_TRUE(yard.Does("move to target", enemy));
    EXPECT_EQ(enemy.aiDesiredPosition(), (Vector3{0, 0, 4}));
    EXPECT_TRUE(yard.Does("remove desired position", enemy));
    EXPECT_TRUE(yard.Does("remove desired position", enemy)) << "nothing left to remove";
    EXPECT_TRUE(yard.Does("move stopped", enemy));
    EXPECT_TRUE(yard.Does("remove target", enemy));
    player.isPlayerDead(true);
    EXPECT_FALSE(yard.Does("set target player", enemy));

    GameEntity& train = yard.Locomotive({9, 0, 0});
    EXPECT_TRUE(yard.Does("set target train", enemy));
    yard.container->Resolve<YardTrain>().point = {6, 0, 1}; // the train has moved on
    EXPECT_TRUE(yard.Does("move to target", enemy));
    // The goal is the point the train gives now, not the {9, 0, 0} at which it was placed.
    EXPECT_EQ(enemy.aiDesiredPosition(), (Vector3{6, 0, 1}));
    yard.Does("remove target", enemy);
    train.isDead(true);
    EXPECT_FALSE(yard.Does("set target train", enemy));
}

TEST_F(EnemyTasks, KeepTheirTargetForAWhile) {
    GameEntity& enemy = yard.Enemy({});
    EXPECT_TRUE(yard.Does("keep target", enemy, {{"minTimer", "2"}, {"maxTimer", "5"}}));
    EXPECT_EQ(enemy.aiKeepTargetTimer(), 3.5f);
    EXPECT_TRUE(yard.Does("has keep target", enemy));
    EXPECT_THROW(yard.Does("keep target", enemy, {{"minTimer", "2"}}), std::exception);

    Target(enemy, yard.Player());
    auto mind = yard.Mind("continue going to target", enemy);
    EXPECT_EQ(mind->Tick(0.02f), ETaskStatus::Continue);
    EXPECT_EQ(enemy.aiKeepTargetTimer(), 7); // 5 to 9 s in its table
    mind->Reset();                           // something else was more important
    EXPECT_FALSE(yard.Does("has keep target", enemy));
    // Starts the task over and thereby sets a timer, which the next line takes away. The task
    // reads a missing timer as time run out and succeeds.
    mind->Tick(0.02f);
    enemy.RemoveAiKeepTargetTimer(); // the timer has run out
    EXPECT_EQ(mind->Tick(0.02f), ETaskStatus::Success);
    enemy.RemoveTarget();
    LogCapture log;
    EXPECT_EQ(mind->Tick(0.02f), ETaskStatus::Failure);
}

TEST_F(EnemyTasks, GoToNoisesTheyHear) {
    GameEntity& enemy = yard.Enemy({});
    EXPECT_FALSE(yard.Does("go to noise", enemy));
    auto& noises = yard.container->Resolve<INoiseService>();
    float reach = yard.container->Resolve<INoiseSettingsBase>().GetNoise(ENoiseType::PlayerRun).Radius;
    // Hearing adds 10 m to the radius of the noise: 0.1 m beyond that is missed, 0.1 m within it
    // is heard.
    noises.CreateNoise({0, 0, reach + 10.1f}, ENoiseType::PlayerRun);
    EXPECT_FALSE(yard.Does("go to noise", enemy));
    noises.CreateNoise({0, 0, reach + 9.9f}, ENoiseType::PlayerRun);
    EXPECT_TRUE(yard.Does("go to noise", enemy));
    EXPECT_EQ(enemy.aiDesiredPosition().z, reach + 9.9f);
}

TEST_F(EnemyTasks, FindAWayToThePlayer) {
    GameEntity& enemy = yard.Enemy({0, 0, -8});
    EXPECT_FALSE(yard.Does("path to player exists", enemy)) << "the enemy finds a way without a player";
    GameEntity& player = yard.Player({0, 0, 8});
    EXPECT_TRUE(yard.Does("path to player exists", enemy));

    // An enemy cannot walk onto a bench, but it can reach up there, if need be from the other side. It cannot reach
    // between boards, or onto a roof.
    Target(enemy, player);
    auto comesTo = [&] {
        yard.Frames(30); // the enemy looks again after half a second
        yard.Does("move to target", enemy);
        return enemy.aiDesiredPosition();
    };
    // The bench: its top is at 1.2 m and it spans z from 8 to 8.6. The player gets on it 5 cm from
    // the near edge, within reach from the front.
    yard.Box({0, 0.6f, 8.3f}, {4, 1.2f, 0.6f}, "Ground");
    yard.engine.navigation.Finish();
    player.transform()->Position({0, 1.2f, 8.05f});
    EXPECT_TRUE(yard.Does("path to player exists", enemy));
    EXPECT_EQ(comesTo(), (Vector3{0, 1.2f, 8.05f}));
    // Stands between the player and the near side, from 1.4 to 2.4 m up. The goal must move behind
    // the bench, beyond z = 8.6.
    SceneObject& board = yard.Box({0, 1.9f, 7.78f}, {4, 1, 0.08f}, "Default");
    EXPECT_GT(comesTo().z, 8.6f);
    EXPECT_TRUE(yard.Does("path to player exists", enemy));
    // Closes the far side as well. There is no path now, but "move to target" still heads for the
    // player's own position.
    SceneObject& back = yard.Box({0, 1.9f, 8.62f}, {4, 1, 0.08f}, "Default");
    EXPECT_EQ(comesTo(), (Vector3{0, 1.2f, 8.05f})) << "the enemy does not approach a player who is out of reach";
    EXPECT_FALSE(yard.Does("path to player exists", enemy));
    board.Destroy();
    back.Destroy();
    player.transform()->Position({0, 4.2f, 8.05f});
    EXPECT_FALSE(yard.Does("path to player exists", enemy));

    // From below, an enemy cannot reach a player who stands on a floor, though both are near enough to touch.
    yard.Box({-6, 1.95f, 8}, {6, 0.1f, 6}, "Floor");
    yard.engine.navigation.Finish();
    player.transform()->Position({-6, 2, 8});
    EXPECT_FALSE(yard.Does("path to player exists", enemy));

    // Back on open ground, to show that a way exists again before water and death take it away.
    player.transform()->Position({3, 0, 8});
    EXPECT_TRUE(yard.Does("path to player exists", enemy));
    player.AddInWater(1);
    EXPECT_FALSE(yard.Does("path to player exists", enemy)) << "the enemy can reach a swimmer";
    player.RemoveInWater();
    player.isPlayerDead(true);
    EXPECT_FALSE(yard.Does("path to player exists", enemy));
}

TEST_F(EnemyTasks, ChooseANearbyConstructionToAttack) {
    // In the order in which they were built: F for floors, W for walls, and their distance from the player.
    struct {
        std::vector<std::pair<char, float>> built;
        // Index in `built`, or -1 for none. Among walls the nearest wins. Against the nearest
        // floor, a wall 2 m farther is still preferred here, one 3 m farther is not.
        int chosen;
    } cases[] = {
        {{}, -1},
        {{{'W', 4}, {'W', 3}, {'W', 5}}, 1},
        {{{'F', 4}, {'W', 6}, {'F', 5}}, 1},
        {{{'F', 4}, {'W', 6}, {'F', 3}}, 2},
        {{{'W', 15}}, -1}, // farther than the enemy notices
    };
    GameEntity& player = yard.Player();
    GameEntity& enemy = yard.Enemy({0, 0, 6});
    // With the enemy at z = 6, the wall at 15 is 9 m off and outside this radius.
    enemy.ReplaceAiAggressiveRadius(8);
    for (auto& c : cases) {
        std::vector<GameEntity*> built;
        for (auto [kind, distance] : c.built) built.push_back(&yard.Wall({0, 0, distance}, kind == 'F'));
        EXPECT_EQ(yard.Does("find construction to attack", enemy), c.chosen >= 0);
        EXPECT_EQ(ai.GetTarget(enemy), c.chosen < 0 ? nullptr : built[static_cast<size_t>(c.chosen)]);
        if (enemy.hasTarget()) enemy.RemoveTarget();
        for (GameEntity* construction : built) {
            // The scene object goes first, since it is reached through the entity's transform.
            construction->transform()->GetObject().Destroy();
            construction->Destroy();
        }
        yard.Frames();
    }
    // Near enough to be chosen, so only the player's death explains the refusal.
    yard.Wall({0, 0, 4});
    player.isPlayerDead(true);
    EXPECT_FALSE(yard.Does("find construction to attack", enemy));
}

TEST_F(EnemyTasks, CheckWhetherTheGoalIsNear) {
    GameEntity& enemy = yard.Enemy({});
    NavMeshAgent& agent = *enemy.navMeshAgent();
    // `reach` gives a threshold of 0 to prove that it is ignored: with it, even 1.4 m would be too
    // far.
    TaskValues low{{"distanceType", "UseThresholdValue"}, {"threshold", "1.5"}},
        reach{{"distanceType", "UseMaxAttackDistance"}, {"threshold", "0"}};
    EXPECT_TRUE(yard.Does("is remaining distance low", enemy, low)) << "an enemy without a goal has not arrived";
    struct {
        float distance;
        bool low, inReach;
    } cases[] = {{1.4f, true, true}, {1.7f, false, true}, {2.9f, false, true}, {3.2f, false, false}};
    for (auto& c : cases) {
        agent.Destination({0, 0, c.distance});
        EXPECT_EQ(yard.Does("is remaining distance low", enemy, low), c.low) << c.distance;
        EXPECT_EQ(yard.Does("is remaining distance low", enemy, reach), c.inReach) << c.distance;
    }
    agent.Enabled(false);
    EXPECT_FALSE(yard.Does("is remaining distance low", enemy, low));
    // Missing values throw when the task is built, not at the first tick.
    EXPECT_THROW(yard.Mind("is remaining distance low", enemy), std::exception);
    EXPECT_THROW(yard.Mind("is remaining distance low", enemy, {{"distanceType", "UseThresholdValue"}}),
                 std::exception);
}

TEST_F(EnemyTasks, RoamAndWait) {
    GameEntity& enemy = yard.Enemy({1, 0, 1});
    EXPECT_TRUE(yard.Does("find random point", enemy, {{"minOffset", "5"}, {"maxOffset", "10"}}));
    EXPECT_LT(Distance(enemy.aiDesiredPosition(), {8, 0, 1}), 0.1f);
    // 60 m would end far off the mesh, so the point is pulled back to its edge.
    EXPECT_TRUE(yard.Does("find random point", enemy, {{"minOffset", "60"}, {"maxOffset", "60"}}));
    EXPECT_NEAR(enemy.aiDesiredPosition().x, 19.6f, 0.3f) << "the enemy leaves the navigation mesh";

    auto wait = yard.Mind("wait time", enemy, {{"minWaitTime", "2"}, {"maxWaitTime", "6"}});
    random.part = 0; // no effect, as the time is chosen already
    for (int run = 0; run < 2; run++) {
        // Starts at 1 to count the tick that ends the wait: 4 s in ticks of 0.5 s make 8. The
        // second run must repeat the same time.
        int turns = 1;
        while (wait->Tick(0.5f) == ETaskStatus::Continue) turns++;
        EXPECT_EQ(turns, 8);
    }
    EXPECT_THROW(yard.Mind("wait time", enemy, {{"minWaitTime", "soon"}, {"maxWaitTime", "6"}}), std::exception);

    EXPECT_FALSE(yard.Does("was attacked", enemy));
    enemy.isInteracted(true);
    EXPECT_TRUE(yard.Does("was attacked", enemy));
}

TEST_F(EnemyTasks, WaitAroundATargetOutOfReach) {
    GameEntity& enemy = yard.Enemy({1, 0, 1});
    TaskValues ring{{"minOffset", "5"}, {"maxOffset", "7"}};
    EXPECT_FALSE(yard.Does("find point around target", enemy, ring));
    // The player is 8 m up and the point 6 m to the side on the ground. The ring is thus measured
    // flat, as the straight line is 10 m.
    enemy.AddTarget(yard.Player({0, 8, 0}).uid());
    EXPECT_TRUE(yard.Does("find point around target", enemy, ring));
    EXPECT_LT(Distance(enemy.aiDesiredPosition(), {0, 0, -6}), 0.1f);
}

TEST_F(EnemyTasks, WanderAroundHome) {
    GameEntity& enemy = yard.Enemy({1, 0, 0});
    EXPECT_FALSE(yard.Does("has end point", enemy));
    EXPECT_TRUE(yard.Does("wander around home", enemy)); // 3 to 8 m in its table
    // Without an owner the enemy wanders around its own place: 1 + 5.5, the middle of 3 to 8.
    EXPECT_EQ(enemy.endPoint(), (Vector3{6.5f, 0, 0}));
    GameEntity& home = yard.Thing({0, 0, 10});
    enemy.AddOwner(home.uid());
    yard.Does("wander around home", enemy);
    EXPECT_EQ(enemy.endPoint(), (Vector3{5.5f, 0, 10}));
    // Way points are relative to the owner and replace the circle: the middle one, moved by z =
    // 10, gives {2, 0, 10}.
    home.AddWayPoints({{1, 0, 0}, {2, 0, 0}, {3, 0, 0}});
    yard.Does("wander around home", enemy);
    EXPECT_EQ(enemy.endPoint(), (Vector3{2, 0, 10}));
    EXPECT_TRUE(yard.Does("has end point", enemy));
    EXPECT_TRUE(yard.Does("go to end point", enemy));
    EXPECT_NEAR(enemy.aiDesiredPosition().z, 10, 0.3f);
    EXPECT_FALSE(yard.Does("go to end point", enemy)) << "the enemy goes to the same point twice";

    random.part = 0.4f; // the enemy idles half of the time
    EXPECT_TRUE(yard.Does("chance idle", enemy));
    random.part = 0.5f;
    EXPECT_FALSE(yard.Does("chance idle", enemy));

    auto idle = yard.Mind("idle", enemy);
    // One task serves both rounds, so unlike "wait time" it has to draw a new time at each start.
    for (float part : {0.f, 1.f}) { // 2 to 6 s in its table, anew each time
        random.part = part;
        float start = yard.engine.clock.Time();
        while (idle->Tick(0.02f) == ETaskStatus::Continue) yard.Frames();
        EXPECT_NEAR(yard.engine.clock.Time() - start, part ? 6 : 2, 0.05f);
    }
}

TEST_F(EnemyTasks, StayInTheirLair) {
    auto stays = [&](GameEntity& enemy) { return yard.Does("stay in lair zone", enemy); };
    auto comes = [&](GameEntity& enemy) { return yard.Does("target in lair zone", enemy); };
    GameEntity& player = yard.Player();
    GameEntity& enemy = yard.Enemy({7.9f, 0, 0});
    EXPECT_FALSE(stays(enemy)) << "no home";
    EXPECT_FALSE(comes(enemy)) << "no target";
    Target(enemy, player);
    EXPECT_TRUE(comes(enemy)); // within 8 m of the enemy
    GameEntity& home = yard.Thing({});
    enemy.AddOwner(home.uid());
    EXPECT_TRUE(stays(enemy));
    // Moves the home 0.1 m away: 7.9 m was inside the zone, 8 m is not.
    home.ReplacePosition({-0.1f, 0, 0});
    EXPECT_FALSE(stays(enemy));
    EXPECT_TRUE(comes(enemy));
    // Bounds take the place of the 8 m. They reach 9 m to each side and 2 m up, so the enemy is
    // inside and a player at 3 m height is not.
    home.AddBounds({{}, {9, 2, 9}});
    EXPECT_TRUE(stays(enemy));
    player.transform()->Position({0, 3, 0});
    EXPECT_FALSE(comes(enemy));
}

TEST_F(EnemyTasks, AppearBehindThePlayer) {
    auto appear = [&](GameEntity& enemy) { return yard.Does("appear", enemy); };
    GameEntity& enemy = yard.Enemy({});
    EXPECT_FALSE(appear(enemy));
    GameEntity& player = yard.Player({0, 0, 10});
    // The two boxes block the spots 15 m and 16.5 m behind the player, so the enemy has to end up
    // at 18 m, where z = -8.
    yard.Box({0, 0.5f, -5}, {1, 1, 0.5f}, "Ground");
    yard.Box({0, 0.5f, -6.5f}, {1, 1, 0.5f}, "Ground");
    EXPECT_TRUE(appear(enemy));
    EXPECT_EQ(ai.GetTarget(enemy), &player);
    EXPECT_LT(Distance(enemy.position(), {0, 0, -8}), 0.01f);
    // Covers z from -10 to -6. With the box at -5 still there, no spot is left and the word fails.
    yard.Box({0, 0.5f, -8}, {1, 1, 4}, "Ground");
    EXPECT_FALSE(appear(enemy));
}

} // namespace
