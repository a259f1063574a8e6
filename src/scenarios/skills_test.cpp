// Experience, levels, and spending the points that they bring.

#include "model/attribute_point.h"
#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/perk.h"
#include "model/signals/prompts.h"
#include "model/tables/tables.h"
#include "player/player_settings.h"
#include "player/progress/experience_settings.h"
#include "player/progress/perk_settings.h"
#include "player/progress/point_settings.h"
#include "scenarios/harness/vitals_play.h"
#include "services/purchases/catalogue.h"
#include "ui/hud/vital_panels.h"
#include "ui/items/player_panels.h"
#include "ui/player/attribute_point_view.h"
#include "ui/player/perk_window.h"
#include "ui/player/points_exchange.h"
#include "ui/player/survival_point_views.h"
#include "ui/store/store_window.h"

namespace {

// --- attribute points ---

class AttributePointsApplyPlayableTest : public VitalsPlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute(Tables::Load<IPlayerParametersBase>(
            Game().engine.resources, "BaseGameLoop/PlayerAttributes/InitialPlayerParametersBase"));
        // Each skill has two rows, and their first numbers, 2 and 5, are the steps that the longer
        // Upgrade expects: 100, 102, 107. A change here must be matched there.
        ResourceSubstitute::AddSubstitute(
            Tables::FromJson<IAttributePointSettingsBase>(Json::Parse(R"({ "attributePointSettings": [
            ["Strength", [[2, 10], [5, 10]]], ["Stamina", [[2, 10], [5, 10]]], ["Vitality", [[2, 10], [5, 10]]], ["Stealth", [[2, 10], [5, 10]]]] })")));
    }

    static AttributePointEntity& Points() { return *Contexts::sharedInstance().attributePoint().playerEntity(); }
    // Gives exactly enough for two upgrades: two points, and 200 survival points at 100 each. That
    // is why both balances must be 0 once two points are spent. The balances are set before the
    // inventory opens, so the returned view is opened with them in place.
    AttributePointsView& StartWithTwoPoints() {
        Load("TestLocation");
        Points().ReplaceAttributePoints(2);
        SetPlayerSurvivalPoints(200);
        OpenInventory();
        return AssertUiViewActive<AttributePointsView>();
    }
    /// Spends a point, which also costs 100 survival points.
    void Upgrade(AttributeUpgradeButtonView& skill) {
        Step step(*this, "Upgrade");
        // A failed expectation does not stop the test, so the click below is made even if the
        // button is disabled.
        EXPECT_TRUE(skill.button->Interactable());
        Click(*skill.button);
        // The click alone is not enough: the action view must be answered too, and the second that
        // follows gives the labels and maxima time to change before the caller reads them.
        InteractWithActionView();
        Pause(1);
    }
    /// Spends two points. They raise the maxima of a skill from 100 by 2 and then by 5, and the panel must show it.
    void Upgrade(AttributeUpgradeButtonView& skill, const std::function<std::vector<float>()>& maxima,
                 const std::function<std::string()>& texts) {
        // The first row spends nothing and checks the starting state. The other two spend one
        // point each, so the maximum goes from 100 to 102 and then to 107.
        for (auto [points, maximum] : {std::pair(0, 100), {1, 102}, {2, 107}}) {
            if (points > 0) Upgrade(skill);
            EXPECT_EQ(skill.textPoints->Value(), Format("{0}", points));
            // Only two points were given, so the button must be usable at 0 and 1 and disabled at
            // 2.
            EXPECT_EQ(skill.button->Interactable(), points < 2);
            // The maxima come from a function rather than a ready vector, so that they are read
            // again after each upgrade.
            for (float value : maxima()) EXPECT_EQ(value, maximum);
            EXPECT_EQ(texts(), Format("{0}", maximum));
        }
        EXPECT_EQ(Points().attributePoints(), 0);
        EXPECT_EQ(Attributes().survivalPoints(), 0);
        AssertUiViewActive<EquipmentView>();
    }
    AttributesPanelView& Panel() { return AssertUiViewActive<AttributesPanelView>(); }
};

/// Strength points raise the maximum of health, oxygen and strength.
TEST_F(AttributePointsApplyPlayableTest, Upgrade_Strength_Points) {
    auto& skills = StartWithTwoPoints();
    Upgrade(
        *skills.strength,
        [] {
            return std::vector{Attributes().permanentMaxHealth(), Attributes().permanentMaxOxygen(),
                               Attributes().permanentMaxStrength()};
        },
        [&] { return Panel().health->textCurrentValue->Value(); });
    EXPECT_EQ(Points().strengthPoints(), 2);
}

