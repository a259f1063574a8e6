/*
 * Sets up a small world for item tests: tables from inline text, then services and signals, then a
 * player with an inventory and equipment. Put and Backpack place items directly, without commands,
 * so a test can start from any state. In and Coins turn the outcome into short text that can be
 * compared in one line.
 */
#include "items/item_harness.h"

#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/container_action.h"
#include "model/game.h"

ItemWorld::ItemWorld(std::vector<std::string_view> systems) : SystemHarness(std::move(systems)) {
    // The fifth value of a row is the stack size, on which the slots expected in the tests depend:
    // wood stacks to 10, nails to 100 and a rifle not at all. Changing one moves the expected
    // results.
    Table<IObjectsSettingBase>(R"({ "objectSettings": [
        ["Wood", "Resource", "None", 1, 10, 0, []],       ["Nail", "Resource", "None", 2, 100, 0, []],
        ["Stone", "Resource", "None", 3, 10, 0, []],      ["Coin", "Item", "None", 1, 1000, 0, []],
        ["Note", "Item", "None", 0, 5, 0, []],            ["DropContainerKey", "Item", "None", 5, 3, 0, []],
        ["Apple", "Consumable", "None", 1, 10, 0, []],    ["Axe", "Tool", "None", 20, 5, 100, []],
        ["Ak47", "Item", "Weapon", 50, 1, 100, []],       ["BaseballBat", "Item", "Weapon", 10, 3, 50, []],
        ["FootballHelmet", "Item", "Head", 10, 1, 40, []], ["TouristBackpack", "Item", "Backpack", 30, 1, 0, []],
        ["Silencer", "Item", "None", 8, 1, 0, []],        ["Laser", "Item", "None", 8, 1, 0, []],
        ["Workbench", "Station", "None", 40, 1, 0, []],   ["Chest", "Station", "None", 25, 1, 0, []],
        ["WoodenFloor", "Structure", "None", 6, 20, 0, []], ["WoodenWall", "Structure", "None", 6, 20, 0, []],
        ["Ladder", "Structure", "None", 6, 20, 0, []],    ["IncreasedDurability", "Item", "None", 8, 1, 0, []],
        ["DropContainer", "Container", "None", 0, 1, 0, []] ] })");
    Table<IConsumableObjectsBase>(R"({ "consumableSettings": [["Apple", 0, 15, 5, 0]] })");
    Table<IStationsSettingBase>(R"({ "stationSettings": [["Workbench", "BasicWorkbench"]] })");
    Table<IWeaponBase>(
        R"({ "weapons": [["Ak47", "Range", [10, 20], 50, 1, 0, 1, 2, 0.1], ["BaseballBat", "Melee", [5, 6], 2, 1, 0, 1, 2, 0.1]] })");
    Table<IWeaponAvailableModuleBase>(
        R"({ "values": [["Ak47", ["Silencer", "Brake", "Laser", "IncreasedDurability"]]] })");
    Table<IWeaponModuleBase>(R"({ "modules": [
        ["Silencer", "Silencer", "Muzzle", [["MaxDamage", -2]]], ["Brake", "Brake", "Muzzle", [["MinDamage", 3]]],
        ["Laser", "Laser", "MultipleAllowed", [["CriticalDamageChance", 0.05]]],
        ["IncreasedDurability", "IncreasedDurability", "Handle", [["Durability", 50]]] ] })");
    Table<IImprovementBase>(R"({ "improvementSettings": [["Ak47", [
        [[["Wood", 2]], "CritChance", 5], [[["Stone", 3]], "Durability", 12.5], [[["Nail", 1]], "Durability", 13.5]]]] })");

    container->BindInterfacesTo<ContainerItemFactory>().AsSingle();
    container->BindInterfacesTo<AddItemProcessorChainFactory>().AsSingle();
    container->BindInterfacesTo<ContainerService>().AsSingle();
    // The services get the same bus that the tests subscribe to, so a test hears what they send.
    container->Bind<SignalBus>().FromInstance(bus);
    container->Bind<ILocationViewHolder>().FromInstance(noLocation_);
    // A test listens just to the signals it checks, so these may be sent without a subscriber.
    DeclareSignals<SignalAlert, SignalTakeCraftedItem, SignalEquipItem, SignalDisplayHint,
                   SignalTakeAllItemsFromContainer, SignalItemRepaired, SignalItemImproved,
                   SignalCannotExpandDuringCraft, SignalStationUpgraded, SignalNoRoom>(*container,
                                                                                       {.subscriberNeeded = false});
    // Stands apart from the others because it is declared with an id, the window layer.
    DeclareSignals<SignalOpenWindow>(*container, {.id = EWindowLayer::Project, .subscriberNeeded = false});

    // The player consists of two entities in different contexts, joined by the same uid and both
    // marked as player.
    GameEntity& game = contexts.game().CreateEntity();
    game.AddUid(player);
    game.isPlayer(true);
    AttributeEntity& attributes = contexts.attribute().CreateEntity();
    attributes.AddUid(player);
    attributes.isPlayer(true);
    // The balance exists from the start, so a test can read 0 before coins are added.
    attributes.AddCoins(0);
    // The inventory starts with four slots, 0 to 3, which the tests fill when they need a full
    // one.
    inventory = ContainerExtensions::CreateInventory(contexts.container(), player, {4, 3, 50}).uid();
    ContainerEntity& worn = ContainerExtensions::CreateEquipment(contexts.container(), player);
    // Seven slots include number 4, where Backpack puts its item.
    worn.AddCapacity(7);
    equipment = worn.uid();
}

ItemWorld::~ItemWorld() = default;

// The item comes from the factory and so has the state that the factory gives its type. Nothing
// here checks that the slot is free, that the count fits into a stack or that the container
// exists; the caller sees to that.
ContainerItemEntity& ItemWorld::Put(EObjectType type, int count, Uid in, int slot) {
    ContainerItemEntity& item = Service<IContainerItemFactory>().Create(type);
    item.AddCount(count);
    item.AddInContainer(in);
    item.AddIndex(slot);
    return item;
}

// The returned uid stands for both the worn item and the container inside it, so it serves as the
// target of Put, In or a move. The slot is fixed, so call this once for each world.
Uid ItemWorld::Backpack(int capacity) {
    ContainerItemEntity& item = Put(EObjectType::TouristBackpack, 1, equipment, 4);
    ContainerExtensions::CreateBackpack(contexts.container(), item.uid()).AddCapacity(capacity);
    return item.uid();
}

std::string ItemWorld::In(Uid uid) {
    // Sorts by slot, so the text does not depend on the order in which the context yields the
    // items.
    std::map<int, std::string> slots;
    for (const ContainerItemEntity* item : contexts.containerItem().GetEntitiesWithInContainer(uid))
        slots[item->index()] += Format("{0}: {1} {2}", item->index(), item->count(), item->objectType());
    std::string text;
    for (auto& [slot, item] : slots) text += (text.empty() ? "" : ", ") + item;
    // Empty for a container without items and for a uid that no container has.
    return text;
}

// Lists the pending changes and not the balance, so it suits worlds in which no system uses up
// these actions. An entry reads "250 AddToInventory Loot;": the amount, the source and its
// argument.
std::string ItemWorld::Coins() {
    std::string text;
    for (const AttributeActionEntity* action :
         contexts.attributeAction().GetGroup(AttributeActionMatcher::ChangeCoins())) {
        auto& change = action->changeCoins();
        text += Format("{0} {1} {2};", change.Delta, change.Source.Name, change.Source.Argument);
    }
    return text;
}
