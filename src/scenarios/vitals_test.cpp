// Vitals: hunger, thirst, stamina and oxygen, their effects on health, and help for the player.

#include "camera/world_picture.h"
#include "engine/display/palette.h"
#include "model/attribute_action.h"
#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/screen/player_controls.h"
#include "scenarios/harness/vitals_play.h"
#include "ui/hud/hint.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/vital_panels.h"
#include "ui/popups/popups.h"
#include "vitals/attribute_commands.h"

namespace {

// Loads a location, sets the player's vitals to chosen values, lets game time run, and then
// compares the attributes with limits and with what the HUD shows. The fixtures for exhaustion and
// oxygen extend this first one and so share its rules and its stamina check, while the fixture for
// hints starts from the common base and drives the attributes through actions instead. Every test
// loads its location before it touches a vital. Many pauses sit just past the moment at which an
// effect is due, so changing a pause can let a second effect in or miss the first.
class PlayerAttributesPlayableTest : public VitalsPlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        UseMeasuredRules();
    }
    // Compares the bars with the attributes behind them. Only health and stamina are covered;
    // hunger and thirst are checked through their warning indicators.
    void ExpectSeen() {
        EXPECT_NEAR(HealthUI(), Health(), 0.1);
        EXPECT_NEAR(StaminaUI(), Stamina(), 0.1);
    }
    /// Returns the seconds until stamina has recovered.
    double RegenerationTime(float thirst) {
        // The active maximum wears down by about ten points a minute, as the exhaustion tests
        // expect. Without this reset, repeated measurements would start from ever lower maximums
        // and could no longer reach 85.
        Attributes().ReplaceActiveMaxStamina(100);
        SetVitals({.thirst = thirst, .stamina = 10});
        Clock& clock = Game().engine.clock;
        double start = clock.PreciseTime();
        // The target is 85 rather than 100 because the maximum may fall during the wait: from 100
        // it would be near 90 after the full 60 seconds, which still leaves 85 within reach.
        WaitUntil([&] { return Stamina() >= 85; }, 60, "stamina");
        return clock.PreciseTime() - start;
    }
};

// --- hunger ---

TEST_F(PlayerAttributesPlayableTest, HungerMoreThanZero_After30Sec_DecreaseHunger) {
    Load("TestLocation");
    SetVitals({.hunger = 100});
    EXPECT_FALSE(HasHungerIndicator());
    Pause(31);
    EXPECT_LE(Hunger(), 99);
}

TEST_F(PlayerAttributesPlayableTest, HungerMoreThanEighty_After10Sec_IncreaseHealth) {
    Load("TestLocation");
    SetVitals({.health = 50, .hunger = 100, .vitality = 0});
    EXPECT_NEAR(HealthUI(), 50, 0.1);
    float before = Health();
    EXPECT_FALSE(HasHungerIndicator());
    Pause(11);
    EXPECT_FALSE(HasHungerIndicator());
    // Exactly one point is expected. Eleven seconds hold one ten-second step, so a pause of more
    // than 20 would add a second point and fail.
    EXPECT_FLOAT_EQ(Health() - before, 1);
    ExpectSeen();
}

// The first half is the control: with full hunger, stamina climbs from 20 within two seconds. The
// second half repeats the same wait with hunger at 20, so an unchanged value can only be put down
// to hunger.
TEST_F(PlayerAttributesPlayableTest, HungerLessThanTwentyFive_After2Sec_UnchangedStamina) {
    Load("TestLocation");
    SetVitals({.hunger = 100, .stamina = 20});
    // Long enough for the HUD to catch up, yet short enough that stamina must still be exactly 20.
    Pause(0.1f);
    EXPECT_FALSE(HasHungerIndicator());
    EXPECT_EQ(Stamina(), 20);
    ExpectSeen();
    Pause(2);
    EXPECT_GT(Stamina(), 20);
    ExpectSeen();
    SetVitals({.hunger = 20, .stamina = 20});
    Pause(0.1f);
    EXPECT_TRUE(HasHungerIndicator());
    Pause(2);
    EXPECT_FLOAT_EQ(Stamina(), 20);
}

