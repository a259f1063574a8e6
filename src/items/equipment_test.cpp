/*
 * Drives wear, replacement, repair, improvement and weapon modules through a small item world and
 * checks the outcome after the systems have run. A typical test puts items into containers,
 * triggers a change, runs some frames, then compares the container contents as text and reads the
 * equip commands that are waiting. Replacement is tried from several places: the same stack, the
 * backpack, the inventory, and finally a free item offered through a hint whose action the test
 * calls itself. Frames matter, because systems produce the results, so a check made before them
 * would see the old state.
 */
#include "combat/weapon_modules.h"
#include "engine/container/named_services.h"
#include "items/container_actions.h"
#include "items/container_settings.h"
#include "items/item_harness.h"
#include "items/purse.h"
#include "items/upkeep.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/reward_vo.h"
#include "model/components/weapon_vo.h"
#include "model/container_action.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/signal.h"

#include <gmock/gmock.h>

using enum EObjectType;
using testing::ElementsAre;

namespace {

// The fixture collects equip commands instead of carrying them out, so tests see which item was
// asked for while the player's hands may still be empty. References to items stay useful only
// while the item exists, so tests don't touch a worn-out item again after the frames that remove
// it.
struct EquipmentTest : testing::Test {
    // Declared first because `contexts` and `player` are bound from it, and members are
    // initialised in the order of their declaration.
    ItemWorld world{{"move_items.cpp", "wear.cpp", "InitializeBackpackSystem", "InitializeQualitySystem",
                     "RemoveEquippedItemFromHandsByDisarmSystem", "AddItemInContainerSystem", "ChangeItemQualitySystem",
                     "EquippedRemovedContainerItemSystem", "EquipItemIntoEquipmentSlotSystem",
                     "EquippedAddedContainerItemSystem", "EquipNewItemAfterDestroyOldSystem",
                     "UnequipDestroyedItemSystem", "RemoveEquippedItemOrToolFromHandsByDestroySystem",
                     "WeaponItemToGameSystem"}};
    Contexts& contexts = world.contexts;
    GameEntity& player = *contexts.game().playerEntity();
    Purse purse;

    EquipmentTest() {
        Container& container = *world.container;
        // Gives the backpack six slots, 0 to 5. The tests on capacity and removed slots depend on
        // this number.
        world.Table<IBackpackBase>(R"({ "backpacks": [["TouristBackpack", 6]] })");
        // One repair of the rifle takes 2 Wood and 1 Nail, which the repair test subtracts from
        // what the player carries.
        world.Table<IRepairBase>(R"({ "repairSettings": [["Ak47", [["Wood", 2], ["Nail", 1]]]] })");
        world.Table<ITransactionBase>(R"({ "uninstallWeaponModuleCost": 7 })");
        world.Table<IWeaponModuleReceiptBase>(
            R"({ "receipts": [["Silencer", [["Nail", 4]]], ["Brake", [["Nail", 5]]]] })");
        // Binds the fixture's own object rather than a new one, so a test can read in `purse.paid`
        // what the services charged.
        container.Bind<ITransactionService>().FromInstance(purse);
        container.BindInterfacesTo<RepairService>().AsSingle();
        container.BindInterfacesTo<ImprovementService>().AsSingle();
        container.BindInterfacesTo<ImprovementBonusService>().AsSingle();
        container.BindInterfacesTo<WeaponRecalculateService>().AsSingle();
        container.BindInterfacesTo<WeaponModuleEffectService>().AsSingle();
        container.BindInterfacesTo<WeaponCharacteristicsService>().AsSingle();
        container.BindInterfacesTo<WeaponModuleService>().AsSingle();
        BindServices(container, {"WeaponsWorkbenchStageHolder", "WeaponsWorkbenchStageService"});
        // Lets the systems run before the test body puts its first items into the world.
        world.Frames();
    }

