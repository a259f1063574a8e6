// Where the train goes: from the map to the end of the trip.

#include "scenarios/harness/ui_test.h"

#include "engine/display/display.h"
#include "engine/render/world_picture.h"
#include "characters/player/player_services.h"
#include "foundation/utils/time_texts.h"
#include "foundation/vzutils/loading/loading_progress.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/signal.h"
#include "model/travel.h"
#include "ui/travel/map_window.h"
#include "world/location/location_view.h"
#include "world/train/locomotive_service.h"

namespace {

class TravelScenario : public UiTest {
protected:
    static constexpr auto Travel = "[TravelView] - ButtonTravel", Close = "[MapView] - ButtonClose", Cancel = "[TravelStatusView] - ButtonCancelTravel";

    static Contexts& World() { return Contexts::sharedInstance(); }
    static TravelEntity& Traveler() { return *World().travel().travelerEntity(); }
    static AttributeEntity& Player() { return *World().attribute().playerEntity(); }
    bool IsLoading() { return Game().Project().Resolve<ILoadingProgressHolder>().Value() != nullptr; }
    ELocationType Here() { return SceneServices().Resolve<ILocationViewHolder>().Value()->LocationType(); }

    /// Begins a match in the village, on the train.
    void StartMatch(int fuel) {
        Game().Start("FishermanVillage");
        WaitUntil([&] { return InScenes().FindObject("[MoveView] - Stick"); }, 30, "the HUD");
        WaitWhile([&] { return IsLoading(); }, 20, "loading");
        WaitUntil([&] { return World().game().playerEntity() && World().game().playerEntity()->hasPosition(); }, 10, "a player");
        Press("[RateUsView] - CloseButton"); // asks on the first arrival
        Player().ReplaceTrainFuel(fuel);
        StepOnTrain();
    }
    void StepOnTrain() {
        auto& trains = SceneServices().Resolve<ILocomotiveService>();
        WaitUntil([&] { return trains.LocomotiveEntity() && trains.LocomotiveEntity()->hasTransform(); }, 10, "a train");
        Vector3 platform = trains.LocomotiveEntity()->transform().Value->TransformPoint({0, 1.4f, -2.5f});
        SceneServices().Resolve<IPlayerRespawnPointService>().SetPlayerPosition(platform);
        Pause(0.5f);
    }
    void OpenMap() {
        Press("[InteractView] - ButtonMap");
        WaitUntil([&] { return MarkerOf(ELocationType::Station); }, 5, "the places on the map");
        Pause(0.5f);
    }
    MapMarkerView* MarkerOf(ELocationType location) {
        for (MapMarkerView* marker : *SceneServices().Resolve<MapView>().MarkerCollection)
            if (marker->LocationType == location) return marker;
        return nullptr;
    }
    /// With a finger, where the place is on the screen.
    void Choose(ELocationType location) {
        Vector2 at = MarkerOf(location)->Rectangle().ScreenRect().Center();
        for (ETouchPhase phase : {ETouchPhase::Down, ETouchPhase::Up}) {
            Game().engine.input.Touch(0, phase, at);
            Frame();
        }
    }
    /// On an ordinary and on a long screen, with PICTURES=folder, to be looked at.
    void Picture(const std::string& name) {
        const char* folder = std::getenv("PICTURES");
        if (!folder) return;
        Engine& engine = Game().engine;
        ScreenInfo usual = engine.device.Screen();
        for (int width : {1280, 1600}) {
            ScreenInfo screen = usual;
            screen.width = width;
            screen.height = 720;
            engine.device.Screen(screen);
            Frames(2);
            Art art(engine.resources);
            Daylight daylight(engine.resources);
            Display display(art, {.width = width, .height = 720, .window = false});
            display.Draw(TakePicture(engine, art.palette, daylight));
            display.SavePng(std::filesystem::path(folder) / Format("{0}_{1}.png", name, width));
        }
        engine.device.Screen(usual);
        Frames(2);
    }
};

TEST_F(TravelScenario, FuelBuysATrip) {
    StartMatch(30);
    OpenMap();
    Picture("map");
    Choose(ELocationType::FishermanVillage);
    ObjectInactive(Travel); // the train is there
    Choose(ELocationType::Station);
    AssertLabel("[TravelView] - TextHeader", "Railway station");
    AssertLabel("[TravelView] - TextTravelTime", "02:00");
    AssertLabel("[TravelView] - TextFuelCost", "10");
    Picture("map_question");

    Press(Travel);
    WaitUntil([&] { return Traveler().isTraveling(); }, 2, "a trip");
    AssertObjectArrayInactive({Travel, Close});
    AssertLabel("[TravelStatusView] - TextTargetLocation", "Railway station");
    AssertLabel("[FuelView] - TextFuel", "20");
    Pause(3);
    AssertLabel("[TravelStatusView] - TextRemainingTime", TimeUtils::SecondsToString(static_cast<int64_t>(Traveler().countdown().CurrentTimeS)));
    Picture("map_trip");

    Press(Cancel);
    ObjectActive("[MoveView] - Stick");
    EXPECT_FALSE(Traveler().isTraveling());
    EXPECT_EQ(Player().trainFuel().Value, 20); // it is burnt
}

TEST_F(TravelScenario, WhoLacksFuelStaysAndIsOfferedSome) {
    StartMatch(3);
    Collector offers(World().signal(), SignalMatcher::SignalFrictionPurchase().Added());
    OpenMap();
    Choose(ELocationType::Station);
    Press(Travel);
    WaitUntil([&] { return !offers.IsEmpty(); }, 2, "an offer");
    EXPECT_FALSE(Traveler().isTraveling());
    ObjectActive(Travel);
}

TEST_F(TravelScenario, CoinsEndATripAtOnce) {
    StartMatch(30);
    Player().ReplaceCoins(50);
    OpenMap();
    Choose(ELocationType::Station);
    Press("[TravelView] - ButtonFastTravel");
    WaitUntil([&] { return IsLoading(); }, 5, "loading");
    WaitWhile([&] { return IsLoading(); }, 30, "loading");
    EXPECT_EQ(Here(), ELocationType::Station);
    EXPECT_EQ(Player().coins().Value, 40);
    EXPECT_EQ(Player().trainFuel().Value, 20);
    EXPECT_FALSE(Traveler().isTraveling());

    ObjectActive("[MoveView] - Stick"); // and back again
    StepOnTrain();
    OpenMap();
    Choose(ELocationType::Station);
    ObjectInactive(Travel);
    Choose(ELocationType::FishermanVillage);
    AssertLabel("[TravelView] - TextHeader", "Fisherman village");
}

} // namespace