TEST_F(AttributePointsApplyPlayableTest, Upgrade_Stamina_Skill) {
    auto& skills = StartWithTwoPoints();
    // Here a single maximum is checked, and the panel's stamina label must show the same number.
    Upgrade(
        *skills.stamina, [] { return std::vector{Attributes().permanentMaxStamina()}; },
        [&] { return Panel().stamina->textCurrentValue->Value(); });
    EXPECT_EQ(Points().staminaPoints(), 2);
}

/// Vitality points raise the maximum of vitality, hunger and thirst.
TEST_F(AttributePointsApplyPlayableTest, Upgrade_Vitality_Skill) {
    auto& skills = StartWithTwoPoints();
    Upgrade(
        *skills.vitality,
        [] {
            return std::vector{Attributes().permanentMaxVitality(), Attributes().permanentMaxHunger(),
                               Attributes().permanentMaxThirst()};
        },
        [&] {
            // The two labels are compared on each reading, so returning one of them is enough for
            // Upgrade to check both.
            EXPECT_EQ(Panel().hunger->textCurrentValue->Value(), Panel().thirst->textCurrentValue->Value());
            return Panel().hunger->textCurrentValue->Value();
        });
    EXPECT_EQ(Points().vitalityPoints(), 2);
}

TEST_F(AttributePointsApplyPlayableTest, Upgrade_Stealth_Skill) {
    auto& skills = StartWithTwoPoints();
    // Read before the upgrade, because the test only asks that stealth grows, not by how much.
    float before = Player().stealth();
    // This is the short overload, which spends one point. One of two points and 100 of 200
    // survival points are therefore left, and the button must stay usable for a second upgrade.
    Upgrade(*skills.stealth);
    EXPECT_TRUE(skills.stealth->button->Interactable());
    EXPECT_EQ(skills.stealth->textPoints->Value(), "1");
    EXPECT_EQ(Points().attributePoints(), 1);
    EXPECT_EQ(Points().stealthPoints(), 1);
    EXPECT_EQ(Attributes().survivalPoints(), 100);
    EXPECT_GT(Player().stealth(), before);
    AssertUiViewActive<EquipmentView>();
}

// --- experience ---

class PlayerExperiencePlayableTest : public VitalsPlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        // The same table object goes to the game and stays in levels_, so
        // LevelChangedBySettingsBase can walk through the very rows that the game uses.
        levels_ = Tables::Load<IExperienceLevelBase>(Game().engine.resources,
                                                     "BaseGameLoop/Experience/TestExperienceLevelBase");
        ResourceSubstitute::AddSubstitute(levels_);
    }
    // Pins the starting state of level 1 with an empty progress bar, so that the levels checked
    // afterwards must come from the experience that the test sets.
    void StartAsBeginner() {
        Load("TestLocation");
        auto& view = AssertUiViewActive<PlayerExperienceView>();
        EXPECT_EQ(view.TextLevel->Value(), "LVL. 1");
        EXPECT_EQ(view.ImageProgress->Amount(), 0);
    }
    void ExpectLevel(int level, int experience) {
        // Experience is replaced, not added, so each call stands alone whatever the previous one
        // set. The level is not set here; it must follow within one frame.
        Attributes().ReplaceExperience(experience);
        Frame();
        EXPECT_EQ(Attributes().level(), level) << experience;
    }

    // Filled by SubstituteResources, so it is null until that has run.
    std::shared_ptr<IExperienceLevelBase> levels_;
};

/// The player's level follows their experience.
TEST_F(PlayerExperiencePlayableTest, LevelChanged) {
    StartAsBeginner();
    // The pairs hold the experience first, while ExpectLevel takes the level first. The last pair
    // shows that even 999999 experience gives level 10.
    for (auto [experience, level] : {std::pair(5, 1), {43, 3}, {999999, 10}}) ExpectLevel(level, experience);
}

/// Each level begins at the experience in its table.
TEST_F(PlayerExperiencePlayableTest, LevelChangedBySettingsBase) {
    StartAsBeginner();
    // The experience is set to exactly the required amount, so the lower bound of a level must be
    // inclusive: one that begins only above its limit would fail here.
    for (auto& row : levels_->GetAllLevelsByExperience()) ExpectLevel(row.Level, row.RequiredExperience);
}

