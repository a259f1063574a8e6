/*
 * Shows one hint at a time for a few seconds and carries out its action if the player accepts it.
 * `DisplayHint` fills the view and puts the timers and the click into `shown_`, which `Reset`
 * clears when it hides the hint. `Accept` keeps the hint in `accepted_` and then runs it at once,
 * after a video or after a payment. All three ways end in `Execute`, which takes the hint out of
 * `accepted_`, so one acceptance runs the action at most once.
 */
#include "ui/hud/hint.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "engine/windows/window.h"
#include "items/icons.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/virtual_balance_source.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/screen/news.h"
#include "model/screen/progress_windows.h"
#include "model/signals/prompts.h"
#include "services/ads/ads_service.h"
#include "world/game_extensions.h"
#include "world/tutorial_info.h"

struct FrictionlessIapPurchaseWindow;

void HintView::StandAbove(bool speech) {
    constexpr float height = 300;
    // Counts from the saved place and not from the current position, because this is called every
    // frame and the offset would otherwise add up. A hint at y = 100 stands at 400 during speech
    // and returns to 100.
    Rectangle().AnchoredPosition(place_ + Vector2{0, speech ? height : 0});
}

namespace {

/// A new hint replaces the previous one. Hints that come while the HUD is covered are lost.
class HintViewController final : public Extends<UiController<HintView>, ITutorialRelatedObject>, public IStateListener {
public:
    // Only stops new hints. One that is already on the screen stays until its time is over.
    void HandleStartTutorial() override { activated_ = false; }
    void HandleCompleteTutorial() override { activated_ = true; }

    // Only a lost internet connection counts as a failure. After other errors the player gets what was promised.
    void OnAdFail(bool networkOrHttpError) override { Execute(networkOrHttpError); }
    void OnAdFailToPlay(bool networkOrHttpError) override { Execute(networkOrHttpError); }
    // `Reset` leaves `accepted_` alone, so the player still gets the reward if the ad reports its
    // completion after it was closed.
    void OnAdClose() override { Reset(); }
    void OnAdForbidden() override { Reset(); }
    void OnAdComplete() override { Execute(false); }

protected:
    void OnShow() override {
        Reset();
        hints_ = bus_.Subscribe<SignalDisplayHint>([this](const SignalDisplayHint& hint) {
            if (activated_) DisplayHint(hint);
        });
        Log::Info("[HintViewController] OnShow");
    }
    void OnHide() override {
        Reset();
        hints_.End();
        Log::Info("[HintViewController] OnHide");
    }

private:
    static constexpr float CancelDelayS = 5;

    void Reset() {
        View().Canvas->Show(false);
        shown_.Clear();
    }

    void DisplayHint(const SignalDisplayHint& hint) {
        // Returns before `shown_` is cleared, so the previous hint stays if there is no video for
        // the new one.
        if (hint.CompleteActionSourceType == CompleteActionSourceType::Ads && !videos_.Exist()) return;
        HintView& view = View();
        // Without this, the old timer would hide the new hint too early: if hints come at 0 s and
        // 3 s, the second would vanish at 5 s instead of 8 s.
        shown_.Clear();
        shown_ += timers_.After(CancelDelayS, [this] { Reset(); });
        shown_ += timers_.Every(
            1,
            [this, until = clock_.Time() + CancelDelayS] {
                // Checked every frame, because speech can begin or the player can go down while
                // the hint is shown. The time runs on while the hint is hidden.
                Stand();
                // With 2 of the 5 seconds left, the amount is 0.4. The lower limit keeps it from
                // going below 0 if a frame comes after the end.
                View().TimeLeft->Amount(std::max(until - clock_.Time(), 0.f) / CancelDelayS);
            },
            TimeIn::Frames);
        if (hint.ExecuteAction) shown_ += view.ButtonAccept->onClick.Add([this, hint] { Accept(hint); });

        bool forCoins = hint.CompleteActionSourceType == CompleteActionSourceType::Coins;
        view.Message->Value(hint.Message);
        view.ButtonText->Value(hint.ButtonText);
        view.ButtonAccept->GetObject().SetActive(hint.ExecuteAction != nullptr);
        view.Price->SetActive(hint.CompleteActionSourceType.has_value());
        view.ImageVideo->GetObject().SetActive(hint.CompleteActionSourceType == CompleteActionSourceType::Ads);
        view.ImageCoins->GetObject().SetActive(forCoins);
        view.TextCoinPrice->GetObject().SetActive(forCoins);
        view.TextCoinPrice->Value(Format("{0}", hint.CoinPrice));
        bool isThing = hint.ObjectType != EObjectType::None;
        view.ImageIcon->Sprite(isThing ? icons_.GetIconObject(hint.ObjectType) : hint.Icon);
        // Set in both cases, so that the `IconColor` of an earlier hint doesn't stay on the icon
        // of an object.
        view.ImageIcon->Color(isThing ? Color() : hint.IconColor);
        view.Left->SetActive(isThing || hint.Icon);
        Stand();
    }
    /// Hidden while the player is down, because accepting a hint can open a window.
    void Stand() {
        View().StandAbove(news_.IsShown(ENews::Speech));
        View().Canvas->Show(!Lies(*game_.playerEntity()));
    }