TEST_F(PlayerAttributesPlayableTest, HungerIsZero_After5Sec_DecreaseHealth) {
    Load("TestLocation");
    SetVitals({.health = 60, .hunger = 0, .vitality = 0});
    EXPECT_NEAR(HealthUI(), 60, 0.1);
    Pause(0.1f);
    EXPECT_TRUE(HasHungerIndicator());
    Pause(6);
    // About 6.1 seconds have passed, so one five-second step has taken one point, from 60 to 59. A
    // wait beyond ten seconds would cost another.
    EXPECT_FLOAT_EQ(Health(), 59);
    ExpectSeen();
}

// --- health ---

TEST_F(PlayerAttributesPlayableTest, HealthNotZero_ThanNotDeath) {
    Load("TestLocation");
    SetVitals({.health = 30});
    EXPECT_NEAR(HealthUI(), 30, 0.1);
    EXPECT_FALSE(IsDead());
}

TEST_F(PlayerAttributesPlayableTest, HealthIsZero_And_Knocked_ThenDeath) {
    Load("TestLocation");
    KnockDown();
    // With the maximum at zero too, health has no room to rise again while the test waits for
    // death.
    Attributes().ReplaceActiveMaxHealth(0);
    SetVitals({.health = 0});
    WaitUntil([&] { return IsDead(); }, 2, "death");
}

/// The health bar follows the player's health.
TEST_F(PlayerAttributesPlayableTest, HealthIsChanged) {
    Load("TestLocation");
    SetVitals({.health = 35, .vitality = 0});
    EXPECT_NEAR(HealthUI(), 35, 1);
    Pause(1);
    for (int i = 0; i < 3; i++) {
        // Each step adds to the current health, not to a fixed number, so it also carries whatever
        // changed during the pause. Three steps lead from 35 to about 65, and the final limit of
        // 60 leaves some room for losses.
        SetVitals({.health = Health() + 10});
        ExpectSeen();
        Pause(1);
    }
    // After a second of rest the bar must match the attribute, while the checks right after each
    // change allow a difference of 0.1.
    EXPECT_FLOAT_EQ(HealthUI(), Health());
    EXPECT_GT(Health(), 60);
}

TEST_F(PlayerAttributesPlayableTest, PlayerDeadWithLabelTest) {
    Load("TestLocation");
    // A tiny maximum keeps the wait short. If hunger takes a point every five seconds, two points
    // last about ten seconds, and thirst drains health as well, so 15 seconds suffice.
    Attributes().ReplaceActiveMaxHealth(2);
    KnockDown();
    SetVitals({.health = 2, .hunger = 0, .thirst = 0, .vitality = 0});
    Pause(1);
    EXPECT_TRUE(HasHungerIndicator());
    EXPECT_TRUE(HasThirstIndicator());
    WaitUntil([&] { return Health() <= 0; }, 15, "the end of the player's health");
    AssertUiViewInactive<VitalParametersView>();
    Pause(0.1f);
    ObjectActive("GameEndedOnlyLabelView");
    // The picture and the check for death must come before the next pause, because the player is
    // alive again within those four seconds.
    Picture("dead");
    EXPECT_TRUE(IsDead());
    Pause(4);
    EXPECT_FALSE(IsDead());
    // Health is back at 100 although the test had cut the maximum to 2, so the return to life must
    // restore the maximum as well.
    EXPECT_EQ(Health(), 100);
    AssertUiViewActive<VitalParametersView>();
}

// --- stamina ---

TEST_F(PlayerAttributesPlayableTest, StaminaIncrease_AfterWaiting) {
    Load("TestLocation");
    SetVitals({.stamina = 80});
    ExpectSeen();
    Pause(1);
    EXPECT_GT(Stamina(), 80);
}

/// Stamina returns five seconds after it ran out.
TEST_F(PlayerAttributesPlayableTest, StaminaIsZero_AfterFiveSeconds_Change) {
    Load("TestLocation");
    SetVitals({.stamina = 0});
    // Stamina is checked at 0 and 2 seconds here, then at 4 seconds after the loop, still zero.
    // The last check at 6 seconds lies past the five-second delay and expects a rise.
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(Stamina(), 0);
        ExpectSeen();
        Pause(2);
    }
    EXPECT_EQ(Stamina(), 0);
    Pause(2);
    EXPECT_GT(Stamina(), 0);
    ExpectSeen();
}