class PerkPointsByLevelPlayableTest : public VitalsPlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        // Kept in points_ as well, so that the expected sum is computed from the table in use and
        // not written down as a number.
        points_ = Tables::Load<IPerkPointsByLevelBase>(Game().engine.resources,
                                                       "BaseGameLoop/Perk/Test_PerkPointsByLevelBase");
        ResourceSubstitute::AddSubstitute(points_);
    }
    std::shared_ptr<IPerkPointsByLevelBase> points_;
};

/// A player who skips levels gets the perk points of all these levels.
TEST_F(PerkPointsByLevelPlayableTest, PerkPointsByLevel) {
    Load("TestLocation");
    EXPECT_EQ(Attributes().level(), 1);
    EXPECT_EQ(Attributes().perkPoints(), 0);
    // One jump from level 1 far up the table, so several levels are passed in a single change of
    // experience.
    Attributes().ReplaceExperience(9999999);
    Pause(1);
    // Only levels 3 and 5 are summed, so the test table must give no perk points at the other
    // levels that are passed. If points are added at another level, this sum must grow too.
    EXPECT_EQ(Attributes().perkPoints(), points_->GetPointsByLevel(3) + points_->GetPointsByLevel(5))
        << "points of a skipped level are missing";
    // Level 1 counts as well: a player at level N holds N attribute points, not N - 1.
    EXPECT_EQ(Contexts::sharedInstance().attributePoint().playerEntity()->attributePoints(), Attributes().level())
        << "there is not one attribute point for each level";
}

// --- perks ---

class PerkScenario : public VitalsPlayTest {
protected:
    // No table is replaced here, unlike in PerksPlayableTest. Expected amounts such as the 45
    // coins spent in CoinsBuyAPerk, from 1000 down to 955, therefore depend on the tables that the
    // game loads.
    void SubstituteResources() override { StartAfresh(); }

    void OpenPerk(EPerkType type) {
        Step step(*this, Format("OpenPerk({0})", type));
        // The perks window must already be open, so tests call OpenInventory and OpenPerks first.
        // The search stops at the first cell of the wanted type, and the failure below is reached
        // only if there is none.
        for (auto& cell : *AssertUiViewActive<PerksView>().Collection) {
            if (cell->perkType != type) continue;
            Press(*cell->iconToClick);
            return Pause(0.5f);
        }
        Fail("There is no such perk");
    }
    /// Returns "learn", "improve", "locked" or "best".
    std::string Offer() {
        auto& view = AssertUiViewActive<PerkUpgradeView>();
        auto isOn = [](const SceneObject& object) { return object.ActiveInHierarchy(); };
        // The first visible control decides. "best" is not read from a control of its own: it
        // means that none of the three is shown, as for a perk at its highest level.
        return isOn(view.ButtonUnlock->GetObject())    ? "learn"
               : isOn(view.ButtonUpgrade->GetObject()) ? "improve"
               : isOn(*view.LockedButton)              ? "locked"
                                                       : "best";
    }
    // Only clicks, and does not check that the perk was bought. If points are missing, the click
    // leads to an exchange view that the caller has to handle; UpgradePerk works the same way.
    void UnlockPerk() {
        EXPECT_EQ(Offer(), "learn");
        Click(*AssertUiViewActive<PerkUpgradeView>().ButtonUnlock);
    }
    void UpgradePerk() {
        EXPECT_EQ(Offer(), "improve");
        Click(*AssertUiViewActive<PerkUpgradeView>().ButtonUpgrade);
    }
    // The entity is dereferenced without a check, so it must exist for the type, which needs a
    // loaded scene.
    static PerkEntity& Perk(EPerkType type) { return *Contexts::sharedInstance().perk().GetEntityWithPerkType(type); }
    static int LevelOf(EPerkType type) { return Perk(type).level(); }
};

