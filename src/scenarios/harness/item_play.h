// Making, mending and fitting things, as a player does it: through the windows of his own things.
#pragma once

#include "model/records/constructions_map.h"
#include "model/records/items.h"
#include "model/tables/tables.h"
#include "scenarios/harness/match_play.h"
#include "ui/items/player_panels.h"

class ItemPlayTest : public PlayTest {
protected:
    /// A new player who carries this; what can be worn he wears.
    static void StartWith(std::vector<ItemVo> items);
    /// Instead of what the fixture gave him.
    static void CarryAtStart(std::vector<ItemVo> items);
    /// "Craft/Blueprint/EmptyInventory_DefaultItemsBase" in place of the game's own table.
    template <class TTable>
    std::shared_ptr<TTable> UseTable(const std::string& name) {
        auto table = Tables::Load<TTable>(Game().engine.resources, "BaseGameLoop/" + name);
        ResourceSubstitute::ReplaceSubstitute<TTable>(table);
        return table;
    }

    /// The inventory of the scenario: how many cells, how many more, and the coins for each of these.
    static void UseInventory(int startCapacity, int maxExpandSlots, int priceForExpandOneSlot);

    /// On the ground of the place that is up, before he came.
    void HasBuilt(EObjectType type, const ConstructionPlace& place);

    // --- what he has ---

    void GiveItem(EObjectType type, int count);
    static Uid Inventory();
    static Entities<ContainerItemEntity> ItemsIn(Uid container);

    // --- his windows ---

    void OpenCraft();
    void SelectRecipe(EObjectType type);
    void OpenEquipmentFromFastMenu();
    void OpenBlueprintsFromFastMenu();
    void ShowInventoryItemInfo(EObjectType type);
    void ShowEquipmentItemInfo(EObjectType type);
    ContainerItemLinkableItemSlot& EquipmentSlot(EObjectType type);
    /// With a finger.
    void DragItem(ContainerItemLinkableItemSlot& from, ContainerItemLinkableItemSlot& to);
    template <class TView>
    ContainerItemLinkableItemSlot& Cell(int cell) {
        auto& cells = *AssertUiViewActive<TView>().linkableContainerItems;
        if (cell >= cells.Count()) Fail(Format("There are {0} cells, not {1}", cells.Count(), cell));
        return cells[cell];
    }

    // --- room for more ---

    /// Cells that can be used; the one with the plus is none of them.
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
        if (!plus) Fail("It cannot grow");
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
