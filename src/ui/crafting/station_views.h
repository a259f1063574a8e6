// The views of a crafting station: the page for crafting, the page for upgrades, and the tabs between them. They all
// follow the station's entity.
#pragma once

#include "crafting/crafting_settings.h"
#include "model/events/craft_station.h"
#include "ui/crafting/craft_page.h"

// These services are only named here as arguments of Needed, so declarations are enough. A file
// that calls them has to include their headers.
struct IStationCraftService;
struct IStationIconsBase;
struct IStationSlotService;
struct IStationUpgradeService;
struct ITransactionBase;
struct ITransactionService;

// --- the tabs ---

class StationMenuChangeButton final : public Component {
public:
    // StationMenuChangeViewController subscribes to onClick on this button and decides which page
    // opens.
    Ref<Button> button;
    std::vector<Ref<Graphic>> targets;
    Color selectedColor, unselectedColor;
    // Follows the work of the station: the craft tab is unavailable during an upgrade, and the
    // upgrade tab while items are being made.
    void SetAvailable(bool available);
    // Follows the open page. ShowTabs in the controller selects one tab and deselects the other
    // each time it opens a page.
    void SetSelected(bool selected);
    DERIVED_FIELDS(StationMenuChangeButton, Component, (button, Near()), (targets, Near()), selectedColor,
                   unselectedColor)

private:
    void Update();
    // The two flags are independent. When crafting starts on the craft page, the upgrade tab
    // becomes unavailable, but the selection of both tabs stays as it was.
    bool available_ = true, selected_ = false;
};

/// A busy station stays on the page that shows its work.
class StationMenuChangeView final : public ListeningUiView<CraftStationEntity>,
                                    public IUpgradingListener,
                                    public IUpgradingRemovedListener,
                                    public ICraftStationInProcessingListener,
                                    public ICraftStationInProcessingRemovedListener,
                                    public ICraftStationLevelListener {
public:
    Ref<Text> TextTitle;
    Ref<StationMenuChangeButton> OpenCraft, OpenUpgrade;
    void Reset() override {}
    DERIVED_FIELDS(StationMenuChangeView, LinkableUiView, (TextTitle, Part()), (OpenCraft, Part()),
                   (OpenUpgrade, Part()))

    void OnUpgrading(CraftStationEntity&) override { OpenCraft->SetAvailable(false); }
    // Touches the craft tab only. The upgrade tab belongs to the two processing handlers below, so
    // neither pair of handlers overwrites what the other has set.
    void OnUpgradingRemoved(CraftStationEntity&) override { OpenCraft->SetAvailable(true); }
    void OnInProcessing(CraftStationEntity&) override { OpenUpgrade->SetAvailable(false); }
    // Reacts to the end of processing and not to the taking of the items. This agrees with
    // ChangeToUpgrade in the controller, which refuses only while isInProcessing holds.
    void OnInProcessingRemoved(CraftStationEntity&) override { OpenUpgrade->SetAvailable(true); }
    void OnLevel(CraftStationEntity& station, int level) override;

protected:
    void Listen(CraftStationEntity& station) override;

private:
    Needed<IObjectLocalizer> texts_{this};
};

// --- crafting ---

/// A recipe. Some need a higher level of the station.
class StationCraftContainerItemView final : public RecipeView {
public:
    Ref<Image> imageIfLocked;
    // UpdateSlot in the controller writes the bare number from GetRequiredLevel here, for unlocked
    // recipes as well.
    Ref<Text> textLevelToUnlock;
    Ref<CanvasGroup> canvasGroupLocked;
    float canvasAlphaIfLocked = 0.3f;
    // The lock has to win over the ingredients: ImageReady stays off for a locked recipe even if
    // SetHasAll(true) comes afterwards. The controller sets the lock when it fills a row, and
    // again for all rows when the station's level changes.
    void SetLocked(bool locked);
    DERIVED_FIELDS(StationCraftContainerItemView, RecipeView, (imageIfLocked, Part()), (textLevelToUnlock, Part()),
                   (canvasGroupLocked, Part()), canvasAlphaIfLocked)
};
// Adds nothing to the template except a distinct type that the view below can refer to.
class StationCraftContainerCollection final : public UiResizableListCollection<StationCraftContainerItemView> {};
class StationCraftContainerView final : public UiView {
public:
    // The controller walks through these rows to refresh their locks, and to find the recipe that
    // a busy station is making.
    Ref<StationCraftContainerCollection> SlotsCollection;
    DERIVED_FIELDS(StationCraftContainerView, UiView, (SlotsCollection, Near()))
};

