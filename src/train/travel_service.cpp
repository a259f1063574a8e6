/*
 * Carries a trip from the choice on the map to the loaded location. Starting buys fuel and writes
 * the trip to the traveler entity; the end of its time, or a payment in coins, leads to Arrive,
 * which clears that state and loads the destination. Purchases and loading report back through
 * callbacks, so state is looked up again there, and isArriving_ keeps a second trip from starting
 * during the load. A separate service at the end picks the most valuable object types of a
 * location.
 */
#include "train/travel_service.h"

#include "engine/container/named_services.h"
#include "engine/signals/windows.h"
#include "engine/time/date_time.h"
#include "items/object_settings.h"
#include "items/transaction_service.h"
#include "model/signals/prompts.h"
#include "model/travel.h"
#include "places/location_service.h"
#include "train/locomotive_service.h"
#include "world/location_parts.h"

class MapWindow;

void TravelService::ShowMap() {
    TravelEntity* traveler = travel_.travelerEntity();
    bool isTraveling = traveler && traveler->isTraveling(); // if so, the player need not be aboard
    if (isTraveling || locomotive_.IsPlayerStayOverLocomotive()) OpenWindow<MapWindow>(bus_, EWindowLayer::Local);
    else bus_.Fire(SignalInfoMessage{"Go back to train in order to travel"});
}

// Shows nothing if there is no current location, no route from it, or no traveler.
void TravelService::ShowTravelConfirmation(ELocationType nextLocation) {
    auto here = locationView_.Value();
    auto info = here ? nodes_.GetTravelInfo(here->LocationType(), nextLocation) : std::nullopt;
    TravelEntity* traveler = travel_.travelerEntity();
    if (!info || !traveler) return;
    confirmation_->Show(*info, traveler->hasFastTravelCost() ? traveler->fastTravelCost()
                                                             : CalcFastTravelCost(*traveler, *info));
}

void TravelService::StartTravel(const TravelInfo& info, std::function<void()> onStarted) {
    TravelEntity* traveler = travel_.travelerEntity();
    if (!traveler || traveler->isTraveling() || isArriving_) return;
    transactions_.TransactFuel(info.TotalFuelCost, [this, info, onStarted] {
        // The state may have changed since the checks above, so the callback fetches the traveler
        // again and repeats them before it writes anything.
        TravelEntity* traveler = travel_.travelerEntity();
        if (!traveler || traveler->isTraveling() || isArriving_)
            return false; // another trip began while fuel was being bought
        traveler->isTraveling(true);
        traveler->ReplaceTravelFrom(info.FromLocation);
        traveler->ReplaceTravelTo(info.ToLocation);
        // The timestamp is the second of arrival: a trip of 800 s begun at second 1000 gets 1800.
        // A trip without duration gets none, so no countdown could end it.
        if (info.TotalRouteTime > 0)
            traveler->ReplaceTimestamp(dateTime_.UtcNow().ToUnixTimeSeconds() +
                                       static_cast<int64_t>(info.TotalRouteTime));
        // A caller that passes onStarted brings about the arrival itself. That is why even a trip
        // of no seconds is not completed here in that case.
        if (onStarted) onStarted();
        else if (info.TotalRouteTime <= 0) CompleteTravel(info.ToLocation);
        return true;
    });
}

void TravelService::FastTravel(const TravelInfo& info) {
    TravelEntity* traveler = travel_.travelerEntity();
    if (!traveler) return;
    // A new trip asks for the coins inside the fuel callback, once the trip is on the traveler,
    // because PayToArrive gives up if nobody is traveling.
    if (traveler->isTraveling()) PayToArrive(info);
    else StartTravel(info, [this, info] { PayToArrive(info); });
}

// Needs a traveler; both callers have checked for one. The price is fixed here and handed on to
// Arrive, so a refund equals the amount paid even if the countdown has moved on.
void TravelService::PayToArrive(const TravelInfo& info) {
    const TravelEntity& traveler = *travel_.travelerEntity();
    int cost = traveler.hasFastTravelCost() ? traveler.fastTravelCost() : CalcFastTravelCost(traveler, info);
    transactions_.TransactCoins(
        cost,
        [this, info, cost] {
            TravelEntity* traveler = travel_.travelerEntity();
            if (!traveler || !traveler->isTraveling()) return false; // the player arrived while buying coins
            Arrive(info.ToLocation, cost);
            return true;
        },
        EIapSourceType::FastTravel);
}