    /// Creates an item that is worn and in the player's hands.
    ContainerItemEntity& InHands(EObjectType type, int count, Uid container, int slot) {
        ContainerItemEntity& item = world.Put(type, count, container, slot);
        item.AddOwner(world.player);
        // The hands refer to the item by uid, so the item has to exist before this call.
        player.ReplaceItemInHands(item.uid());
        world.Frames();
        Equipped(); // clears the command from its arrival
        return item;
    }
    /// Returns the items that were to be put on since the last call.
    std::vector<Uid> Equipped() {
        std::vector<Uid> items;
        for (ActionEntity* command : contexts.action().GetGroup(ActionMatcher::EquipItem()).GetEntities()) {
            items.push_back(command->equipItem().ItemUid);
            // Reading a command also removes it, so a second call without new frames returns an
            // empty list. Tests use this both to check commands and to forget earlier ones.
            command->Destroy();
        }
        return items;
    }
    // The delta is added to the durability, so wear is negative: a bat at 50 with -30 ends at 20.
    // Frames have to run before the new value is checked.
    void Wear(const ContainerItemEntity& item, float delta) {
        ContainerActionExtensions::ChangeItemDurability(contexts.containerAction(), item.uid(), delta);
    }
    const WeaponVo& StatsOf(const ContainerItemEntity& item) { return item.weapon(); }
};

} // namespace

// Being worn follows from the container an item lies in: moving the helmet into the equipment and
// out again is enough, with no other call.
TEST_F(EquipmentTest, ItemsInTheEquipmentAreWorn) {
    auto& helmet = world.Put(FootballHelmet, 1, world.inventory, 0);
    auto& backpack = world.Put(TouristBackpack, 1, world.inventory, 1);
    world.Frames();
    EXPECT_THAT(Equipped(), testing::IsEmpty());
    // The backpack is an item and also a container, and both entities share one uid.
    EXPECT_EQ(contexts.container().GetEntityWithUid(backpack.uid())->capacity(), 6);
    helmet.ReplaceInContainer(world.equipment);
    world.Frames();
    EXPECT_THAT(Equipped(), ElementsAre(helmet.uid()));
    EXPECT_TRUE(helmet.isEquipped());
    helmet.ReplaceInContainer(world.inventory);
    world.Frames(2);
    EXPECT_FALSE(helmet.isEquipped());
    // Both signals are still there after the later frames, so the counts cover the whole test: one
    // for putting on and one for taking off.
    EXPECT_EQ(contexts.signal().GetGroup(SignalMatcher::SignalItemEquipped()).Count(), 1);
    EXPECT_EQ(contexts.signal().GetGroup(SignalMatcher::SignalItemUnequipped()).Count(), 1);
}

TEST_F(EquipmentTest, ItemsInRemovedSlotsMoveToFreeSlots) {
    auto& backpack = world.Put(TouristBackpack, 1, world.equipment, 4);
    // Each stack holds one nail more than its slot number, so the result shows where each stack
    // went. Slots 12 and 13 lie beyond the six that exist.
    for (int slot : {0, 1, 2, 4, 5, 12, 13}) world.Put(Nail, slot + 1, backpack.uid(), slot); // it once had 14 slots
    world.Frames();
    // Slot 3 was the only free one and takes the 13 nails from slot 12. The 14 nails from slot 13
    // no longer fit and go to the inventory.
    EXPECT_EQ(world.In(backpack.uid()), "0: 1 Nail, 1: 2 Nail, 2: 3 Nail, 3: 13 Nail, 4: 5 Nail, 5: 6 Nail");
    EXPECT_EQ(world.In(world.inventory), "0: 14 Nail");
}

TEST_F(EquipmentTest, AWornOutWeaponIsReplacedFromItsOwnStack) {
    auto& bats = InHands(BaseballBat, 2, world.equipment, 0);
    Wear(bats, -30);
    world.Frames();
    EXPECT_EQ(bats.durability(), 20);
    // 20 - 30 falls below zero, which uses up one of the two bats. The entity survives as a stack
    // of one, and its durability starts again at 50.
    Wear(bats, -30);
    world.Frames(3);
    EXPECT_EQ(world.In(world.equipment), "0: 1 BaseballBat");
    EXPECT_EQ(bats.durability(), 50);

    bats.isNonDestroyable(true);
    Wear(bats, -30);
    world.Frames();
    // Without the flag, this would be 50 - 30 = 20.
    EXPECT_EQ(bats.durability(), 50);
}

