/*
 * Runs the queue of news in a simulated world and checks which piece appears at which moment.
 * Entries queued by a test write their name into one shared string when they are shown, and "room
 * for" when they must step aside, so a single comparison covers what appeared, in which order, and
 * what was interrupted. Time moves when a test runs frames, so a test first changes the world,
 * then runs frames, then compares. The tests with a real panel fire signals into the same world
 * and read the text and visibility of the view instead.
 */
#include "engine/container/named_services.h"
#include "engine/loading/loading_progress.h"
#include "engine/signals/declare_signals.h"
#include "engine/windows/bind_ui.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/screen/news.h"
#include "model/tables/tables.h"
#include "ui/hud/message_panels.h"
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
        // An enemy names its target by uid, and its distance is measured from a position, so the
        // player needs both before a fight can be staged.
        player.AddUid(UidGenerator::Next());
        player.AddPosition({});
        world.Frames();
        news = &container.Resolve<INews>();
    }
    void Tell(ENews kind) {
        // Indexed by the value of the kind, so the names must stand in the order of `ENews`. That
        // order is also the order of importance by which the queue sorts.
        static constexpr std::array names{"reward", "done", "review", "mission", "task", "speech", "notice", "offer"};
        telling[kind] = news->Queue(
            kind, [this, kind] { told += std::string(names[static_cast<size_t>(kind)]) + " "; },
            [this] { told += "room for "; });
    }
    /// Runs for so many seconds and returns the news that has appeared. Earlier news stays on the screen.
    std::string Told(float seconds = 0.1f) {
        // The default of 0.1 s makes five frames of 0.02 s. The queue gives turns once per frame,
        // so this is enough for news that has no delay of its own.
        world.Frames(static_cast<int>(seconds / 0.02f));
        // Empties the record as it is read, so that each result holds just what has appeared since
        // the last call.
        return std::exchange(told, {});
    }
    std::string Over(ENews kind, float seconds = 0.1f) {
        // Ending the subscription takes the entry out of the queue, which frees its place for the
        // news that waited for it.
        telling[kind].End();
        return Told(seconds);
    }
    /// Adds a part of the HUD, with the signal that it shows.
    template <class TController, class TView, class TSignal>
    std::tuple<TController&, TView&, SignalBus&> Panel() {
        Container& container = *world.container;
        SceneObject& canvas = world.engine.scenes.Create("Canvas");
        canvas.Add<Canvas>();
        // The controller asks the container for the bus, so the bus and its signal are set up
        // before the panel is resolved.
        container.Bind<SignalBus>().AsSingle();
        DeclareSignals<TSignal>(container);
        BindUiView<TController, TView>(container, "ui/" + NameOf(IdOf<TView>), &canvas);
        auto& panel = container.Resolve<TController>();
        panel.SetState({.IsActive = true});
        panel.ProcessState();
        panel.Initialize();
        return {panel, container.Resolve<TView>(), container.Resolve<SignalBus>()};
    }
};

