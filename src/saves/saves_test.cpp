/*
 * Checks that saves bring back what they should, and nothing else. Most tests fill a session, save
 * and destroy it, and then look at a new session on the same folder. The fixture holds what must
 * outlive a session: the folder, the preferences and the player's `Uid`. The last two tests pass
 * states made by hand directly to the access object, without a file. Where data is dropped, the
 * captured log must say so.
 */
#include "engine/files/temporary_folder.h"
#include "model/records/object_type.h"
#include "saves/saved_game.h"

#include "engine/log/log.h"
#include "model/attribute.h"
#include "model/attribute_point.h"
#include "model/buff.h"
#include "model/components/standard.h"
#include "model/mission.h"
#include "model/mission_completed.h"
#include "model/perk.h"
#include "model/quest.h"
#include "model/restorable.h"
#include "model/travel.h"
#include "saves/state_access.h"
#include "vitals/buff_model.h"

#include <gtest/gtest.h>

namespace {

using saved_game::Session;

struct SavesTest : testing::Test {
    TemporaryFolder folder;
    InMemoryPlayerPrefsManager prefs;
    UidGenerator uids;
    // The same for all sessions of a test, as owners in the save refer to it. `uids` is declared
    // above and so exists before `Next` is called.
    const Uid player = UidGenerator::Next();

