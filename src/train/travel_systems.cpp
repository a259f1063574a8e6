// Passes commands of the travel windows to the service, and keeps the traveller's state in line with the countdown.

#include "engine/ecs/reactive_system.h"
#include "engine/input/input.h"
#include "engine/signals/windows.h"
#include "engine/time/timers.h"
#include "model/components/travel_info.h"
#include "model/container_item.h"
#include "model/environment.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/systems/command_system.h"
#include "model/systems/location_initialize_system.h"
#include "model/travel.h"
#include "train/travel_service.h"
#include "train/world_map.h"
#include "world/location_parts.h"

namespace {

using M = SignalMatcher;

// Brings the traveler in line when a location starts. It creates the entity if there is none,
// reopens the map for a trip under way, or clears the origin and destination that Arrive left for
// the time of the load.
struct TravelerInitSystem final : ILocationInitializeSystem {
    void Initialize() override {
        TravelEntity* traveler = travel_.travelerEntity();
        if (!traveler) travel_.CreateEntity().isTraveler(true);
        else if (traveler->isTraveling()) signal_.CreateEntity().isSignalOpenTravel(true); // a saved trip goes on
        else if (traveler->hasTravelTo()) {                                                // the player has arrived
            traveler->RemoveTravelTo();
            if (traveler->hasTravelFrom()) traveler->RemoveTravelFrom();
        }
    }

    TravelContext& travel_ = Need();
    SignalContext& signal_ = Need();
};
REGISTER_GAME_SYSTEM(TravelerInitSystem)

class ATravelCommandSystem : public ASingleDestroyedReactiveSystem<TravelEntity> {
public:
    using Interfaces = TypeList<ISystem>;

protected:
    ITravelService& travelService_ = Need();
};

// Starts the trip whose route the command entity carries. StartTravel ignores the command while
// another trip or a load is under way.
struct TravelSystem final : ATravelCommandSystem {
    Trigger GetTrigger() const override { return TravelMatcher::Travel().Added(); }
    void ExecuteOne(TravelEntity& entity) override { travelService_.StartTravel(entity.travel().Info); }
};
REGISTER_GAME_SYSTEM(TravelSystem)

struct FastTravelSystem final : ATravelCommandSystem {
    Trigger GetTrigger() const override { return TravelMatcher::FastTravel().Added(); }
    void ExecuteOne(TravelEntity& entity) override { travelService_.FastTravel(entity.fastTravel().Info); }
};
REGISTER_GAME_SYSTEM(FastTravelSystem)

struct CancelTravelSystem final : ATravelCommandSystem {
    Trigger GetTrigger() const override { return TravelMatcher::CancelTravel().Added(); }
    void ExecuteOne(TravelEntity&) override { travelService_.CancelTravel(); }
};
REGISTER_GAME_SYSTEM(CancelTravelSystem)

/// Ends a trip when its time is up. This closes all windows, so it waits for up to 90 frames if the player is dragging
/// an item or holding a button.
struct TravelTimeCompletionSystem final : AReactiveSystemWithPool<TravelEntity> {
    using Interfaces = TypeList<ISystem>;

    // The timestamp disappears when the time is up, but also when EndTrip clears a trip. The two
    // conditions tell these apart, as EndTrip removes the destination and the traveling flag as
    // well.
    Trigger GetTrigger() const override {
        return TravelMatcher::Timestamp().Removed().If(TravelMatcher::Traveling(), TravelMatcher::TravelTo());
    }
    void Execute(std::span<TravelEntity* const> entities) override {
        ELocationType to = entities.front()->travelTo();
        // Without timers there is no way to wait, so the trip then ends at once, even with a full
        // hand.
        if (!timers_ || !IsHandFull()) return travelService_.CompleteTravel(to);
        constexpr int Patience = 90; // frames
        arriving_ = timers_->Every(
            1,
            [this, to, left = Patience]() mutable {
                // The count goes down only while the hand is full. Starting at 90, the check
                // returns 90 times; the next call goes on regardless.
                if (IsHandFull() && left-- > 0) return;
                // Stops the timer before the arrival, so that it does not complete the same trip
                // again on the next frame.
                arriving_.End();
                const TravelEntity* traveler = travel_.travelerEntity();
                // A trip cancelled during the wait has lost its destination and is dropped. The
                // traveling flag would not do as a test, since SetTravelingSystem clears it when
                // the countdown is removed.
                if (traveler && traveler->hasTravelTo()) travelService_.CompleteTravel(to); // still on the way
            },
            TimeIn::Frames);
    }