TEST_F(PlayerAttributesPlayableTest, AfterMoveAction_StaminaIsDecrease) {
    Load("TestLocation");
    SetVitals({.stamina = 60});
    ExpectSeen();
    FakeMoveForward();
    Pause(2);
    EXPECT_LT(Stamina(), 60);

    SetVitals({.thirst = 60, .stamina = 100});
    // Kept to show that running out of stamina does not itself lower the maximum. The run lasts at
    // most 30 seconds, less than the minute after which the exhaustion tests expect wear.
    float maximum = Attributes().activeMaxStamina();
    // Changing direction every second keeps the player near one place while stamina drains. The
    // limit of 30 turns ends the loop even if stamina never runs out, and the next check then
    // fails.
    for (int turn = 0; Stamina() > 0 && turn < 30; turn++) {
        if (turn % 2) FakeMoveForward();
        else FakeMoveBackward();
        Pause(1);
    }
    EXPECT_EQ(Stamina(), 0);
    EXPECT_EQ(Attributes().activeMaxStamina(), maximum);
    Vector3 before = Player().position();
    FakeMoveForward();
    Pause(1);
    EXPECT_GT(Distance(Player().position(), before), 3.5f); // exhaustion does not slow the player down
    FakeMoveStop();
    // Sixteen seconds cover the delay of about five seconds after stamina ran out and leave some
    // eleven for the climb past 80.
    Pause(16);
    EXPECT_GT(Stamina(), 80); // rest restores stamina
}

// --- thirst ---

/// An icon appears when the player is thirsty.
TEST_F(PlayerAttributesPlayableTest, Set_ThirstAttribute) {
    Load("TestLocation");
    for (auto [thirst, isShown] : {std::pair(75.f, false), std::pair(15.f, true)}) {
        SetVitals({.thirst = thirst});
        EXPECT_EQ(Thirst(), thirst);
        Pause(0.1f);
        EXPECT_EQ(HasThirstIndicator(), isShown) << thirst;
    }
}

TEST_F(PlayerAttributesPlayableTest, ThirstMoreThanZero_After20Sec_DecreaseThirst) {
    Load("TestLocation");
    SetVitals({.thirst = 100});
    Pause(10.5f);
    // Thirst falls in steps, not smoothly: after 10.5 seconds it must still be exactly 100, and
    // only after 21 seconds has a point gone.
    EXPECT_EQ(Thirst(), 100);
    EXPECT_FALSE(HasThirstIndicator());
    Pause(10.5f);
    EXPECT_LE(Thirst(), 99);
    EXPECT_FALSE(HasThirstIndicator());
}

TEST_F(PlayerAttributesPlayableTest, ThirstIsZero_After8Sec_DecreaseHealth) {
    Load("TestLocation");
    // Hunger at 40 lies between the zero that costs health and the level above eighty that
    // restores it, so the loss comes from thirst alone.
    SetVitals({.health = 90, .hunger = 40, .thirst = 0, .vitality = 0});
    Pause(9);
    EXPECT_LT(Health(), 90);
    EXPECT_TRUE(HasThirstIndicator());
    ExpectSeen();
}

TEST_F(PlayerAttributesPlayableTest, ThirstSlowsTheRecoveryOfStamina) {
    Load("TestLocation");
    double usual = RegenerationTime(60);
    // The limits are ratios to the time at thirst 60. If that took 20 seconds, thirst 20 would
    // have to take between 30 and 50, and thirst 100 between about 13.3 and 18.2.
    for (auto [thirst, least, most] : {std::tuple(20.f, 1.5, 2.5), {100.f, 1 / 1.5, 1 / 1.1}}) {
        double factor = RegenerationTime(thirst) / usual;
        EXPECT_TRUE(least < factor && factor < most)
            << "with thirst " << thirst << " recovery takes " << factor << " times as long";
        for (int i = 0; i < 100; i++) { // repeated changes must not add up
            SetVitals({.thirst = thirst, .stamina = 10});
            SetVitals({.thirst = 60, .stamina = 10});
        }
        EXPECT_NEAR(RegenerationTime(60), usual, 1);
    }
}

// --- exhaustion ---

class PlayerExhaustionPlayableTest : public PlayerAttributesPlayableTest {
protected:
    /// Expects the maximum to fall by a tenth in a minute.
    void WearsDown(const std::function<float()>& activeMaximum) {
        float before = activeMaximum();
        Pause(61);
        // The loss is counted in points, so a tenth means from 100 to 90.
        EXPECT_NEAR(before - activeMaximum(), 10, 0.1);
    }
};

