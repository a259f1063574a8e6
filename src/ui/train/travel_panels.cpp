/*
 * Fills and drives the panels of the train: the question before a trip, the status while it lasts,
 * and the fuel display. The views write values into their texts, images and buttons, while the
 * controllers read the services, hand the results to the views and turn clicks into new entities
 * in the travel and signal contexts. Nothing here moves the train itself; the panels learn of a
 * trip or of new fuel by listening to the traveler and player entities. Clicks are subscribed once
 * at initialization, whereas the controllers' entity listeners last from OnShow to OnHide.
 */
#include "ui/train/travel_panels.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/data/time_texts.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "items/icons.h"
#include "items/transaction_service.h"
#include "model/components/reward_vo.h"
#include "model/components/standard.h"
#include "model/components/travel_info.h"
#include "model/records/purchase_types.h"
#include "model/screen/item_windows.h"
#include "model/screen/map_buttons.h"
#include "model/signal.h"
#include "model/signals/prompts.h"
#include "places/location_settings.h"
#include "ui/items/missing_things.h"
#include "world/location_parts.h"

struct DiaryWindow;

REGISTER_COMPONENT(DifficultyElementsView)
REGISTER_COMPONENT(AvailableResourcesView)
REGISTER_COMPONENT(TravelView)
REGISTER_COMPONENT(TravelStatusView)
REGISTER_COMPONENT(FuelView)

/// Adds the unit to the time.
static std::string TripTime(float seconds) {
    // The fraction is cut off before formatting, but the unit is chosen from the uncut value: 59.9
    // is formatted as 59 and still gets " s", while 60 does not.
    std::string time = TimeUtils::SecondsToString(static_cast<int64_t>(seconds));
    return seconds < 60 ? time + " s" : time;
}

// --- the question before a trip ---

void DifficultyElementsView::SetDifficulty(int difficulty) {
    int index = 0;
    // Lights one cell fewer than the difficulty, from the front: 3 lights the cells at 0 and 1. A
    // difficulty of 1 or less lights none, and one beyond the number of cells simply lights them
    // all.
    for (auto& element : orderedElements) element->Color(index++ < difficulty - 1 ? enabledColor : disabledColor);
}

void AvailableResourcesView::OnLinked() {
    // Each handler captures the place of its icon, not an item, and reads shown_ when the tap
    // comes. So SetResources can change the row without subscribing again.
    for (size_t i = 0; i < orderedImages.size(); i++)
        subscriptions_ += PointerEvents::Of(*orderedImages[i]).up.Add([this, i](PointerEvent&) {
            // The list may be shorter than the row of icons, so the place is checked before use.
            // The position sent is that of this component, not of the tapped icon.
            if (i < shown_.size()) bus_->Fire(SignalShowItemInfo{{}, shown_[i], GetTransform().Position()});
        });
}
void AvailableResourcesView::SetResources(const std::vector<EObjectType>& resources) {
    shown_ = resources;
    // An empty list hides the whole row, not just its icons.
    mainObj->SetActive(!resources.empty());
    for (size_t i = 0; i < orderedImages.size(); i++) {
        // Icons and resources are matched by place. With two resources, the images at 0 and 1 get
        // sprites and the others are hidden; resources beyond the last image are not drawn.
        bool isShown = i < shown_.size();
        orderedImages[i]->GetObject().SetActive(isShown);
        if (isShown) orderedImages[i]->Sprite(icons_->GetIconObject(shown_[i]));
    }
}

void TravelView::SetLocation(const LocationSettings& location, std::shared_ptr<const Sprite> picture) {
    ImageLocation->Sprite(std::move(picture));
    TextHeader->Value(location.title);
    TextTemperature->Value(Format("{0}", location.temperature));
    // Zero degrees counts as warm; only negative values get the cold color.
    TextTemperature->Color(location.temperature < 0 ? ColdTemperature : WarmTemperature);
    DifficultyElementsView->SetDifficulty(location.difficulty);
}
void TravelView::SetTrip(const TravelInfo& info, int fastTravelCost) {
    TextFuelCost->Value(Format("{0}", info.TotalFuelCost));
    TextTravelTime->Value(TripTime(info.TotalRouteTime));
    TextFuelCostNow->Value(Format("{0}", info.TotalFuelCost));
    TextFastTravelCost->Value(Format("{0}", fastTravelCost));
}
void TravelView::SetFuel(int existing, int needed, const std::string& waysToMore) {
    // Exactly the needed amount is enough. With 3 of 5, the text begins "3 of 5 fuel." and the
    // button for an immediate arrival disappears, as that costs fuel too.
    bool isEnough = existing >= needed;
    TextMissingFuel->GetObject().SetActive(!isEnough);
    TextMissingFuel->Value(Format("{0} of {1} fuel. {2}", existing, needed, waysToMore));
    TextTravel->Value(isEnough ? "Travel" : "Get fuel");
    ButtonTravel->Target()->Color(isEnough ? ColorReady : ColorNoFuel);
    ButtonFastTravel->GetObject().SetActive(isEnough);
}

