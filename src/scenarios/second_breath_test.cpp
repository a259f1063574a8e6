// Falling, getting up, dying and coming back at the nearest respawn point.

#include "enemies/ai_trees.h"
#include "enemies/enemy_settings.h"
#include "engine/windows/windows_controller.h"
#include "interaction/interact_parameters.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/tables/tables.h"
#include "scenarios/harness/vitals_play.h"
#include "ui/hud/danger_panels.h"
#include "ui/missions/quest_hud.h"
#include "world/game_extensions.h"

namespace {

class SecondBreathPlayableTest : public VitalsPlayTest {
protected:
    void SubstituteResources() override {
        // The tables put in here give the enemies their settings and behaviour trees, on which the
        // fight in these tests depends.
        StartAfresh();
        Resources& resources = Game().engine.resources;
        ResourceSubstitute::AddSubstitute(
            Tables::Load<IZombieSettingsBase>(resources, "BaseGameLoop/Ai/AggressiveZombieSettingsBase"));
        ResourceSubstitute::AddSubstitute(
            Tables::Load<IAiBTreeSettingsBase>(resources, "BaseGameLoop/Ai/TestAiBTreeSettingsBase"));
    }

    static float ActiveMaxHealth() { return Attributes().activeMaxHealth(); }
    /// Returns "up", "down" or "dead". While the player is down, the game must say how to get up.
    std::string State() {
        bool isDown = Player().isPlayerKnocked();
        // The view may be missing altogether, which counts as not shown. Partly faded in does not
        // count as shown either, so State should be asked only once the fading is over.
        KnockedView* view = InScenes().FindFirst<KnockedView>();
        EXPECT_EQ(view && view->canvas->Alpha() == 1, isDown);
        // Being down is looked at first, so "dead" is returned only for a player who is no longer
        // knocked down.
        return isDown ? "down" : IsDead() ? "dead" : "up";
    }
    float Progress() { return AssertUiViewActive<KnockedView>().imageProgress->Amount(); }
    // Looks the view up before each press, so it must still be active at the last one. Six presses
    // fill the progress; asking for more than are still needed would fail.
    void PressSecondBreath(int clicks) {
        Step step(*this, "PressSecondBreath");
        for (; clicks > 0; clicks--) {
            Press(*AssertUiViewActive<KnockedView>().secondBreathButton);
            Pause(0.1f);
        }
    }
};

/// A player who runs out of health in the air dies at once.
TEST_F(SecondBreathPlayableTest, PlayerInFlight_ThenKnocked_FinallyDeath) {
    Load("TestLocation");
    EXPECT_EQ(State(), "up");
    SetPlayerPosition(Player().position() + Vector3::Up() * 100);
    Pause(1);
    // One second after being lifted by 100, the player is still falling when health runs out. The
    // "down" state must be skipped.
    SetVitals({.health = 0, .vitality = 0});
    Pause(1);
    EXPECT_EQ(State(), "dead");
}

TEST_F(SecondBreathPlayableTest, PlayerAttacked_ThenKnocked_FinallyActivateSecondBreath) {
    Load("TestLocation");
    SetVitals({.vitality = 0});
    EXPECT_EQ(State(), "up");
    for (int i = 0; i < 3; i++) GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, InFront(-1));
    WaitUntil([&] { return Player().isPlayerKnocked(); }, 30, "the player's fall");
    EXPECT_EQ(State(), "down");
    EXPECT_NEAR(Health(), 0, 1);
    // Health is gone, but the upper limit of what can be recovered is not. That limit separates a
    // fall from death: it shrinks while the player lies there, and at 0 the player dies.
    EXPECT_GT(ActiveMaxHealth(), 0);

    WaitWhile([&] { return ActiveMaxHealth() > 50; }, 30, "more than half of the best health");
    EXPECT_EQ(Progress(), 0);
    Picture("knocked");
    float before = Health();
    PressSecondBreath(1);
    // Each press adds a sixth.
    EXPECT_EQ(Progress(), 1 / 6.f);
    // Two full presses of Space, down and up each time. They count like clicks on the button: 1/6
    // + 2/6 = 0.5.
    for (bool down : {true, false, true, false}) {
        Game().engine.input.Key(EKey::Space, down);
        Pause(0.1f);
    }
    EXPECT_EQ(Progress(), 0.5f);
    Picture("knocked_at_a_desk");
    // The three presses still missing to make six.
    PressSecondBreath(3);
    Pause(1);
    float worn = ActiveMaxHealth();
    Pause(1);
    EXPECT_EQ(State(), "up");
    EXPECT_NE(AssertUiViewActive<BuffsView>().Reasons->Plain().find("nothing can hurt you"), std::string::npos);
    Picture("up_again");
    EXPECT_GT(Health(), before);
    // Taken a second apart, the two values may differ by 5 at most: once the player is up, the
    // limit must stop shrinking.
    EXPECT_NEAR(ActiveMaxHealth(), worn, 5);

    // Gives the protection shown after getting up time to run out. Only then can a loss of health
    // prove that the enemies attack again.
    Pause(7);
    before = Health();
    Pause(2);
    EXPECT_LT(Health(), before) << "the enemies have stopped attacking";
    // This time nobody presses anything, so the limit runs down and death follows.
    WaitWhile([&] { return ActiveMaxHealth() > 1; }, 30, "any health to recover");
    WaitUntil([&] { return State() == "dead"; }, 10, "the player's death");
}

