/*
 * Tests several services of the world: the log of item changes, the handing out of navigation
 * areas, the request for an app review, and the loading of static scenery. Each test binds or
 * builds just what its subject needs, drives it with signals, frames or bytes, and compares the
 * visible outcome. The review test repeats one scenario over a table of cases, with new fakes and
 * a new world for each.
 */
#include "enemies/nav_mesh_service.h"
#include "engine/container/named_services.h"
#include "engine/data/encodings.h"
#include "engine/log/log.h"
#include "engine/signals/declare_signals.h"
#include "items/fake_titles.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "model/encoding/bytes.h"
#include "model/records/object_type.h"
#include "model/screen/news_harness.h"
#include "model/signals/items.h"
#include "model/signals/missions.h"
#include "model/signals/prompts.h"
#include "model/systems/match_mode_service.h"
#include "model/tables/tables.h"
#include "places/location_view.h"
#include "places/scene_static.h"
#include "services/review/app_review.h"
#include "ui/hud/game_log.h"
#include "world/fake_location.h"
#include "world/fake_tutorial.h"
#include "world/presentation.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

// Fires six signals, of which three must produce a line: loot that reaches the inventory, added
// slots, and a location that has a description. The chest, the diary reward and the empty
// description must stay silent.
TEST(GameLog, ReportsChangesToThePlayersItems) {
    WorldHarness game;
    Container& container = *game.container;
    FakeTitles titles;
    container.BindInterfacesAndSelfTo<SignalBus>().AsSingle();
    DeclareSignals<SignalAddItemInContainer, SignalContainerExpand, SignalEnterLocation, SignalDisplayLog,
                   SignalShowNotification>(container);
    Tables::Bind<IGameLogsBase>(container);
    Tables::Bind<IGameNotificationBase>(container);
    Tables::Bind<IIconsDatabase>(container);
    container.Bind<IObjectLocalizer>().FromInstance(titles);
    BindServices(container, {"GameLog", "GameNotifications"});
    game.Frames();
    container.Resolve<IGameLog>().Configure();

    auto& bus = container.Resolve<SignalBus>();
    std::vector<std::string> lines, icons;
    auto log = bus.Subscribe<SignalDisplayLog>([&](const SignalDisplayLog& line) {
        lines.push_back(Format(line.Message, line.Count));
        icons.push_back(line.Icon ? line.Icon->Name() : "");
    });
    // Notifications go into the same list of lines but add no icon, which is why three lines are
    // expected and just two icons.
    auto news = bus.Subscribe<SignalShowNotification>(
        [&](const SignalShowNotification& text) { lines.push_back(text.Message); });
    bus.Fire(SignalAddItemInContainer{.ObjectType = EObjectType::Plank,
                                      .AddedCount = 3,
                                      .Source = ItemToContainerSource::Loot,
                                      .IsInventoryOrInbox = true});
    bus.Fire(SignalAddItemInContainer{.ObjectType = EObjectType::Plank, .AddedCount = 3}); // into a chest
    bus.Fire(SignalAddItemInContainer{.ObjectType = EObjectType::Plank,
                                      .AddedCount = 3,
                                      .Source = ItemToContainerSource::DiaryReward,
                                      .IsInventoryOrInbox = true});
    bus.Fire(SignalContainerExpand{.AddedSlots = 5, .IsInventory = true});
    bus.Fire(SignalEnterLocation{.LocationDescription = "A quiet shore"});
    bus.Fire(SignalEnterLocation{});
    EXPECT_EQ(lines, (std::vector<std::string>{"+3 Plank", "Slots added: 5", "A quiet shore"}));
    EXPECT_EQ(icons, (std::vector<std::string>{"Plank", ""}));
}

// The masks go into a set, so a repeated one would leave fewer than 25 entries. The 26th request
// must return null and log the limit.
TEST(NavMeshService, HandsOutEachZoneOnce) {
    WorldHarness game;
    NavMeshService service(game.game, game.engine.navigation);
    std::set<int> areas;
    for (int i = 0; i < 25; i++) areas.insert(service.CreateNavMeshBaker()->navMeshAreaMask());
    EXPECT_EQ(areas.size(), 25u);
    // A mask of -1 would stand for all areas, so a baker with it would not have an area of its
    // own.
    EXPECT_FALSE(areas.contains(-1));
    LogCapture log;
    EXPECT_FALSE(service.CreateNavMeshBaker());
    EXPECT_TRUE(log.Has("[NavMeshService] Navigation bakers limit reached. Current limit value 25."));
}

// Stands in for the store: the test sets the answers and reads how often each step was started.
struct Review final : IAppReviewService {
    bool needed = true;
    ERequestReviewStatus status = ERequestReviewStatus::Success;
    int requested = 0, launched = 0;
    template <class T>
    static Stream<T> Once(int& count, T value) {
        // The count rises when the stream's function runs, not when the stream is made, so a
        // request that nobody listens to isn't counted. The value is passed on at once, within the
        // same call.
        return Stream<T>([&count, value](auto callback) {
            count++;
            callback(value);
            return Subscription();
        });
    }
    bool NeedAppReview() const override { return needed; }
    Stream<ERequestReviewStatus> RequestReview() override { return Once(requested, status); }
    Stream<ELaunchReviewStatus> LaunchReview() override { return Once(launched, ELaunchReviewStatus::Success); }
    void ReviewComplete() override {}
};