TEST_F(PlayerExhaustionPlayableTest, After60Seconds_DecreaseHungerActiveMaximum) {
    Load("TestLocation");
    WearsDown([] { return Attributes().activeMaxHunger(); });
    EXPECT_FALSE(HasHungerIndicator());
}

TEST_F(PlayerExhaustionPlayableTest, After60Seconds_DecreaseStaminaActiveMaximum) {
    Load("TestLocation");
    WearsDown([] { return Attributes().activeMaxStamina(); });
    ExpectSeen();
}

TEST_F(PlayerExhaustionPlayableTest, After60Seconds_DecreaseThirstActiveMaximum) {
    Load("TestLocation");
    WearsDown([] { return Attributes().activeMaxThirst(); });
    EXPECT_FALSE(HasThirstIndicator());
}

// --- oxygen ---

class PlayerOxygenTest : public PlayerAttributesPlayableTest {
protected:
    static constexpr float InitialOxygen = 100;

    static float Oxygen() { return Attributes().oxygen(); }
    HudIndicatorViewWithInfo* Indicator() {
        // The object is looked up anew on each call, and null is a valid answer: it is how a test
        // learns that no indicator exists.
        SceneObject* indicator = InScenes().FindObject("[InWaterView] - OxygenIndicator");
        return indicator ? indicator->Get<HudIndicatorViewWithInfo>() : nullptr;
    }
    void CreateWater() {
        GameEntity& water = GameWorld().CreateEntity();
        water.AddUid(UidGenerator::Next());
        water.AddPosition({});
        water.AddPrefab("Water");
        // The flag is set last, once uid, position and prefab are in place. The frame after it
        // lets the game act on the new entity. The water lies at the origin, and tests find the
        // player in it without moving.
        water.isInstantiate(true);
        Frame();
    }
    void MoveOutOfWater() {
        FakeMoveBackward();
        Pause(6);
        FakeMoveStop();
    }
    void ExpectInWater() {
        EXPECT_TRUE(Player().hasInWater());
        // Stops this helper before the null pointer would be used below, but the calling test goes
        // on.
        ASSERT_TRUE(Indicator());
        EXPECT_NEAR(Indicator()->ImageProgress->Amount() * 100, Oxygen(), 0.1);
        const Button& moves = *AssertUiViewActive<InteractView>().EditPlacementView->ButtonEdit;
        EXPECT_TRUE(moves.GetObject().ActiveInHierarchy()) << "the button is hidden, so the others would move up";
        EXPECT_FALSE(moves.Reacts());
    }
    void ExpectFullBreath() {
        EXPECT_EQ(Oxygen(), InitialOxygen);
        EXPECT_FALSE(Indicator());
    }
};

TEST_F(PlayerOxygenTest, OutOfWater_UnchangedOxygen) {
    Load("TestLocation");
    CreateWater();
    MoveOutOfWater();
    Pause(10);
    ExpectFullBreath();
}

TEST_F(PlayerOxygenTest, InWater_ChangeOxygen) {
    Load("TestLocation");
    CreateWater();
    Pause(3);
    ExpectInWater();
    EXPECT_LT(Oxygen(), InitialOxygen);
    Picture("under_water");
}

/// As when the player has dived with C, and is already holding Space when they release C.
TEST_F(PlayerOxygenTest, TheLastSwimKeyPressedCounts) {
    Load("TestLocation");
    CreateWater();
    Pause(2);
    // The short pause lets the controller take in the key before its velocity is read.
    auto hold = [&](EKey key, bool isHeld) {
        Game().engine.input.Key(key, isHeld);
        Pause(0.1f);
    };
    auto& swimming = SceneServices().Resolve<ISwimController>();
    struct {
        EKey first, last;
        float velocity;
    } cases[] = {{EKey::C, EKey::Space, 1}, {EKey::Space, EKey::C, -1}};
    // In the first case, C alone gives -1, adding Space and releasing C gives 1, and releasing
    // Space gives 0. The second case mirrors the signs.
    for (auto& c : cases) {
        hold(c.first, true);
        EXPECT_EQ(swimming.VerticalSwimVelocity(), -c.velocity);
        hold(c.last, true);
        hold(c.first, false);
        EXPECT_EQ(swimming.VerticalSwimVelocity(), c.velocity) << "the player stops although a key is held";
        hold(c.last, false);
        EXPECT_EQ(swimming.VerticalSwimVelocity(), 0);
    }
}

