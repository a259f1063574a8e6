/*
 * Runs two pop-ups, one to repair an item and one to improve it, on a shared base controller. A
 * show signal opens the window, stores the item's Uid and lets the derived class fill in its
 * details and price. The pay buttons pass that Uid to the repair or improvement service, which
 * does the work, and the signal that it is done closes the window.
 */
#include "ui/items/repair_popups.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "items/upkeep.h"
#include "model/components/items.h"
#include "model/container_item.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"

REGISTER_COMPONENT(RepairView)
REGISTER_COMPONENT(ImprovementBonusElement)
REGISTER_COMPONENT(ImprovementBonusCollection)
REGISTER_COMPONENT(ImprovementBonusesView)
REGISTER_COMPONENT(ImprovementView)

bool ImprovementBonusesView::TrySetWeaponImprovementBonuses(EObjectType type) {
    const ImprovementSettings* settings = improvements_->TryGetImprovementSettings(type);
    // False tells the caller to hide the bonus block, since there are no steps to list.
    if (!settings || settings->improvements.empty()) return false;
    // Checked before Clear, so a failure leaves the rows as they were.
    if (settings->MaxQuality() > POOL_SIZE)
        throw std::invalid_argument(Format("POOL_SIZE less then {0}", settings->MaxQuality()));
    collection->Clear();
    for (const auto& step : settings->improvements) {
        ImprovementBonusElement& element = collection->Create();
        bool isCrit = step.improvementBonusType == EImprovementBonus::CritChance;
        element.textBonusName->Value(isCrit ? "Crit chance" : "Durability");
        // Negative numbers bring their own sign: 15 gives "+15" and -5 gives "-5".
        element.textBonusValue->Value(Format(step.delta < 0 ? "{0}" : "+{0}", step.delta));
        // The new row is already counted, so the rows show one star, two stars and so on, out of
        // the maximum.
        element.stars->SetStars(collection->Count(), settings->MaxQuality());
    }
    return true;
}

void ImprovementBonusesView::MarkNext(int quality) {
    int star = 0;
    // Rows count from 0, so quality 0 marks the first row and quality 1 the second, the step that
    // leads to two stars. If quality equals the number of rows, none is marked.
    for (ImprovementBonusElement* element : *collection) element->next->SetActive(star++ == quality);
}

struct RepairWindow final : WindowBase, IPopUp, IAttached {
    RepairWindow() : WindowBase("Repair", {"RepairViewController"}) {}
};
REGISTER_UI(RepairWindow)

struct ImprovementWindow final : WindowBase, IPopUp, IAttached {
    ImprovementWindow() : WindowBase("Improvement", {"ImprovementViewController"}) {}
};
REGISTER_UI(ImprovementWindow)

namespace {

/// Opens on request for one item, and closes when the work is done.
template <class TView, class TWindow, class TShow, class TDone>
class AUpkeepViewController : public Extends<UiController<TView>, IInitializable> {
public:
    void Initialize() override {
        TView& view = this->View();
        subscriptions_ += bus_.Subscribe<TShow>([this](const TShow& signal) {
            OpenWindow<TWindow>(bus_, EWindowLayer::Local);
            uid_ = signal.EntityUid;
            this->View().imageIcon->Sprite(icons_.GetIconObject(signal.ItemType));
            this->View().textItemCaption->Value(texts_.GetLocalization(signal.ItemType).title);
            // The lookup can yield null, so each Show has to cope without an item. The type comes
            // with the signal, which is why icon, title and price do not depend on the lookup.
            Show(signal.ItemType, containerItem_.GetEntityWithUid(uid_));
        });
        // The signal's item is not compared with uid_: any finished work of this kind closes the
        // window.
        subscriptions_ += bus_.Subscribe<TDone>([this](const TDone&) { Close(); });
        subscriptions_ += view.offerForActionView->buttonMoney->onClick.Add([this] {
            // The Uid is empty until the first show signal, and a press before that does nothing.
            if (uid_ != Uid()) PayCoins(uid_);
        });
        subscriptions_ += view.offerForActionView->buttonResource->GetButton().onClick.Add([this] {
            if (uid_ != Uid()) PayItems(uid_);
        });
        subscriptions_ += view.buttonCloseWindow->onClick.Add([this] { Close(); });
        subscriptions_ += view.buttonBackground->onClick.Add([this] { Close(); });
    }

protected:
    virtual void Show(EObjectType type, const ContainerItemEntity* item) = 0;
    virtual void PayCoins(Uid item) = 0;
    virtual void PayItems(Uid item) = 0;

    void Offer(int coins, const std::vector<ItemVo>& items, bool hasAll) {
        OfferForActionView& offer = *this->View().offerForActionView;
        offer.textCostValue->Value(Format("{0}", coins));
        offer.ShowItems(items);
        // Missing materials affect this button alone; paying with coins does not depend on them.
        offer.buttonResource->SetAvailable(hasAll);
    }

private:
    /// Does nothing while the window is closed: items are also repaired elsewhere.
    void Close() { this->CloseWindow(bus_, EWindowLayer::Local); }

    ContainerItemContext& containerItem_ = Need();
    IIconsDatabase& icons_ = Need();
    IObjectLocalizer& texts_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
    Uid uid_;
};

class RepairViewController final
    : public AUpkeepViewController<RepairView, RepairWindow, SignalShowRepairItemInfo, SignalItemRepaired> {
protected:
    void Show(EObjectType type, const ContainerItemEntity* item) override {
        // Both values are needed for a text such as "40 / 100"; otherwise the field is cleared, so
        // that nothing remains from the item shown before.
        bool wears = item && item->hasDurability() && item->hasMaxDurability();
        View().textDurabilityValue->Value(wears ? Format("{0} / {1}", item->durability(), item->maxDurability()) : "");
        Offer(repairs_.GetPriceToRepair(type), repairs_.GetItemsToRepair(type), repairs_.HasAllItemsToRepair(type));
    }
    void PayCoins(Uid item) override { repairs_.RepairByCoins(item); }
    void PayItems(Uid item) override { repairs_.RepairByResources(item); }

private:
    IRepairService& repairs_ = Need();
};
REGISTER_UI(RepairViewController)

class ImprovementViewController final
    : public AUpkeepViewController<ImprovementView, ImprovementWindow, SignalShowImprovementItemInfo,
                                   SignalItemImproved> {
protected:
    void Show(EObjectType type, const ContainerItemEntity* item) override {
        // An item that has no quality yet, or was not found, counts as quality 0.
        int quality = item && item->hasQuality() ? item->quality() : 0, best = improvements_.GetMaxItemQuality(type);
        ImprovementView& view = View();
        view.improvementBonusesView->GetObject().SetActive(
            view.improvementBonusesView->TrySetWeaponImprovementBonuses(type));
        // Must follow the call above, which rebuilds the rows that are marked here. At quality 1
        // the second row is marked, and the stars below show 1 now and 2 after the work.
        view.improvementBonusesView->MarkNext(quality);
        view.itemStarsViewCurrent->SetStars(quality, best);
        view.itemStarsViewFuture->SetStars(quality + 1, best);
        // Price and materials are asked for with the current quality, not the one to be reached.
        Offer(improvements_.GetPriceToImprovement(type, quality), improvements_.GetItemsToImprovement(type, quality),
              improvements_.HasAllItemsToImprovement(type, quality));
    }
    void PayCoins(Uid item) override { improvements_.CoinsImprovement(item); }
    void PayItems(Uid item) override { improvements_.ResourceImprovement(item); }

private:
    IImprovementService& improvements_ = Need();
};
REGISTER_UI(ImprovementViewController)

} // namespace
