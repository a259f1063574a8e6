/*
 * Travels from the village to the station and back, and checks that the player's things come along
 * while the village keeps its doors as they were. The test takes snapshots with Belongings and
 * OpenDoors, lets TravelTo make each trip, and compares new snapshots with the old ones. TravelTo
 * returns only when the fuel is paid, the new place is loaded and the player exists, so the
 * snapshots are not taken halfway.
 */
#include "inventory/items/container_service.h"
#include "model/attribute.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/environment.h"
#include "scenarios/harness/play_test.h"
#include "world/travel/travel_service.h"

namespace {

class TripScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartUndisturbed(); }

    static AttributeEntity& Purse() { return *Contexts::sharedInstance().attribute().playerEntity(); }

    /// What the player owns, each thing with its identity, its place and its amount.
    std::set<std::string> Belongings() {
        // A sorted set of texts makes two snapshots comparable whatever order the entities come
        // in.
        std::set<std::string> all;
        for (ContainerEntity* container : Contexts::sharedInstance().container().GetGroup(ContainerMatcher::Uid())) {
            if (!container->isInventory() && !container->isChest()) continue;
            Uid uid = container->uid().Value;
            // The container gets an entry of its own, so the loss of an empty chest would show as
            // well.
            all.insert(Format("{0} {1}", container->isChest() ? "chest" : "inventory", uid));
            for (ContainerItemEntity* item : Contexts::sharedInstance().containerItem().GetEntitiesWithInContainer(uid))
                if (item->hasObjectType() && item->hasCount())
                    all.insert(Format("{0} in {1}: {2} {3}", item->uid().Value, uid, item->count().Value, item->objectType().Value));
        }
        return all;
    }

    /// What the place remembers.
    static std::map<Uid, bool> OpenDoors() {
        // Keyed by identity, so two snapshots are equal only if the same doors exist in the same
        // state.
        std::map<Uid, bool> doors;
        for (GameEntity* door : GameWorld().GetGroup(GameMatcher::Door())) doors[door->uid().Value] = door->isOpened();
        return doors;
    }

    void TravelTo(ELocationType place) {
        Step step(*this, Format("TravelTo({0})", place));
        auto& environment = Contexts::sharedInstance().environment();
        auto trip = SceneServices().Resolve<ITravelNodeService>().GetTravelInfo(environment.locationType().Value, place);
        if (!trip) Fail("No way leads there");
        // Remembered before the trip, so that the payment can be recognised as a drop by exactly
        // the cost.
        int fuel = Purse().trainFuel().Value;
        SceneServices().Resolve<ITravelService>().FastTravel(*trip);
        WaitUntil([&] { return Purse().trainFuel().Value == fuel - trip->TotalFuelCost; }, 1, "paid fuel");
        // The type is checked for presence first, since it may be absent while the locations
        // change.
        WaitUntil([&] { return environment.hasLocationType() && environment.locationType().Value == place; }, 30, "the place");
        LoadingEnds();
        PlayerExists(10, "PlayerExists");
        Pause(2);
    }
};

TEST_F(TripScenario, AllThatIsOwnedComesAlongAndThePlaceStaysAsItWas) {
    LoadAfterLocationBinding();
    Purse().ReplaceTrainFuel(100);
    Purse().ReplaceCoins(1000);
    auto& containers = SceneServices().Resolve<IContainerService>();
    bool hasChest = false;
    for (ContainerEntity* container : Contexts::sharedInstance().container().GetGroup(ContainerMatcher::Uid()).GetEntities())
        if (container->isChest() || container->isInventory()) {
            containers.AddItem(EObjectType::Wood, 7, 50, container->uid().Value, {});
            hasChest |= container->isChest();
        }
    EXPECT_TRUE(hasChest);
    // Opened doors differ from closed ones, so a village that came back with its doors shut would
    // be noticed.
    for (GameEntity* door : GameWorld().GetGroup(GameMatcher::Door()).GetEntities()) door->isOpened(true);
    Pause(1);
    auto owned = Belongings();
    auto doors = OpenDoors();
    EXPECT_FALSE(doors.empty());

    TravelTo(ELocationType::Station);
    EXPECT_EQ(Belongings(), owned);
    // The station has its own doors, so an equal snapshot would mean that the place had not
    // changed.
    EXPECT_NE(OpenDoors(), doors);
    TravelTo(ELocationType::FishermanVillage);
    EXPECT_EQ(Belongings(), owned);
    EXPECT_EQ(OpenDoors(), doors);
}

} // namespace
