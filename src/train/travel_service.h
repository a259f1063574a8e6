// Trips of the train over the map.
#pragma once

#include "engine/container/service.h"
#include "engine/time/timers.h"
#include "model/records/travel_info.h"

struct IDateTimeService;
struct ILocationService;
class ILocationViewHolder;
struct ILocomotiveService;
struct IMapGraph;
struct ITransactionService;
class LocationNode;
class SignalBus;
class TravelContext;
class TravelEntity;

struct ITravelNodeService : Interface {
    /// The route that costs the least fuel; none if there is no route.
    virtual std::optional<TravelInfo> GetTravelInfo(ELocationType from, ELocationType to) = 0;
};

class TravelNodeService final : public Implements<ITravelNodeService> {
public:
    explicit TravelNodeService(IMapGraph& map);
    std::optional<TravelInfo> GetTravelInfo(ELocationType from, ELocationType to) override;

private:
    std::map<ELocationType, LocationNode*> locations_;
    std::optional<TravelInfo> last_;
};

struct ITravelService : Interface {
    /// Opens the map if the player is on the train or on a trip.
    virtual void ShowMap() = 0;
    virtual void ShowTravelConfirmation(ELocationType nextLocation) = 0;
    /// Takes the fuel. The player arrives when the time of the trip is up.
    virtual void StartTravel(const TravelInfo& info) = 0;
    /// Takes coins to end the trip at once. If the player is not on a trip yet, starts it first.
    virtual void FastTravel(const TravelInfo& info) = 0;
    virtual void CompleteTravel(ELocationType nextLocation) = 0;
    /// The price in coins.
    virtual int CalcFastTravelCost(const TravelEntity& traveler, const TravelInfo& info) = 0;
    /// Ends the trip. The fuel is not given back.
    virtual void CancelTravel() = 0;
};

/// Shows a route before the player pays for it.
struct ITravelConfirmation : Interface {
    virtual void Show(const TravelInfo& info, int fastTravelCost) = 0;
};

class TravelService final : public Implements<ITravelService> {
public:
    TravelService(TravelContext& travel, ITravelNodeService& nodes, ITransactionService& transactions,
                  ILocationService& location, ILocationViewHolder& locationView, ILocomotiveService& locomotive,
                  IDateTimeService& dateTime, SignalBus& bus, Lazy<ITravelConfirmation> confirmation)
        : travel_(travel), nodes_(nodes), transactions_(transactions), location_(location), locationView_(locationView),
          locomotive_(locomotive), dateTime_(dateTime), bus_(bus), confirmation_(std::move(confirmation)) {}

    void ShowMap() override;
    void ShowTravelConfirmation(ELocationType nextLocation) override;
    void StartTravel(const TravelInfo& info) override { StartTravel(info, nullptr); }
    void FastTravel(const TravelInfo& info) override;
    void CompleteTravel(ELocationType nextLocation) override { Arrive(nextLocation, 0); }
    int CalcFastTravelCost(const TravelEntity& traveler, const TravelInfo& info) override;
    void CancelTravel() override;

private:
    void StartTravel(const TravelInfo& info, std::function<void()> onStarted);
    void PayToArrive(const TravelInfo& info);
    /// `coins` is the price paid to arrive at once. If the location cannot be loaded, coins and fuel are given back.
    void Arrive(ELocationType nextLocation, int coins);
    void EndTrip();

    TravelContext& travel_;
    ITravelNodeService& nodes_;
    ITransactionService& transactions_;
    ILocationService& location_;
    ILocationViewHolder& locationView_;
    ILocomotiveService& locomotive_;
    IDateTimeService& dateTime_;
    SignalBus& bus_;
    Lazy<ITravelConfirmation> confirmation_;
    bool isArriving_ = false; // while true, no trip can begin, and this one cannot be cancelled
};

struct IPopularResourcesOnLocationService : Interface {
    /// Null if nothing can be found there.
    virtual const std::vector<EObjectType>* GetPopularResources(ELocationType location) const = 0;
};
