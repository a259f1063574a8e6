// Crafting by hand: a page of recipes that need neither a station nor time.
#include "ui/crafting/blueprint_window.h"
#include "crafting/receipts.h"
#include "engine/container/named_services.h"
#include "engine/tween/scene_tweens.h"
#include "items/object_localizer.h"
#include "model/components/craft_request.h"
#include "model/signals/prompts.h"
#include "model/systems/match_mode_service.h"
#include "world/camera_holders.h"

REGISTER_COMPONENT(BlueprintContainerItemView)
REGISTER_COMPONENT(BlueprintCraftContainerCollection)
REGISTER_COMPONENT(BlueprintCraftContainerView)
REGISTER_COMPONENT(BlueprintCraftItemResultView)
REGISTER_COMPONENT(BlueprintCraftStartView)

namespace {

/// While the button is held, crafting continues until an ingredient is missing. Only a new press offers to buy missing
/// ingredients.
class BlueprintCraftStartViewController final : public ACraftStartViewController<BlueprintCraftStartView> {
public:
    // The base class connects the click to OnPressed(). The handlers for down and up add the
    // repetition: with a press of 1 second, items are requested after about 0.5, 0.7 and 0.9
    // seconds, and the click at the end adds none.
    void Initialize() override {
        ACraftStartViewController::Initialize();
        subscriptions_ +=
            bus_.Subscribe<SignalCannotExpandDuringCraft>([this](const SignalCannotExpandDuringCraft& signal) {
                // The signal carries the type of its station, and those of other stations do not
                // concern this page.
                if (signal.StationType == EStationType::Blueprint)
                    View().Notification->DisplayNotification("Inventory is full", false);
            });
        PointerEvents& fingers = PointerEvents::Of(View().ButtonStart->GetButton());
        subscriptions_ += fingers.down.Add([this](PointerEvent&) {
            // Clears what an earlier hold may have left, if it ended without a click, so that a
            // short tap is not swallowed.
            hasMadeOn_ = false;
            MakeOnAfter(0.5f);
        });
        subscriptions_ += fingers.up.Add([this](PointerEvent&) { next_.Kill(); });
    }

protected:
    void OnPressed() override {
        // The click that ends a hold would otherwise make one item too many. If holding has made
        // nothing, the click starts a craft as usual, even when ingredients are missing.
        if (!std::exchange(hasMadeOn_, false)) StartCraft();
    }
    void OnUpdateView() override {
        View().ItemResultView->SetObjectType(outcomeItem_.Type);
        ShowIngredients(1);
    }
    CraftRequest GetCraftRequest() const override {
        return CraftRequest::Blueprint(stationUid_, outcomeItem_.Type, nullptr);
    }

private:
    void MakeOnAfter(float seconds) {
        next_.Kill(); // only one may run, even if two fingers press the button
        next_ = SequenceOf(View()).Wait(seconds).Append([this] { MakeOn(); }).Unscaled();
    }
    void MakeOn() {
        // Returning without a new timer ends the repetition until the button is pressed again.
        if (!CanCraft() || !View().ButtonStart->GetButton().Reacts()) return;
        hasMadeOn_ = true;
        StartCraft();
        MakeOnAfter(0.2f);
    }

    SignalBus& bus_ = Need();
    Tween next_;
    bool hasMadeOn_ = false; // whether holding the button has made an item
};
REGISTER_UI(BlueprintCraftStartViewController)

class BlueprintCraftContainerViewController final
    : public ACraftContainerViewController<BlueprintCraftContainerView, BlueprintContainerItemView,
                                           BlueprintCraftStartViewController, IBlueprintCraftContainerViewController> {
public:
    // The base class keeps this reference and opens the chosen recipe through it.
    explicit BlueprintCraftContainerViewController(BlueprintCraftStartViewController& start)
        : ACraftContainerViewController(start) {}
    void Open(Uid station) override { OpenStation(station); }

protected:
    std::vector<ItemVo> GetAllOutcomeItems() const override { return receipts_.GetAllOutcomeItems(); }
    std::vector<ItemVo> GetIncomeItems(EObjectType type) const override {
        const BlueprintReceipt* receipt = receipts_.GetReceipt(type);
        // An unknown recipe has no ingredients and, below, a count of 0, for which the slot hides
        // its number.
        return receipt ? receipt->income : std::vector<ItemVo>();
    }
    int GetOutcomeCount(EObjectType type) const override {
        const BlueprintReceipt* receipt = receipts_.GetReceipt(type);
        return receipt ? receipt->outcome.Count : 0;
    }
    void UpdateSlot(BlueprintContainerItemView& slot, const ItemVo& item) override {
        // The base class fills in the type and the count; only the name is added here.
        ACraftContainerViewController::UpdateSlot(slot, item);
        slot.itemNameText->Value(texts_.GetLocalization(item.Type).title);
    }
    void OnShow() override {
        ACraftContainerViewController::OnShow();
        // The blur is switched on and off in this pair of methods, so both must stay in step, or
        // the world would remain blurred after the page has closed.
        camera_.SetCameraBlurEnabled(true);
    }
    void OnHide() override {
        // The base class closes the chosen recipe here, which stops its updates while the page is
        // hidden.
        ACraftContainerViewController::OnHide();
        camera_.SetCameraBlurEnabled(false);
    }

private:
    IPlayerCameraHolder& camera_ = Need();
    IBlueprintReceiptService& receipts_ = Need();
    IObjectLocalizer& texts_ = Need();
};
REGISTER_UI(BlueprintCraftContainerViewController)

} // namespace

class BlueprintBuildWindow final : public WindowBase {
public:
    std::string Name() const override { return "Blueprints"; }

protected:
    void AddControllers() override {
        AddControllersNamed({"DragViewController"});
        // Coins are shown only in regular matches. The mode is read when the controllers are
        // added, so a later change has no effect on them.
        if (matchMode_.CurrentMode() == EMatchMode::Regular) AddControllersNamed({"CoinsViewController"});
        AddControllersNamed({"BlueprintCraftStartViewController", "BlueprintCraftContainerViewController",
                             "FastMenuViewController", "CloseViewController", "DamageViewController"});
    }

private:
    IMatchModeService& matchMode_ = Need();
};
REGISTER_UI(BlueprintBuildWindow)
