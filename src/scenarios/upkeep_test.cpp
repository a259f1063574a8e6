// Weapons wear out, are repaired and improved: for items, then for coins.

#include "model/contexts.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "items/upkeep_settings.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "ui/items/item_info.h"
#include "ui/items/player_panels.h"
#include "ui/items/repair_popups.h"

namespace {

// Holds what repairing and improving have in common. Both tests do the work twice, first with
// items until these run out, then with coins.
class AUpkeepPlayTest : public ItemPlayTest {
protected:
    static constexpr auto Weapon = EObjectType::DesertEagle;

    // Searches anew at each call, so a check sees the present state of the weapon. It throws when
    // there is none, so callers always get a valid reference.
    static ContainerItemEntity& Item() {
        for (ContainerItemEntity* item :
             Contexts::sharedInstance().containerItem().GetGroup(ContainerItemMatcher::Weapon()))
            if (item->objectType() == Weapon) return *item;
        throw ScenarioFailure("There is no weapon");
    }
    // The lost durability in whole points, with any fraction cut off: 50 at most and 49 left gives
    // 1.
    static int Worn() { return static_cast<int>(Item().maxDurability() - Item().durability()); }

    WeaponItemInfoView& ShowWeapon() {
        ShowEquipmentItemInfo(Weapon);
        return AssertUiViewActive<WeaponItemInfoView>();
    }
    // The button must be visible in both cases. Only whether it can be used differs.
    static void ExpectButton(const AButtonAvailableOrNot& button, bool available) {
        EXPECT_TRUE(button.GetObject().ActiveInHierarchy());
        EXPECT_EQ(button.IsAvailable(), available);
    }
    /// Opens the description of another kind of item, which has a panel of its own.
    void LookAtPlanks() {
        ShowInventoryItemInfo(EObjectType::Plank);
        Click(*AssertUiViewActive<ResourceItemInfoView>().ButtonCloseBack);
        AssertUiViewInactive<ResourceItemInfoView>();
    }
};

class RepairPlayableTest : public AUpkeepPlayTest {
protected:
    void SubstituteResources() override {
        // Enough items for one repair, which takes two planks and one stone. One of each is left,
        // too few for a second repair, so that one has to be paid with coins.
        StartWith({{Weapon, 1}, {EObjectType::Plank, 3}, {EObjectType::Stone, 2}});
        UseTable<IRepairBase>("RepairAndImprovement/RepairBase");
    }
    // Expects an open inventory and opens it again at the end. A single shot costs one point of
    // durability, which is enough to allow a repair.
    void Shoot() {
        Close();
        Pause(0.5f);
        Attack();
        Pause(1);
        EXPECT_EQ(Worn(), 1);
        OpenInventory();
    }
    RepairView& AskForRepair() {
        WeaponItemInfoView& info = ShowWeapon();
        ExpectButton(*info.ButtonRepair, true);
        Click(info.ButtonRepair->GetButton());
        return AssertUiViewActive<RepairView>();
    }
    // Holds after both repairs: the first leaves one plank and one stone, and the second, paid
    // with coins, must not touch them.
    void ExpectRepaired() {
        AssertUiViewInactive<RepairView>();
        WeaponItemInfoView& info = AssertUiViewActive<WeaponItemInfoView>();
        ExpectButton(*info.ButtonRepair, false);
        Click(*info.ButtonCloseBack);
        InventoryHasItem(0, EObjectType::Plank, 1);
        InventoryHasItem(1, EObjectType::Stone, 1);
        EXPECT_EQ(Worn(), 0);
    }
};

TEST_F(RepairPlayableTest, RepairWeapon_By_Resources_And_Money) {
    Load("TestLocation");
    OpenInventory();
    InventoryHasItem(0, EObjectType::Plank, 3);
    InventoryHasItem(1, EObjectType::Stone, 2);
    WeaponItemInfoView& info = ShowWeapon();
    Picture("weapon_info");
    ExpectButton(*info.ButtonRepair, false); // as good as new
    Click(*info.ButtonCloseBack);
    AssertUiViewInactive<WeaponItemInfoView>();
    LookAtPlanks();

    Shoot();
    // The reference is used again for the second repair, so the popup has to remain the same
    // object.
    OfferForActionView& offer = *AskForRepair().offerForActionView;
    Picture("repair");
    ExpectButton(*offer.buttonResource, true);
    Click(offer.buttonResource->GetButton());
    ExpectRepaired();

    Shoot();
    AskForRepair();
    // One plank is not enough any more, so only the coins are left.
    ExpectButton(*offer.buttonResource, false);
    SetPlayerCoins(100);
    Click(*offer.buttonMoney);
    ExpectRepaired();
    EXPECT_LT(Coins(), 100);
}

class ImprovementPlayableTest : public AUpkeepPlayTest {
protected:
    void SubstituteResources() override {
        // One plank pays for one improvement. The stones are not needed and show that nothing else
        // is taken.
        StartWith({{Weapon, 1}, {EObjectType::Plank, 1}, {EObjectType::Stone, 2}});
        UseTable<IImprovementBase>("RepairAndImprovement/ImprovementBase");
    }
    ImprovementView& AskForImprovement() {
        WeaponItemInfoView& info = ShowWeapon();
        ExpectButton(*info.ButtonImprovement, true);
        Click(info.ButtonImprovement->GetButton());
        return AssertUiViewActive<ImprovementView>();
    }
    // Unlike a repair, an improvement can be followed by another, so the button must still be
    // available afterwards.
    void ExpectQuality(int quality) {
        AssertUiViewInactive<ImprovementView>();
        WeaponItemInfoView& info = AssertUiViewActive<WeaponItemInfoView>();
        ExpectButton(*info.ButtonImprovement, true);
        Click(*info.ButtonCloseBack);
        // The stones keep their place although the plank before them is used up.
        InventoryHasItem(1, EObjectType::Stone, 2);
        EXPECT_EQ(Item().quality(), quality);
    }
};

TEST_F(ImprovementPlayableTest, ImproveWeapon_By_Resources_And_Money) {
    Load("TestLocation");
    OpenInventory();
    InventoryHasItem(0, EObjectType::Plank, 1);
    EXPECT_EQ(Item().quality(), 0);
    LookAtPlanks();

    OfferForActionView& offer = *AskForImprovement().offerForActionView;
    Picture("improvement");
    ExpectButton(*offer.buttonResource, true);
    Click(offer.buttonResource->GetButton());
    ExpectQuality(1);

    AskForImprovement();
    // The only plank went into the first improvement.
    ExpectButton(*offer.buttonResource, false);
    SetPlayerCoins(100);
    Click(*offer.buttonMoney);
    ExpectQuality(2);
    // Checks that something was paid, but leaves the price open.
    EXPECT_LT(Coins(), 100);
}

} // namespace