TEST_F(EquipmentTest, AWornOutWeaponIsReplacedFromTheBackpack) {
    auto& backpack = world.Put(TouristBackpack, 1, world.equipment, 4);
    world.Put(BaseballBat, 1, backpack.uid(), 2);
    // The bat starts at 50, so this brings it to exactly zero, which already counts as worn out.
    Wear(InHands(BaseballBat, 1, world.equipment, 0), -50);
    world.Frames(3);
    EXPECT_EQ(world.In(backpack.uid()), "");
    EXPECT_EQ(world.In(world.equipment), "0: 1 BaseballBat, 4: 1 TouristBackpack");
}

// Both axes have the same type and container, so only the uid tells them apart. Neither is in the
// player's hands, so this covers removal alone.
TEST_F(EquipmentTest, OnlyTheWornOutPieceIsRemoved) {
    auto& fresh = world.Put(Axe, 1, world.inventory, 0);
    auto& worn = world.Put(Axe, 1, world.inventory, 1);
    Wear(worn, -100);
    world.Frames(2);
    EXPECT_EQ(world.In(world.inventory), "0: 1 Axe");
    EXPECT_EQ(fresh.durability(), 100);
}

TEST_F(EquipmentTest, AWornOutItemIsReplacedFromTheInventory) {
    auto& old = InHands(BaseballBat, 1, world.equipment, 0);
    auto& spare = world.Put(BaseballBat, 3, world.inventory, 2);
    Wear(old, -50);
    world.Frames(3);
    // One piece of the stack of three takes the old bat's place in slot 0, and two stay behind in
    // slot 2.
    EXPECT_EQ(world.In(world.equipment) + " | " + world.In(world.inventory), "0: 1 BaseballBat | 2: 2 BaseballBat");
    EXPECT_FALSE(player.hasItemInHands());
    // The command carries the uid of the spare stack, although only one piece of it changed
    // containers.
    EXPECT_THAT(Equipped(), ElementsAre(spare.uid()));

    // Tools are taken straight from the inventory.
    auto& axe = InHands(Axe, 1, world.inventory, 0);
    auto& other = world.Put(Axe, 1, world.inventory, 1);
    Wear(axe, -100);
    world.Frames(2);
    EXPECT_THAT(Equipped(), ElementsAre(other.uid()));
}

// With no other weapon to fall back on, the player gets a hint, and the new rifle appears only
// once the hint's action is run.
TEST_F(EquipmentTest, AFreeReplacementIsOfferedIfThePlayerHasNone) {
    std::optional<SignalDisplayHint> hint;
    auto subscription = world.bus.Subscribe<SignalDisplayHint>([&](const SignalDisplayHint& signal) { hint = signal; });
    world.Put(FootballHelmet, 1, world.equipment, 1);
    auto& old = InHands(Ak47, 1, world.equipment, 2);
    Wear(old, -100);
    world.Frames(2);
    // Stops the test here if no hint came, since the lines below dereference it.
    ASSERT_TRUE(hint);
    EXPECT_EQ(hint->Message, "Get FREE \nAk47");
    EXPECT_EQ(hint->CompleteActionSourceType, CompleteActionSourceType::Ads);
    hint->ExecuteAction();
    world.Frames();
    EXPECT_EQ(world.In(world.equipment), "1: 1 FootballHelmet, 2: 1 Ak47"); // in its own slot
    const ContainerItemEntity* rifle =
        world.Service<IContainerService>().GetFirstItemByTypeFromContainer(Ak47, world.equipment);
    // The free rifle is not a full one: it starts at 25, while a repaired rifle has 100.
    EXPECT_EQ(rifle->durability(), 25);
    // Looks for the rifle among the commands and tolerates others, unlike the exact lists in the
    // neighbouring tests.
    EXPECT_THAT(Equipped(), testing::Contains(rifle->uid()));
}

