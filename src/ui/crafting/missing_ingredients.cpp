/*
 * Offers the player a way to craft when ingredients are missing, and turns the choice into an
 * action on a craft station. Open stores the request and draws it. The coin button and the answers
 * of the video service come later and read that stored request in AddItems. Leave drops it, after
 * which AddItems creates no action.
 */
#include "ui/crafting/missing_ingredients.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "items/icons.h"
#include "model/components/craft_request.h"
#include "model/craft_station_action.h"
#include "model/records/payment.h"
#include "model/screen/item_windows.h"
#include "services/ads/ads_service.h"

REGISTER_COMPONENT(FrictionlessCraftView)

namespace {

// A count of 1 gives "1 piece" and 3 gives "3 pieces".
std::string Pieces(int count) { return Format(count > 1 ? "{0} pieces" : "{0} piece", count); }

/// The player pays for the missing ingredients with coins or a video. The ingredients that they have are used up either
/// way.
class FrictionlessCraftViewController final
    : public Extends<UiController<FrictionlessCraftView>, IFrictionlessCraftViewController, IInitializable>,
      public IStateListener {
public:
    void Initialize() override {
        for (auto& button : {View().ButtonClose, View().CloseArea})
            subscriptions_ += button->onClick.Add([this] { Leave(); });
        subscriptions_ +=
            View().ButtonAddResourcesForCoins->onClick.Add([this] { AddItems(CompleteActionSourceType::Coins, true); });
        subscriptions_ += View().ButtonAddResourcesForAd->onClick.Add(
            [this] { videos_.Show(AdRequest::Create("FrictionlessCraft", this)); });
        View().ButtonAddResourcesForAd->GetObject().SetActive(videos_.Exist());
    }

    void Open(const FrictionlessCraftRequest& request) override {
        // Kept as a copy, because a button press or the video's answer arrives after Open has
        // returned.
        request_ = request;
        FrictionlessCraftView& view = View();
        view.ResultItem->Sprite(icons_.GetIconObject(request.CraftItemType));
        // Cells of an earlier request would otherwise stay above the new ones.
        view.LackingItems->Clear();
        for (const LackingItem& item : request.LackingItems) {
            ContainerItemView& cell = view.LackingItems->Create();
            cell.SetObjectType(item.Type);
            // With 2 owned and 5 required the cell reads 2/5, and just the owned number is
            // coloured.
            cell.TextCount->Value(
                Format("{0}/{1}", ColoredNumber(item.InventoryCount, Color{1, 0, 0, 1}, 25), item.RequiredCount));
            cell.SetSelect(false);
        }
        view.TextCoinsCount->Value(Format("{0}", request.CoinsPrice));
        view.TextItemCountForAds->Value(Pieces(request.AddedCountForAd));
        view.TextItemCountForCoins->Value(Pieces(request.TotalCraftCount()));
    }

    void OnAdComplete() override { AddItems(CompleteActionSourceType::Ads, true); }
    void OnAdClose() override { Leave(); }
    void OnAdForbidden() override { Leave(); }
    // Only a lost internet connection counts as a failure. After other errors, the craft starts as promised.
    void OnAdFail(bool networkOrHttpError) override {
        // This path passes no callback, so it does not ask for the window to close. After a lost
        // connection the request stays stored, and the player can choose again.
        if (!networkOrHttpError) AddItems(CompleteActionSourceType::Ads, false);
    }
    void OnAdFailToPlay(bool networkOrHttpError) override { OnAdFail(networkOrHttpError); }

private:
    void AddItems(CompleteActionSourceType source, bool close) {
        // The request is empty before the first Open and after Leave, and it is dereferenced
        // below.
        if (!request_) return Log::Info("[FrictionlessCraftViewController] craft request is null");
        std::function<void()> complete;
        // Closing is handed over with the action instead of being done here. Without close, the
        // function stays empty.
        if (close) complete = [this] { CloseWindow(bus_, EWindowLayer::Local); };
        craftStationAction_.CreateEntity().AddFrictionlessCraft(*request_, source, complete);
    }
    void Leave() {
        // Dropped before the window closes, so that a late answer from the video service finds no
        // request and adds nothing.
        request_.reset();
        CloseWindow(bus_, EWindowLayer::Local);
    }

    CraftStationActionContext& craftStationAction_ = Need();
    IIconsDatabase& icons_ = Need();
    IRewardVideoService& videos_ = Need();
    SignalBus& bus_ = Need();
    std::optional<FrictionlessCraftRequest> request_;
    Subscriptions subscriptions_;
};
REGISTER_UI(FrictionlessCraftViewController)

} // namespace

struct FrictionlessCraftWindow final : WindowBase, IPopUp {
    FrictionlessCraftWindow() : WindowBase("FrictionlessCraft", {"FrictionlessCraftViewController"}) {}
};
REGISTER_UI(FrictionlessCraftWindow)