class StationCraftItemResultView final : public ACraftItemResultView {
public:
    Ref<Text> TextCount; // of finished items that wait to be taken
    DERIVED_FIELDS(StationCraftItemResultView, ACraftItemResultView, (TextCount, Part()))
};

/// The chosen recipe. It shows how many to make, then the time left, then the result.
class StationCraftStartView final : public ACraftStartView,
                                    public ICraftStationInProcessingListener,
                                    public ICraftStationInProcessingRemovedListener,
                                    public ICraftStationCountdownListener,
                                    public ICraftStationCompletedListener,
                                    public ICraftStationCompletedRemovedListener,
                                    public ICraftStationCoinsListener,
                                    public ICoinsPerOneListener {
public:
    // The controller sets the item's type on each update while the station exists, whether the
    // station is idle or busy.
    Ref<StationCraftItemResultView> ItemResultView;
    // ButtonUpgrade sends no command to the station. It fires a signal that makes the header
    // switch to the upgrade page.
    Ref<Button> ButtonTake, ButtonUpgrade, ButtonSpeedUpOne, ButtonSpeedUpAll, ButtonCraftPlus, ButtonCraftMinus;
    Ref<Text> TextTimer, TextSurvivalPointsSpeedUpOne, TextSurvivalPointsSpeedUpAll, TextCraftAmount;
    // SliderCraftAmount is where the chosen amount is kept. The plus and minus buttons move it by
    // one, and the ingredients of an idle station and the craft request are both worked out from
    // it.
    Ref<Slider> SliderTimer, SliderCraftAmount;
    Ref<SceneObject> CraftAmount; // all controls for the amount
    // Set from outside through SelectLocked in the start controller, when the list of recipes
    // reports a new selection.
    bool isCurrentSlotLocked = false;
    /// How often the player wants to make the recipe.
    int SelectedAmount() const { return static_cast<int>(SliderCraftAmount->Value()); }
    DERIVED_FIELDS(StationCraftStartView, ACraftStartView, (ItemResultView, Near()), (ButtonTake, Part()),
                   (ButtonUpgrade, Part()), (ButtonSpeedUpOne, Part()), (ButtonSpeedUpAll, Part()),
                   (ButtonCraftPlus, Part()), (ButtonCraftMinus, Part()), (TextTimer, Part()),
                   (TextSurvivalPointsSpeedUpOne, Part()), (TextSurvivalPointsSpeedUpAll, Part()),
                   (TextCraftAmount, Part()), (SliderTimer, Part()), (SliderCraftAmount, Part()),
                   (CraftAmount, Required()))

    void OnInProcessing(CraftStationEntity& station) override { ShowState(station); }
    // The four handlers for processing and completion pass on the whole station and not which
    // event came. ShowState therefore has to work out what to show from the station's present
    // state, and the order of the events matters less.
    void OnInProcessingRemoved(CraftStationEntity& station) override { ShowState(station); }
    void OnCompleted(CraftStationEntity& station) override { ShowState(station); }
    void OnCompletedRemoved(CraftStationEntity& station) override { ShowState(station); }
    void OnCountdown(CraftStationEntity& station, float secondsLeft) override;
    void OnCoins(CraftStationEntity& station, int coins) override;
    void OnCoinsPerOne(CraftStationEntity& station, int coins) override;

protected:
    void OnLinked() override;
    void Listen(CraftStationEntity& station) override;

private:
    // These methods take the station as const: drawing it must not change it. Changes go through
    // the commands that the controller creates.
    void ShowState(const CraftStationEntity& station);
    void ShowIdle(const CraftStationEntity& station);
    void ShowSpeedUpOne(const CraftStationEntity& station);

    Needed<IStationCraftService> crafts_{this};
    Needed<IStationSlotService> slots_{this};
    Needed<ITransactionBase> prices_{this};
    Needed<IObjectLocalizer> texts_{this};
    int totalCraftTime_ = 0; // seconds
    Subscription amount_;
};

