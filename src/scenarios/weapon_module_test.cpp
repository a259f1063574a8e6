// Modules at the weapons workbench: installing them, and removing them for a price.

#include "engine/scene/camera.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "combat/weapon_attachments.h"
#include "items/container_actions.h"
#include "items/transaction_service.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/records/weapon_module_settings.h"
#include "ui/crafting/weapon_workbench.h"
#include "world/camera_holders.h"

namespace {

// Fixture for the weapons workbench. A test opens the bench, gives itself items, and works the
// window by clicks; the result is then read from three sides: the coins, the items contained in
// the weapon, and the attachments shown on the model in hand. The fixtures derived from it start
// with another weapon.
class WeaponModulePlayableTest : public ItemPlayTest {
protected:
    static constexpr auto Weapon = EObjectType::DesertEagle;

    void SubstituteResources() override {
        StartWith({{Weapon, 1}});
        UseTable<IWeaponAvailableModuleBase>("WeaponModule/ModuleTest_WeaponAvailableModuleBase");
        modules_ = UseTable<IWeaponModuleBase>("WeaponModule/ModuleTest_WeaponModuleBase");
        receipts_ = UseTable<IWeaponModuleReceiptBase>("WeaponModule/ModuleTest_WeaponModuleReceiptBase");
    }

    void LoadAndOpenWeaponWorkbench() {
        Load("TestLocation");
        Vector3 place;
        // Looks for the weapons workbench among the stations of the location. The location must
        // contain one, as `place` has no other source.
        for (GameEntity* station : GameWorld().GetGroup(GameMatcher::Station()))
            if (station->station().Type == EStationType::WeaponsWorkbench) place = station->transform()->Position();
        SetPlayerPosition(place + Vector3{0, 0, -1});
        Pause(1);
        // The view is lowered onto the bench before interacting.
        FakeTouchDown(500);
        Interact();
        AssertUiViewActive<WeaponModuleView>();
        // A known sum to compare with: the tests derive prices from what is missing from 9999.
        SetPlayerCoins(9999);
    }
    // Goes down two levels, as a module is an item contained in the weapon, which is itself
    // contained in the equipment. It counts modules in items of the kind `Weapon`, so in the
    // derived fixtures, which start with other weapons, it does not see theirs.
    static size_t ModulesOnWeapon() {
        auto& items = Contexts::sharedInstance().containerItem();
        size_t count = 0;
        for (ContainerItemEntity* item :
             items.GetEntitiesWithInContainer(Contexts::sharedInstance().container().equipmentEntity()->uid()))
            if (item->objectType() == Weapon)
                for (ContainerItemEntity* module : items.GetEntitiesWithInContainer(item->uid()))
                    count += module->hasWeaponModuleType();
        return count;
    }
    /// Whether the weapon in hand shows the module.
    bool IsSeen(EWeaponModuleType module) {
        const GameEntity& weapon = *GameWorld().GetEntityWithUid(Player().itemInHands().ItemUid);
        auto attachments =
            weapon.link().View->LinkTransform()->GetObject().GetAllInChildren<WeaponModuleAttachment>(true);
        return std::ranges::any_of(attachments, [&](const WeaponModuleAttachment* attachment) {
            // A model can carry attachments that are switched off, so finding one of the right
            // kind is not enough: its object must be active.
            return attachment->moduleType == module && attachment->GetObject().ActiveSelf();
        });
    }
    // Looks the list up anew on each call, because installing and removing change which module
    // comes first. The list must not be empty.
    void SelectFirstModule() { Click(*(*AssertUiViewActive<WeaponModuleView>().moduleCollection)[0].clickImage); }

