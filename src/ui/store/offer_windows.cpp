/*
 * Runs two offers of bundled rewards, one bought with money and one earned by watching a video. In
 * both, Open stores the callbacks, lists the rewards and opens the window, and a button then
 * starts the purchase or the video. A purchase reports back through the callbacks given to
 * WindowPurchase, a video through the OnAd methods. The stored cancel callback is emptied before
 * it is called, because it may open the next offer through the same controller.
 */
#include "ui/store/offer_windows.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/time/timers.h"
#include "engine/windows/window.h"
#include "items/object_localizer.h"
#include "model/action.h"
#include "model/components/reward_vo.h"
#include "services/ads/ads_service.h"
#include "services/offers/start_offers.h"
#include "ui/missions/quest_elements.h"
#include "ui/store/window_purchase.h"

// The icon depends on the whole reward, the name only on its object type. An amount of 5 reads
// "+5".
void OfferItemView::Parametrize(const RewardVo& reward) {
    ImageIcon->Sprite(IconOf(reward, *icons_));
    TextCount->Value(Format("+{0}", reward.amount));
    TextItemName->Value(names_->GetLocalization(reward.objectType).title);
}

// The same collection serves one offer after another, so without Clear the rewards of the previous
// offer would stay in the list.
void ResourcesCollection::Show(const std::vector<RewardVo>& rewards) {
    Clear();
    for (const RewardVo& reward : rewards) Create(reward);
}

// Outside the unnamed namespace, because other files open these windows by their classes.

struct IapPurchaseResourceWindow final : WindowBase, IPopUp {
    // Names the purchase status controller too, so that progress and errors can appear together
    // with the offer.
    IapPurchaseResourceWindow()
        : WindowBase("IapPurchaseResource",
                     {"GameIapPurchaseStatusViewController", "IapPurchaseResourcesViewController"}) {}
};
REGISTER_UI(IapPurchaseResourceWindow)

struct ResourcesForVideoWindow final : WindowBase, IPopUp {
    ResourcesForVideoWindow() : WindowBase("IapPurchaseResource", {"ResourcesForVideoViewController"}) {}
};
REGISTER_UI(ResourcesForVideoWindow)