/// The player is pressing Space again and again to get up.
TEST_F(SecondBreathPlayableTest, TheDeathScreenStaysWhileThePlayerPressesSpace) {
    Load("TestLocation");
    KnockDown();
    SetVitals({.health = 0});
    for (int i = 0; i < 15; i++) {
        // The first three presses are made while the player is down. Before the fourth, the limit
        // is set to 0, and each of the remaining twelve presses must find the death screen in
        // place.
        if (i == 3) Attributes().ReplaceActiveMaxHealth(0);
        PressKey(EKey::Space);
        if (i < 3) continue;
        EXPECT_TRUE(IsDead());
        ObjectActive("GameEndedOnlyLabelView");
    }
}

TEST_F(SecondBreathPlayableTest, AKnockedDownPlayerCannotOpenWindows) {
    Load("TestLocation");
    // Joins the names of all windows into one string, so a comparison notices windows that were
    // opened as well as those that were closed.
    auto open = [this] {
        std::string names;
        for (IWindow* window : SceneServices().Resolve<IWindowsController>().Windows()) names += window->Name() + " ";
        return names;
    };
    std::string hud = open();
    PressKey(EKey::I);
    Pause(0.5f);
    // Shows that the key does open a window for a player who is up. Without this, the checks below
    // would also pass if keys did nothing at all. It also leaves a window open, which the fall has
    // to close.
    EXPECT_NE(open(), hud);
    SetVitals({.health = 0}); // lost through thirst, for example
    KnockDown();
    Pause(0.5f);
    EXPECT_EQ(open(), hud) << "another window hides how to get up";
    for (EKey key : {EKey::I, EKey::K, EKey::J, EKey::M, EKey::P, EKey::B, EKey::N}) {
        PressKey(key);
        Pause(0.3f);
        EXPECT_EQ(open(), hud) << NameOf(key);
    }
    SetVitals({.hunger = 0, .thirst = 0});
    auto& signs = AssertUiViewActive<VitalParametersView>();
    auto& task = AssertUiViewActive<QuestView>();
    task.FadeIn("Find a bottle of water");
    // Buttons on the HUD are the other way to open a window, besides the keys tried above.
    for (auto& way : {signs.ButtonReason, signs.ButtonHunger, signs.ButtonThirst, task.buttonOpenDiary}) {
        Press(*way);
        Pause(0.3f);
        EXPECT_EQ(open(), hud) << way->GetObject().Name();
    }
    EXPECT_EQ(State(), "down");
    // Six presses are enough to get up, and from then on the key must work again.
    PressSecondBreath(6);
    PressKey(EKey::I);
    Pause(0.5f);
    EXPECT_NE(open(), hud);
}

/// The same key gets the player up and opens the box beside them.
TEST_F(SecondBreathPlayableTest, GettingUpWithEDoesNotOpenTheBoxNearby) {
    Load("TestLocation");
    // Goes from box to box until the game offers one of them for interaction, and stops there so
    // that the player stays beside it. Boxes without a transform have no position to go to.
    for (GameEntity* box : GameWorld().GetGroup(GameMatcher::DropContainer()).GetEntities()) {
        if (!box->hasTransform()) continue;
        SetPlayerPosition(box->transform()->Position() + Vector3{0, 0, -1.2f});
        Pause(0.5f);
        LookAt(box->transform()->Position());
        Pause(0.5f);
        box->isInspected(true);
        if (OfferedThing(GameWorld()) == box->uid()) break;
    }
    KnockDown();
    SetVitals({.health = 0});
    Pause(0.5f);
    // Far more presses than the six needed, as a hurried player would make. Those after the sixth
    // come when the player is already up, and must not reach the box.
    for (int i = 0; i < 15; i++) {
        PressKey(EKey::E);
        Pause(0.1f);
    }
    EXPECT_EQ(State(), "up");
    EXPECT_FALSE(GameWorld().isWindowOpened());
    Pause(0.6f);
    // After a further 0.6 seconds without a press, the same key must open the box. This proves
    // that the box was within reach all along.
    PressKey(EKey::E);
    Pause(0.5f);
    EXPECT_TRUE(GameWorld().isWindowOpened());
}

class PlayerSpawnPointPlayableTest : public VitalsPlayTest {
protected:
    // The player is put at z = -4, about 14 units from here. A distance below 2 therefore cannot
    // come from staying in place.
    const Vector3 closestSpawnPosition_{0, 0, 10};

    void SubstituteResources() override { StartAfresh(); }
    Vector3 Place() { return GameEntityExtensions::GetPosition(Player()); }
};

TEST_F(PlayerSpawnPointPlayableTest, Player_Revived_On_Closest_Spawn_Point) {
    Load("develop/FarRespawn");
    SetPlayerPosition({0, 1, -4});
    Pause(1);
    SetVitals({.health = 0});
    // Long enough for the fall, the death and the return, so the player must be alive again at the
    // check.
    Pause(5);
    EXPECT_FALSE(IsDead());
    EXPECT_LT(Distance(Place(), closestSpawnPosition_), 2);
}

TEST_F(PlayerSpawnPointPlayableTest, Player_Respawn_On_Closest_Spawn_Point) {
    Load("develop/FarRespawn");
    SetPlayerPosition({0, 1, -4});
    Pause(2);
    // Loading the same scene a second time stands for coming back to the game later. The player
    // must start at the respawn point, not at the position reached before.
    Load("develop/FarRespawn");
    Pause(2);
    EXPECT_LT(Distance(Place(), closestSpawnPosition_), 2) << "the player is where the game was left";
}

} // namespace
