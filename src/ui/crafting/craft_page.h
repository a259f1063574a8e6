// Shared by all crafting pages: a list of recipes, and beside it the chosen recipe with its ingredients. A page sends
// commands, and learns the results from its station and from the player's containers.
#pragma once

#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/tween/tween.h"
#include "engine/windows/availability_buttons.h"
#include "engine/windows/window.h"
#include "items/container_service.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/records/craft_request.h"
#include "model/screen/item_windows.h"
#include "ui/framework/linkable_ui_view.h"
#include "ui/items/missing_things.h"
#include "ui/items/thing_views.h"

struct IObjectLocalizer;

// --- views ---

/// The item that a recipe makes.
class ACraftItemResultView : public UiView {
public:
    Ref<Image> ImageIcon;
    Ref<Text> TextTitle, TextDescription;
    void SetObjectType(EObjectType type);
    DERIVED_FIELDS(ACraftItemResultView, UiView, (ImageIcon, Part()), (TextTitle, Part()), (TextDescription, Part()))

private:
    Needed<IIconsDatabase> icons_{this};
    Needed<IObjectLocalizer> texts_{this};
};

/// One ingredient. A tap opens its description.
class CraftResourceItemView final : public UiView {
public:
    Ref<FractionResourceItemView> resourceItemView;
    Ref<LockedImageView> lockedImageView;
    Ref<Button> backgroundImage;
    using UiView::Show;
    void Show(EObjectType type, int available, int required);
    void Lock();
    DERIVED_FIELDS(CraftResourceItemView, UiView, (resourceItemView, Near()), (lockedImageView, Near()),
                   (backgroundImage, Near()))

protected:
    void OnStarted() override;

private:
    Needed<SignalBus> bus_{this};
    Subscription pressed_;
};
class CraftResourceCollection final : public UiStaticCollection<CraftResourceItemView> {};

/// A message that disappears by itself.
class CraftNotification final : public Widget {
public:
    Color successColor, errorColor;
    Ref<CanvasGroup> canvasNotification;
    Ref<Text> textNotification;
    void DisplayNotification(const std::string& text, bool success);
    void End() { shown_.Complete(); }
    DERIVED_FIELDS(CraftNotification, Widget, successColor, errorColor, (canvasNotification, Near()),
                   (textNotification, Near()))

private:
    Tween shown_;
};

/// One recipe in the list.
class RecipeView : public ContainerItemView {
public:
    Ref<CanvasGroup> Contents;
    Ref<Image> ImageReady;
    Color readyColor, waitingColor;
    bool IsLocked = false; // needs a higher level of the station
    /// Recipes that lack ingredients are dark. Those that can be made at once have a tick.
    void SetHasAll(bool hasAll) {
        Contents->Alpha(hasAll ? 1 : 0.4f);
        BackgroundImage->Color(hasAll ? readyColor : waitingColor);
        ImageReady->GetObject().SetActive(hasAll && !IsLocked);
    }
    DERIVED_FIELDS(RecipeView, ContainerItemView, (Contents, Part()), (ImageReady, Part()), readyColor, waitingColor)
};

/// The chosen recipe. If the recipe takes time, the view is linked to its station.
class ACraftStartView : public ListeningUiView<CraftStationEntity> {
public:
    Ref<AButtonAvailableOrNot> ButtonStart;
    Ref<CraftNotification> Notification;
    Ref<CraftResourceCollection> CraftResourcesCollection;
    Ref<Text> TextMissing;
    Ref<Image> ImageStartMissing; // covers the start button with an offer to buy what is missing
    ItemVo Outcome;
    void ShowMissing(const std::string& missing) {
        TextMissing->Value(missing);
        ImageStartMissing->GetObject().SetActive(!missing.empty());
    }
    void Reset() override {}
    DERIVED_FIELDS(ACraftStartView, LinkableUiView, (ButtonStart, Part()), (Notification, Part()),
                   (CraftResourcesCollection, Part()), (TextMissing, Part()), (ImageStartMissing, Part()))

protected:
    void Listen(CraftStationEntity&) override {}
};

// --- controllers ---

template <class TView>
class ACraftStartViewController : public Extends<UiController<TView>, ICraftStartViewController, IInitializable> {
public:
    void Initialize() override {
        subscriptions_ += this->View().ButtonStart->GetButton().onClick.Add([this] { OnPressed(); });
    }
    /// Called after the player's items have changed.
    void UpdateView() override {
        if (this->IsActive() && stationUid_ != Uid() && isOpen_) OnUpdateView();
    }

    void SetStationUid(Uid station) { stationUid_ = station; }
    void Open(std::vector<ItemVo> incomeItems, const ItemVo& outcomeItem) {
        isOpen_ = true;
        incomeItems_ = std::move(incomeItems);
        outcomeItem_ = this->View().Outcome = outcomeItem;
        this->View().Unlink();
        if (CraftStationEntity* station = GetStation()) this->View().Link(*station);
        OnUpdateView();
    }
    void Close() { isOpen_ = false; }

protected:
    virtual void OnUpdateView() = 0;
    virtual CraftRequest GetCraftRequest() const = 0;
    virtual void OnPressed() { StartCraft(); }
    void OnHide() override { this->View().Unlink(); }