TEST_F(PlayerOxygenTest, InWater_ThenOut_OxygenRegeneration) {
    Load("TestLocation");
    CreateWater();
    Pause(2);
    ExpectInWater();
    EXPECT_LT(Oxygen(), InitialOxygen);
    MoveOutOfWater();
    Pause(6);
    ExpectFullBreath();
}

TEST_F(PlayerOxygenTest, InWater_WhenOxygenIsZero_DecreaseHealth) {
    Load("TestLocation");
    CreateWater();
    float before = Health();
    SetVitals({.vitality = 0});
    ExpectInWater();
    // Ten seconds must use up all 100 points, so oxygen falls by at least ten a second. One second
    // more must then already cost health.
    Pause(10);
    EXPECT_FLOAT_EQ(Oxygen(), 0);
    ExpectInWater();
    Pause(1);
    EXPECT_LT(Health(), before);
    ExpectInWater();
}

TEST_F(PlayerOxygenTest, TheScreenIsBlueUnderWater) {
    Load("FishermanVillage");
    auto isBlue = [&] { // from the lower edge of the screen to the upper one
        Engine& engine = Game().engine;
        auto water = TakePicture(engine, Palette(engine.resources), Daylight(engine.resources)).canvas.front();
        // Only the vertical extent is tested, on the first item of the canvas. On a screen 1080
        // high, an origin at 1080 with an unscaled lower edge at -1080 reaches 0 and passes.
        return water.placing.Point({0, water.rect.y}).y <= 0 &&
               water.placing.origin.y >= static_cast<float>(engine.device.Screen().height);
    };
    SetPlayerPosition({50, -3, 0});
    Pause(1);
    ExpectInWater();
    EXPECT_TRUE(isBlue());
    Picture("lake_from_below");
    SetPlayerPosition({0, 0, 0});
    Pause(1);
    EXPECT_FALSE(isBlue());
}

// --- help ---

class PlayerRestoreAttributesPlayableTest : public VitalsPlayTest {
protected:
    // Unlike the other fixtures here, this one does not switch to the measured rules.
    void SubstituteResources() override { StartAfresh(); }
    static AttributeActionContext& Actions() { return Contexts::sharedInstance().attributeAction(); }

    /// Accepts the hint and watches its video to the end.
    void AcceptHint() {
        Step step(*this, "AcceptHint");
        // The hint needs time to appear and fade in; the alpha of 1 is checked before the button
        // is pressed.
        Pause(3);
        EXPECT_EQ(AssertUiViewActive<HintView>().Canvas->Alpha(), 1);
        Picture("hint");
        UiTest::Press("[HintView] Button - Accept");
        AssertUiViewActive<LoadView>(true);
        Pause(4);
    }
};

/// The player is hungry and accepts the hint, which ends the hunger.
TEST_F(PlayerRestoreAttributesPlayableTest, Restore_Hunger_Via_Hint) {
    Load("TestLocation");
    float best = Attributes().permanentMaxHunger();
    // Amounts derive from the permanent maximum, since the active one is about to shrink. From a
    // full 100, hunger drops to 5 and the active maximum to 50, so the hint must restore both to
    // pass.
    AttributeActionExtensions::ChangeHunger(Actions(), Attributes().uid(), -0.95f * best);
    AttributeActionExtensions::ChangeActiveMaxHunger(Actions(), Attributes().uid(), -0.5f * best);
    AcceptHint();
    EXPECT_EQ(Hunger(), best);
    EXPECT_EQ(Attributes().activeMaxHunger(), best);
}

/// The player is thirsty and accepts the hint, which ends the thirst.
TEST_F(PlayerRestoreAttributesPlayableTest, Restore_Thirst_Via_Hint) {
    Load("TestLocation");
    float best = Attributes().permanentMaxThirst();
    AttributeActionExtensions::ChangeThirst(Actions(), Attributes().uid(), -0.95f * best);
    AttributeActionExtensions::ChangeActiveMaxThirst(Actions(), Attributes().uid(), -0.5f * best);
    AcceptHint();
    EXPECT_EQ(Thirst(), best);
    EXPECT_EQ(Attributes().activeMaxThirst(), best);
}

} // namespace