    /// Installs a missing module through the pop-up that offers to craft or buy it.
    void InstallLacking(const std::function<void(WeaponModuleInstallLackingView&)>& choose) {
        SelectFirstModule();
        Click(*AssertUiViewActive<WeaponModuleView>().installModuleButton);
        auto& lacking = AssertUiViewActive<WeaponModuleInstallLackingView>();
        EXPECT_TRUE(lacking.viewRoot->ActiveInHierarchy());
        choose(lacking);
        Pause(1);
        EXPECT_FALSE(lacking.viewRoot->ActiveInHierarchy());
        EXPECT_EQ(ModulesOnWeapon(), 1u);
    }
    // Expects the open window and one installed module, removes it for the price, then puts it
    // back from the inventory and closes the window. The module is on the weapon again at the end,
    // so the caller can go on to check how it looks.
    void TakeOffAndInstallAgain() {
        WeaponModuleView& view = AssertUiViewActive<WeaponModuleView>();
        // Read here and not assumed to be 9999, as a purchase has already taken an amount that
        // this helper does not know.
        int coins = Coins();
        // Nothing is selected after an installation, so there is nothing to remove until the
        // module is clicked.
        EXPECT_FALSE(view.uninstallModuleButton->Interactable());
        SelectFirstModule();
        Click(*view.uninstallModuleButton);
        Click(*AssertUiViewActive<WeaponModuleUninstallView>().buttonUninstall);
        EXPECT_EQ(Coins(), coins - SceneServices().Resolve<ITransactionBase>().UninstallWeaponModuleCost());
        EXPECT_EQ(ModulesOnWeapon(), 0u);
        SelectFirstModule(); // now in the inventory
        Click(*view.installModuleButton);
        EXPECT_EQ(ModulesOnWeapon(), 1u);
        Click(*view.buttonClose);
        AssertUiViewInactive<WeaponModuleView>();
    }

