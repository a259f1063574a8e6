/*
 * Carries a player through saves, restarts and train trips, and turns the game's state into text
 * that can be compared before and after. A session begins with GoOn; SetOut starts a trip and
 * Arrive waits for its end, while TravelTo does both. Owned and Left each fill a local state
 * record, take out what may change and hand the rest to Things and AddAbilities. Same then
 * compares two such results. The steps wait for conditions in the running game, so each can start
 * where the one before it ended.
 */
#include "scenarios/harness/journey.h"

#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/signals/progress.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "player/player_services.h"
#include "saves/state_access.h"
#include "train/locomotive_service.h"
#include "train/travel_service.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/train/map_window.h"

static AttributeEntity& Purse() { return *Contexts::sharedInstance().attribute().playerEntity(); }

void JourneyTest::SubstituteResources() {
    StartUndisturbed();
    // Sheriff's shelter is the only location here whose scene has another name; the other two load
    // the scenes named after them.
    ResourceSubstitute::AddSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
        "table": "LocationSceneBase", "startLocation": "FishermanVillage", "locationScenes": [
            ["FishermanVillage", "FishermanVillage"], ["Station", "Station"], ["SheriffShelter", "develop/Workshop"]] })")));
}

void JourneyTest::GoOn() {
    Step step(*this, "GoOn");
    // The menu is loaded only when it is not there yet, so this step works at the start of a
    // scenario and also after BackToMenu.
    if (!InScenes().Find(SceneNames::MENU)) LoadScene(SceneNames::MENU);
    Frame();
    Game().Project().Resolve<ISceneLoadingManager>().LoadGameFromMenu();
    WaitUntil([&] { return GameWorld().playerEntity(); }, 20, "a player");
    LoadingEnds();
    Frames(5);
}

void JourneyTest::BackToMenu() {
    Step step(*this, "BackToMenu");
    Game().Project().Resolve<ISceneLoadingManager>().LoadMenuFromGame();
    WaitUntil([&] { return InScenes().Find(SceneNames::MENU); }, 60, "the menu"); // a trip may have to end first
    LoadingEnds();
}

// Needs a current location, as an empty Here() throws at value(), and a route from there. It
// returns once the fuel is paid, not on arrival; Arrive waits for that.
void JourneyTest::SetOut(ELocationType place) {
    auto trip = SceneServices().Resolve<ITravelNodeService>().GetTravelInfo(Here().value(), place);
    if (!trip) Fail("There is no route to that location");
    Purse().ReplaceTrainFuel(100);
    Purse().ReplaceCoins(100);
    SceneServices().Resolve<ITravelService>().FastTravel(*trip);
    // The fixed 100 makes the expected rest known: a trip that costs 30 must leave exactly 70
    // within a second.
    WaitUntil([&] { return Purse().trainFuel() == 100 - trip->TotalFuelCost; }, 1, "paid fuel");
}

void JourneyTest::TravelTo(ELocationType place) {
    Step step(*this, Format("TravelTo({0})", place));
    SetOut(place);
    Arrive(place);
}

void JourneyTest::Arrive(ELocationType place) {
    // Both conditions are needed: the environment must name the new place, and the location
    // service must report it as loaded.
    WaitUntil([&] { return Here() == place && SceneServices().Resolve<ILocationService>().IsLocationLoaded(); }, 30,
              "the location");
    LoadingEnds();
    Frames(5);
}

void JourneyTest::StepOnTrain() {
    auto& trains = SceneServices().Resolve<ILocomotiveService>();
    WaitUntil([&] { return trains.LocomotiveEntity() && trains.LocomotiveEntity()->hasTransform(); }, 10, "the train");
    // The offset is in the train's own space, so the player lands on the same spot of the train
    // wherever it stands and whichever way it faces.
    Vector3 platform = trains.LocomotiveEntity()->transform()->TransformPoint({0, 1.4f, -2.5f});
    SceneServices().Resolve<IPlayerRespawnPointService>().SetPlayerPosition(platform);
    Pause(0.5f);
}

static MapMarkerView* MarkerOf(MapView& map, ELocationType place) {
    for (MapMarkerView* marker : *map.MarkerCollection)
        if (marker->LocationType == place) return marker;
    return nullptr;
}

void JourneyTest::OpenMap() {
    UiTest::Press("[InteractView] - ButtonMap");
    // The marker of one location, Station, serves as the sign that the map has been filled. Choose
    // dereferences its marker without waiting, so it has to come after this.
    WaitUntil([&] { return MarkerOf(SceneServices().Resolve<MapView>(), Station); }, 5, "the locations on the map");
    Pause(0.5f);
}

void JourneyTest::Choose(ELocationType place) {
    Stroke({MarkerOf(SceneServices().Resolve<MapView>(), place)->Rectangle().ScreenRect().Center()});
}

// Empty while the environment has no location. An empty optional equals no place, so Arrive simply
// goes on waiting in that case.
std::optional<ELocationType> JourneyTest::Here() {
    auto& environment = Contexts::sharedInstance().environment();
    return environment.hasLocationType() ? std::optional(environment.locationType()) : std::nullopt;
}

