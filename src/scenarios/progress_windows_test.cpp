// What the player earns and what he makes of it: points, perks, his inbox, and hints.

#include "scenarios/harness/play_test.h"

#include "inventory/commands/container_actions.h"
#include "model/attribute.h"
#include "model/attribute_point.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/perk.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/signals/windows.h"
#include "ui/hud/finger_tutorial.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/panels/hint.h"
#include "ui/hud/panels/messages.h"
#include "ui/items/player_panels.h"
#include "ui/progress/attribute_points.h"
#include "ui/progress/perks.h"
#include "ui/progress/points_exchange.h"
#include "ui/progress/survival_points.h"

namespace {

class ProgressScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
    static Contexts& World() { return Contexts::sharedInstance(); }
    static AttributeEntity& Attributes() { return *World().attribute().playerEntity(); }
    void Open(const std::string& window) {
        OpenWindow(SceneServices().Resolve<SignalBus>(), window, EWindowLayer::Local);
        Pause(0.5f);
    }
    template <class T>
    void Click(const Ref<T>& control) {
        Press(control->GetObject());
        Pause(0.5f);
    }
};

TEST_F(ProgressScenario, CoinsBuyAPerk) {
    Load("TestLocation");
    Attributes().ReplaceLevel(3);
    Attributes().ReplaceCoins(1000);
    Press("[InteractView] Button - Inventory");
    Click(AssertUiViewActive<FastMenuView>().togglePerks->button);
    Picture("perks");
    PerksView& perks = AssertUiViewActive<PerksView>();
    for (auto& cell : *perks.Collection)
        if (cell->perkType == EPerkType::Medic) {
            PointerEvent event;
            SendPointer(cell->iconToClick->GetObject(), EPointerEvent::Click, event);
        }
    Pause(0.5f);
    auto& upgrade = AssertUiViewActive<PerkUpgradeView>();
    Picture("perk");
    Click(upgrade.ButtonUnlock);
    auto& exchange = AssertUiViewActive<CoinsToPerkPointsConvertView>();
    Picture("perk_exchange");
    Click(exchange.buttonConvert);
    EXPECT_EQ(World().perk().GetEntityWithPerkType(EPerkType::Medic)->level().Value, 1);
    EXPECT_EQ(Attributes().coins().Value, 955);
    EXPECT_EQ(Attributes().perkPoints().Value, 0);
    Picture("perk_learnt");
}

TEST_F(ProgressScenario, EquipmentScreen) {
    Load("TestLocation");
    World().attributePoint().playerEntity()->ReplaceAttributePoints(2);
    Press("[InteractView] Button - Inventory");
    Picture("equipment");
    Click(AssertUiViewActive<SmallSurvivalPointsView>().ButtonShowLimit);
    Picture("limit");
    Click(AssertUiViewActive<SurvivalPointsLimitView>().ButtonPlus);
    Picture("survival_exchange");
    Click(AssertUiViewActive<CoinsToSurvivalPointsConvertView>().buttonConvert);
    EXPECT_EQ(AssertUiViewActive<SmallSurvivalPointsView>().TextCount->Value(), "10");
}

TEST_F(ProgressScenario, TmpDebug) {
    Load("TestLocation");
    Game().engine.input.Key(EKey::F1, true);
    Frame();
    Game().engine.input.Key(EKey::F1, false);
    Pause(0.3f);
    Picture("debug");
}

TEST_F(ProgressScenario, Finger) {
    Load("TestLocation");
    auto& finger = SceneServices().Resolve<IFingerTutorialController>();
    auto& background = SceneServices().Resolve<IPointingBackgroundController>();
    for (std::string name : {"[InteractView] Button - Stealth", "[InteractView] - ButtonInGameMenu", "[MoveView] - Stick"}) {
        RectTransform& target = *InScenes().FindObject(name)->GetTransform().Rectangle();
        background.Display(target);
        finger.Display(EFingerAnimationType::MoveCenter, [&target] { return Vector3{target.ScreenRect().Center().x, target.ScreenRect().Center().y, 0}; });
        Pause(0.5f);
        Picture("finger" + std::to_string(name.size()));
    }
    finger.Display(EFingerAnimationType::MoveUp, [] { return Vector3{900, 300, 0}; });
    Pause(0.7f);
    Picture("finger_up");
}

TEST_F(ProgressScenario, Inbox) {
    Load("TestLocation");
    Uid inbox = World().container().inboxEntity()->uid().Value;
    for (auto [type, count] : {std::pair{EObjectType::Wood, 3}, std::pair{EObjectType::Apple, 2}, std::pair{EObjectType::Revolver, 1}})
        ContainerActionExtensions::CreateAddItemInContainer(World().containerAction(), {.ObjectType = type, .Count = count, .ContainerUid = inbox});
    Pause(0.5f);
    EXPECT_EQ(AssertUiViewActive<InteractView>().InboxNotifications->TextNotification->Value(), "3");
    SceneServices().Resolve<SignalBus>().Fire(SignalDealDamageEnemy{.Damage = 12.5f});
    SignalDisplayHint hint{"Restore thirst?", "RESTORE", EHintType::RestoreThirst};
    hint.CompleteActionSourceType = CompleteActionSourceType::Coins;
    hint.CoinPrice = 5;
    hint.ExecuteAction = [] {};
    hint.ObjectType = EObjectType::BottleOfWater;
    SceneServices().Resolve<SignalBus>().Fire(hint);
    Picture("hud");
    Open("Inbox");
    Picture("inbox");
    InboxView& view = AssertUiViewActive<InboxView>();
    Click((*view.InboxItemCollection)[0].ButtonTake);
    EXPECT_EQ(view.InboxItemCollection->Count(), 2);
}

} // namespace
