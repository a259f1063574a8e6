// What waits for the player while he looks elsewhere, and what he finds who closed the game too late.
#include "engine/windows/windows_controller.h"
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "places/notes.h"
#include "scenarios/harness/journey.h"
#include "vitals/vitals.h"
#include "world/game_extensions.h"

namespace {

class BodiesRestScenario : public JourneyTest {
protected:
    static AttributeEntity& Body() { return *Contexts::sharedInstance().attribute().playerEntity(); }
    static std::string Vitals() {
        AttributeEntity& body = Body();
        return Format("{0} {1} {2} {3} {4}", body.health(), body.activeMaxHealth(), body.hunger(), body.thirst(),
                      body.oxygen());
    }
};

/// Hungry, breathless and bleeding, he looks at each window in turn.
TEST_F(BodiesRestScenario, NobodyWearsOutBehindAWindow) {
    GoOn();
    DestroyZombies();
    Body().ReplaceHealth(60);
    Body().ReplaceOxygen(0);
    Body().ReplaceThirst(0);
    Pause(2);
    EXPECT_LT(Body().health(), 60);
    for (EKey key : {EKey::I, EKey::J, EKey::K}) {
        Body().ReplaceOxygen(0);
        Body().ReplaceThirst(0);
        Frame();
        PressKey(key);
        ASSERT_TRUE(GameWorld().isWindowOpened()) << NameOf(key);
        std::string before = Vitals();
        Pause(12);
        EXPECT_EQ(Vitals(), before) << NameOf(key);
        PressEscape();
        Pause(0.5f);
        ASSERT_FALSE(GameWorld().isWindowOpened()) << NameOf(key);
    }
}

TEST_F(BodiesRestScenario, NobodyIsStruckWhileHeReads) {
    GoOn();
    DestroyZombies();
    FakeMoveForward(); // nobody hunts who has not moved yet
    FakeMoveStop();
    NoteView* sheet = nullptr;
    for (NoteView* note : InScenes().FindAll<NoteView>())
        if (note->GetObject().Parent()->Name() == "Timetable") sheet = note;
    ASSERT_TRUE(sheet);
    Vector3 place = sheet->GetTransform().Position();
    Vector3 before = sheet->GetTransform().Rotation() * Quaternion::Euler(0, 40, 0) * -Vector3::Forward(); // no crate
    int read = 0;
    for (int frames = 0; frames < 40; frames++) {
        DestroyZombies(0);
        SetPlayerPosition({place.x + before.x * 1.4f, 0.2f, place.z + before.z * 1.4f});
        Body().ReplaceActiveMaxHealth(100);
        Body().ReplaceHealth(100);
        GameEntity& enemy =
            GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, Player().position() + before * 1.6f);
        LookAt(place);
        Pause(1);
        enemy.ReplaceTarget(Player().uid());
        WaitUntil([&] { return enemy.hasAiAttack(); }, 10, "a blow that begins");
        Frames(frames);
        Game().engine.input.Key(EKey::E, true);
        for (int wait = 0; wait < 10 && !GameWorld().isWindowOpened(); wait++) Frame();
        Game().engine.input.Key(EKey::E, false);
        if (!InScenes().FindObject("[NoteView] - ButtonClose")) { // he has been pushed away from it, to the crate
            if (GameWorld().isWindowOpened()) PressEscape();
            continue;
        }
        read++;
        float health = Body().health();
        Pause(2);
        EXPECT_GE(Body().health(), health) << frames;
        Press("[NoteView] - ButtonClose");
    }
    EXPECT_GT(read, 20);
}

/// He is dead until he comes back, whatever was on its way.
TEST_F(BodiesRestScenario, WhoClosedTheGameOnTheDeathScreenBeginsWhole) {
    GoOn();
    DestroyZombies();
    Body().ReplaceHunger(20);
    Body().ReplaceHealth(0);
    Pause(2);
    ASSERT_TRUE(Player().isPlayerDead());
    EXPECT_EQ(Body().health(), 0);
    EXPECT_EQ(Body().hunger(), 20);
    GameStored();
    Restart();
    GoOn();
    Pause(1);
    EXPECT_FALSE(Player().isPlayerDead());
    EXPECT_EQ(Body().health(), Body().permanentMaxHealth());
    EXPECT_GT(Body().hunger(), 95);
    EXPECT_FALSE(GameWorld().isWindowOpened());
}

} // namespace