void JourneyTest::Save() {
    bool isStored = false;
    auto heard = SceneServices().Resolve<SignalBus>().Subscribe<SignalGameStored>([&](auto&) { isStored = true; });
    for (int save : {1, 2}) { // the first save may have begun before this call
        // Cleared before each request, so that the signal of the previous round cannot end this
        // one. If the first signal came from a save already under way, the second still belongs to
        // a save requested in this method.
        isStored = false;
        Contexts::sharedInstance().action().CreateEntity().isSaveGame(true);
        WaitUntil([&] { return isStored; }, 30, Format("save {0}", save));
    }
}

// Walks the fields of the state by reflection. A list gives one line for each element, anything
// else one line for the whole field: a list of three items gives three lines, an empty list none.
// Order within a list does not matter, but two equal elements stay two lines.
template <class T>
static SavedThings Things(const T& state) {
    SavedThings things;
    for (const Field& field : TypeOf<T>().fields().fields) {
        const TypeInfo& type = field.type();
        auto add = [&](const void* thing, const TypeInfo& of) {
            things.insert(Format("{0} {1}", field.name, ToJson(thing, of, {.skipDefaults = true}).Dump()));
        };
        if (type.kind != TypeKind::List) add(field.In(&state), type);
        else
            for (size_t i = 0; i < type.count(field.In(&state)); i++) add(type.at(field.In(&state), i), type.element());
    }
    return things;
}

/// Adds the abilities of the items. They follow from an item's type, stars and modules, so they are not saved. Still, a
/// new start must not change them.
static void AddAbilities(SavedThings& things, const std::vector<ContainerItemState>& saved) {
    auto& world = Contexts::sharedInstance();
    for (const ContainerItemState& state : saved) {
        // Each saved item must still have a living entity with its uid, as the result is
        // dereferenced. The container looked up next may be null, since not every item holds
        // others.
        const ContainerItemEntity& item = *world.containerItem().GetEntityWithUid(state.Uid.value());
        const ContainerEntity* inside = world.container().GetEntityWithUid(item.uid());
        std::string can = Format("{0} {1}:", item.uid(), item.objectType());
        if (item.hasCapacity()) can += Format(" stacks to {0}", item.capacity());
        if (item.isConsumable()) can += " is eaten";
        if (item.hasEquippable()) can += Format(" is worn as {0}", item.equippable());
        if (item.hasMaxDurability()) can += Format(" lasts {0}", item.maxDurability());
        if (item.hasWeapon()) can += " strikes " + ToJson(item.weapon()).Dump();
        if (inside && inside->hasCapacity()) can += Format(" holds {0}", inside->capacity());
        things.insert(can);
    }
}

void JourneyTest::SaveCopy() {
    OpenWindow(SceneServices().Resolve<SignalBus>(), "InGameMenu", EWindowLayer::Local);
    Press("[InGameMenuView] - ButtonSaveInCloud");
    Pause(2);
    Press("[AlertView] - CloseButton");
}

// Ends in the main menu. GoOn has to follow to enter the restored game.
void JourneyTest::RestoreCopy() {
    BackToMenu();
    Press("[Menu] - Submenu");
    Press("[MainSubmenuView] - ButtonRestoreSavingsFromFile");
    Press("[ConfirmationView] Button - Confirm");
    Pause(3);
    Press("[AlertView] - CloseButton");
}

SavedThings JourneyTest::Owned() {
    GeneralState state;
    SceneServices().Resolve<IGeneralStateAccess>().WriteState(state);
    // A trip changes these two by itself: SetOut overwrites coins and fuel, and the environment
    // holds the current location. They are blanked in the local record before Things turns it into
    // text.
    state.PlayerAttributes = {};
    state.Environment = {};
    SavedThings things = Things(state);
    AddAbilities(things, state.ContainerItems);
    return things;
}

SavedThings JourneyTest::Left() {
    LocationState state;
    SceneServices().Resolve<ILocationStateAccess>().WriteState(state);
    // Countdowns differ between two moments even if nothing was lost, so they are levelled before
    // the text is made.
    for (auto& resource : state.Resources)
        if (resource.Countdown) resource.Countdown = 0;
    SavedThings things = Things(state);
    AddAbilities(things, state.ContainerItems);
    return things;
}

testing::AssertionResult Same(const SavedThings& now, const SavedThings& before) {
    auto result = now == before ? testing::AssertionSuccess() : testing::AssertionFailure();
    auto tell = [&](const char* what, const SavedThings& these, const SavedThings& butNotThose) {
        std::vector<std::string> difference;
        // Relies on the sorted order of the multisets and respects duplicates: two equal lines
        // before and one now give one lost line. An item whose stack went from 5 to 4 appears
        // twice, once as lost and once as new.
        std::ranges::set_difference(these, butNotThose, std::back_inserter(difference));
        for (auto& thing : difference) result << "\n" << what << thing;
    };
    tell("lost: ", before, now);
    tell("new:  ", now, before);
    return result;
}