    void StartCraft() {
        Log::Info("[ACraftStartViewController] Start Craft");
        craftStationAction_.CreateEntity().AddCraft(GetCraftRequest());
    }
    /// Whether the player has the ingredients for one run, and room for the result.
    bool CanCraft() const {
        return missing_.Describe(incomeItems_).empty() &&
               containers_.GetMissingSlotsOfPlayer(outcomeItem_.Type, outcomeItem_.Count, incomeItems_) == 0;
    }

    CraftStationEntity* GetStation() const { return craftStation_.GetEntityWithUid(stationUid_); }
    /// Shows the ingredients for this many runs of the recipe.
    void ShowIngredients(int runs) {
        this->View().ShowMissing(missing_.Describe(incomeItems_, runs));
        size_t index = 0;
        for (auto& row : *this->View().CraftResourcesCollection) {
            if (index < incomeItems_.size()) {
                const ItemVo& item = incomeItems_[index];
                row->Show(item.Type, containers_.GetCurrentPlayerCountByType(item.Type), item.Count * runs);
            } else {
                row->Lock();
            }
            index++;
        }
    }

    CraftStationActionContext& craftStationAction_ = Need();
    Subscriptions subscriptions_;
    Uid stationUid_;
    ItemVo outcomeItem_;

private:
    CraftStationContext& craftStation_ = Need();
    IContainerService& containers_ = Need();
    MissingThings& missing_ = Need();
    std::vector<ItemVo> incomeItems_;
    bool isOpen_ = false;
};

/// `TView` has a list `SlotsCollection` with one `TSlot` for each recipe.
template <class TView, class TSlot, class TStart, class... I>
class ACraftContainerViewController : public Extends<UiController<TView>, ICraftStartViewController, I...> {
public:
    /// Called after the player's items have changed.
    void UpdateView() override {
        if (this->IsActive()) ShowWhatCanBeMade();
    }
    /// The station stays open while the page is shown, even if another window covers it.
    void OpenStation(Uid station) {
        stationUid_ = station;
        chosen_ = {};
        start_.SetStationUid(station);
        if (this->IsActive()) Fill();
    }

protected:
    explicit ACraftContainerViewController(TStart& start) : start_(start) {}

    virtual std::vector<ItemVo> GetAllOutcomeItems() const = 0;
    virtual std::vector<ItemVo> GetIncomeItems(EObjectType type) const = 0;
    virtual int GetOutcomeCount(EObjectType type) const = 0;
    virtual void UpdateSlot(TSlot& slot, const ItemVo& item) {
        slot.SetObjectType(item.Type);
        int pieces = GetOutcomeCount(item.Type);
        slot.TextCount->GetObject().SetActive(pieces > 1);
        slot.TextCount->Value(Format("× {0}", pieces));
    }
    virtual bool CanSelectSlot(const TSlot&) const { return true; }
    virtual void OnSlotSelected(TSlot&) {}
    /// The recipe that the player chose last, or the first one.
    virtual TSlot& GetSlotToSelect() const {
        auto& slots = *this->View().SlotsCollection;
        for (TSlot* slot : slots)
            if (slot->ObjectType == chosen_) return *slot;
        return slots[0];
    }
    void OnShow() override { Fill(); }
    void OnHide() override { start_.Close(); }

    TStart& start_;
    Uid stationUid_;

private:
    void Fill() {
        taps_.Clear();
        std::vector<ItemVo> items = GetAllOutcomeItems();
        auto& slots = *this->View().SlotsCollection;
        slots.Resize(static_cast<int>(items.size()));
        for (size_t i = 0; i < items.size(); i++) {
            UpdateSlot(slots[i], items[i]);
            taps_ += PointerEvents::Of(*slots[i].BackgroundImage).click.Add([this, slot = &slots[i]](PointerEvent&) {
                if (CanSelectSlot(*slot)) SelectSlotAndOpen(*slot);
            });
        }
        ShowWhatCanBeMade();
        if (!items.empty()) SelectSlotAndOpen(GetSlotToSelect());
    }
    void ShowWhatCanBeMade() {
        for (TSlot* slot : *this->View().SlotsCollection)
            slot->SetHasAll(std::ranges::all_of(GetIncomeItems(slot->ObjectType), [this](const ItemVo& item) {
                return containers_.GetCurrentPlayerCountByType(item.Type) >= item.Count;
            }));
    }
    void SelectSlotAndOpen(TSlot& slot) {
        chosen_ = slot.ObjectType;
        for (TSlot* each : *this->View().SlotsCollection) each->SetSelect(each == &slot);
        OnSlotSelected(slot);
        start_.Open(GetIncomeItems(slot.ObjectType), {slot.ObjectType, GetOutcomeCount(slot.ObjectType)});
    }

    IContainerService& containers_ = Need();
    Subscriptions taps_;
    EObjectType chosen_{};
};