TEST_F(NewsTest, RewardsAppearBeforeMissionsTasksAndSpeech) {
    // Queued from the least to the most important, so the expected order can come only from the
    // sorting in the queue.
    for (ENews kind : {Offer, Speech, Task, Mission, MissionDone, Reward}) Tell(kind);
    EXPECT_FALSE(news->IsQuiet());
    EXPECT_EQ(Told(), "reward ");
    EXPECT_EQ(Over(Reward), "done ");
    EXPECT_EQ(Over(MissionDone), "mission task ") << "the task has waited for the name of the mission";
    EXPECT_EQ(Over(Task), "speech ") << "speech has waited for the name of the mission";
    Tell(Task);
    // Speech leaves room for a new task, but the waiting reward is ahead of the task in the queue
    // and holds it back. The reward itself waits for the mission and the speech, so nothing
    // appears until both have ended.
    Tell(Reward);
    EXPECT_EQ(Told(), "") << "the reward has interrupted speech, or the task has not waited for it";
    EXPECT_EQ(Over(Mission), "");
    EXPECT_EQ(Over(Speech), "reward ");
    EXPECT_EQ(Over(Reward), "task ");
    Tell(Notice);
    EXPECT_EQ(Told(), "notice ") << "the notice has waited for the task";
    EXPECT_EQ(Over(Task), "");
    // A reward takes the place of a visible notice. The notice is told to make room before the
    // reward is shown, which gives "room for reward " in this order, and it stays queued for
    // another turn.
    Tell(Reward);
    EXPECT_EQ(Told(), "room for reward ");
    EXPECT_EQ(Over(Reward), "notice ") << "the interrupted notice has not come again";
    // An offer needs 2.5 s of calm. After 2 s it still waits, and the further second below brings
    // it to 3 s.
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
    // Speech is queued before the task, yet the task comes first by its kind. Under a window or a
    // loading screen neither appears; in the other cases the task does, because it is a mere
    // title.
    for (auto& c : cases) {
        SCOPED_TRACE(c.when);
        c.set(true);
        Tell(Speech);
        Tell(Task);
        EXPECT_EQ(Told(), c.told);
        EXPECT_EQ(news->MayInterrupt(), c.mayInterrupt);
        c.set(false);
        // Waits for `LooksRoundS` because a fight counts as going on for that long after the enemy
        // has lost its target. Speech then still waits for the task, so it appears when the task
        // is over.
        std::string then = Told(LooksRoundS + 0.1f);
        then += Over(Task);
        EXPECT_EQ(then, c.told.empty() ? "task speech " : "speech ");
        // Ends the speech that is still shown, so that the next case starts with an empty queue.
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
    // The reward is ahead of the notice, but the player has no time for it during a fight, so the
    // notice does not wait for it.
    EXPECT_EQ(Told(), "notice ");
    enemy.RemoveTarget();
    EXPECT_EQ(Told(), "") << "the enemy may still look for the player";
    EXPECT_EQ(Told(LooksRoundS), "room for reward ");
}

/// The turn of the first notice is not over when the window opens.
TEST_F(NewsTest, TheNextNoticeWaitsUntilTheInventoryIsClosed) {
    BindService(*world.container, "QueueHelper").AsSingle();
    auto [panel, banner, bus] = Panel<NotificationViewController, NotificationView, SignalShowNotification>();
    for (auto message : {"Level 4!", "Your save was damaged"}) bus.Fire(SignalShowNotification{message});
    // 120 frames are 2.4 s. That is less than the 4.75 s between two messages (0.7 * 2.5 + 3), so
    // the second message is still waiting when the window opens.
    world.Frames(120);
    EXPECT_EQ(banner.TextMessage->Value(), "Level 4!");
    for (bool isOpen : {true, false}) {
        game.isWindowOpened(isOpen);
        panel.SetState({.IsActive = !isOpen});
        panel.ProcessState();
        // Ten seconds in the window outlast the turn of the first notice, while the panel is
        // inactive. The second must be neither used up nor shown in that time.
        if (isOpen) world.Frames(500);
    }
    EXPECT_TRUE(world.Until([&, &banner = banner] { return banner.CanvasGroup->Alpha() == 1; }))
        << "the second notice is lost";
    EXPECT_EQ(banner.TextMessage->Value(), "Your save was damaged");
}

/// The HUD stays visible behind a small window, but it is too dark to read. After a short time in the window, the next
/// notice still has to wait.
TEST_F(NewsTest, ANoticeThatNobodyCouldReadAppearsAgain) {
    BindService(*world.container, "QueueHelper").AsSingle();
    auto [panel, banner, bus] = Panel<NotificationViewController, NotificationView, SignalShowNotification>();
    for (int frames : {250, 500}) {
        for (auto message : {"Level 4!", "Level 5!"}) bus.Fire(SignalShowNotification{message});
        // One second is less than the two after which a message counts as read, so the first must
        // come again, and before the second.
        world.Frames(50);
        game.isWindowOpened(true);
        world.Frames(frames);
        game.isWindowOpened(false);
        for (auto message : {"Level 4!", "Level 5!"}) {
            EXPECT_TRUE(world.Until([&, &banner = banner] { return banner.CanvasGroup->Alpha() == 1; }));
            EXPECT_EQ(banner.TextMessage->Value(), message) << "after " << frames << " frames in a window";
            // Four seconds cover the 3 s on the screen and the fade of 0.7 s. Otherwise the next
            // round could find the banner still fully visible with the earlier message.
            world.Frames(200);
        }
        world.Frames(200);
        EXPECT_EQ(banner.CanvasGroup->Alpha(), 0) << "a notice that was read appears again";
    }
}

/// The player travels on before they have read the name of the location, or before it was shown.
TEST_F(NewsTest, TheNameOfALocationIsNotShownAfterTheNextTrip) {
    BindService(*world.container, "QueueHelper").AsSingle();
    auto [panel, banner, bus] = Panel<NotificationViewController, NotificationView, SignalShowNotification>();
    for (int trip = 0; trip < 9; trip++) {
        // The flag marks the message as one that loses its meaning when the location is unloaded.
        bus.Fire(SignalShowNotification{"Summer houses", true});
        world.Frames(50);
        game.isWindowOpened(true); // the map
        world.Frames(500);
        // Unloads while the window is still open, so the name has no chance to return between the
        // two steps.
        panel.OnUnloadLocation();
        game.isWindowOpened(false);
    }
    bus.Fire(SignalShowNotification{"Level 5!"});
    EXPECT_TRUE(world.Until([&, &banner = banner] { return banner.CanvasGroup->Alpha() == 1; }));
    EXPECT_EQ(banner.TextMessage->Value(), "Level 5!");
    world.Frames(500);
    // An entry left in the queue would keep `IsQuiet` false for good, even with nothing on the
    // screen.
    EXPECT_TRUE(news->IsQuiet()) << "tasks and offers wait for a notice that will never be shown";
}

/// The button of the earlier speech would end the new one, which nobody has read yet.
TEST_F(NewsTest, SpeechDisappearsEvenIfTheNextOneHasToWait) {
    auto [panel, view, bus] = Panel<DialogViewController, DialogView, SignalShowDialogPopup>();
    auto say = [this, &bus = bus](const char* words) {
        bus.Fire(SignalShowDialogPopup{words, [this] { told += "heard "; }, [] {}});
    };
    say("Good evening");
    Told(1);
    Tell(Reward);
    say("Mind the step");
    // The result has no "heard ", so replacing the first speech has not reported it as confirmed.
    EXPECT_EQ(Told(), "reward ");
    EXPECT_FALSE(view.IsShown());
    Over(Reward, 1);
    EXPECT_EQ(view.textDescription->Value(), "Mind the step");
    view.ButtonComplete->onClick.Notify();
    EXPECT_EQ(Told(1), "heard ");
    EXPECT_FALSE(view.IsShown());
}

/// The speech would cover the button that gets the player up.
TEST_F(NewsTest, SpeechHidesWhileThePlayerIsKnockedDown) {
    Tell(Speech);
    EXPECT_EQ(Told(), "speech ");
    player.isPlayerKnocked(true);
    // The speech gives up its place but not its entry in the queue, so it is shown again as soon
    // as the player is up.
    EXPECT_EQ(Told(), "room for ");
    player.isPlayerKnocked(false);
    EXPECT_EQ(Told(), "speech ");
}

} // namespace
