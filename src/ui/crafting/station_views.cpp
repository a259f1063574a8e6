/*
 * Displays the state of a craft station in its tabs, its crafting part and its upgrade part. A
 * Listen method subscribes to the entity and then calls the change handlers for the values that
 * are already there, so first display and later changes take the same path. For crafting,
 * ShowState chooses between idle, crafting and done and prepares the total time that the countdown
 * needs. For upgrades, OnLevel looks up the next step, and the item rows, buttons and timer depend
 * on it.
 */
#include "ui/crafting/station_views.h"

#include "crafting/craft_services.h"
#include "crafting/station_setup.h"
#include "engine/data/text.h"
#include "engine/data/time_texts.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "items/transaction_service.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"

REGISTER_COMPONENT(StationMenuChangeButton)
REGISTER_COMPONENT(StationMenuChangeView)
REGISTER_COMPONENT(StationCraftContainerItemView)
REGISTER_COMPONENT(StationCraftContainerCollection)
REGISTER_COMPONENT(StationCraftContainerView)
REGISTER_COMPONENT(StationCraftItemResultView)
REGISTER_COMPONENT(StationCraftStartView)
REGISTER_COMPONENT(StationUpgradeView)

static std::string TimeText(float seconds) { return TimeUtils::SecondsToString(static_cast<int64_t>(seconds)); }
/// The label is the first text on the button.
static void Label(const Component& button, const std::string& word) {
    button.GetObject().GetInChildren<Text>(true)->Value(word);
}
// Falls back to None, so that callers can look up texts without checking for a type first.
static EObjectType KindOf(const CraftStationEntity& station) {
    return station.hasObjectType() ? station.objectType() : EObjectType::None;
}

// --- the tabs ---

void StationMenuChangeButton::SetAvailable(bool available) {
    available_ = available;
    Update();
}
void StationMenuChangeButton::SetSelected(bool selected) {
    selected_ = selected;
    Update();
}

void StationMenuChangeButton::Update() {
    // The selected tab cannot be pressed again, even though it is available.
    button->Interactable(available_ && !selected_);
    // Selection wins over availability. A tab that is neither selected nor available gets the
    // unselected colour at 40 percent opacity.
    Color color = selected_ ? selectedColor : available_ ? unselectedColor : unselectedColor.WithAlpha(0.4f);
    for (auto& target : targets) target->Color(color);
}

void StationMenuChangeView::Listen(CraftStationEntity& station) {
    listening_ += station.Listen(*this);
    Label(*OpenCraft, texts_->GetLocalization(KindOf(station)).work.craft);
    // The two kinds of work exclude each other: an upgrade blocks the crafting tab, and crafting
    // blocks the upgrade tab.
    OpenCraft->SetAvailable(!station.isUpgrading());
    OpenUpgrade->SetAvailable(!station.isInProcessing());
    if (station.hasLevel()) OnLevel(station, station.level());
}
void StationMenuChangeView::OnLevel(CraftStationEntity& station, int level) {
    TextTitle->Value(Format("LVL {0} {1}", level, ToUpper(texts_->GetLocalization(KindOf(station)).title)));
}

// --- crafting ---

void StationCraftContainerItemView::SetLocked(bool locked) {
    IsLocked = locked;
    imageIfLocked->GetObject().SetActive(locked);
    canvasGroupLocked->Alpha(locked ? canvasAlphaIfLocked : 1);
}

void StationCraftStartView::OnLinked() {
    // The slider counts whole runs of the recipe, which ShowIdle multiplies by the time and by the
    // yield.
    SliderCraftAmount->WholeNumbers(true);
    amount_ = SliderCraftAmount->onChange.Add([this](float) {
        // The slider can also move while the view is hidden or has no station, and ShowIdle needs
        // one.
        if (IsShow() && LinkedEntity()) ShowIdle(*LinkedEntity());
    });
}

void StationCraftStartView::Listen(CraftStationEntity& station) {
    // Starts from the smallest amount, so that the choice made at another station is not carried
    // over.
    SliderCraftAmount->Value(SliderCraftAmount->Min());
    listening_ += station.Listen(*this);
    const StationWords& words = texts_->GetLocalization(KindOf(station)).work;
    Label(*ButtonStart, words.start);
    Label(*ButtonTake, words.take);
    Label(*ButtonSpeedUpOne, words.finishOne);
    Label(*ButtonSpeedUpAll, words.finishAll);
    // Must come before OnCountdown, because it sets the total time by which the slider value is
    // divided.
    ShowState(station);
    if (station.hasCoins()) OnCoins(station, station.coins());
    if (station.hasCoinsPerOne()) OnCoinsPerOne(station, station.coinsPerOne());
    if (station.hasCountdown()) OnCountdown(station, station.countdown().CurrentTimeS);
}

