/*
 * Checks enemy behaviour trees from the bottom up: first repeaters and a timed wait built by hand,
 * then whole minds made by the factory for entities in a yard. The first kind ticks a tree and
 * compares its status with the tasks that ran. The second kind puts its own tree settings into an
 * inner container, lets the factory there build a mind, ticks it and reads what changed on the
 * enemy. The entities carry their components from one tick to the next, so the order of steps
 * within a test matters.
 */
#include "enemies/mind_yard.h"
#include "enemies/tree_nodes.h"

#include <gtest/gtest.h>

namespace {

/// Tasks for a tree. Each ends as its letter says: S succeeds, F fails, C continues. `turns` lists the tasks that ran.
struct Letters {
    // Looked up each time a leaf runs, so a test can change a letter between ticks. A name without
    // a letter continues.
    std::map<std::string, char> says;
    std::string turns;
    void Leaf(TreeBuilder& tree, const std::string& name) {
        // The task copies `name` but points to this object, which must stay in place for as long
        // as the tree is ticked.
        tree.Do(name, [this, name] {
            turns += name;
            return says[name] == 'S'   ? ETaskStatus::Success
                   : says[name] == 'F' ? ETaskStatus::Failure
                                       : ETaskStatus::Continue;
        });
    }
};

TEST(Repeaters, StartWithTheFirstTaskEachTurn) {
    namespace Add = BehaviourTreeBuilderExtensions;
    // `turns` is what one tick must run. With "SCS" the repeater runs a, stops at b, and the next
    // tick runs a again instead of resuming at b.
    struct {
        bool isSelector;
        const char* leaves;
        const char* turns;
        ETaskStatus status;
    } cases[] = {
        {false, "SSS", "abc", ETaskStatus::Success}, {false, "SCS", "ab", ETaskStatus::Continue},
        {false, "SFS", "ab", ETaskStatus::Failure},  {true, "FFF", "abc", ETaskStatus::Failure},
        {true, "FCS", "ab", ETaskStatus::Continue},  {true, "FSS", "ab", ETaskStatus::Success},
    };
    for (auto& c : cases) {
        Letters letters;
        TreeBuilder builder("test");
        // The repeater stays open, so the leaves added below become its children.
        c.isSelector ? Add::SelectorRepeater(builder, "any") : Add::Repeater(builder, "all");
        for (std::string name : {"a", "b", "c"}) {
            letters.says[name] = c.leaves[name[0] - 'a'];
            letters.Leaf(builder, name);
        }
        auto tree = builder.Build();
        for (int turn = 0; turn < 2; turn++) {
            letters.turns.clear();
            EXPECT_EQ(tree->Tick(1), c.status) << c.leaves;
            EXPECT_EQ(letters.turns, c.turns) << c.leaves;
        }
        // Only a tree that stopped at b can show that a is asked again. If it resumed at b, the
        // new letter of a would go unnoticed.
        if (c.status != ETaskStatus::Continue) continue;
        letters.says["a"] = c.isSelector ? 'S' : 'F'; // so only "a" runs
        letters.turns.clear();
        EXPECT_EQ(tree->Tick(1), c.isSelector ? ETaskStatus::Success : ETaskStatus::Failure);
        EXPECT_EQ(letters.turns, "a");
    }
}

// The inner sequence is done after the first tick while c still goes on. The second tick must run
// the sequence again, which gives "abcabc" and not "abcc".
TEST(Repeaters, RepeatAFinishedSequenceEachTurn) {
    Letters letters;
    letters.says = {{"a", 'S'}, {"b", 'S'}, {"c", 'C'}};
    TreeBuilder builder("test");
    BehaviourTreeBuilderExtensions::Repeater(builder, "all").Sequence();
    letters.Leaf(builder, "a");
    letters.Leaf(builder, "b");
    // Closes the sequence, so that c belongs to the repeater and is not a third step of the
    // sequence.
    builder.End();
    letters.Leaf(builder, "c");
    auto tree = builder.Build();
    tree->Tick(1);
    tree->Tick(1);
    EXPECT_EQ(letters.turns, "abcabc");
}

TEST(TreeNodes, WaitByGameTime) {
    struct : ITimeProvider {
        float time = 10;
        float Time() const override { return time; }
        float DeltaTime() const override { return 0; }
        float FixedDeltaTime() const override { return 0; }
        float TimeScale() const override { return 1; }
    } clock;
    int started = 0, waited = 0;
    TreeBuilder builder("test");
    auto tree = BehaviourTreeBuilderExtensions::WaitTime(
                    builder, "wait", clock, 2, [&] { started++; }, [&] { waited++; })
                    .Build();
    // The wait begins at 10 and lasts 2. It has to be exceeded, so 12 still continues and 12.1
    // succeeds. The 1 given to Tick must not count, since three ticks of it would already be more
    // than 2.
    for (float time : {10.f, 11.9f, 12.f}) {
        clock.time = time;
        EXPECT_EQ(tree->Tick(1), ETaskStatus::Continue) << time;
    }
    clock.time = 12.1f;
    EXPECT_EQ(tree->Tick(1), ETaskStatus::Success);
    EXPECT_EQ(started, 1);
    // Runs once for each tick that continued, and not for the one that succeeded.
    EXPECT_EQ(waited, 3);
}

// A goal exactly at the limit is kept. One 30 away is pulled back along the same line to 10.
TEST(TreeNodes, ADestinationIsAtMostTenMetresAway) {
    EXPECT_EQ(NavigationUtils::CalculateDesiredPosition({}, {0, 0, 10}), (Vector3{0, 0, 10}));
    EXPECT_EQ(NavigationUtils::CalculateDesiredPosition({}, {0, 0, 30}), (Vector3{0, 0, 10}));
}

struct Minds : testing::Test {
    // Must stay above `factory`, which is resolved from its container while the fixture is
    // constructed.
    MindYard yard;
    IBehaviourTreeFactory& factory = yard.container->Resolve<IBehaviourTreeFactory>();

