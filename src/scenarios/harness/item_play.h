// Making, mending and fitting things, as a player does it: through the windows of his own things.
#pragma once

#include "persistence/tables/items.h"
#include "persistence/tables/tables.h"
#include "scenarios/harness/play_test.h"

class IItemSlot;
class ContainerItemLinkableItemSlot;

class ItemPlayTest : public PlayTest {
protected:
    /// A new player who carries this; what can be worn he wears.
    static void StartWith(std::vector<ItemVo> items);
    /// "Craft/Blueprint/EmptyInventory_DefaultItemsBase" in place of the game's own table.
    template <class TTable>
    std::shared_ptr<TTable> UseTable(const std::string& name) {
        auto table = Tables::Load<TTable>(Game().engine.resources, "BaseGameLoop/" + name);
        ResourceSubstitute::ReplaceSubstitute<TTable>(table);
        return table;
    }

    // --- what he has ---

    void GiveItem(EObjectType type, int count);

    // --- his windows ---

    void OpenCraft();
    void SelectRecipe(EObjectType type);
    void OpenEquipmentFromFastMenu();
    void OpenBlueprintsFromFastMenu();
    void ShowInventoryItemInfo(EObjectType type);
    void ShowEquipmentItemInfo(EObjectType type);

private:
    void Tap(const ContainerItemLinkableItemSlot* slot);
};