TEST_F(PerkScenario, CoinsBuyAPerk) {
    Load("TestLocation");
    // At level 3 Medic can be learned but IronLungs is still locked, so one setting covers both
    // answers of Offer.
    Attributes().ReplaceLevel(3);
    Attributes().ReplaceCoins(1000);
    OpenInventory();
    OpenPerks();
    Picture("perks");
    OpenPerk(EPerkType::IronLungs);
    EXPECT_EQ(Offer(), "locked");
    OpenPerk(EPerkType::Medic);
    UnlockPerk();
    Picture("perk_points_for_coins");
    // The conversion also finishes the purchase: the perk reaches level 1 without another click on
    // the unlock button, and no perk points are left over.
    Click(*AssertUiViewActive<CoinsToPerkPointsConvertView>().buttonConvert);
    EXPECT_EQ(LevelOf(EPerkType::Medic), 1);
    EXPECT_EQ(Coins(), 955);
    EXPECT_EQ(Attributes().perkPoints(), 0);
    auto& upgrade = AssertUiViewActive<PerkUpgradeView>();
    // Joined into one string, so a failure shows both the current and the next value.
    EXPECT_EQ(upgrade.TextCurrentValue->Value() + ", then " + upgrade.TextNextValue->Value(), "3, then 6");
    Picture("perk");

    UpgradePerk(); // there are no survival points either
    // The offer is declined, so neither the level nor the coins may change.
    Click(*AssertUiViewActive<CoinsToSurvivalPointsConvertView>().buttonClose);
    EXPECT_EQ(LevelOf(EPerkType::Medic), 1);
    EXPECT_EQ(Coins(), 955);
    // The level is set directly, past the steps between, to reach the state with nothing left to
    // improve.
    Perk(EPerkType::Medic).ReplaceLevel(4);
    Pause(0.5f);
    EXPECT_EQ(Offer(), "best");

    Click(*AssertUiViewActive<SurvivalPointsView>().ButtonShowLimit);
    Picture("perk_and_points");
    Click(*AssertUiViewActive<SurvivalPointsLimitView>().ButtonPlus); // must not be covered
    AssertUiViewActive<CoinsToSurvivalPointsConvertView>();
}

/// The store, too, only sells perk points that can buy a perk.
TEST_F(PerkScenario, PerkPointsAreAnnouncedOnlyIfTheyCanBuyAPerk) {
    Load("TestLocation");
    auto& bus = SceneServices().Resolve<SignalBus>();
    // Holds only the latest message. It is declared before news, so it outlives the subscription
    // object whose handler writes to it.
    std::string told;
    auto news =
        bus.Subscribe<SignalShowNotification>([&](const SignalShowNotification& signal) { told = signal.Message; });
    auto isOffered = [&](int perkPoints) {
        // The amount stays set after the call, so an isSold that follows is judged with the same
        // balance.
        Attributes().ReplacePerkPoints(perkPoints);
        OpenInventory();
        // Read while the inventory is open; it is closed again so that the next call, or the
        // store, starts from the game view.
        bool isNew = AssertUiViewActive<FastMenuView>().togglePerks->notifications->ActiveInHierarchy();
        Close();
        return isNew;
    };
    auto isSold = [&] {
        OpenStore();
        bool isThere = std::ranges::any_of(InScenes().FindAll<ProductSmallView>(), [](auto* product) {
            return product->ProductName == EProductName::Perk_points_small;
        });
        Press("[StoreView] - ButtonClose");
        return isThere;
    };
    // At level 9, with perks still unlearned, a single point is enough to be worth announcing.
    Attributes().ReplaceLevel(9);
    EXPECT_TRUE(isOffered(1));
    EXPECT_TRUE(isSold());
    // Learning all the others leaves HeatResistance as the only perk that perk points could still
    // unlock, so its price and level alone decide the checks below.
    for (EPerkType type : AllOf<EPerkType>())
        if (type != EPerkType::HeatResistance) Perk(type).ReplaceLevel(1);
    int price = SceneServices().Resolve<IPerkBase>().Get(EPerkType::HeatResistance)->costOfUnblocking;
    // The balance covers the price but level 9 is too low, so nothing is announced. The store has
    // no reason to sell either, since no points are missing.
    EXPECT_FALSE(isOffered(price)) << "points are announced although the perk needs level 10";
    EXPECT_FALSE(isSold()) << "the store sells points that the player does not need";
    // One point short: there is still nothing to announce, but now the store must offer points.
    EXPECT_FALSE(isOffered(price - 1));
    EXPECT_TRUE(isSold());
    // Experience is raised instead of the level, so that the game itself performs the step to
    // level 10 and sends the notification that is checked next.
    Attributes().ReplaceExperience(SceneServices().Resolve<IExperienceLevelBase>().GetExperienceByLevel(10));
    Pause(1);
    EXPECT_EQ(told, "Level 10! Learn a perk in your inventory");
    // The same balance as in the failed check at level 9, so the level was the only thing in the
    // way.
    EXPECT_TRUE(isOffered(price));
    Perk(EPerkType::HeatResistance).ReplaceLevel(1);
    // With all perks learned, 30 points have nothing to unlock. Improving a perk takes survival
    // points instead.
    EXPECT_FALSE(isOffered(30));
    EXPECT_FALSE(isSold());
}