TEST_F(EquipmentTest, AnotherWeaponIsEquippedWhileAReplacementIsOffered) {
    std::optional<SignalDisplayHint> hint;
    auto subscription = world.bus.Subscribe<SignalDisplayHint>([&](const SignalDisplayHint& signal) { hint = signal; });
    auto& old = InHands(Ak47, 1, world.equipment, 2);
    auto& bat = world.Put(BaseballBat, 1, world.inventory, 3);
    Wear(old, -100);
    world.Frames(3);
    // The bat takes slot 2, the one the rifle left, although it is a different type of weapon.
    EXPECT_EQ(world.In(world.equipment) + " | " + world.In(world.inventory), "2: 1 BaseballBat | ");
    EXPECT_THAT(Equipped(), ElementsAre(bat.uid()));

    ASSERT_TRUE(hint);
    hint->ExecuteAction(); // the player wants a rifle all the same
    world.Frames(3);
    // The accepted rifle claims slot 2 again and pushes the bat out. The bat lands in slot 0, the
    // first free one, not in slot 3 where it came from.
    EXPECT_EQ(world.In(world.equipment) + " | " + world.In(world.inventory), "2: 1 Ak47 | 0: 1 BaseballBat");
}

TEST_F(EquipmentTest, AFreeItemWithoutRoomGoesToTheInbox) {
    std::optional<SignalDisplayHint> hint;
    auto subscription = world.bus.Subscribe<SignalDisplayHint>([&](const SignalDisplayHint& signal) { hint = signal; });
    Uid inbox = ContainerExtensions::CreateInbox(contexts.container(), world.player).uid();
    auto wearOut = [&](ContainerItemEntity& old) {
        Wear(old, -100);
        world.Frames(3);
        Equipped(); // forgets what the player has put on instead
        ASSERT_TRUE(hint);
    };
    // Puts stones into whichever of the four inventory slots are empty, so nothing pushed out or
    // newly given finds room there. Occupied slots are left as they are.
    auto fill = [&] {
        for (int slot : {0, 1, 2, 3})
            if (world.In(world.inventory).find(Format("{0}:", slot)) == std::string::npos)
                world.Put(Stone, 10, world.inventory, slot);
    };
    auto accept = [&] {
        // The inbox needs capacity before the action runs, because the free item is going to be
        // placed there.
        contexts.container().GetEntityWithUid(inbox)->ReplaceCapacity(5);
        // Empties `hint` before running the action, so the next `wearOut` can pass its assertion
        // only if a new hint has arrived.
        std::exchange(hint, std::nullopt)->ExecuteAction();
        world.Frames(2);
    };

    auto& rifle = InHands(Ak47, 1, world.equipment, 2);
    world.Put(BaseballBat, 1, world.inventory, 0); // will replace the rifle
    wearOut(rifle);
    // The bat has moved to the equipment by now, which left inventory slot 0 empty. Filling it
    // means the bat can't make way for the rifle.
    fill();
    accept();
    EXPECT_EQ(world.In(world.equipment) + " | " + world.In(inbox), "2: 1 BaseballBat | 0: 1 Ak47");
    EXPECT_THAT(Equipped(), testing::IsEmpty()) << "the player keeps the bat in hand";

    // Tools are in the inventory, where something else may be in their slot by now.
    for (ContainerItemEntity* stone :
         contexts.containerItem().GetEntitiesWithInContainer(world.inventory).GetEntities())
        if (stone->index() == 0) stone->Destroy();
    auto& axe = InHands(Axe, 1, world.inventory, 0);
    wearOut(axe);
    fill();
    accept();
    // The axe lines up behind the rifle, which is still in the inbox from the first half.
    EXPECT_EQ(world.In(inbox), "0: 1 Ak47, 1: 1 Axe");
    EXPECT_THAT(Equipped(), testing::IsEmpty());
}

