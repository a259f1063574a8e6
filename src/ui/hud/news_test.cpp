#include "engine/container/named_services.h"
#include "engine/loading/loading_progress.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/screen/news.h"
#include "model/tables/tables.h"
#include "vitals/vital_settings.h"
#include "world/hunters.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

using enum ENews;

struct NewsTest : testing::Test {
    WorldHarness world;
    GameContext& game = world.game;
    LoadingProgressHolder loading;
    GameEntity& player = game.CreateEntity();
    INews* news = nullptr;
    std::map<ENews, Subscription> telling;
    std::string told;

    NewsTest() {
        Container& container = *world.container;
        container.Bind<ILoadingProgressHolder>().FromInstance(loading);
        Tables::Bind<IPlayerAttributesBase>(container);
        BindServices(container, {"News"});
        player.isPlayer(true);
        player.AddUid(UidGenerator::Next());
        player.AddPosition({});
        world.Frames();
        news = &container.Resolve<INews>();
    }
    void Tell(ENews kind) {
        static constexpr std::array names{"reward", "done", "review", "mission", "task", "speech", "notice", "offer"};
        telling[kind] = news->Queue(
            kind, [this, kind] { told += std::string(names[static_cast<size_t>(kind)]) + " "; },
            [this] { told += "room for "; });
    }
    /// Runs for so many seconds and returns the news that has appeared. Earlier news stays on the screen.
    std::string Told(float seconds = 0.1f) {
        world.Frames(static_cast<int>(seconds / 0.02f));
        return std::exchange(told, {});
    }
    std::string Over(ENews kind, float seconds = 0.1f) {
        telling[kind].End();
        return Told(seconds);
    }
};

TEST_F(NewsTest, RewardsAppearBeforeMissionsTasksAndSpeech) {
    for (ENews kind : {Offer, Speech, Task, Mission, MissionDone, Reward}) Tell(kind);
    EXPECT_FALSE(news->IsQuiet());
    EXPECT_EQ(Told(), "reward ");
    EXPECT_EQ(Over(Reward), "done ");
    EXPECT_EQ(Over(MissionDone), "mission task ") << "the task has waited for the name of the mission";
    EXPECT_EQ(Over(Task), "speech ") << "speech has waited for the name of the mission";
    Tell(Task);
    Tell(Reward);
    EXPECT_EQ(Told(), "") << "the reward has interrupted speech, or the task has not waited for it";
    EXPECT_EQ(Over(Mission), "");
    EXPECT_EQ(Over(Speech), "reward ");
    EXPECT_EQ(Over(Reward), "task ");
    Tell(Notice);
    EXPECT_EQ(Told(), "notice ") << "the notice has waited for the task";
    EXPECT_EQ(Over(Task), "");
    Tell(Reward);
    EXPECT_EQ(Told(), "room for reward ");
    EXPECT_EQ(Over(Reward), "notice ") << "the interrupted notice has not come again";
    EXPECT_EQ(Over(Notice, 2), "");
    EXPECT_TRUE(news->IsQuiet()) << "a waiting offer has counted as news";
    EXPECT_EQ(Told(1), "offer ");
}

/// Tests a window, a loading screen, an enemy that follows the player, the lever of the train, deep water, and a player
/// who is down.
TEST_F(NewsTest, AMessageWaitsUntilThePlayerCanReadIt) {
    Subscription trip;
    GameEntity& enemy = game.CreateEntity();
    enemy.isAi(true);
    enemy.AddPosition({TooNearToRead - 1, 0, 0});
    GameEntity& lever = game.CreateEntity();
    lever.AddUseHandle(nullptr);
    struct {
        const char* when;
        std::function<void(bool)> set;
        std::string told;
        bool mayInterrupt; // as an offer does right after a purchase
    } cases[] = {
        {"a window", [&](bool on) { game.isWindowOpened(on); }, "", true},
        {"a trip",
         [&](bool on) {
             trip = on ? loading.Show(std::make_shared<Progressable>([] { return 0.f; })) : Subscription();
         },
         "", false},
        {"a fight",
         [&](bool on) {
             if (on) enemy.AddTarget(player.uid());
             else enemy.RemoveTarget();
         },
         "task ", false},
        {"a ride", [&](bool on) { lever.isUsed(on); }, "task ", false},
        {"a fall", [&](bool on) { player.isPlayerKnocked(on); }, "task ", false},
        {"a dive",
         [&](bool on) {
             if (on) player.AddInWater(10);
             else player.RemoveInWater();
         },
         "task ", true},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.when);
        c.set(true);
        Tell(Speech);
        Tell(Task);
        EXPECT_EQ(Told(), c.told);
        EXPECT_EQ(news->MayInterrupt(), c.mayInterrupt);
        c.set(false);
        std::string then = Told(LooksRoundS + 0.1f);
        then += Over(Task);
        EXPECT_EQ(then, c.told.empty() ? "task speech " : "speech ");
        telling.clear();
    }
}

/// A new level is a short line that the player can read during a fight. The reward of a quest waits for the end.
TEST_F(NewsTest, ANoticeAppearsEvenInAFight) {
    GameEntity& enemy = game.CreateEntity();
    enemy.isAi(true);
    enemy.AddPosition({TooNearToRead - 1, 0, 0});
    enemy.AddTarget(player.uid());
    Tell(Reward);
    Tell(Notice);
    EXPECT_EQ(Told(), "notice ");
    enemy.RemoveTarget();
    EXPECT_EQ(Told(), "") << "the enemy may still look for the player";
    EXPECT_EQ(Told(LooksRoundS), "room for reward ");
}

/// The speech would cover the button that gets the player up.
TEST_F(NewsTest, SpeechHidesWhileThePlayerIsKnockedDown) {
    Tell(Speech);
    EXPECT_EQ(Told(), "speech ");
    player.isPlayerKnocked(true);
    EXPECT_EQ(Told(), "room for ");
    player.isPlayerKnocked(false);
    EXPECT_EQ(Told(), "speech ");
}

} // namespace