// The price shrinks with the time left: 400 of 800 seconds on a route of 30 fuel cost 30 * 0.5 =
// 15 coins. Before a countdown exists, the full fuel cost is the price.
int TravelService::CalcFastTravelCost(const TravelEntity& traveler, const TravelInfo& info) {
    if (!traveler.hasCountdown()) return info.TotalFuelCost;
    return RoundToInt(traveler.countdown().CurrentTimeS / info.TotalRouteTime * static_cast<float>(info.TotalFuelCost));
}

void TravelService::CancelTravel() {
    // During the load the traveler still carries origin and destination for a restart, and EndTrip
    // would wipe them.
    if (!isArriving_) EndTrip();
}

// Checks for each component before removing it, so it can be called at any stage of a trip, or
// twice. Removing the timestamp is also the trigger of TravelTimeCompletionSystem, whose
// conditions no longer hold once this method is through.
void TravelService::EndTrip() {
    TravelEntity* traveler = travel_.travelerEntity();
    if (!traveler) return;
    if (traveler->hasTravelFrom()) traveler->RemoveTravelFrom();
    if (traveler->hasTravelTo()) traveler->RemoveTravelTo();
    if (traveler->hasFastTravelCost()) traveler->RemoveFastTravelCost();
    if (traveler->hasTimestamp()) traveler->RemoveTimestamp();
    if (traveler->hasCountdown()) traveler->RemoveCountdown();
    traveler->isTraveling(false);
}

void TravelService::Arrive(ELocationType nextLocation, int coins) {
    if (isArriving_) return;
    TravelEntity* traveler = travel_.travelerEntity();
    // Has to be read before EndTrip removes the origin. The route is kept for the fuel refund.
    auto from = traveler && traveler->hasTravelFrom() ? std::optional(traveler->travelFrom()) : std::nullopt;
    auto trip = from ? nodes_.GetTravelInfo(*from, nextLocation) : std::nullopt; // none on the first ride
    EndTrip();
    if (traveler) traveler->ReplaceTravelTo(nextLocation); // if the game ends on the way, the next start leads there
    // An origin can only come from an existing traveler, so this needs no null check.
    if (from) traveler->ReplaceTravelFrom(*from);          // or back, if the location cannot be loaded
    // Set before the load starts: if the callback ran within the call, setting it afterwards would
    // block trips for good.
    isArriving_ = true;
    location_.LoadLocation(nextLocation, [this, trip, coins](bool arrived) {
        isArriving_ = false;
        // Origin and destination stay on the traveler until TravelerInitSystem removes them.
        if (arrived) return;
        EndTrip();
        auto always = [] { return true; };
        // A negative amount gives back: 30 coins paid become a transaction of -30.
        if (coins > 0) transactions_.TransactCoins(-coins, always, EIapSourceType::FastTravel);
        if (!trip) return;
        transactions_.TransactFuel(-trip->TotalFuelCost, always);
        if (location_.IsLocationLoaded() && !locomotive_.IsInLocationBorder())
            ShowMap(); // when it is closed, train and player return to the start of the location
    });
}

namespace {

// Keeps up to three object types for a location, chosen by their worth in coins.
struct PopularResourcesOnLocationService final : Implements<IPopularResourcesOnLocationService, IInitializable> {
    void Initialize() override {
        resources_.clear();
        for (const ObjectSettingVo& object : objects_.AllObjects())
            for (ELocationType location : object.locations) {
                auto& found = resources_[location];
                // Several settings can share a type, which should be listed once.
                if (std::ranges::find(found, object.type) == found.end()) found.push_back(object.type);
            }
        constexpr size_t Shown = 3;
        for (auto& [location, found] : resources_) {
            // Short lists skip the sort and stay in the order of the settings. Longer ones are
            // sorted by falling worth, and the stable sort keeps that order among equals.
            if (found.size() <= Shown) continue;
            auto worth = [this](EObjectType type) { return objects_.GetObject(type).coinsEquivalentPerOne; };
            std::ranges::stable_sort(found, [&](EObjectType a, EObjectType b) { return worth(a) > worth(b); });
            found.resize(Shown);
        }
    }
    // The pointer leads into resources_, so it is good until Initialize runs again.
    const std::vector<EObjectType>* GetPopularResources(ELocationType location) const override {
        auto found = resources_.find(location);
        return found == resources_.end() ? nullptr : &found->second;
    }

    IObjectsSettingBase& objects_ = Need();
    std::map<ELocationType, std::vector<EObjectType>> resources_;
};
REGISTER_SERVICE(PopularResourcesOnLocationService)

} // namespace

REGISTER_MATCH_SERVICE(TravelNodeService)
REGISTER_SERVICE(TravelService)