    // The factory is bound in the inner container as well, so that it is made with these settings
    // and not with those of the yard.
    std::unique_ptr<BehaviourTree> Mind(GameEntity& enemy, std::shared_ptr<IAiBTreeSettingsBase> trees) {
        auto& inner = containers_.emplace_back(std::make_shared<Container>("inner", yard.container));
        inner->Bind<IAiBTreeSettingsBase>().FromInstance(std::move(trees));
        BindService(*inner, "BehaviourTreeFactory").AsSingle();
        return inner->Resolve<IBehaviourTreeFactory>().Create(enemy);
    }
    /// Builds a behaviour tree from trees written without their roots.
    std::unique_ptr<BehaviourTree> Read(std::vector<BTreeTask> trees, GameEntity& enemy) {
        struct Written final : IAiBTreeSettingsBase {
            std::vector<BTreeRootTask> trees;
            const std::vector<BTreeRootTask>& Get(EEnemyType) const override { return trees; }
        };
        auto written = std::make_shared<Written>();
        for (BTreeTask& task : trees) written->trees.push_back({"tree", std::move(task)});
        return Mind(enemy, written);
    }

private:
    // Held until the test ends, because Mind hands out only the tree and not the container whose
    // services built it.
    std::vector<std::shared_ptr<Container>> containers_;
};

// Without a target the first tree fails at its first task and the second removes the position.
// With one, the first tree removes the target, and the position that stays proves that the second
// did not run.
TEST_F(Minds, FollowTheFirstTreeThatApplies) {
    GameEntity& enemy = yard.Enemy({});
    BTreeTask fight{"repeater", {}, {{"has_target"}, {"remove_target"}}}, rest{"remove_desired_position"};
    auto mind = Read({fight, rest}, enemy);
    EXPECT_EQ(mind->Name(), "T1_Zombie_simple");
    enemy.AddAiDesiredPosition({});
    mind->Tick(0.02f);
    EXPECT_FALSE(enemy.hasAiDesiredPosition());
    enemy.AddAiDesiredPosition({});
    enemy.AddTarget(Uid{7});
    mind->Tick(0.02f);
    EXPECT_FALSE(enemy.hasTarget());
    EXPECT_TRUE(enemy.hasAiDesiredPosition());
    EXPECT_EQ(Read({}, enemy)->Tick(0.02f), ETaskStatus::Failure) << "the enemy does something without any tree";
}

// A bad tree has to fail while it is built, before any tick. That includes a known word that lacks
// its values.
TEST_F(Minds, RejectUnknownTaskNames) {
    GameEntity& enemy = yard.Enemy({});
    for (const char* word : {"selectorRandom", "parallel", "hide", "Sequence", ""})
        EXPECT_THROW(Read({{word}}, enemy), std::exception) << word;
    EXPECT_THROW(Read({{"wait_time"}}, enemy), std::exception) << "without its times";
}

TEST_F(Minds, EveryTypeOfEnemyNoticesThePlayer) {
    GameEntity& enemy = yard.Enemy({});
    yard.Player({0, 0, 3});
    for (const ZombieSettingsVo& row : yard.container->Resolve<IZombieSettingsBase>().Settings()) {
        enemy.ReplaceEnemyType(row.enemyType);
        // A target left over from the previous row would let the check below pass by itself.
        if (enemy.hasTarget()) enemy.RemoveTarget();
        auto mind = factory.Create(enemy);
        mind->Tick(0.02f);
        EXPECT_TRUE(enemy.hasTarget()) << row.enemyName << " does not notice a player in front of it";
    }
}

TEST_F(Minds, AttackTheTrainOrANearbyPlayerInWaveMode) {
    GameEntity &enemy = yard.Enemy({}), &train = yard.Locomotive({30, 0, 0});
    auto mind =
        Mind(enemy, Tables::Load<IAiBTreeSettingsBase>(yard.engine.resources, "tables/waves/AiBTreeSettingsBase"));
    // Each call is also one turn of the mind, so calling it changes the enemy.
    auto target = [&] {
        mind->Tick(0.02f);
        return yard.container->Resolve<IAiService>().GetTarget(enemy);
    };
    EXPECT_EQ(target(), &train);
    EXPECT_EQ(enemy.aiDesiredPosition(), yard.container->Resolve<YardTrain>().point);
    GameEntity& player = yard.Player({0, 0, 4});
    EXPECT_EQ(target(), &player);
    EXPECT_EQ(enemy.aiDesiredPosition().z, 4);
    player.transform()->Position({0, 0, 15});
    EXPECT_EQ(target(), &train);
    // The hit lasts for a single turn. At 15 the player is too far away to be chosen for being
    // near, so only the memory of the hit can explain the next result.
    enemy.isInteracted(true);
    target();
    enemy.isInteracted(false);
    EXPECT_EQ(target(), &player) << "the enemy forgets at once that the player has hit it";
    EXPECT_EQ(enemy.aiDesiredPosition().z, 15);
    // Ends that memory by hand, and the train wins again.
    enemy.RemoveAiKeepTargetTimer();
    EXPECT_EQ(target(), &train);
}

} // namespace
