// Crafting, repairing and equipping through the windows of the player's own items.
#pragma once

#include "model/records/constructions_map.h"
#include "model/records/items.h"
#include "model/tables/tables.h"
#include "scenarios/harness/match_play.h"
#include "ui/items/player_panels.h"

class ItemPlayTest : public PlayTest {
protected:
    /// Starts as a new player with these items. What can be worn is worn.
    static void StartWith(std::vector<ItemVo> items);
    /// Replaces the items that the fixture gave the player.
    static void CarryAtStart(std::vector<ItemVo> items);
    /// Loads a table such as "Craft/Blueprint/EmptyInventory_DefaultItemsBase" in place of the game's own.
    template <class TTable>
    std::shared_ptr<TTable> UseTable(const std::string& name) {
        auto table = Tables::Load<TTable>(Game().engine.resources, "BaseGameLoop/" + name);
        ResourceSubstitute::ReplaceSubstitute<TTable>(table);
        return table;
    }

    /// Sets the number of cells at the start, how many can be added, and the price of each added cell in coins.
    static void UseInventory(int startCapacity, int maxExpandSlots, int priceForExpandOneSlot);

    /// Puts a construction into the current location, as if the player had built it earlier.
    void HasBuilt(EObjectType type, const ConstructionPlace& place);

    // --- items ---

    void GiveItem(EObjectType type, int count);
    static Uid Inventory();
    static Entities<ContainerItemEntity> ItemsIn(Uid container);

    // --- windows ---

    // Buttons for crafting by hand.
    static constexpr auto Start = "[BlueprintCraftStartView] - ButtonStart",
                          ForCoins = "[FrictionlessCraftView] Button - AddResourcesForCoins",
                          ForAd = "[FrictionlessCraftView] Button - AddResourcesForAd";

    void OpenCraft();
    void SelectRecipe(EObjectType type);
    void OpenEquipmentFromFastMenu();
    void OpenBlueprintsFromFastMenu();
    void ShowInventoryItemInfo(EObjectType type);
    void ShowEquipmentItemInfo(EObjectType type);
    ContainerItemLinkableItemSlot& EquipmentSlot(EObjectType type);
    void DragItem(ContainerItemLinkableItemSlot& from, ContainerItemLinkableItemSlot& to);
    template <class TView>
    ContainerItemLinkableItemSlot& Cell(int cell) {
        auto& cells = *AssertUiViewActive<TView>().linkableContainerItems;
        if (cell >= cells.Count()) Fail(Format("There are {0} cells, not {1}", cells.Count(), cell));
        return cells[cell];
    }

    // --- adding cells ---

    /// Counts the cells that can be used, without the one that shows a plus.
    template <class TView>
    int Slots() {
        auto cells = ExpandableCells<TView>();
        return static_cast<int>(std::ranges::count_if(cells, [](auto* cell) { return cell->InventorySlot; }));
    }
    template <class TView>
    bool CanExpand() {
        return PlusOf<TView>();
    }
    template <class TView>
    void ExpandContainer() {
        auto* plus = PlusOf<TView>();
        if (!plus) Fail("No cell can be added");
        Tap(plus);
    }

    void Tap(const ContainerItemLinkableItemSlot* slot);

private:
    template <class TView>
    std::vector<ContainerItemExpandableSlot*> ExpandableCells() {
        return AssertUiViewActive<TView>().GetObject().template GetAllInChildren<ContainerItemExpandableSlot>();
    }
    template <class TView>
    ContainerItemExpandableSlot* PlusOf() {
        for (auto* cell : ExpandableCells<TView>())
            if (cell->IsPlus()) return cell;
        return nullptr;
    }
};
