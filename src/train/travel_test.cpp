/*
 * Checks the route search on a small map, then whole trips with the travel systems and
 * TravelService working together. The fixture replaces the purse, the location loader and the
 * locomotive, and sets the clock to second 1000. Tests add command entities or call the service,
 * run frames, and compare the traveler's components, the purse's record and the location asked
 * for. A load stays open until the test calls location.end, which makes the time on the way
 * testable.
 */
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/time/date_time.h"
#include "items/object_settings.h"
#include "items/purse.h"
#include "model/components/travel_info.h"
#include "model/records/player_attribute_vo.h"
#include "model/signal.h"
#include "model/system_harness.h"
#include "model/travel.h"
#include "places/location_service.h"
#include "train/locomotive_service.h"
#include "train/map_graph.h"
#include "train/travel_service.h"
#include "world/fake_location.h"
#include "world/location_parts.h"

#include <gmock/gmock.h>

using testing::NiceMock;

namespace {

struct Map final : IMapGraph {
    Graph graph;
    explicit Map(std::string_view nodes) { graph.Read(Json::Parse(nodes), "map", Graph::Cycles::Allowed); }
    const std::vector<std::unique_ptr<GraphNode>>& Nodes() const override { return graph.Nodes(); }
};

// Two routes lead from the village to the station: directly for 50 fuel in 10 s, or by the shelter
// for 10 + 20 = 30 fuel in 300 + 500 = 800 s. The cheaper one is slower and has more stops, so a
// search by time or by stops would fail the test.
constexpr std::string_view SmallMap = R"({
    "village": {"LocationNode": {"locationType": "FishermanVillage", "travelOutput": ["slow", "first"]}},
    "slow":    {"TravelNode": {"cost": 50, "travelTimeS": 10, "output": "station.travelInput"}},
    "first":   {"TravelNode": {"cost": 10, "travelTimeS": 300, "output": "shelter.travelInput"}},
    "shelter": {"LocationNode": {"locationType": "BearShelter", "travelOutput": "second"}},
    "second":  {"TravelNode": {"cost": 20, "travelTimeS": 500, "output": "station.travelInput"}},
    "station": {"LocationNode": {"locationType": "Station"}}
})";

TEST(TravelNodeService, TakesTheRouteThatCostsLeast) {
    Map map(SmallMap);
    TravelNodeService service(map);
    auto info = service.GetTravelInfo(ELocationType::FishermanVillage, ELocationType::Station);
    ASSERT_TRUE(info);
    EXPECT_EQ(info->TotalFuelCost, 30);
    EXPECT_EQ(info->TotalRouteTime, 800);
    // The connections are written from village to station; the way back works because the search
    // follows them in both directions.
    EXPECT_EQ(service.GetTravelInfo(ELocationType::Station, ELocationType::FishermanVillage)->TotalFuelCost, 30);
    // The start is not part of its own path, so the search can return to it. Going out over
    // "second" and back costs 20, over "slow" 50.
    EXPECT_EQ(service.GetTravelInfo(ELocationType::Station, ELocationType::Station)->TotalFuelCost, 20); // out and back
    LogCapture log;
    EXPECT_FALSE(service.GetTravelInfo(ELocationType::Station, ELocationType::Home));
    EXPECT_TRUE(log.Has("[TravelNodeService] No node for Home"));
}

// Notes the location asked for and keeps the callback, so that a test decides when the load ends
// and whether it succeeds.
struct Location : ILocationService {
    std::optional<ELocationType> loaded;
    bool IsLocationWaitLoad() const override { return false; }
    bool IsLocationLoaded() const override { return true; }
    void PreloadTransitionTunnel() override {}
    std::function<void(bool)> end;
    void LoadLocation(ELocationType type, std::function<void(bool)> ended) override {
        loaded = type;
        end = std::move(ended);
    }
    void LeaveLocation(std::function<void()>) override {}
};

struct Locomotive : ILocomotiveService {
    MOCK_METHOD(GameEntity*, LocomotiveEntity, (), (override));
    MOCK_METHOD(GameEntity*, LocomotiveThrottleHandle, (), (override));
    MOCK_METHOD(int, GetLocomotiveSize, (), (override));
    MOCK_METHOD(bool, IsInLocationBorder, (), (override));
    MOCK_METHOD(bool, IsPlayerStayOverLocomotive, (), (override));
    MOCK_METHOD(void, StopMove, (), (override));
    MOCK_METHOD(void, UpdateTrainViewFromHolder, (), (override));
};

struct NoConfirmation : ITravelConfirmation {
    void Show(const TravelInfo&, int) override {}
};

struct TravelTest : testing::Test {
    // Neither SetTravelingSystem nor a countdown system is listed, so the tests change the
    // countdown and timestamp by hand, and the traveling flag changes through the service.
    SystemHarness game{{"TravelerInitSystem", "TravelSystem", "FastTravelSystem", "TravelTimeCompletionSystem",
                        "RecalculateFastTravelCoinsSystem", "CancelTravelSystem"}};
    Map map{SmallMap};
    // Reads the nodes in its constructor, so the map has to be declared before it.
    TravelNodeService nodes{map};
    Purse purse;
    Location location;
    // Calls without a set result return false: the player is not aboard and the train not at the
    // border.
    NiceMock<Locomotive> locomotive;
    FakeLocationHolder view;
    NoConfirmation confirmation;
    DateTimeService dateTime{game.clock};
    SignalBus bus;
    TravelService service{
        game.contexts.travel(), nodes, purse, location, view, locomotive, dateTime, bus, confirmation};
    TravelInfo trip{ELocationType::FishermanVillage, ELocationType::Station, 30, 800};

