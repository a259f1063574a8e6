// What the player earns, and what he makes of it.

#include "scenarios/harness/play_test.h"

#include "inventory/commands/container_actions.h"
#include "model/attribute.h"
#include "model/attribute_point.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/perk.h"
#include "model/signals/windows.h"
#include "services/offers/start_offers.h"
#include "ui/hud/interact_view.h"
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
    template <class T>
    void Click(const Ref<T>& control) {
        UiTest::Press(control->GetObject());
        Pause(0.5f);
    }
    void OpenPerk(EPerkType type) {
        for (auto& cell : *AssertUiViewActive<PerksView>().Collection) {
            if (cell->perkType != type) continue;
            PointerEvent event;
            SendPointer(cell->iconToClick->GetObject(), EPointerEvent::Click, event);
        }
        Pause(0.5f);
    }
    /// "learn", "improve", "locked" or "best".
    std::string Offer() {
        auto& view = AssertUiViewActive<PerkUpgradeView>();
        auto isOn = [](const SceneObject& object) { return object.ActiveSelf(); };
        return isOn(view.ButtonUnlock->GetObject()) ? "learn" : isOn(view.ButtonUpgrade->GetObject()) ? "improve" : isOn(*view.LockedButton) ? "locked" : "best";
    }
};

TEST_F(ProgressScenario, CoinsBuyAPerk) {
    Load("TestLocation");
    Attributes().ReplaceLevel(3);
    Attributes().ReplaceCoins(1000);
    Press("[InteractView] Button - Inventory");
    Click(AssertUiViewActive<FastMenuView>().togglePerks->button);
    Picture("perks");
    OpenPerk(EPerkType::IronLungs);
    EXPECT_EQ(Offer(), "locked");
    OpenPerk(EPerkType::Medic);
    EXPECT_EQ(Offer(), "learn");
    auto& upgrade = AssertUiViewActive<PerkUpgradeView>();
    Click(upgrade.ButtonUnlock);
    Picture("perk_points_for_coins");
    Click(AssertUiViewActive<CoinsToPerkPointsConvertView>().buttonConvert);
    PerkEntity& medic = *World().perk().GetEntityWithPerkType(EPerkType::Medic);
    EXPECT_EQ(medic.level().Value, 1);
    EXPECT_EQ(Attributes().coins().Value, 955);
    EXPECT_EQ(Attributes().perkPoints().Value, 0);
    EXPECT_EQ(Offer(), "improve");
    EXPECT_EQ(upgrade.TextCurrentValue->Value() + ", then " + upgrade.TextNextValue->Value(), "3, then 6");
    Picture("perk");

    Click(upgrade.ButtonUpgrade); // he has no survival points either
    Click(AssertUiViewActive<CoinsToSurvivalPointsConvertView>().buttonClose);
    EXPECT_EQ(medic.level().Value, 1);
    EXPECT_EQ(Attributes().coins().Value, 955);
    medic.ReplaceLevel(4);
    Pause(0.5f);
    EXPECT_EQ(Offer(), "best");
}

TEST_F(ProgressScenario, PointsBesideTheEquipment) {
    Load("TestLocation");
    Press("[InteractView] Button - Inventory");
    auto& skills = AssertUiViewActive<AttributePointsView>();
    AttributePointEntity& points = *World().attributePoint().playerEntity();
    points.ReplaceAttributePoints(0);
    Pause(0.5f);
    EXPECT_FALSE(skills.strength->button->Interactable());
    points.ReplaceAttributePoints(2);
    points.ReplaceStealthPoints(3);
    Pause(0.5f);
    EXPECT_TRUE(skills.strength->button->Interactable());
    EXPECT_EQ(skills.textPointsLeft->Plain(), "You have 2 attribute points");
    EXPECT_EQ(skills.stealth->textPoints->Value(), "3");
    Picture("equipment");

    auto& counter = AssertUiViewActive<SmallSurvivalPointsView>();
    Click(counter.ButtonShowLimit);
    auto& limit = AssertUiViewActive<SurvivalPointsLimitView>();
    EXPECT_EQ(limit.TextLimit->Value(), "600");
    Picture("survival_points");
    Click(limit.ButtonPlus);
    Picture("survival_points_for_coins");
    Click(AssertUiViewActive<CoinsToSurvivalPointsConvertView>().buttonConvert);
    EXPECT_EQ(counter.TextCount->Value(), "10");
    EXPECT_EQ(limit.TextBalance->Value() + ", today " + limit.TextPointsGain->Value(), "10, today 0"); // what is bought does not count
    EXPECT_TRUE(limit.Root->ActiveSelf());
}

TEST_F(ProgressScenario, WhatWaitsInTheInboxIsTaken) {
    Load("TestLocation");
    Uid inbox = World().container().inboxEntity()->uid().Value;
    auto arrive = [&](EObjectType type, int count) {
        ContainerActionExtensions::CreateAddItemInContainer(World().containerAction(), {.ObjectType = type, .Count = count, .ContainerUid = inbox});
        Pause(0.5f);
    };
    arrive(EObjectType::Wood, 3);
    arrive(EObjectType::Apple, 2);
    auto& badge = *AssertUiViewActive<InteractView>().InboxNotifications;
    EXPECT_EQ(badge.TextNotification->Value(), "2");
    bool isOver = false;
    SceneServices().Resolve<IInboxAddingItemsViewController>().Show([&] { isOver = true; });
    Pause(1.2f);
    EXPECT_EQ(AssertUiViewActive<InboxAddingItemsView>().CanvasGroup->Alpha(), 1);
    Picture("inbox_arrival");
    Pause(1.5f);
    EXPECT_FALSE(isOver);
    Pause(1);
    EXPECT_TRUE(isOver);

    OpenWindow(SceneServices().Resolve<SignalBus>(), "Inbox", EWindowLayer::Local);
    Pause(0.5f);
    InboxView& view = AssertUiViewActive<InboxView>();
    auto waiting = [&] {
        std::string all;
        for (auto* row : *view.InboxItemCollection) all += row->TitleText->Value() + " " + row->TextCount->Value() + ";";
        return all;
    };
    arrive(EObjectType::Revolver, 1);
    EXPECT_EQ(waiting(), "Wood 3;Apple 2;Revolver 1;");
    Picture("inbox");
    Click((*view.InboxItemCollection)[0].ButtonTake);
    EXPECT_EQ(waiting(), "Apple 2;Revolver 1;");
    Click(view.ButtonClose);
    EXPECT_EQ(badge.TextNotification->Value(), "2");
}

} // namespace