namespace {

/// Stays open after "Travel" until the trip has begun, because the player may have to buy fuel first.
class TravelViewController final
    : public Extends<UiController<TravelView>, ITravelConfirmation, ITravelButtons, IInitializable>,
      public Object,
      public ITravelingListener,
      public ITrainFuelListener {
public:
    void Initialize() override {
        subscriptions_ += View().ButtonTravel->onClick.Add([this] { Travel(); });
        subscriptions_ += View().ButtonFastTravel->onClick.Add([this] { FastTravel(); });
        subscriptions_ += View().ButtonCloseWindow->onClick.Add([this] { Close(); });
        // Starts hidden and without a route, whatever state the scene was saved in.
        Close();
    }
    void Show(const TravelInfo& info, int fastTravelCost) override {
        // Must be stored before ShowFuel is called below, which does nothing without a route.
        info_ = info;
        View().SetLocation(locations_.GetSettings(info.ToLocation), icons_.GetSprite(info.ToLocation));
        View().SetTrip(info, fastTravelCost);
        ShowFuel();
        const auto* resources = resources_.GetPopularResources(info.ToLocation);
        // A null pointer means that no resources are listed for the location; the empty list then
        // hides the row.
        View().AvailableResourcesView->SetResources(resources ? *resources : std::vector<EObjectType>());
        View().Root->SetActive(true);
    }
    Button& FastTravelButton() const override { return *View().ButtonFastTravel; }
    // Hides the panel without forgetting the route, unlike Close. The route goes when the map is
    // hidden or the next Show replaces it.
    void OnTraveling(TravelEntity&) override { View().Root->SetActive(false); }
    void OnTrainFuel(AttributeEntity&, int) override { ShowFuel(); }

protected:
    void OnShow() override {
        // Both listeners are gathered in one collection, so a single Clear in OnHide ends them. A
        // missing entity is skipped, and the panel then gets no news from it.
        if (TravelEntity* traveler = travel_.travelerEntity()) listening_ += traveler->Listen(*this);
        if (AttributeEntity* player = attribute_.playerEntity()) listening_ += player->Listen(*this);
    }
    void OnHide() override {
        listening_.Clear();
        Close(); // forgets the route, as the next one may start at another location
    }

private:
    // Files the route as a new entity and leaves the panel alone; OnTraveling hides it once the
    // traveler sets out.
    void Travel() {
        if (info_) travel_.CreateEntity().AddTravel(*info_);
        else Log::Error("[TravelViewController] Travel info is null");
    }
    void FastTravel() {
        if (info_) travel_.CreateEntity().AddFastTravel(*info_);
        else Log::Error("[TravelViewController] Travel info is null");
        // Comes last, because Close empties the route that the request above reads.
        Close();
    }
    void Close() {
        View().Root->SetActive(false);
        info_.reset();
    }
    // Runs from Show and on each change of the train's fuel. Such changes also arrive while the
    // map is open but no trip is being asked about, hence the test.
    void ShowFuel() {
        if (info_) View().SetFuel(transactions_.FuelAtHand(), info_->TotalFuelCost, missing_.WaysToFuel());
    }

    TravelContext& travel_ = Need();
    AttributeContext& attribute_ = Need();
    ITransactionService& transactions_ = Need();
    ILocationSettingsBase& locations_ = Need();
    ILocationIconsBase& icons_ = Need();
    IPopularResourcesOnLocationService& resources_ = Need();
    MissingThings& missing_ = Need();
    std::optional<TravelInfo> info_;
    Subscriptions listening_; // only while the map is open
    Subscriptions subscriptions_;
};
REGISTER_UI(TravelViewController)

} // namespace

// --- the trip ---

void TravelStatusView::Listen(TravelEntity& entity) {
    listening_ += entity.Listen(*this);
    // Draws at once, so that the view shows the entity's present state without waiting for its
    // next change.
    Draw(entity);
}
// Runs on linking and whenever traveling begins or ends. A text whose component is absent keeps
// its previous value, and the cost and the countdown go through their own listeners' methods, so
// that they are formatted in one place.
void TravelStatusView::Draw(TravelEntity& entity) {
    for (auto& object : EnableWhenTraveling) object->SetActive(entity.isTraveling());
    if (entity.hasTravelFrom()) TextCurrentLocation->Value(locations_->GetTitle(entity.travelFrom()));
    if (entity.hasTravelTo()) TextTargetLocation->Value(locations_->GetTitle(entity.travelTo()));
    if (entity.hasFastTravelCost()) OnFastTravelCost(entity, entity.fastTravelCost());
    if (entity.hasCountdown()) OnCountdown(entity, entity.countdown().CurrentTimeS);
}
void TravelStatusView::OnFastTravelCost(TravelEntity&, int value) { TextFastTravelCost->Value(Format("{0}", value)); }
void TravelStatusView::OnCountdown(TravelEntity&, float currentTimeS) {
    TextRemainingTime->Value(TripTime(currentTimeS));
}