    // The hand is full while an item is being dragged, or while the left button is held with a
    // free cursor. With a locked cursor the button does not count.
    bool IsHandFull() const {
        return dragged_.Count() > 0 || (input_ && !input_->CursorLocked() && input_->IsHeld(EMouseButton::Left));
    }

    ITravelService& travelService_ = Need();
    TravelContext& travel_ = Need();
    ContainerItemContext& containerItem_ = Need();
    Input* input_ = Need();
    Timers* timers_ = Need();
    // An item counts as dragged if it is both selected and temporary, and not already marked as
    // destroyed.
    Group<ContainerItemEntity> dragged_ = containerItem_.GetGroup(
        ContainerItemMatcher::AllOf(ContainerItemMatcher::SelectedItem(), ContainerItemMatcher::Temp())
            .NoneOf(ContainerItemMatcher::Destroyed()));
    Subscription arriving_;
};
REGISTER_GAME_SYSTEM(TravelTimeCompletionSystem)

struct RecalculateFastTravelCoinsSystem final : IExecuteSystem {
    using Interfaces = TypeList<ISystem>;
    // Updates the coin price on each run while the countdown is there. Arrive puts origin and
    // destination back during the load, but EndTrip has removed the countdown by then, so no price
    // reappears.
    void Execute() override {
        TravelEntity* traveler = travel_.travelerEntity();
        if (!traveler || !traveler->hasCountdown() || !traveler->hasTravelFrom() || !traveler->hasTravelTo()) return;
        // Cheap enough to repeat, because the node service returns its last answer for the same
        // pair of locations without a new search.
        if (auto info = nodes_.GetTravelInfo(traveler->travelFrom(), traveler->travelTo()))
            traveler->ReplaceFastTravelCost(travelService_.CalcFastTravelCost(*traveler, *info));
    }

    TravelContext& travel_ = Need();
    ITravelNodeService& nodes_ = Need();
    ITravelService& travelService_ = Need();
};
REGISTER_GAME_SYSTEM(RecalculateFastTravelCoinsSystem)

struct SetTravelingSystem final : AEachReactiveSystem<TravelEntity> {
    using Interfaces = TypeList<ISystem>;

    // Reacts to the countdown appearing or vanishing, not to its absence. The flag that
    // StartTravel sets before there is a countdown is therefore left alone.
    Trigger GetTrigger() const override {
        return TravelMatcher::Countdown().AddedOrRemoved().If(TravelMatcher::Traveler());
    }
    void ExecuteOne(TravelEntity& entity) override { entity.isTraveling(entity.hasCountdown()); }
};
REGISTER_GAME_SYSTEM(SetTravelingSystem)

/// Marks the current location on the map, which is loaded when it is first opened.
struct MapMarkerInitializeSystem final : ALocationInitializeSystem, ITearDownSystem {
    // The map may not have been opened in this location, in which case the timer is still running.
    void TearDown() override { waiting_.End(); }

    void InitializeLocation() override {
        // Looks once a frame until both the map and the location view exist, then sets the marker
        // and stops.
        waiting_ = timers_.Every(
            1, [this] { Mark(); }, TimeIn::Frames);
    }

    void Mark() {
        IWorldMapView* map = map_.TryGetMap();
        auto view = location_.Value();
        if (!map || !view) return;
        map->SetCurrentMarker(view->LocationType());
        waiting_.End();
    }

    Timers& timers_ = Need();
    IWorldMapHolder& map_ = Need();
    ILocationViewHolder& location_ = Need();
    Subscription waiting_;
};
REGISTER_GAME_SYSTEM(MapMarkerInitializeSystem)

/// Closes all windows and shows the map.
struct SignalOpenTravelSystem final : ACommandSystem<M::SignalOpenTravel> {
    void CarryOut(SignalEntity&) override {
        // The order matters: this signal closes all windows, so a map opened before it would be
        // closed too.
        bus_.Fire(SignalOpenRootWindow(), EWindowLayer::Local);
        travelService_.ShowMap();
    }

    SignalBus& bus_ = Need();
    ITravelService& travelService_ = Need();
};
REGISTER_GAME_SYSTEM(SignalOpenTravelSystem)

} // namespace
