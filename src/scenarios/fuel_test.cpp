// Fuel for the train: the story pays for its own trips, and wood for all others.
#include "crafting/crafting_settings.h"
#include "missions/mission_graph.h"
#include "missions/steps/quest_nodes.h"
#include "model/records/mission_id.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "player/player_settings.h"
#include "services/purchases/catalogue.h"
#include "train/map_graph.h"
#include "train/travel_service.h"

#include <gtest/gtest.h>

namespace {

// Works on the game's tables alone, without loading a location. Members are initialised in the
// order of their declaration, and each needs the one before: `map` is loaded from `resources`, and
// `railway` is built on `*map`.
struct Fuel : testing::Test {
    Resources resources;
    std::shared_ptr<IMapGraph> map = Tables::Load<IMapGraph>(resources);
    TravelNodeService railway{*map};

    /// Returns the fuel for the trip to the last stop of the line.
    int LastLeg() {
        return railway.GetTravelInfo(ELocationType::ChemicalLaboratory, ELocationType::Home)->TotalFuelCost;
    }
    // Counts rewards of type Gasoline and skips the others, so a quest without any gives 0.
    static int PaidBy(const QuestInfoNode& quest) {
        int fuel = 0;
        for (const RewardVo& reward : quest.rewards)
            if (reward.rewardType == ERewardType::Gasoline) fuel += reward.amount;
        return fuel;
    }
    // Adds up the quests of a mission for tests that do not care when in the mission the fuel
    // arrives.
    static int PaidBy(const MissionGraph& mission) {
        int fuel = 0;
        for (const QuestInfoNode* quest : MissionGraphExtensions::GetQuestInfos(mission)) fuel += PaidBy(*quest);
        return fuel;
    }
    // Picks the nodes of one type out of the mixed list of the map. The pointers lead into `map`,
    // so they are good for as long as the fixture lives.
    template <class T>
    std::vector<const T*> OnTheMap() const {
        std::vector<const T*> found;
        for (auto& node : map->Nodes())
            if (auto* one = dynamic_cast<const T*>(node.get())) found.push_back(one);
        return found;
    }
};

/// This must hold even for a player who collects nothing on the way.
TEST_F(Fuel, TheStoryPaysTheFuelForItsTrips) {
    auto missions = Tables::Load<IMissionGraphBase>(resources);
    int fuel = Tables::Load<IPlayerParametersBase>(resources)->Parameters().initialFuel, trips = 0;
    ELocationType here = ELocationType::FishermanVillage;
    // A step that can be played at the current stop costs nothing. Otherwise the fuel is compared
    // before it is spent, and since EXPECT_GE does not end the test, the journey goes on and later
    // shortages are reported too.
    auto goTo = [&](const QuestStepNode& step) {
        if (step.IsPlayedIn(here)) return;
        int cost = railway.GetTravelInfo(here, step.locationType)->TotalFuelCost;
        EXPECT_GE(fuel, cost) << "not enough fuel from " << NameOf(here) << " to " << NameOf(step.locationType);
        fuel -= cost;
        here = step.locationType;
        trips++;
    };
    for (auto& mission : missions->GetStoryMissions())
        for (QuestInfoNode* quest : MissionGraphExtensions::GetQuestInfos(*mission)) {
            // The chain of nodes runs on into the next quest, so the walk ends at the next
            // QuestInfoNode or at the end of the chain. Otherwise the trips of later quests would
            // be charged here as well.
            for (AQuestNode* node = quest->OutputNode(); node && !dynamic_cast<QuestInfoNode*>(node);
                 node = node->OutputNode())
                if (auto* start = dynamic_cast<StartStepNode*>(node)) goTo(*start->Children().front());
            // The reward comes after the trips of its own quest and cannot pay for them. With 10
            // fuel, a trip for 12 fails even if the quest then gives 20.
            fuel += PaidBy(*quest);
        }
    // Without this, the test would pass with nothing checked if the walk found no steps to travel
    // to.
    EXPECT_GT(trips, 10);
    EXPECT_LT(fuel, LastLeg()) << "the story pays for more than its own trips";
}

/// Until the mission `ThursdayTrain` is over, the player can be at any stop up to the sheriff's shelter.
TEST_F(Fuel, TheEndOfTheLineIsTooFarBeforeTheStoryLeadsThere) {
    auto missions = Tables::Load<IMissionGraphBase>(resources);
    int fuel = Tables::Load<IPlayerParametersBase>(resources)->Parameters().initialFuel;
    // Side missions count as finished and no trip is subtracted, so the sum is the most that the
    // start and these missions can give.
    for (auto& mission : missions->GetSideMissions()) fuel += PaidBy(*mission);
    for (auto& mission : missions->GetStoryMissions()) {
        fuel += PaidBy(*mission);
        // Leaves the loop after the reward has been added, so the fuel of ThursdayTrain itself is
        // included.
        if (mission->missionId == EMissionId::ThursdayTrain) break;
    }
    for (ELocationType from : {ELocationType::FishermanVillage, ELocationType::Station, ELocationType::SheriffShelter})
        EXPECT_LT(fuel, railway.GetTravelInfo(from, ELocationType::Home)->TotalFuelCost) << NameOf(from);
}

TEST_F(Fuel, TheEndOfTheLineHoldsFuelForTheWayBack) {
    auto place = resources.Load("templates/missions/Home");
    int64_t fuel = 0;
    // The second element of each stack is its amount. The first is not looked at, so this list
    // must hold nothing but fuel.
    for (const Json& stack : (*place)["/Fuel for the way back"]["DropContainerInQuestView"]["items"].Items())
        fuel += stack.Items()[1].AsInt();
    EXPECT_GE(fuel, LastLeg());
}

/// The player has to pay the whole trip at once.
TEST_F(Fuel, AFuelPackPaysForTheLongestTrip) {
    int longest = 0;
    for (auto* from : OnTheMap<LocationNode>())
        for (auto* to : OnTheMap<LocationNode>())
            longest = std::max(longest, railway.GetTravelInfo(from->locationType, to->locationType)->TotalFuelCost);
    for (auto* path : {"tables/GoogleInAppDatabase", "tables/AppleInAppDatabase"}) {
        auto catalogue = Tables::Load<IInAppDatabase>(resources, path);
        auto offers = catalogue->GetSortedProductsWithReward(ERewardType::Gasoline);
        // Has to stop the test here, because back() must not be called on an empty list.
        ASSERT_FALSE(offers.empty()) << path;
        EXPECT_GE(catalogue->GetTotalRewardAmountByType(*offers.back(), ERewardType::Gasoline), longest) << path;
    }
}

/// The trip to the last stop is an exception: the player has to earn the fuel.
TEST_F(Fuel, SixTreesGiveEnoughFuelForTheNextStop) {
    auto receipts = Tables::Load<IStationReceiptsBase>(resources);
    auto places = Tables::Load<ILocationSettingsBase>(resources);
    // Searches by what the recipe produces. The result is used below without a check, so the table
    // must hold a recipe for Gasoline.
    auto fuel = std::ranges::find(receipts->Receipts(), EObjectType::Gasoline,
                                  [](const StationReceipt& receipt) { return receipt.outcome.Type; });
    for (const LocationNode* from : OnTheMap<LocationNode>())
        for (const LocationNode* to : OnTheMap<LocationNode>()) {
            auto trip = railway.GetTravelInfo(from->locationType, to->locationType);
            // Leaves out trips that cost as much as the last leg or more, and those whose total
            // matches no single leg of the map.
            if (from == to || trip->TotalFuelCost >= LastLeg() ||
                !std::ranges::any_of(OnTheMap<TravelNode>(), [&](auto* leg) {
                    return leg->cost == trip->TotalFuelCost; // without a stop in between
                }))
                continue;
            auto& tree = places->GetResourceSettings(from->locationType, EObjectType::Tree);
            // Rounds up, because a started round must be completed: 25 fuel at 10 a round takes
            // (25 + 9) / 10 = 3 rounds, and 20 fuel takes 2. The yield of a tree is taken from its
            // lowest durability.
            int rounds = (trip->TotalFuelCost + fuel->outcome.Count - 1) / fuel->outcome.Count,
                wood = rounds * fuel->income.front().Count,
                ofATree = tree.minDurability * tree.outcomeItems.front().Count;
            EXPECT_LE(rounds * fuel->processTimeS, 180) << NameOf(from->locationType);
            // Rounds up in the same way: 30 wood at 8 a tree needs (30 + 7) / 8 = 4 trees.
            EXPECT_LE((wood + ofATree - 1) / ofATree, 6) << NameOf(from->locationType);
        }
}

TEST_F(Fuel, LongerTripsCostMoreFuel) {
    auto legs = OnTheMap<TravelNode>();
    // Once sorted by cost, the legs must be in order of time too. The sort does not keep the order
    // of equal legs, so legs of the same cost should take the same time.
    std::ranges::sort(legs, {}, &TravelNode::cost);
    EXPECT_TRUE(std::ranges::is_sorted(legs, {}, &TravelNode::travelTimeS));
    EXPECT_LE(railway.GetTravelInfo(ELocationType::FishermanVillage, ELocationType::Home)->TotalRouteTime, 80);
}

} // namespace