// --- upgrades ---

class StationUpgradeView final : public ListeningUiView<CraftStationEntity>,
                                 public ICraftStationLevelListener,
                                 public ICraftStationCountdownListener,
                                 public IUpgradingListener,
                                 public IUpgradingRemovedListener {
public:
    // The items that the next level costs.
    Ref<CraftResourceCollection> SlotsCollection;
    // There are two ways to pay for the same upgrade. This button is for items and the next one
    // for survival points, and the controller sends a different command for each.
    Ref<AButtonAvailableOrNot> ButtonUpgradeItems;
    Ref<Button> ButtonUpgradeSurvivalPoints;
    Ref<Text> TextUpgradeSuvivalPoints, TextDescription, TextCurrentCraftSpeed, TextNextCraftSpeed, TextCurrentLevel,
        TextNextLevel, TextUpgradeTime, TextMissing;
    Ref<Slider> SliderTimer;
    Ref<SceneObject> TimerObject, ItemsTable, UnlockedReceiptRoot;
    Ref<Image> ImageIcon, ImageUnlockedReceiptIcon;
    std::vector<Ref<SceneObject>> DisableWhenNoUpgrade;
    Ref<SceneObject> best; // says that there is no higher level
    DERIVED_FIELDS(StationUpgradeView, LinkableUiView, (SlotsCollection, Near()), (ButtonUpgradeItems, Part()),
                   (ButtonUpgradeSurvivalPoints, Part()), (TextUpgradeSuvivalPoints, Part()), (TextDescription, Part()),
                   (TextCurrentCraftSpeed, Part()), (TextNextCraftSpeed, Part()), (TextCurrentLevel, Part()),
                   (TextNextLevel, Part()), (TextUpgradeTime, Part()), (TextMissing, Part()), (SliderTimer, Part()),
                   (TimerObject, Required()), (ItemsTable, Required()), (UnlockedReceiptRoot, Required()),
                   (ImageIcon, Part()), (ImageUnlockedReceiptIcon, Part()), DisableWhenNoUpgrade, (best, Required()))

    /// Shows the cost of the next level, and what the player has of it.
    void ShowItems();
    // Must leave nothing behind from the last station, as one view serves different stations one
    // after another: the controller unlinks it and links it again whenever it is shown.
    void Reset() override;

    void OnLevel(CraftStationEntity& station, int level) override;
    void OnCountdown(CraftStationEntity& station, float secondsLeft) override;
    void OnUpgrading(CraftStationEntity& station) override { ShowUpgrading(station); }
    // The start and the end of an upgrade share one method, which has to read from the station
    // whether an upgrade is running.
    void OnUpgradingRemoved(CraftStationEntity& station) override { ShowUpgrading(station); }

protected:
    void OnStarted() override;
    void Listen(CraftStationEntity& station) override;

private:
    void ShowUpgrading(const CraftStationEntity& station);

    Needed<MissingThings> missing_{this};
    Needed<IStationLevelBonusBase> bonuses_{this};
    Needed<IStationUpgradeBase> upgradeSettings_{this};
    Needed<IStationIconsBase> stationIcons_{this};
    Needed<IIconsDatabase> icons_{this};
    Needed<IContainerService> containers_{this};
    Needed<IStationUpgradeService> upgrades_{this};
    Needed<ITransactionService> transactions_{this};
    Needed<ITransactionBase> prices_{this};
    Needed<IObjectLocalizer> texts_{this};
    Needed<SignalBus> bus_{this};
    // A plain pointer that does not own the settings. The controller calls ShowItems after any
    // change of the player's items while a station is linked, whatever its level, so that method
    // can run while this is null.
    const StationUpgradeSettings* next_ = nullptr; // null at the highest level
    // The braces give it the enum's zero value until a level has been read.
    EObjectType nextUnlockedReceipt_{};
    Subscription pressed_;
};