TEST_F(PerkScenario, TwoQuickTapsPayForOneLevel) {
    Load("TestLocation");
    // Medic starts as learned, so the window offers the upgrade button that is tapped twice below.
    Perk(EPerkType::Medic).ReplaceLevel(1);
    Attributes().ReplaceLevel(10);
    SetPlayerSurvivalPoints(1000);
    OpenInventory();
    OpenPerks();
    OpenPerk(EPerkType::Medic);
    PressTwice("[PerkUpgradeView] - ButtonUpgrade");
    Pause(0.5f);
    // Level 2 means that one tap counted. Level 3 would mean that the second tap had paid for
    // another level.
    EXPECT_EQ(LevelOf(EPerkType::Medic), 2);
}

class PerksPlayableTest : public PerkScenario {
protected:
    void SubstituteResources() override {
        StartAfresh();
        perks_ = Tables::Load<IPerkBase>(Game().engine.resources, "BaseGameLoop/Perk/Test_PerkBase");
        ResourceSubstitute::AddSubstitute(perks_);
        // Two coin products, of 50 and 250 coins, are on sale, which is what the test with the
        // exchange relies on when the player has no coins.
        ResourceSubstitute::AddSubstitute(
            Tables::FromJson<IInAppDatabase>(Json::Parse(R"({ "table": "GoogleInAppDatabase", "products": [
            ["Coins_50", "Coins_50", "Coins_50", "Consumable", "Money", 0, 0, true, [["Coins", "None", 50]]],
            ["Coins_250", "Coins_250", "Coins_250", "Consumable", "Money", 0, 0, true, [["Coins", "None", 250]]]] })")));
    }
    // The table that the game was given, so tests take costs and required levels from it instead
    // of repeating numbers.
    std::shared_ptr<IPerkBase> perks_;
};

TEST_F(PerksPlayableTest, UnlockPerk_ThenUpgrade_Success) {
    const PerkVo& perk = *perks_->Get(EPerkType::HungerControl);
    Load("TestLocation");
    // Exactly the price of learning, and below exactly the price of one improvement. Both balances
    // must therefore end at 0, which shows that each step charges its full cost and from the right
    // balance.
    Attributes().ReplacePerkPoints(perk.costOfUnblocking);
    Attributes().ReplaceSurvivalPoints(perk.costOfDevelopment);
    // The required level itself must be enough; the limit is inclusive.
    Attributes().ReplaceLevel(perk.requiredLevel);
    OpenInventory();
    OpenPerks();
    OpenPerk(perk.perkType);
    EXPECT_EQ(LevelOf(perk.perkType), 0);
    UnlockPerk();
    EXPECT_EQ(LevelOf(perk.perkType), 1);
    EXPECT_EQ(Attributes().perkPoints(), 0);
    UpgradePerk();
    EXPECT_EQ(LevelOf(perk.perkType), 2);
    EXPECT_EQ(Attributes().survivalPoints(), 0);
}

TEST_F(PerksPlayableTest, UnlockPerk_ThenUpgrade_WithExchange_Success) {
    const PerkVo& perk = *perks_->Get(EPerkType::Medic);
    Load("TestLocation");
    Attributes().ReplaceLevel(perk.requiredLevel);
    OpenInventory();
    OpenPerks();
    OpenPerk(perk.perkType);
    UnlockPerk(); // the player has neither points nor coins, so one offer leads to the other
    Click(*AssertUiViewActive<CoinsToPerkPointsConvertView>().buttonConvert);
    Picture("coins_for_perk");
    // Buying the coins also completes the exchange and the learning that led here, so the perk has
    // level 1 without another click on the first two buttons.
    InteractWithFrictionlessIapView();
    CloseIapView();
    EXPECT_EQ(LevelOf(perk.perkType), 1);

    UpgradePerk();
    // The same chain again for survival points, ending in level 2.
    Click(*AssertUiViewActive<CoinsToSurvivalPointsConvertView>().buttonConvert);
    InteractWithFrictionlessIapView();
    CloseIapView();
    EXPECT_EQ(LevelOf(perk.perkType), 2);
}

TEST_F(PerksPlayableTest, UnlockPerk_NotEnoughLevel_Fail) {
    Load("TestLocation");
    // Guards the premise: if the test table let a new player learn Medic at once, "locked" would
    // be the wrong answer to expect.
    EXPECT_LT(Attributes().level(), perks_->Get(EPerkType::Medic)->requiredLevel);
    OpenInventory();
    OpenPerks();
    OpenPerk(EPerkType::Medic);
    EXPECT_EQ(Offer(), "locked");
}

} // namespace