    TravelTest() {
        game.clock.UtcNow(std::chrono::system_clock::time_point(std::chrono::seconds(1000)));
        // The fixture owns the service, so the shared pointer gets a deleter that does nothing.
        game.container->Bind<ITravelService>().FromInstance(std::shared_ptr<ITravelService>(&service, [](auto*) {}));
        game.container->Bind<ITravelNodeService>().FromInstance(
            std::shared_ptr<ITravelNodeService>(&nodes, [](auto*) {}));
        // Lets TravelerInitSystem create the traveler, which Traveler() dereferences without a
        // check.
        game.Frames(1);
    }
    TravelEntity& Traveler() { return *game.contexts.travel().travelerEntity(); }
};

TEST_F(TravelTest, ATripEndsWithItsCountdown) {
    // Two commands in the same frame: one trip is paid for, and the other ends in an error.
    game.contexts.travel().CreateEntity().AddTravel(trip);
    game.contexts.travel().CreateEntity().AddTravel(trip);
    LogCapture log;
    game.Frames(1);
    EXPECT_EQ(log.Errors().size(), 1u); // about the second trip
    EXPECT_EQ(purse.paid, "30 fuel;");
    EXPECT_TRUE(Traveler().isTraveling());
    EXPECT_EQ(Traveler().timestamp(), 1800);
    // The traveler alone is left; both command entities are gone.
    EXPECT_EQ(game.contexts.travel().Count(), 1);

    // With 200 of 800 seconds left, 30 fuel give 7.5, whose even neighbour is 8. The two halves
    // are thus rounded in opposite directions.
    struct {
        float left;
        int price;
    } cases[] = {{800, 30}, {600, 22}, {200, 8}}; // 22.5 is rounded to the even number
    for (auto& c : cases) {
        Traveler().ReplaceCountdown(c.left);
        game.Frames(1);
        EXPECT_EQ(Traveler().fastTravelCost(), c.price);
    }
    Traveler().RemoveTimestamp(); // as the countdown does
    game.Frames(1);
    EXPECT_EQ(location.loaded, ELocationType::Station);
    EXPECT_FALSE(Traveler().isTraveling());
    EXPECT_FALSE(Traveler().hasFastTravelCost());
}

TEST_F(TravelTest, FastTravelCostsFuelAndCoins) {
    game.contexts.travel().CreateEntity().AddFastTravel(trip);
    game.Frames(1);
    // Coins come first, because they are paid inside the fuel callback, before that purchase is
    // finished.
    EXPECT_EQ(purse.Paid(), "30 FastTravel;30 fuel;");
    EXPECT_EQ(location.loaded, ELocationType::Station);
}

TEST_F(TravelTest, ATripThatDoesNotArriveCostsNothing) {
    // With the train at the border, the failed load below does not go on to open the map.
    ON_CALL(locomotive, IsInLocationBorder()).WillByDefault(testing::Return(true));
    game.contexts.travel().CreateEntity().AddFastTravel(trip);
    game.Frames(1);

    // Whatever the player presses on the way, it is too late for another trip.
    game.contexts.travel().CreateEntity().AddFastTravel({trip.ToLocation, trip.FromLocation, 30, 800});
    game.Frames(1);
    game.contexts.travel().CreateEntity().isCancelTravel(true);
    game.Frames(1);
    // Arrive returns at once while a load is running, so the location asked for stays the same.
    service.CompleteTravel(trip.FromLocation);
    EXPECT_EQ(location.loaded, trip.ToLocation);
    EXPECT_EQ(purse.Paid(), "30 FastTravel;30 fuel;");
    EXPECT_EQ(Traveler().travelFrom(), trip.FromLocation);
    EXPECT_EQ(Traveler().travelTo(), trip.ToLocation);

    location.end(false);
    // Lists just the refunds. The fuel can be given back because the route was looked up before
    // the trip was cleared.
    EXPECT_EQ(purse.Paid(), "-30 FastTravel;-30 fuel;");
    EXPECT_FALSE(Traveler().hasTravelTo());
}

TEST_F(TravelTest, ATripOfNoSecondsEndsAtOnceAndACancelledTripNever) {
    service.StartTravel({ELocationType::Station, ELocationType::BearShelter, 5, 0});
    EXPECT_EQ(location.loaded, ELocationType::BearShelter);
    // Ends the load; otherwise the service would still be arriving and would refuse the next trip.
    location.end(true);
    location.loaded.reset();
    service.StartTravel(trip);
    service.CancelTravel();
    // Cancelling removed the timestamp, so these frames give the completion system the chance to
    // react to it wrongly.
    game.Frames(2);
    EXPECT_FALSE(location.loaded);
    // The 30 fuel of the cancelled trip stay paid.
    EXPECT_EQ(purse.paid, "5 fuel;30 fuel;");
}

} // namespace