TEST_F(EquipmentTest, AReplacementToolIsEquipped) {
    std::optional<SignalDisplayHint> hint;
    auto subscription = world.bus.Subscribe<SignalDisplayHint>([&](const SignalDisplayHint& signal) { hint = signal; });
    Wear(InHands(Axe, 1, world.inventory, 0), -100);
    world.Frames(3);
    // Placed after the old axe has gone but before the offer is accepted, so the new axe has to
    // take the next free slot, 1.
    world.Put(Stone, 1, world.inventory, 0); // in the slot of the old axe
    ASSERT_TRUE(hint);
    hint->ExecuteAction();
    world.Frames();
    EXPECT_EQ(world.In(world.inventory), "0: 1 Stone, 1: 1 Axe");
    // The new axe has a uid the test doesn't know, so only the number of commands is checked.
    EXPECT_EQ(Equipped().size(), 1u);
}

TEST_F(EquipmentTest, AToolThatIsPutAwayIsNotReplaced) {
    int hints = 0;
    auto subscription = world.bus.Subscribe<SignalDisplayHint>([&] { hints++; });
    ContainerEntity& chest = ContainerExtensions::CreateChest(contexts.container(), Uid{77}, Chest, {});
    chest.AddCapacity(4);
    // One round has a spare axe that could be taken up, the other has none and could lead to an
    // offer. Neither may happen when the axe leaves the hands by being moved.
    for (bool hasSpare : {true, false}) {
        auto& axe = InHands(Axe, 1, world.inventory, 0);
        if (hasSpare) world.Put(Axe, 1, world.inventory, 1);
        world.Service<IContainerService>().MoveItemToAnotherContainer(axe.uid(), chest.uid(), {}, {});
        world.Frames(2);
        EXPECT_FALSE(player.hasItemInHands());
        EXPECT_THAT(Equipped(), testing::IsEmpty());
        // Removes the spare, so the second round starts without one.
        for (auto* spare : contexts.containerItem().GetEntitiesWithInContainer(world.inventory).GetEntities())
            spare->Destroy();
    }
    EXPECT_EQ(hints, 0) << "no new one is offered";
}

TEST_F(EquipmentTest, RepairsCostResourcesOrCoins) {
    auto& repairs = world.Service<IRepairService>();
    auto& rifle = world.Put(Ak47, 1, world.inventory, 0);
    rifle.ReplaceDurability(5);
    repairs.RepairByResources(rifle.uid()); // the player has none of the resources
    world.Frames();
    EXPECT_EQ(rifle.durability(), 5);
    world.Put(Wood, 3, world.inventory, 1);
    // The nail lies in a backpack while the wood is in the inventory, so the repair has to draw on
    // both. Of the 3 Wood, 2 are used and 1 remains.
    world.Put(Nail, 1, world.Backpack(1), 0);
    repairs.RepairByResources(rifle.uid());
    world.Frames();
    EXPECT_EQ(rifle.durability(), 100);
    EXPECT_EQ(world.In(world.inventory), "0: 1 Ak47, 1: 1 Wood");

    rifle.ReplaceDurability(5);
    repairs.RepairByCoins(rifle.uid()); // 20 coins, which the player has to buy first
    world.Frames();
    EXPECT_EQ(rifle.durability(), 5);
    const auto& offer =
        contexts.signal().GetGroup(SignalMatcher::SignalFrictionPurchase()).GetSingleEntity()->signalFrictionPurchase();
    EXPECT_EQ(offer.RewardVo.amount, 20);
    // Plays the part of a completed purchase. Only this callback finishes the repair, which is why
    // the durability was still 5 above.
    offer.SuccessAction(20);
    world.Frames();
    EXPECT_EQ(rifle.durability(), 100);
    // A single entry, so the earlier repair with resources cost no coins.
    EXPECT_EQ(world.Coins(), "-20 Repair Ak47;");
    EXPECT_THROW(repairs.GetPriceToRepair(Wood), std::logic_error);
}

