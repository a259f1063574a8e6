// The inventory, and the screen after a death.

#include "scenarios/harness/match_play.h"

#include "model/attribute.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "ui/hud/interact_view.h"
#include "ui/items/player_panels.h"

namespace {

// Both tests load the test location and compare what the screen shows with the entities behind it.
class PlayerScreensScenario : public PlayTest {};

TEST_F(PlayerScreensScenario, TheInventoryShowsWhatThePlayerCarries) {
    Load("TestLocation");
    Press("[InteractView] Button - Inventory");
    InventoryView& inventory = AssertUiViewActive<InventoryView>();
    auto& slots = *inventory.linkableContainerItems;
    // An empty slot reports a default uid, so only slots linked to an item are counted.
    size_t filled = std::ranges::count_if(slots, [](auto* slot) { return slot->EntityUid() != Uid(); });
    auto& world = Contexts::sharedInstance();
    EXPECT_EQ(filled,
              world.containerItem().GetEntitiesWithInContainer(world.container().inventoryEntity()->uid()).Count());
    // Without this, an empty bag and an empty window would agree and prove nothing.
    EXPECT_GT(filled, 0u);
    Picture("inventory");
}

TEST_F(PlayerScreensScenario, ADeadPlayerIsToldSoAndComesBackToLife) {
    Load("TestLocation");
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(0);
    WaitUntil([&] { return Player().isPlayerDead(); }, 30, "death");
    ObjectActive("GameEndedOnlyLabelView");
    Picture("game_ended");
    // The new life must begin within 4.5 s of the picture. Only then must the HUD be back and the
    // label gone.
    WaitUntil([&] { return !Player().isPlayerDead(); }, 4.5f, "the player's next life");
    AssertUiViewActive<InteractView>();
    ObjectInactive("GameEndedOnlyLabelView");
}

} // namespace
