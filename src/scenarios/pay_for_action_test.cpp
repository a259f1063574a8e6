// More room for coins: what can be done at once asks for its price first.

#include "scenarios/harness/item_play.h"

#include "model/components/standard.h"
#include "model/attribute.h"
#include "model/container.h"
#include "model/signals/execute_action.h"
#include "ui/items/player_panels.h"
#include "ui/popups/pay_for_action.h"
#include "ui/popups/popups.h"

namespace {

class PayForActionTest : public ItemPlayTest {
protected:
    void SubstituteResources() override { StartWith({}); }

    /// Asks for a payment as the rules of play do.
    template <class TSignal>
    void Ask(TSignal signal, const std::string& window) {
        signal.Message = "Open it at once?";
        signal.ExecuteAction = [this](CompleteActionSourceType source) { paidWith_ += NameOf(source) + " "; };
        SignalBus& bus = SceneServices().Resolve<SignalBus>();
        bus.Fire(signal);
        OpenWindow(bus, window, EWindowLayer::Local);
        Pause(0.5f);
        Picture("pay_" + window);
    }
    std::string paidWith_;
};

TEST_F(PayForActionTest, OneMoreSlotForCoins) {
    Load("TestLocation");
    SetPlayerCoins(100);
    OpenInventory();
    ContainerEntity& inventory = *Contexts::sharedInstance().container().inventoryEntity();
    int capacity = inventory.capacity().Value;
    PointerEvent event;
    SendPointer((*AssertUiViewActive<InventoryView>().linkableContainerItems)[capacity].BackgroundImage->GetObject(), EPointerEvent::Down, event);
    Pause(1);
    Picture("pay_for_action");
    Click(*AssertUiViewActive<VideoAdOrCoinsView>().CoinsButton);
    AssertUiViewInactive<VideoAdOrCoinsView>();
    EXPECT_EQ(inventory.capacity().Value, capacity + 1);
    EXPECT_LT(Coins(), 100);
}

TEST_F(PayForActionTest, EveryWayToPay) {
    Load("TestLocation");
    AttributeEntity& player = *Contexts::sharedInstance().attribute().playerEntity();
    SetPlayerCoins(100);
    player.ReplaceSurvivalPoints(60);

    Ask(SignalActionForCoins{.Coins = 30}, "ActionForCoins");
    Click(*AssertUiViewActive<ActionForCoinsView>().CoinsButton);
    AssertUiViewInactive<ActionForCoinsView>();
    EXPECT_EQ(Coins(), 70);

    Ask(SignalActionForSurvivalPoints{.SurvivalPoints = 50}, "ActionForSurvivalPoints");
    Click(*AssertUiViewActive<ActionForSurvivalPointsView>().SurvivalPointsButton);
    AssertUiViewInactive<ActionForSurvivalPointsView>();
    EXPECT_EQ(player.survivalPoints().Value, 10);

    Ask(SignalActionForAd{.AdPlace = "InventoryExpand"}, "ActionForAd");
    Click(*AssertUiViewActive<ActionForVideoView>().VideoAdButton);
    AssertUiViewInactive<ActionForVideoView>(10);
    LoadingEnds();

    Ask(SignalVideoAdOrCoins{.Coins = 5, .AdPlace = "InventoryExpand"}, "VideoAdOrCoins");
    Click(*AssertUiViewActive<VideoAdOrCoinsView>().VideoAdButton);
    AssertUiViewInactive<VideoAdOrCoinsView>(10);
    EXPECT_EQ(Coins(), 70);
    EXPECT_EQ(paidWith_, "Coins SurvivalPoints Ads Ads ");

    // Without keys he is told so, and can still pay otherwise.
    Ask(SignalKeysCoinsOrAds{.Keys = 2, .AdPlace = "InventoryExpand"}, "VideoAdOrKeys");
    auto& view = AssertUiViewActive<KeysCoinsOrAdsView>();
    Click(*view.KeysButton);
    EXPECT_EQ(AssertUiViewActive<AlertView>(true).Message->Value(), "Not enough keys");
    Picture("alert");
    Click(*AssertUiViewActive<AlertView>(true).CloseButton);
    GiveItem(EObjectType::DropContainerKey, 3);
    Pause(0.5f);
    Click(*view.KeysButton);
    AssertUiViewInactive<KeysCoinsOrAdsView>();
    OpenInventory();
    InventoryHasItem(0, EObjectType::DropContainerKey, 1);
    EXPECT_EQ(paidWith_, "Coins SurvivalPoints Ads Ads Keys ");
}

} // namespace
