// More room for coins: what can be done at once asks for its price first.

#include "scenarios/harness/item_play.h"

#include "model/components/standard.h"
#include "model/container.h"
#include "ui/items/player_panels.h"
#include "ui/popups/pay_for_action.h"

namespace {

class PayForActionTest : public ItemPlayTest {
protected:
    void SubstituteResources() override { StartWith({}); }
};

TEST_F(PayForActionTest, OneMoreSlotForCoins) {
    Load("TestLocation");
    SetPlayerCoins(100);
    OpenInventory();
    ContainerEntity& inventory = *Contexts::sharedInstance().container().inventoryEntity();
    // The number is copied, because the entity is read again after the purchase and has to show
    // one more.
    int capacity = inventory.capacity().Value;
    PointerEvent event;
    // Slots count from 0, so the index equal to the capacity is the first slot beyond it: with
    // room for 10 items, slots 0 to 9 are usable and slot 10 is pressed. The view therefore has to
    // contain more slots than the capacity.
    SendPointer((*AssertUiViewActive<InventoryView>().linkableContainerItems)[capacity].BackgroundImage->GetObject(), EPointerEvent::Down, event);
    Pause(1);
    Picture("pay_for_action");
    Click(*AssertUiViewActive<VideoAdOrCoinsView>().CoinsButton);
    AssertUiViewInactive<VideoAdOrCoinsView>();
    EXPECT_EQ(inventory.capacity().Value, capacity + 1);
    EXPECT_LT(Coins(), 100);
}

} // namespace
