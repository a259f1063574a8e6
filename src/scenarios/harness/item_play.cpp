#include "scenarios/harness/item_play.h"

#include "inventory/commands/container_actions.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "scenarios/harness/doubles.h"
#include "ui/hud/interact_view.h"
#include "ui/items/blueprints.h"
#include "ui/items/player_panels.h"

void ItemPlayTest::StartWith(std::vector<ItemVo> items) {
    StartAfresh();
    ResourceSubstitute::ReplaceSubstitute<IDefaultItemsBase>(std::make_shared<Mock::DefaultItemBase>(std::move(items)));
}

void ItemPlayTest::GiveItem(EObjectType type, int count) {
    auto& world = Contexts::sharedInstance();
    ContainerActionExtensions::CreateAddItemInContainer(world.containerAction(),
                                                        {.ObjectType = type, .Count = count, .ContainerUid = world.container().inventoryEntity()->uid().Value});
}

void ItemPlayTest::OpenCraft() {
    Step step(*this, "OpenCraft");
    Click(*AssertUiViewActive<InteractView>().ButtonCraft);
}
void ItemPlayTest::SelectRecipe(EObjectType type) {
    Step step(*this, Format("SelectRecipe({0})", type));
    for (auto* recipe : *AssertUiViewActive<BlueprintCraftContainerView>().SlotsCollection) {
        if (recipe->ObjectType != type) continue;
        PointerEvent event;
        SendPointer(recipe->BackgroundImage->GetObject(), EPointerEvent::Click, event);
        return Pause(0.5f);
    }
    Fail("There is no such recipe");
}
void ItemPlayTest::OpenEquipmentFromFastMenu() { Click(*AssertUiViewActive<FastMenuView>().toggleEquipment->button); }
void ItemPlayTest::OpenBlueprintsFromFastMenu() { Click(*AssertUiViewActive<FastMenuView>().toggleBlueprints->button); }

void ItemPlayTest::ShowInventoryItemInfo(EObjectType type) {
    Step step(*this, Format("ShowInventoryItemInfo({0})", type));
    Tap(AssertUiViewActive<InventoryView>().GetSlotOfType(type));
}
void ItemPlayTest::ShowEquipmentItemInfo(EObjectType type) {
    Step step(*this, Format("ShowEquipmentItemInfo({0})", type));
    auto& slots = *AssertUiViewActive<EquipmentView>().linkableContainerItems;
    auto slot = std::find_if(slots.begin(), slots.end(), [&](auto& slot) { return slot->ObjectType() == type; });
    Tap(slot == slots.end() ? nullptr : slot->Get());
}
void ItemPlayTest::Tap(const ContainerItemLinkableItemSlot* slot) {
    if (!slot) Fail("It is not there");
    PlayTest::Tap(slot->BackgroundImage->GetObject());
    Pause(1);
}