    void MakePlayer(Session& session) {
        auto& entity = session.world.CreateEntity();
        entity.AddUid(player);
        entity.isPlayer(true);
    }
    Uid MakeLocation(Session& session) {
        auto& entity = session.world.CreateEntity();
        entity.AddUid(UidGenerator::Next());
        entity.isLocation(true);
        return entity.uid();
    }
    // The flag is given as a pointer to a setter, so that one method makes containers of different
    // kinds: `&ContainerEntity::isInbox` gives an inbox.
    Uid MakeContainer(Session& session, void (ContainerEntity::*flag)(bool)) {
        auto& container = session.containers.CreateEntity();
        container.AddUid(UidGenerator::Next());
        (container.*flag)(true);
        return container.uid();
    }
    // `Item` returns the `Uid` of the new item, which is here the container of the next one: the
    // flashlight is in the gun, and the gun is in `in`. This tests items within items.
    static void ModdedWeapon(Session& session, Uid in) {
        session.Item(EObjectType::Flashlight, session.Item(EObjectType::Ak47, in));
    }
};

/// The game starts again at each location. The player's items travel with them, and those of the location stay there.
TEST_F(SavesTest, TripsNeitherLoseNorDuplicateItems) {
    Session::Identities own;
    // What each location holds besides the player's things. It is empty until the first visit.
    std::map<ELocationType, Session::Identities> left;
    {
        Session game(folder.Path(), prefs, ELocationType::Home);
        Uid equipment = MakeContainer(game, &ContainerEntity::isEquipment);
        game.Item(EObjectType::Apple, MakeContainer(game, &ContainerEntity::isInventory));
        MakeContainer(game, &ContainerEntity::isInbox);
        game.Item(EObjectType::Apple, game.Item(EObjectType::MilitaryDuffelBackpack, equipment));
        ModdedWeapon(game, equipment);
        ModdedWeapon(game, game.Chest(player, 0));
        ModdedWeapon(game, game.Station(player, 0));
        // Taken before the item in the drop container is made, as that item must be missing after
        // the next load.
        own = game.Alive();
        game.Item(EObjectType::Apple, MakeContainer(game, &ContainerEntity::isDropContainer)); // not saved
        MakePlayer(game);
        game.Save();
    }
    // The first visits to Home and Station must find just the player's things, and each leaves
    // something behind. The last three visits must find that again, twice at Home and once at the
    // Station.
    for (auto location : {ELocationType::Home, ELocationType::Station, ELocationType::Home, ELocationType::Station,
                          ELocationType::Home}) {
        SCOPED_TRACE(NameOf(location));
        Session game(folder.Path(), prefs, location);
        auto expected = own;
        expected.insert(left[location].begin(), left[location].end());
        EXPECT_EQ(game.Alive(), expected);
        // Later visits add nothing. They write again what they have loaded, and it must survive
        // that too.
        if (left[location].empty()) {
            Uid place = MakeLocation(game);
            ModdedWeapon(game, game.Station(place, 0));
            game.Thing(place, 5).AddDoor(EDoorType::Wood);
            game.Thing(place, 6).isLoot(true);
            // Both ranges must be sorted for this. `own` was there before, so the difference is
            // what was added at this place.
            std::ranges::set_difference(game.Alive(), own, std::inserter(left[location], left[location].end()));
        }
        MakePlayer(game);
        game.Save();
        EXPECT_EQ(game.stored, 1);
    }
}

// One session saves a collection of special cases. The second shows what became of each: restored,
// completed with further components, or dropped.
TEST_F(SavesTest, EachObjectIsRestoredCorrectly) {
    LogCapture log;
    constexpr auto Here = ELocationType::FishermanVillage;
    Resources resources;
    // Taken from the settings of the location, because a resource of a type that is not listed
    // there is dropped, as the apple below shows.
    EObjectType tree =
        Tables::Load<ILocationSettingsBase>(resources)->GetSettings(Here).locationResources.at(0).objectType;
    Uid owner;
    {
        Session game(folder.Path(), prefs, Here);
        MakePlayer(game);
        Uid place = MakeLocation(game);
        owner = place;
        auto& all = game.game.contexts;
        for (int mission : {0, 1, 200}) { // of the tutorial, of the story, unknown
            all.mission().CreateEntity().AddMissionId(EMissionId{mission});
            all.missionCompleted().CreateEntity().AddMissionId(EMissionId{mission});
            all.quest().CreateEntity().AddInMission(EMissionId{mission});
        }
        // One of these perks must be gone after loading, as a single one is expected below.
        for (int perk : {1, 77}) {
            auto& entity = all.perk().CreateEntity();
            entity.AddPerkType(EPerkType{perk});
            entity.AddLevel(2);
        }
        all.attribute().CreateEntity().isPlayer(true);
        all.attribute().GetGroup(AttributeMatcher::Player()).GetSingleEntity()->AddHealth(42);
        game.containers.GetEntityWithUid(MakeContainer(game, &ContainerEntity::isInventory))->AddCapacity(12);
        auto bonus = std::make_shared<IncreaseCapacityBuffModel>("Roomy");
        // The capacity of 12 includes these 4 slots. It must be loaded as 12 - 4 = 8, or the bonus
        // would count twice once it is added again.
        bonus->AddedSlots = 4;
        all.buff().CreateEntity().AddBuffModel(bonus);
        auto& traveler = all.travel().CreateEntity();
        traveler.isTraveler(true);
        // In unix seconds this lies in the year 2128, so the trip is still under way when the save
        // is read.
        traveler.AddTimestamp(5'000'000'000);

        // A station that is still a blueprint must not be saved: the second session expects none.
        game.craftStations.GetEntityWithUid(game.Station(player, 0))->isBlueprint(true);
        Uid stranger = game.Thing(place, 1).uid();
        // `stranger` is neither the player nor the location. Two of these three restorables must
        // come back.
        for (Uid holder : {player, place, stranger}) {
            auto& restorable = all.restorable().CreateEntity();
            restorable.AddUid(UidGenerator::Next());
            restorable.AddOwner(holder);
        }
        auto& door = game.Thing(place, 2);
        door.AddDoor(EDoorType::Metal);
        door.isLocked(true);
        // A full-grown tree with durability 3, a felled one with durability 0 and a countdown of
        // 9, and a resource that this location does not have.
        for (auto [type, countdown] : {std::pair(tree, 0.f), {tree, 9.f}, {EObjectType::Apple, 0.f}}) {
            auto& resource = game.Thing(place, 3);
            resource.isResource(true);
            resource.AddObjectType(type);
            resource.AddDurability(countdown ? 0 : 3);
            if (countdown) resource.AddCountdown(countdown);
        }
        // Loot is normally saved, as the test of the trips shows, but this flag must keep it out.
        auto& ghost = game.Thing(place, 4);
        ghost.isLoot(true);
        ghost.isNonSerializable(true);
        game.Save();
        EXPECT_EQ(game.stored, 1);
    }
    EXPECT_TRUE(log.Has("There is no mission 200 any more"));
    Session game(folder.Path(), prefs, Here);
    auto& all = game.game.contexts;
    // Of the missions 0, 1 and 200, only that of the story remains. The same holds for the
    // completed missions and the quests.
    EXPECT_EQ(all.mission().GetGroup(MissionMatcher::MissionId()).GetSingleEntity()->missionId(), EMissionId{1});
    EXPECT_TRUE(all.mission().GetEntityWithMissionId(EMissionId{1})->hasUid());
    EXPECT_EQ(all.missionCompleted().GetGroup(MissionCompletedMatcher::MissionId()).Count(), 1);
    EXPECT_TRUE(all.quest().GetGroup(QuestMatcher::InMission()).GetSingleEntity()->hasQuestParams());
    EXPECT_EQ(all.perk().GetGroup(PerkMatcher::PerkType()).GetSingleEntity()->level(), 2);
    auto& player = *all.attribute().GetGroup(AttributeMatcher::Player()).GetSingleEntity();
    EXPECT_TRUE(player.isLoaded());
    EXPECT_EQ(player.health(), 42);
    // Oxygen was never added, so it must stay absent and not come back as a zero.
    EXPECT_FALSE(player.hasOxygen());
    EXPECT_EQ(game.containers.inventoryEntity()->capacity(), 8) << "worn items add their slots again later";
    EXPECT_TRUE(all.travel().GetGroup(TravelMatcher::Traveler()).GetSingleEntity()->isTraveling());
    EXPECT_EQ(game.craftStations.GetGroup(CraftStationMatcher::Uid()).Count(), 0);
    EXPECT_EQ(all.restorable().GetGroup(RestorableMatcher::Uid()).Count(), 2);

    auto& door = *game.world.GetGroup(GameMatcher::Door()).GetSingleEntity();
    EXPECT_TRUE(door.isLocked() && door.isCanBeInteracted() && !door.isOpened());
    EXPECT_EQ(door.objectType(), EObjectType::Door);
    EXPECT_EQ(door.owner().Uid, owner);
    EXPECT_EQ(game.world.GetGroup(GameMatcher::Loot()).Count(), 0);
    int grown = 0, growing = 0;
    for (auto* resource : game.world.GetGroup(GameMatcher::Resource())) {
        EXPECT_TRUE(resource->isInstantiate() && resource->hasRespawnTime());
        // A tree is counted below only if it is invisible exactly while it has a countdown. A
        // visible one with a countdown adds 0 to `growing`, and the check for 1 fails.
        EXPECT_EQ(resource->isCanBeInteracted(), !resource->isInvisible());
        (resource->hasCountdown() ? growing : grown) += resource->hasCountdown() == resource->isInvisible();
    }
    EXPECT_EQ(grown, 1);
    EXPECT_EQ(growing, 1);
    EXPECT_TRUE(log.Has("There is no resource Apple here any more"));
    EXPECT_TRUE(game.world.isGameLoaded());
}

// Each pass saves end times from a clock that is wrong by `ahead` seconds, and loads them with the
// right one. In each case 25 seconds must remain.
TEST_F(SavesTest, ACorrectedClockDoesNotDelayTripsAndRepairs) {
    for (int64_t ahead : {0, 8 * 3600, -8 * 3600}) { // the clock's error at the start
        SCOPED_TRACE(ahead);
        // Each pass has its own folder, or it would start with the save of the pass before.
        TemporaryFolder saved;
        // Finds the three things that have an end time, in the session that saves as well as in
        // the one that loads.
        auto timed = [](Session& game) {
            auto& all = game.game.contexts;
            return std::tuple(all.travel().travelerEntity(),
                              game.craftStations.GetGroup(CraftStationMatcher::Uid()).GetSingleEntity(),
                              all.restorable().GetGroup(RestorableMatcher::Uid()).GetSingleEntity());
        };
        {
            Session game(saved.Path(), prefs, ELocationType::Home);
            MakePlayer(game);
            game.game.contexts.travel().CreateEntity().isTraveler(true);
            game.Station(player, 0);
            auto& restorable = game.game.contexts.restorable().CreateEntity();
            restorable.AddUid(UidGenerator::Next());
            restorable.AddOwner(player);
            // The two values disagree on purpose. With `ahead` at 28,800, the end time is 28,825
            // seconds away, but the countdown says 25. The loaded end time must follow the
            // countdown.
            auto start = [&](auto*... things) {
                (things->AddTimestamp(game.dateTime.UtcNow().ToUnixTimeSeconds() + ahead + 25), ...);
                (things->AddCountdown(25), ...);
            };
            std::apply(start, timed(game));
            game.Save();
        }
        Session game(saved.Path(), prefs, ELocationType::Home);
        int64_t now = game.dateTime.UtcNow().ToUnixTimeSeconds();
        auto look = [now](auto*... things) {
            // The 3 seconds allow for the time between saving and loading.
            for (int64_t end : {things->timestamp()...}) EXPECT_NEAR(static_cast<double>(end - now), 25, 3);
        };
        std::apply(look, timed(game));
    }
}

/// Such entries occur only in saves that were changed by hand.
TEST_F(SavesTest, EntriesWithoutAUidAreSkipped) {
    LogCapture log;
    Session game(folder.Path(), prefs, ELocationType::Home);
    game.game.container->Resolve<IGeneralStateAccess>().ReadState(
        {.Inventory = {.Uid = Uid{50}, .Owner = player},
         .ContainerItems = {{.ObjectType = EObjectType::Apple}, {.Uid = Uid{51}}},
         .AttributePoint = {.AttributePoints = 3}});
    // The apple has no `Uid` and is skipped, so only item 51 is left.
    EXPECT_EQ(game.items.Count(), 1);
    auto* points = game.game.contexts.attributePoint().playerEntity();
    EXPECT_EQ(points->uid(), player) << "the owner of the inventory is the player";
    EXPECT_EQ(points->attributePoints(), 3);
    EXPECT_TRUE(log.Has("without a Uid"));
}

TEST_F(SavesTest, DuplicateEntriesAreReadOnce) {
    LogCapture log;
    Session game(folder.Path(), prefs, ELocationType::Home);
    auto& access = game.game.container->Resolve<IGeneralStateAccess>();
    GeneralState state{.Inventory = {.Uid = Uid{50}},
                       .ContainerItems = {{.Uid = Uid{51}}, {.Uid = Uid{52}}, {.Uid = Uid{51}}}};
    // The list names item 51 twice, which must give one entity. Together with 52 that makes the 2
    // items counted below.
    access.ReadState(state);
    // No frame runs between the mark and the second read, so the old entity is still there with
    // its `Uid`. If entry 52 were skipped for that reason, the item would be lost.
    auto* gone = game.items.GetEntityWithUid(Uid{52});
    gone->isDestroyed(true); // and is loaded again in the same frame
    access.ReadState(state);
    EXPECT_EQ(game.items.GetGroup(ContainerItemMatcher::Uid()).Count(), 2);
    EXPECT_FALSE(game.items.GetEntityWithUid(Uid{52})->isDestroyed());
    EXPECT_EQ(game.containers.GetGroup(ContainerMatcher::Inventory()).Count(), 1);

    state = {.Perks = {{EPerkType::Medic, 1}, {EPerkType::Medic, 2}}};
    access.ReadState(state); // must not throw, as the valid part of a damaged file is used
    // The first of two equal entries counts, so the level is 1 and not 2.
    EXPECT_EQ(game.game.contexts.perk().GetEntityWithPerkType(EPerkType::Medic)->level(), 1);
    EXPECT_TRUE(log.Has("PerkType"));
}

} // namespace