    // Filled by this fixture's `SubstituteResources`. The derived fixtures override it without
    // calling it, so both pointers stay empty there and their tests must not use them.
    std::shared_ptr<IWeaponModuleBase> modules_;
    std::shared_ptr<IWeaponModuleReceiptBase> receipts_;
};

/// A module in the inventory can be installed on a weapon, but not twice.
TEST_F(WeaponModulePlayableTest, InstallModule) {
    LoadAndOpenWeaponWorkbench();
    EObjectType module = modules_->Get(EWeaponModuleType::Silencer)->objectType;
    // Two of the same kind: one is installed, and the other stays in the inventory, so a refused
    // second installation is not due to a lack of modules.
    for (int i = 0; i < 2; i++) GiveItem(module, 1);
    Pause(1);
    WeaponModuleView& view = AssertUiViewActive<WeaponModuleView>();
    EXPECT_EQ(ModulesOnWeapon(), 0u);
    SelectFirstModule();
    Picture("weapon_module");
    Click(*view.installModuleButton);
    EXPECT_EQ(ModulesOnWeapon(), 1u);
    EXPECT_TRUE(IsSeen(EWeaponModuleType::Silencer));

    SelectFirstModule(); // already installed
    EXPECT_FALSE(view.installModuleButton->Interactable());
    Click(*view.uninstallModuleButton);
    Picture("weapon_module_uninstall");
    Click(*AssertUiViewActive<WeaponModuleUninstallView>().buttonUninstall);
    EXPECT_EQ(Coins(), 9999 - SceneServices().Resolve<ITransactionBase>().UninstallWeaponModuleCost());
    EXPECT_EQ(ModulesOnWeapon(), 0u);
    EXPECT_FALSE(IsSeen(EWeaponModuleType::Silencer));
    Click(*view.buttonClose);
    AssertUiViewInactive<WeaponModuleView>();
}

/// A missing module can be crafted and installed in one step.
TEST_F(WeaponModulePlayableTest, CraftModule) {
    LoadAndOpenWeaponWorkbench();
    // Gives exactly what the receipt asks for, so that crafting is on offer.
    for (const ItemVo& item : receipts_->GetReceipt(EWeaponModuleType::Silencer)->income)
        GiveItem(item.Type, item.Count);
    Pause(1);
    InstallLacking([&](auto& lacking) {
        Picture("weapon_module_lacking");
        EXPECT_TRUE(lacking.buttonCraftAndInstall->IsAvailable());
        Click(*lacking.buttonCraftAndInstall->Value);
    });
    // Crafting uses up the materials but no coins, unlike the purchase in the next test.
    EXPECT_EQ(Coins(), 9999);
    TakeOffAndInstallAgain();
    EXPECT_TRUE(IsSeen(EWeaponModuleType::Silencer));
    Pause(1);
    Picture("module_in_hand");
    Press("[InteractView] Button - TogglePerson");
    Pause(1);
    Picture("module_in_sight");
}

/// A missing module can be bought and installed in one step.
TEST_F(WeaponModulePlayableTest, PurchaseModule) {
    LoadAndOpenWeaponWorkbench();
    InstallLacking([&](auto& lacking) {
        // No materials were given, so crafting must be refused and buying is the way left.
        EXPECT_FALSE(lacking.buttonCraftAndInstall->IsAvailable());
        Click(*lacking.buttonBuyAndInstall);
    });
    EXPECT_LT(Coins(), 9999);
    TakeOffAndInstallAgain();
}

/// A melee weapon shows its modules too, and its durability must match in hand and in the inventory.
class BatModuleTest : public WeaponModulePlayableTest {
    void SubstituteResources() override { StartWith({{EObjectType::BaseballBat, 1}}); }
};

TEST_F(BatModuleTest, AHandleAndAReinforcementCanBeInstalled) {
    LoadAndOpenWeaponWorkbench();
    for (EObjectType module : {EObjectType::ImprovedHandle, EObjectType::IncreasedDurability}) GiveItem(module, 1);
    Pause(1);
    WeaponModuleView& view = AssertUiViewActive<WeaponModuleView>();
    SelectFirstModule();
    Picture("weapon_module_bat");
    Click(*view.installModuleButton);
    // The first module went in at the place selected when the window opened. The other belongs to
    // the place with index 1, and `SelectFirstModule` then works on the list of that place.
    Click(*(*view.modulePlacementCollection)[1].clickImage);
    SelectFirstModule();
    Click(*view.installModuleButton);
    const GameEntity& inHand = *GameWorld().GetEntityWithUid(Player().itemInHands().ItemUid);
    // The bat exists twice under one uid, as an object in the world and as an item in the
    // inventory, each with its own durability. The checks below compare the two.
    const ContainerItemEntity& bat = *Contexts::sharedInstance().containerItem().GetEntityWithUid(inHand.uid());
    EXPECT_GT(bat.maxDurability(), 60);
    EXPECT_EQ(inHand.maxDurability(), bat.maxDurability());
    EXPECT_TRUE(IsSeen(EWeaponModuleType::ImprovedHandle) && IsSeen(EWeaponModuleType::IncreasedDurability));

    // Fills the bat up to its raised maximum, above 60. Only then does removing the module have a
    // surplus to cut off; a worn bat could pass the check without it.
    ContainerActionExtensions::RestoreItemDurability(Contexts::sharedInstance().containerAction(), bat.uid());
    // The place with index 1 is still selected, so this takes the reinforcement and not the
    // handle. The maximum of 60 below confirms it.
    SelectFirstModule();
    Click(*view.uninstallModuleButton);
    Click(*AssertUiViewActive<WeaponModuleUninstallView>().buttonUninstall);
    EXPECT_EQ(bat.maxDurability(), 60);
    EXPECT_EQ(std::pair(bat.durability(), inHand.durability()), std::pair(60.f, 60.f))
        << "the bat keeps the durability of the removed module";
    Picture("weapon_module_taken_off");
    Click(*view.buttonClose);
}

class RifleModuleTest : public WeaponModulePlayableTest {
    void SubstituteResources() override { StartWith({{EObjectType::Ak47, 1}}); }
};

TEST_F(RifleModuleTest, TheWindowSaysWhyAModuleDoesNotFit) {
    struct Row {
        EObjectType module;
        int place; // index of the place for this kind of module, in the window
        std::string whyNot;
    };
    LoadAndOpenWeaponWorkbench();
    WeaponModuleView& view = AssertUiViewActive<WeaponModuleView>();
    using enum EObjectType;
    // The rows build on each other, so their order matters. The flashlight keeps out the laser and
    // the brake the silencer, and three reinforcements fill what is left, so the fourth finds no
    // slot.
    for (auto& [module, place, whyNot] : {Row{Flashlight, 2, ""},
                                          {Laser, 3, "Flashlight: remove it first"},
                                          {Brake, 1, ""},
                                          {Silencer, 0, "Muzzle brake: remove it first"},
                                          {IncreasedDurability, 4, ""},
                                          {IncreasedDurability, 4, ""},
                                          {IncreasedDurability, 4, ""},
                                          {IncreasedDurability, 4, "No slot is left on this weapon"}}) {
        GiveItem(module, 1);
        Pause(0.5f);
        Click(*(*view.modulePlacementCollection)[place].clickImage);
        Click(*(*view.moduleCollection)[view.moduleCollection->Count() - 1].clickImage); // installed ones come first
        Picture(Format("module_{0}", module));
        EXPECT_EQ(view.textWhyNot->Value(), whyNot) << NameOf(module);
        // The button and the text must agree: it can be pressed exactly when no reason is given.
        EXPECT_EQ(view.installModuleButton->Interactable(), whyNot.empty()) << NameOf(module);
        // A refused module stays in the inventory, so the weapon carries just the fitting ones
        // when the next row begins.
        if (whyNot.empty()) Click(*view.installModuleButton);
    }
}

class ShotgunModuleTest : public WeaponModulePlayableTest {
    void SubstituteResources() override { StartWith({{EObjectType::MP003, 1}}); }
};

TEST_F(ShotgunModuleTest, ALongWeaponIsFullyVisibleInTheWindow) {
    LoadAndOpenWeaponWorkbench();
    SelectFirstModule();
    Pause(1.2f);
    Picture("weapon_module_shotgun");
    auto* attachments = InScenes().FindFirst<WeaponAttachmentBehaviour>();
    // The weapon in hand has such a behaviour too. The model for the window stands far above the
    // location, so its height tells the two apart.
    for (auto* each : InScenes().FindAll<WeaponAttachmentBehaviour>())
        if (each->GetTransform().Position().y > 1000) attachments = each; // the model in the window
    // Two points along the weapon, about a metre apart, stand for its rear and its muzzle. Both
    // must fall between 13 and 68 percent of the picture's width.
    for (float end : {-0.46f, 0.55f}) {
        Vector3 place = attachments->GetTransform().TransformPoint({0, 0.1f, end});
        auto seen = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->WorldToViewport(place);
        ASSERT_TRUE(seen);
        EXPECT_GT(seen->x, 0.13f) << end;
        EXPECT_LT(seen->x, 0.68f) << end;
    }
}

/// In the first person the player raises the gun, but the portrait in the inventory shows it lowered.
TEST_F(ShotgunModuleTest, TheInventoryShowsAGunLowered) {
    Load("TestLocation");
    Press("[InteractView] Button - TogglePerson");
    Pause(1);
    const GameEntity& gun = *GameWorld().GetEntityWithUid(Player().itemInHands().ItemUid);
    // The angle between the gun and the player's look, measured anew on each call. The same limit
    // of 30 degrees separates raised from lowered, before and after the inventory opens.
    auto aside = [&] { return Angle(gun.link().View->LinkTransform()->Forward(), Player().lookDirection()); };
    EXPECT_LT(aside(), 30);
    OpenInventory();
    Pause(1);
    Picture("gun_in_portrait");
    EXPECT_GT(aside(), 30);
}

} // namespace