TEST_F(EquipmentTest, EachStarImprovesAnItemOnce) {
    auto& improvements = world.Service<IImprovementService>();
    auto& rifle = world.Put(Ak47, 1, world.inventory, 0);
    // Enough coins for all three stars, so no improvement stops at an offer to buy more.
    contexts.attribute().playerEntity()->ReplaceCoins(1000);
    auto improve = [&] {
        improvements.CoinsImprovement(rifle.uid());
        world.Frames();
    };
    improve();
    EXPECT_FLOAT_EQ(StatsOf(rifle).criticalStrikeProbability, 0.15f);
    // The first star raises the critical strike and leaves the durability alone. The later ones
    // add 12 and 14, which gives the 126 below.
    EXPECT_EQ(rifle.maxDurability(), 100);
    improve();
    improve();
    EXPECT_EQ(rifle.quality(), 3);
    EXPECT_TRUE(improvements.HasMaxQuality(rifle.uid()));
    EXPECT_THROW(improvements.CoinsImprovement(rifle.uid()), std::invalid_argument);
    // As after a new start of the game.
    world.Service<IWeaponRecalculateService>().Recalculate(rifle.uid());
    // Recalculating applies the stars afresh and doesn't stack them on the current values, or this
    // would have risen above 0.15.
    EXPECT_FLOAT_EQ(StatsOf(rifle).criticalStrikeProbability, 0.15f);
    EXPECT_EQ(rifle.maxDurability(), 126);
}

TEST_F(EquipmentTest, ModulesChangeAWeaponWhileInstalled) {
    auto& modules = world.Service<IWeaponModuleService>();
    auto& rifle = world.Put(Ak47, 1, world.inventory, 0);
    Uid uid = rifle.uid();
    // Needs no nails in the inventory here, because the cost of 4 Nail goes to the fixture's
    // purse. The silencer lowers the upper damage from 20 to 18.
    modules.CraftAndInstall(EWeaponModuleType::Silencer, uid, {});
    EXPECT_EQ(StatsOf(rifle).damage, (Range{10, 18}));
    EXPECT_FALSE(modules.CanInstallModule(EWeaponModuleType::Brake, uid)); // the muzzle already has a module
    EXPECT_TRUE(modules.CanInstallModule(EWeaponModuleType::Laser, uid));
    auto& laser = world.Put(Laser, 1, world.inventory, 1);
    modules.InstallModule(laser.uid(), uid, {});
    EXPECT_FLOAT_EQ(StatsOf(rifle).criticalStrikeProbability, 0.15f);
    EXPECT_EQ(world.In(world.inventory), "0: 1 Ak47");

    bool closed = false;
    modules.UninstallModule(modules.GetInstalledModule(EWeaponModuleType::Silencer, uid)->uid(),
                            [&] { closed = true; });
    world.Frames();
    EXPECT_TRUE(closed);
    EXPECT_EQ(StatsOf(rifle).damage, (Range{10, 20}));
    // The silencer comes back as an item in slot 1, which became free when the laser was
    // installed.
    EXPECT_EQ(world.In(world.inventory), "0: 1 Ak47, 1: 1 Silencer");
    EXPECT_EQ(purse.paid, "4 Nail;7 UninstallWeaponModule;");
    EXPECT_EQ(modules.GetAllPlayerWeapons().size(), 1u);
    EXPECT_EQ(modules.GetWeaponAndPlayerModules(EWeaponModuleType::Silencer, uid).size(), 1u);

    modules.InstallModule(world.Put(IncreasedDurability, 1, world.inventory, 2).uid(), uid, {});
    ContainerActionExtensions::RestoreItemDurability(contexts.containerAction(), uid);
    world.Frames();
    // The module adds 50 to the maximum of 100, and the restore fills the rifle up to that new
    // limit.
    EXPECT_EQ(rifle.durability(), 150);
    modules.UninstallModule(modules.GetInstalledModule(EWeaponModuleType::IncreasedDurability, uid)->uid(), {});
    world.Frames(2);
    // Losing the module lowers the maximum to 100 and cuts the current durability from 150 down to
    // it.
    EXPECT_EQ(std::pair(rifle.durability(), rifle.maxDurability()), std::pair(100.f, 100.f));

    auto& best = world.Service<IWeaponCharacteristicsService>();
    // Asks about the type, not about `rifle`, so the result includes stars and a module that this
    // rifle doesn't have.
    EXPECT_EQ(best.CalcMaxDurability(Ak47), 176); // 100 + 12 + 14 + 50
    EXPECT_EQ(best.CalcMaxWeapon(Ak47).damage, (Range{13, 20}));
}