namespace {

class IapPurchaseResourcesViewController final
    : public Extends<UiController<IapPurchaseResourcesView>, IIapPurchaseResourcesViewController, IInitializable> {
public:
    void Initialize() override {
        // Hidden until Open has filled in the price and the rewards.
        View().Root->SetActive(false);
        for (Button* button : {View().CloseArea.Get(), View().CloseButton.Get()})
            pressed_ += button->onClick.Add([this] { Close(); });
        // Added once, but reads the product, sources and callback at the time of the click, so it
        // serves whichever offer Open stored last. The late callback keeps its own copy of
        // success, because another Open may replace the field before that purchase finishes.
        pressed_ += View().ButtonBuy->onClick.Add([this] {
            purchase_.Buy(product_, sources_, *View().Root,
                          {.bought = success_, .boughtTooLate = [this, success = success_] { OnceUp(success); }});
        });
    }

    // Overwrites the previous offer; callbacks still stored from it are dropped without being
    // called.
    void Open(EProductName product, std::function<void()> success, std::function<void()> cancel,
              std::vector<EIapSourceType> sources) override {
        product_ = product;
        success_ = std::move(success);
        cancel_ = std::move(cancel);
        sources_ = std::move(sources);
        StoreProductPtr sold = purchases_.GetProductByName(product);
        // The pointer is null when the store does not return the product, so it is tested before
        // the price text is read.
        View().PriceAndCurrency->Value(sold ? sold->priceText : "Error");
        if (const InAppProduct* row = catalogue_.GetProduct(product)) View().Resources->Show(row->rewards);
        View().Root->SetActive(true);
        OpenWindow<IapPurchaseResourceWindow>(bus_, EWindowLayer::Local);
    }

private:
    /// Runs `success` once the player is on their feet, because `success` shows messages and the next offer.
    void OnceUp(const std::function<void()>& success) {
        // Checks again at an interval of one frame. If the player is up at the third check, the
        // first two return without effect and the third ends the timer and calls success.
        waiting_ = timers_.Every(
            1,
            [this, success] {
                if (!purchase_.IsUp()) return;
                waiting_.End();
                success();
            },
            TimeIn::Frames);
    }
    // The window closes before cancel runs, or an offer opened by cancel would be closed at once.
    // The exchange makes a second click find no callback.
    void Close() {
        CloseWindow(bus_, EWindowLayer::Local);
        if (auto cancel = std::exchange(cancel_, nullptr)) cancel(); // `cancel` may open the next offer in this window
    }

    IPurchaseService& purchases_ = Need();
    IInAppDatabase& catalogue_ = Need();
    SignalBus& bus_ = Need();
    Timers& timers_ = Need();
    // Has to stay below purchases_ and bus_: members are initialised in order of declaration, and
    // this one uses both.
    WindowPurchase purchase_{*this, purchases_, bus_};
    EProductName product_{};
    std::function<void()> success_, cancel_;
    std::vector<EIapSourceType> sources_;
    Subscriptions pressed_;
    Subscription waiting_;
};
REGISTER_UI(IapPurchaseResourcesViewController)

class ResourcesForVideoViewController final
    : public Extends<UiController<ResourcesForVideoView>, IResourcesForVideoViewController, IInitializable>,
      public IStateListener {
public:
    void Initialize() override {
        for (Button* button : {View().CloseArea.Get(), View().CloseButton.Get()})
            pressed_ += button->onClick.Add([this] {
                CloseWindow(bus_, EWindowLayer::Local);
                Decline();
            });
        // The controller passes itself as the listener, so the outcome of the video arrives in the
        // OnAd methods below.
        pressed_ +=
            View().ButtonVideo->onClick.Add([this] { videos_.Show(AdRequest::Create("ResourcesForVideo", this)); });
    }

    // Keeps its own copy of the rewards. A list that is not empty also marks the offer as not yet
    // granted, which Grant relies on.
    void Open(const std::vector<RewardVo>& rewards, std::function<void()> success,
              std::function<void()> cancel) override {
        rewards_ = rewards;
        success_ = std::move(success);
        cancel_ = std::move(cancel);
        View().Resources->Show(rewards);
        // If the player has left the last video early, the next offer appears in the same window.
        if (!IsActive()) OpenWindow<ResourcesForVideoWindow>(bus_, EWindowLayer::Local);
    }

    // Only a lost internet connection counts as a failure. After other errors the player gets what was promised.
    void OnAdFail(bool networkOrHttpError) override {
        // After a network failure the window, rewards and callbacks all stay in place, so the
        // player can press the video button again.
        if (!networkOrHttpError) Grant();
    }
    void OnAdFailToPlay(bool networkOrHttpError) override { OnAdFail(networkOrHttpError); }
    void OnAdComplete() override { Grant(); }
    // Has no effect after a completed video, because Grant has already cleared the cancel
    // callback.
    void OnAdClose() override { Decline(); }
    void OnAdForbidden() override { Decline(); }

private:
    // Clears cancel_ before closing the window, so nothing that follows can decline an offer
    // already earned. The success callback runs last, when the claims exist and the fields are
    // empty, so it may call Open again.
    void Grant() {
        if (rewards_.empty()) return; // already given
        cancel_ = nullptr;
        CloseWindow(bus_, EWindowLayer::Local);
        // The loop runs over the moved-out list while rewards_ is already empty, so a repeated ad
        // event stops at the check above. Two rewards create two action entities, one claim each.
        for (const RewardVo& reward : std::exchange(rewards_, {}))
            action_.CreateEntity().AddClaimReward(reward, ERewardClaimSourceType::ResourcesForVideo);
        if (auto success = std::exchange(success_, nullptr)) success();
    }
    // Leaves the window open, because after an abandoned video the cancel callback may call Open,
    // which then reuses it. The close buttons therefore close the window themselves before they
    // come here.
    void Decline() {
        if (auto cancel = std::exchange(cancel_, nullptr)) cancel();
    }

    IRewardVideoService& videos_ = Need();
    ActionContext& action_ = Need();
    SignalBus& bus_ = Need();
    std::vector<RewardVo> rewards_;
    std::function<void()> success_, cancel_;
    Subscriptions pressed_;
};
REGISTER_UI(ResourcesForVideoViewController)

} // namespace

REGISTER_COMPONENT(OfferItemView)
REGISTER_COMPONENT(ResourcesCollection)
REGISTER_COMPONENT(IapPurchaseResourcesView)
REGISTER_COMPONENT(ResourcesForVideoView)