namespace {

class TravelStatusViewController final : public Extends<UiController<TravelStatusView>, IUiInitializable> {
public:
    void InitializeUi() override {
        subscriptions_ += View().ButtonCancelTravel->onClick.Add([this] { Cancel(); });
        subscriptions_ += View().ButtonFastTravel->onClick.Add([this] { FastTravel(); });
        subscriptions_ += View().ButtonInventory->onClick.Add([this] { menu_.OpenInventory(false); });
        subscriptions_ += View().ButtonCraft->onClick.Add([this] { menu_.OpenCraft(false); });
        subscriptions_ +=
            View().ButtonDiary->onClick.Add([this] { OpenWindow<DiaryWindow>(bus_, EWindowLayer::Local); });
    }

protected:
    void OnShow() override {
        // Written before linking, so that the starting point of a trip, if the traveler has one,
        // replaces the present location.
        if (auto here = location_.Value()) View().TextCurrentLocation->Value(locations_.GetTitle(here->LocationType()));
        if (TravelEntity* traveler = travel_.travelerEntity()) View().Link(*traveler);
    }
    void OnHide() override { View().Unlink(); }

private:
    // Works out the route again from the two ends stored on the traveler. If an end is missing or
    // no route is found, the click has no effect.
    void FastTravel() {
        TravelEntity* traveler = travel_.travelerEntity();
        if (!traveler || !traveler->hasTravelFrom() || !traveler->hasTravelTo()) return;
        if (auto info = nodes_.GetTravelInfo(traveler->travelFrom(), traveler->travelTo()))
            travel_.CreateEntity().AddFastTravel(*info);
    }
    // Only files the request to cancel, as a flag on a new entity, and closes the window.
    void Cancel() {
        travel_.CreateEntity().isCancelTravel(true);
        CloseWindow(bus_, EWindowLayer::Local);
    }

    TravelContext& travel_ = Need();
    SignalBus& bus_ = Need();
    IFastMenuViewController& menu_ = Need();
    ITravelNodeService& nodes_ = Need();
    ILocationSettingsBase& locations_ = Need();
    ILocationViewHolder& location_ = Need();
    Subscriptions subscriptions_;
};
REGISTER_UI(TravelStatusViewController)

} // namespace

// --- the train's fuel ---

void FuelView::Listen(AttributeEntity& entity) {
    listening_ += entity.Listen(*this);
    // The first number is set directly; later changes go through OnTrainFuel, which counts up to
    // them.
    TextFuel->Value(Format("{0}", entity.trainFuel()));
}
void FuelView::ShowCans(int fuel) { TextCans->Value(fuel > 0 ? Format("and {0} on you", fuel) : ""); }

namespace {

// Shares the work with its view: the view follows the tank's number by itself, and this class adds
// the fuel that the player carries, which needs the transaction service.
class FuelViewController final : public Extends<UiController<FuelView>, IUiInitializable>,
                                 public Object,
                                 public ITrainFuelListener {
public:
    void InitializeUi() override {
        AttributeEntity* player = attribute_.playerEntity();
        // The view is linked only here, so a missing player cannot be made up for later.
        if (!player) throw std::logic_error("A match has started without a player");
        View().Link(*player);
        pressed_ = View().ButtonAddFuel->onClick.Add([this] {
            signal_.CreateEntity().AddSignalFrictionPurchase({.rewardType = ERewardType::Gasoline}, nullptr,
                                                             EIapSourceType::CoinsHudButton);
        });
    }
    void OnTrainFuel(AttributeEntity& player, int) override {
        // The fuel at hand includes the tank, so the difference is what the player carries: 12 at
        // hand with 9 in the tank shows "and 3 on you".
        View().ShowCans(transactions_.FuelAtHand() - player.trainFuel());
    }

protected:
    void OnShow() override {
        // Relies on InitializeUi having run, which throws if there is no player.
        AttributeEntity& player = *attribute_.playerEntity();
        // Called by hand because changes are not followed while the view is hidden, so the text
        // may be out of date.
        OnTrainFuel(player, player.trainFuel());
        listening_ = player.Listen(*this);
    }
    void OnHide() override { listening_.End(); }

private:
    AttributeContext& attribute_ = Need();
    SignalContext& signal_ = Need();
    ITransactionService& transactions_ = Need();
    Subscription pressed_, listening_;
};
REGISTER_UI(FuelViewController)

} // namespace
