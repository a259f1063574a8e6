// The views of a trip, before it begins and while it lasts, and of the train's fuel.
#pragma once

#include "model/events/travel.h"
#include "model/travel.h"
#include "train/travel_service.h"
#include "ui/hud/vital_panels.h"

struct IIconsDatabase;
struct ILocationSettingsBase;
struct LocationSettings;

// --- the question before a trip ---

/// The danger of a location, as a number of lit cells. The easiest locations light none.
class DifficultyElementsView final : public Component {
public:
    std::vector<Ref<Image>> orderedElements;
    Color enabledColor{1, 1, 1, 1}, disabledColor{1, 1, 1, 0.5f};
    void SetDifficulty(int difficulty);
    DERIVED_FIELDS(DifficultyElementsView, Component, orderedElements, enabledColor, disabledColor)
};

/// A tap on an icon names the item.
class AvailableResourcesView final : public Component {
public:
    Ref<SceneObject> mainObj;
    std::vector<Ref<Image>> orderedImages;
    void SetResources(const std::vector<EObjectType>& resources);
    DERIVED_FIELDS(AvailableResourcesView, Component, (mainObj, Required()), orderedImages)

protected:
    void OnLinked() override;

private:
    Needed<IIconsDatabase> icons_{this};
    Needed<SignalBus> bus_{this};
    std::vector<EObjectType> shown_;
    Subscriptions subscriptions_;
};

class TravelView final : public UiView {
public:
    Ref<SceneObject> Root;
    Ref<Image> ImageLocation;
    Ref<Text> TextHeader, TextTemperature, TextFuelCost, TextTravelTime, TextFastTravelCost;
    Ref<Text> TextFuelCostNow; // an immediate arrival costs fuel too
    Ref<Text> TextTravel, TextMissingFuel;
    Ref<::DifficultyElementsView> DifficultyElementsView;
    Ref<::AvailableResourcesView> AvailableResourcesView;
    Ref<Button> ButtonTravel, ButtonFastTravel, ButtonCloseWindow;
    Color ColdTemperature{0, 0, 1, 1}, WarmTemperature{1, 0, 0, 1};
    Color ColorReady, ColorNoFuel; // of the button that begins the trip
    void SetLocation(const LocationSettings& location, std::shared_ptr<const Sprite> picture);
    void SetTrip(const TravelInfo& info, int fastTravelCost);
    /// If there is too little fuel, says how to get more, and changes the button to "Get fuel".
    void SetFuel(int existing, int needed, const std::string& waysToMore);
    DERIVED_FIELDS(TravelView, UiView, (Root, Required()), (ImageLocation, Part()), (TextHeader, Part()),
                   (TextTemperature, Part()), (TextFuelCost, Part()), (TextTravelTime, Part()),
                   (TextFastTravelCost, Part()), (TextFuelCostNow, Part()), (TextTravel, Part()),
                   (TextMissingFuel, Part()), (DifficultyElementsView, Part()), (AvailableResourcesView, Part()),
                   (ButtonTravel, Part()), (ButtonFastTravel, Part()), (ButtonCloseWindow, Part()), ColdTemperature,
                   WarmTemperature, ColorReady, ColorNoFuel)
};

// --- the trip ---

class TravelStatusView final : public ListeningUiView<TravelEntity>,
                               public ITravelingListener,
                               public ITravelingRemovedListener,
                               public IFastTravelCostListener,
                               public ITravelCountdownListener {
public:
    Ref<Text> TextCurrentLocation, TextTargetLocation, TextFastTravelCost, TextRemainingTime;
    std::vector<Ref<SceneObject>> EnableWhenTraveling;
    Ref<Button> ButtonFastTravel, ButtonCancelTravel;
    Ref<Button> ButtonInventory, ButtonCraft, ButtonDiary; // usable during the trip
    void Reset() override {}
    void OnTraveling(TravelEntity& entity) override { Draw(entity); }
    void OnTravelingRemoved(TravelEntity& entity) override { Draw(entity); }
    void OnFastTravelCost(TravelEntity&, int value) override;
    void OnCountdown(TravelEntity&, float currentTimeS) override;
    DERIVED_FIELDS(TravelStatusView, LinkableUiView, (TextCurrentLocation, Part()), (TextTargetLocation, Part()),
                   (TextFastTravelCost, Part()), (TextRemainingTime, Part()), EnableWhenTraveling,
                   (ButtonFastTravel, Part()), (ButtonCancelTravel, Part()), (ButtonInventory, Part()),
                   (ButtonCraft, Part()), (ButtonDiary, Part()))

protected:
    void Listen(TravelEntity& entity) override;

private:
    void Draw(TravelEntity& entity);
    Needed<ILocationSettingsBase> locations_{this};
};

// --- the train's fuel ---

class FuelView final : public ListeningUiView<AttributeEntity>, public ITrainFuelListener {
public:
    Ref<Text> TextFuel, TextCans;
    Ref<Image> ImageFuel;
    Ref<Button> ButtonAddFuel;
    void Reset() override {}
    void OnTrainFuel(AttributeEntity&, int value) override {
        CountUp(counting_, *TextFuel, ImageFuel->GetTransform(), value);
    }
    /// Shows the fuel that the player carries, beside the fuel in the tank.
    void ShowCans(int fuel);
    DERIVED_FIELDS(FuelView, LinkableUiView, (TextFuel, Part()), (TextCans, Part()), (ImageFuel, Part()),
                   (ButtonAddFuel, Part()))

protected:
    void Listen(AttributeEntity& entity) override;

private:
    Tween counting_;
};