// The first two cases meet all conditions and differ in the store's answer; each of the other four
// breaks one condition and expects no request.
TEST(ReviewLauncher, AsksThreeSecondsAfterAnArrival) {
    struct {
        const char* when;
        bool needed, taught, waves, home;
        ERequestReviewStatus status;
        int requested, launched;
    } cases[] = {
        {"usually", true, true, false, false, ERequestReviewStatus::Success, 1, 1},
        {"the store refuses", true, true, false, false, ERequestReviewStatus::ExternalError, 1, 0},
        {"was asked before", false, true, false, false, {}, 0, 0},
        {"still learns", true, false, false, false, {}, 0, 0},
        {"wave mode", true, true, true, false, {}, 0, 0},
        {"at home", true, true, false, true, {}, 0, 0},
    };
    for (auto& c : cases) {
        // These objects are declared before the world that refers to them, so at the end of each
        // pass the world is destroyed first.
        Review review;
        FakeTutorial tutorial;
        InMemoryPlayerPrefsManager prefs;
        MatchModeService mode(prefs);
        FakeLocationHolder place;
        NoOtherNews news;
        WorldHarness game{{"ReviewLauncherSystem"}};
        review.needed = c.needed;
        review.status = c.status;
        tutorial.isCompleted = c.taught;
        if (c.waves) mode.SetMode(EMatchMode::Waves);
        auto& view = game.engine.scenes.Create("Place").Add<LocationView>();
        if (c.home) view.locationType = ELocationType::Home;
        place.view = view;
        game.container->Bind<IAppReviewService>().FromInstance(review);
        game.container->Bind<ITutorialService>().FromInstance(tutorial);
        game.container->Bind<IMatchModeService>().FromInstance(mode);
        game.container->Bind<ILocationViewHolder>().FromInstance(place);
        game.container->Bind<INews>().FromInstance(news);
        // Eleven frames of 0.25 make 2.75 seconds, just short of the three; the four frames below
        // bring the total to 3.75.
        game.Frames(11, 0.25f);
        EXPECT_EQ(review.requested, 0) << c.when;
        game.Frames(4, 0.25f);
        EXPECT_EQ(review.requested, c.requested) << c.when;
        // The launch depends on the answer to the request: after ExternalError there is one
        // request and no launch.
        EXPECT_EQ(review.launched, c.launched) << c.when;
    }
}

TEST(SceneStatic, SceneryIsCreatedFromItsBytes) {
    ByteWriter writer;
    // Writes one group: the prefab's index, the number of copies, then the copies themselves.
    auto group = [&](int index, std::vector<TransformData> copies) {
        writer.Write<int32_t>(index);
        writer.Write(static_cast<int32_t>(copies.size()));
        for (auto& copy : copies) copy.Write(writer);
    };
    writer.Write<int32_t>(2);
    // The group without copies comes first, so the reader has to get past it to reach the crates.
    // The groups also stand in another order than the prefabs, which forces a lookup by index.
    group(7, {});
    group(3, {{{1, 2, 3}, {}}, {{4, 5, 6}, Quaternion::Euler(0, 90, 0), {2, 2, 2}}});
    auto bytes = writer.ToArray();
    // The parts are the number of groups, two group headers and two copies, 72 bytes in all. A
    // copy with default rotation and scale takes 14 bytes, and one that sets both takes 38.
    EXPECT_EQ(bytes.size(), 4u + 8 + 8 + 14 + 38);
    // Packs the first `length` bytes, so that the same data can also be given cut short.
    auto scenery = [&](size_t length) {
        std::array<uint8_t, 200> packed;
        size_t size = GZipUtils::Compress({bytes.data(), length}, packed);
        return ScenePersistenceBase{{{3, {"world/crate"}}, {7, {"world/oak"}}},
                                    Base64Encode({reinterpret_cast<char*>(packed.data()), size})};
    };
    Engine engine;
    auto& crates = SceneStaticDeserializer::Deserialize(engine.scenes, scenery(bytes.size())).Children();
    // Stops the test here if the number is wrong, because the lines below index both crates.
    ASSERT_EQ(crates.size(), 2u);
    EXPECT_EQ(crates[0]->GetTransform().Position(), (Vector3{1, 2, 3}));
    EXPECT_EQ(crates[0]->GetTransform().LocalScale(), (Vector3{1, 1, 1}));
    // A quarter turn about the vertical axis points forward to the right; the tolerance absorbs
    // rounding.
    EXPECT_LT(Distance(crates[1]->GetTransform().Forward(), Vector3::Right()), 1e-4f);
    EXPECT_EQ(crates[1]->GetTransform().LocalScale(), (Vector3{2, 2, 2}));
    // The last copy fills bytes 34 to 71, so with 5 bytes missing the data ends inside it.
    EXPECT_THROW(SceneStaticDeserializer::Deserialize(engine.scenes, scenery(bytes.size() - 5)), std::out_of_range);
    ScenePersistenceBase unknown = scenery(bytes.size());
    // Removes prefab 7. Its group has no copies, yet the unknown index alone must be an error.
    unknown.prefabs.pop_back();
    EXPECT_THROW(SceneStaticDeserializer::Deserialize(engine.scenes, unknown), DataError);
}

} // namespace