    void Accept(SignalDisplayHint hint) { // a copy, because the subscription that holds it ends here
        // Must be set before the ad or the payment starts, because `Execute` gets no hint passed
        // and looks only here.
        accepted_ = hint;
        Reset();
        std::string place = "Hint_" + NameOf(hint.Type);
        if (hint.CompleteActionSourceType == CompleteActionSourceType::Ads)
            videos_.Show(AdRequest::Create(place, this));
        else if (hint.CompleteActionSourceType == CompleteActionSourceType::Coins) AcceptForCoins(hint, place);
        else Execute(false);
    }

    void AcceptForCoins(const SignalDisplayHint& hint, const std::string& place) {
        // Can run long after this method has returned, so it holds copies of the place and price.
        // Coins are taken only if `Execute` ran the action. A second call finds `accepted_` empty
        // and costs nothing.
        auto pay = [this, place, price = hint.CoinPrice](int) {
            if (Execute(false))
                attributeAction_.CreateEntity().AddChangeCoins({place, ""}, attribute_.playerEntity()->uid(), -price);
        };
        // With a price of 30, a player with 30 coins pays at once. One with 20 gets the shop,
        // which receives `pay` as its callback.
        if (attribute_.playerEntity()->coins() >= hint.CoinPrice) return pay(0);
        if (!shop_) return;
        OpenWindow<FrictionlessIapPurchaseWindow>(bus_, EWindowLayer::Local);
        shop_->Open(pay, {.rewardType = ERewardType::Coins, .amount = hint.CoinPrice}, {hint.IapSourceType});
    }

    /// Returns whether the action was done.
    bool Execute(bool error) {
        std::optional<SignalDisplayHint> hint;
        if (!error) hint = std::exchange(accepted_, std::nullopt); // only once, even if the ad reports its end twice
        if (hint) {
            // `ExecuteAction` is set here, because `DisplayHint` connects the button only for
            // hints that have one.
            hint->ExecuteAction();
            bus_.Fire(SignalAcceptHint{hint->Type});
        }
        Reset();
        return hint.has_value();
    }

    GameContext& game_ = Need();
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    IFrictionlessIapPurchaseViewController* shop_ = Need(); // if null, a player with too few coins cannot accept
    IRewardVideoService& videos_ = Need();
    IIconsDatabase& icons_ = Need();
    INews& news_ = Need();
    SignalBus& bus_ = Need();
    Timers& timers_ = Need();
    const Clock& clock_ = Need();
    Subscription hints_;
    Subscriptions shown_; // ends with the hint
    std::optional<SignalDisplayHint> accepted_;
    bool activated_ = true;
};
REGISTER_UI(HintViewController)

} // namespace

REGISTER_COMPONENT(HintView)