void StationCraftStartView::ShowState(const CraftStationEntity& station) {
    bool crafting = station.isInProcessing(), done = station.isCompleted(), idle = !crafting && !done;
    ButtonSpeedUpAll->GetObject().SetActive(crafting);
    ShowSpeedUpOne(station);
    CraftAmount->SetActive(idle);
    // An idle station offers either the start or, for a locked slot, the upgrade in its place.
    ButtonStart->GetObject().SetActive(idle && !isCurrentSlotLocked);
    ButtonUpgrade->GetObject().SetActive(idle && isCurrentSlotLocked);
    SliderTimer->GetObject().SetActive(!idle);
    ButtonTake->GetObject().SetActive(done);
    ItemResultView->TextCount->GetObject().SetActive(done); // otherwise it looks like the player's stock
    if (idle) {
        ShowIdle(station);
        return Notification->End();
    }
    const ContainerItemEntity* slot = slots_->GetStationSlot(station.uid());
    // A missing slot, or one without a count, is shown as 0.
    int made = slot && slot->hasCount() ? slot->count() : 0;
    // The amount goes to one of two texts, here while crafting and beside the result when done.
    // The other one gets 0.
    TextCraftAmount->Value(Format("{0}", crafting ? made : 0));
    ItemResultView->TextCount->Value(Format("{0}", done ? made : 0));
    if (crafting) {
        // The total is the base for the slider in OnCountdown: 20 seconds per item and an amount
        // of 3 give 60.
        Uid uid = station.uid();
        // An older save may hold less than the recipe now makes at once.
        totalCraftTime_ =
            crafts_->GetTimeForSingleItem(uid, Outcome.Type) * std::max(crafts_->GetStationCraftingAmount(uid), 1);
    } else {
        // A finished station gets a full slider and a time of zero here, without relying on a last
        // countdown event.
        SliderTimer->Value(SliderTimer->Max());
        TextTimer->Value(TimeText(0));
    }
    const StationWords& words = texts_->GetLocalization(KindOf(station)).work;
    Notification->DisplayNotification(crafting ? words.underWay : words.done, true);
}
void StationCraftStartView::ShowIdle(const CraftStationEntity& station) {
    // The slider's callback calls this in any state, and Listen moves the slider too. Without this
    // check the texts of running or finished work would be overwritten.
    if (station.isInProcessing() || station.isCompleted()) return;
    TextTimer->Value(
        TimeText(static_cast<float>(SelectedAmount() * crafts_->GetTimeForSingleItem(station.uid(), Outcome.Type))));
    // With 3 selected, 20 seconds each and a recipe that yields 2, the time is 60 seconds and the
    // amount is 6.
    TextCraftAmount->Value(Format("{0}", SelectedAmount() * Outcome.Count));
    ItemResultView->TextCount->Value("0");
}
/// Hidden for the last item, where the other button does the same.
void StationCraftStartView::ShowSpeedUpOne(const CraftStationEntity& station) {
    // With 30 coins for everything and 10 for one item the button shows. With 10 and 10 it is
    // hidden.
    ButtonSpeedUpOne->GetObject().SetActive(station.isInProcessing() && station.hasCoins() &&
                                            station.hasCoinsPerOne() && station.coins() > station.coinsPerOne());
}

void StationCraftStartView::OnCountdown(CraftStationEntity&, float secondsLeft) {
    if (totalCraftTime_ > 0) SliderTimer->Value(1 - secondsLeft / static_cast<float>(totalCraftTime_));
    // A negative rest is not written, so the last text stays.
    if (secondsLeft >= 0) TextTimer->Value(TimeText(secondsLeft));
}
void StationCraftStartView::OnCoins(CraftStationEntity& station, int coins) {
    // The entity holds coins, but the button shows survival points: 4 coins at a rate of 10 read
    // 40.
    TextSurvivalPointsSpeedUpAll->Value(Format("{0}", coins * prices_->SurvivalPointsPerCoins()));
    // A new total can reach the price of one item, so the other button is checked again.
    ShowSpeedUpOne(station);
}
void StationCraftStartView::OnCoinsPerOne(CraftStationEntity&, int coins) {
    TextSurvivalPointsSpeedUpOne->Value(Format("{0}", coins * prices_->SurvivalPointsPerCoins()));
}

// --- upgrades ---

void StationUpgradeView::OnStarted() {
    pressed_ = PointerEvents::Of(*ImageUnlockedReceiptIcon).up.Add([this](PointerEvent&) {
        // Read at the time of the press, so one subscription serves whichever receipt is shown.
        // None means that there is nothing to explain.
        if (nextUnlockedReceipt_ != EObjectType::None)
            bus_->Fire(SignalShowItemInfo{{}, nextUnlockedReceipt_, GetTransform().Position()});
    });
}

void StationUpgradeView::Listen(CraftStationEntity& station) {
    listening_ += station.Listen(*this);
    // Comes before the countdown, which takes the upgrade's duration from next_.
    if (station.hasLevel()) OnLevel(station, station.level());
    if (station.hasCountdown()) OnCountdown(station, station.countdown().CurrentTimeS);
    TextDescription->Value(texts_->GetLocalization(KindOf(station)).description);
    ImageIcon->Sprite(stationIcons_->GetIcon(station.station().Type));
}
void StationUpgradeView::Reset() {
    next_ = nullptr;
    nextUnlockedReceipt_ = EObjectType::None;
}

void StationUpgradeView::OnLevel(CraftStationEntity& station, int level) {
    Uid uid = station.uid();
    EStationType type = station.station().Type;
    // Points into the settings, which this view does not own, and is null when no upgrade is left.
    // The settings are looked up by the current level, so the entry for level 2 describes the step
    // to 3.
    next_ = upgrades_->HasNextUpgrade(uid) ? &upgradeSettings_->GetUpgradeSettings(type, level) : nullptr;
    TextCurrentLevel->Value(Format("{0}", level));
    TextNextLevel->Value(Format("{0}", level + 1));
    ShowUpgrading(station);
    for (auto& object : DisableWhenNoUpgrade) object->SetActive(next_);
    best->SetActive(!next_);

    nextUnlockedReceipt_ = upgrades_->GetNextUnlockedReceipt(uid).value_or(EObjectType::None);
    UnlockedReceiptRoot->SetActive(nextUnlockedReceipt_ != EObjectType::None);
    if (nextUnlockedReceipt_ != EObjectType::None)
        ImageUnlockedReceiptIcon->Sprite(icons_->GetIconObject(nextUnlockedReceipt_));

    int price = 0;
    // The bonus of the following level is requested only when there is such a level.
    if (next_) {
        TextCurrentCraftSpeed->Value(Format("+{0}%", bonuses_->GetBonus(type, level).processingSpeedBuffPercent));
        TextNextCraftSpeed->Value(Format("+{0}%", bonuses_->GetBonus(type, level + 1).processingSpeedBuffPercent));
        price = transactions_->ConvertItemsToCoins(next_->itemsForUpgrade) * prices_->SurvivalPointsPerCoins();
    }
    // The dash covers both a station without a further upgrade and a price that comes to zero.
    TextUpgradeSuvivalPoints->Value(price < 1 ? "-" : Format("{0}", price));
    ShowItems();
}

void StationUpgradeView::ShowItems() {
    size_t index = 0, count = next_ ? next_->itemsForUpgrade.size() : 0;
    for (auto& row : *SlotsCollection) {
        // Rows left over are locked: with 2 items and 4 rows, the last 2. Without a next upgrade
        // the count is 0 and all are locked.
        if (index >= count) {
            row->Lock();
            continue;
        }
        const ItemVo& item = next_->itemsForUpgrade[index++];
        row->Show(item.Type, containers_->GetCurrentPlayerCountByType(item.Type), item.Count);
    }
    if (!next_) return;
    TextMissing->Value(missing_->Describe(next_->itemsForUpgrade));
    ButtonUpgradeItems->SetAvailable(transactions_->HasItemsForTransaction(next_->itemsForUpgrade));
}

void StationUpgradeView::ShowUpgrading(const CraftStationEntity& station) {
    // Both ways to pay disappear while an upgrade runs and when none is left.
    bool upgrading = station.isUpgrading(), canUpgrade = next_ && !upgrading;
    ButtonUpgradeSurvivalPoints->GetObject().SetActive(canUpgrade);
    ButtonUpgradeItems->GetObject().SetActive(canUpgrade);
    TimerObject->SetActive(upgrading);
    // The table of items gives way to the timer during an upgrade.
    ItemsTable->SetActive(!upgrading);
}
void StationUpgradeView::OnCountdown(CraftStationEntity&, float secondsLeft) {
    // The slider keeps its value when there is no next upgrade or its duration is zero. With a
    // duration of 200 and 50 seconds left it stands at 0.75.
    if (next_ && next_->upgradeTimeS > 0) SliderTimer->Value(1 - secondsLeft / static_cast<float>(next_->upgradeTimeS));
    TextUpgradeTime->Value(TimeText(std::max(secondsLeft, 0.f)));
}
