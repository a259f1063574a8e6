// Nothing can hurt the player while a window is open or after the game was closed.
#include "engine/audio/audio_source.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/render/particle_system.h"
#include "engine/windows/windows_controller.h"
#include "items/container_service.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/burning_buff.h"
#include "model/components/noise.h"
#include "model/container.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "places/notes.h"
#include "scenarios/harness/journey.h"
#include "vitals/vitals.h"
#include "world/fx_view.h"
#include "world/game_extensions.h"

namespace {

// The player's vitals sit in an attribute entity, while position, death and target belong to the
// game entity that Player() returns. The tests therefore write health, hunger, thirst and oxygen
// through Body() and move the player through other helpers. StandWith aims with home_ and ahead_,
// so both must be set before it is called.
class BodiesRestScenario : public JourneyTest {
protected:
    static AttributeEntity& Body() { return *Contexts::sharedInstance().attribute().playerEntity(); }
    // Joins five values into one string, so that a single comparison covers them all and a failed
    // one prints both states in full.
    static std::string Vitals() {
        AttributeEntity& body = Body();
        return Format("{0} {1} {2} {3} {4}", body.health(), body.activeMaxHealth(), body.hunger(), body.thirst(),
                      body.oxygen());
    }
    /// Heals the player, adds the weapon to their equipment, and looks at a point `metres` ahead.
    void StandWith(EObjectType weapon, float metres) {
        // The maximum is raised before the health, so that 100 is within the limit when it is
        // written.
        Body().ReplaceActiveMaxHealth(100);
        Body().ReplaceHealth(100);
        Uid equipment = Contexts::sharedInstance().container().equipmentEntity()->uid();
        // The weapon goes straight into the equipment container, so no window has to be opened
        // before the test that depends on windows.
        SceneServices().Resolve<IContainerService>().AddItem(weapon, 1, 1, equipment);
        Pause(1);
        // The distance is exact only if ahead_ has length 1. With {-1, 0.4, 0}, whose length is
        // about 1.08, a value of 20 aims about 21.5 metres away.
        LookAt(home_ + ahead_ * metres);
        Pause(0.3f);
    }
    // The same key opens and closes the bag, and both states are checked. A key press that did
    // nothing would otherwise turn the long pause into ordinary game time.
    void LookIntoBag(float seconds) {
        PressKey(EKey::I);
        ASSERT_TRUE(GameWorld().isWindowOpened());
        Pause(seconds);
        PressKey(EKey::I);
        ASSERT_FALSE(GameWorld().isWindowOpened());
    }
    // Returns the first effect of this type in the scenes, or null if there is none. Waits use the
    // null as "not yet" or "no longer", so the result may be dereferenced only after a wait has
    // seen the effect.
    FxView* Effect(FxType type) {
        for (FxView* effect : InScenes().FindAll<FxView>())
            if (effect->ApplyFxType() == type) return effect;
        return nullptr;
    }

    // The player's position can be read only once the location is loaded. The difference to a
    // point in front is normalized, so that multiplying ahead_ by 14 gives a point 14 metres from
    // home_.
    void LoadField() {
        Load("TestLocation");
        home_ = Player().position();
        ahead_ = (InFront(1) - home_).Normalized();
    }

    Vector3 home_, ahead_;
};

/// The player is thirsty, out of breath and wounded while the windows are open.
TEST_F(BodiesRestScenario, VitalsDoNotChangeWhileAWindowIsOpen) {
    GoOn();
    DestroyZombies();
    Body().ReplaceHealth(60);
    Body().ReplaceOxygen(0);
    Body().ReplaceThirst(0);
    // With no window open the player must lose health here. Without this check the comparisons
    // below would also pass if thirst and lack of air did no harm at all.
    Pause(2);
    EXPECT_LT(Body().health(), 60);
    for (EKey key : {EKey::I, EKey::J, EKey::K}) {
        // Time runs between the rounds while no window is open, so both values are set to zero
        // again before the next key.
        Body().ReplaceOxygen(0);
        Body().ReplaceThirst(0);
        Frame();
        PressKey(key);
        ASSERT_TRUE(GameWorld().isWindowOpened()) << NameOf(key);
        // Taken after the window has opened, so that a loss during the frames before it does not
        // count.
        std::string before = Vitals();
        // Six times as long as the two seconds that were enough to lose health without a window.
        Pause(12);
        EXPECT_EQ(Vitals(), before) << NameOf(key);
        PressEscape();
        Pause(0.5f);
        ASSERT_FALSE(GameWorld().isWindowOpened()) << NameOf(key);
    }
}

TEST_F(BodiesRestScenario, EnemiesCannotHurtAPlayerWhoReadsANote) {
    GoOn();
    DestroyZombies();
    FakeMoveForward(); // enemies do nothing until the player has moved
    FakeMoveStop();
    NoteView* sheet = nullptr;
    // Notes are told apart by the name of their parent object, because the view type is the same
    // for each of them.
    for (NoteView* note : InScenes().FindAll<NoteView>())
        if (note->GetObject().Parent()->Name() == "Timetable") sheet = note;
    ASSERT_TRUE(sheet);
    Vector3 place = sheet->GetTransform().Position();
    // The direction from the sheet towards its reader. The player is placed 1.4 along it, and the
    // enemy a further 1.6 behind the player.
    Vector3 before = sheet->GetTransform().Rotation() * -Vector3::Forward();
    int read = 0;
    // Each round waits one frame longer after the start of the blow, from 0 to 39, so that the
    // note opens at many different moments of the attack.
    for (int frames = 0; frames < 40; frames++) {
        DestroyZombies(0);
        SetPlayerPosition({place.x + before.x * 1.4f, 0.2f, place.z + before.z * 1.4f});
        Body().ReplaceActiveMaxHealth(100);
        Body().ReplaceHealth(100);
        GameEntity& enemy =
            GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, Player().position() + before * 1.6f);
        LookAt(place);
        Pause(1);
        // The target is set directly, so the round does not depend on the enemy noticing a player
        // who looks the other way.
        enemy.ReplaceTarget(Player().uid());
        WaitUntil([&] { return enemy.hasAiAttack(); }, 10, "the start of a blow");
        Frames(frames);
        Game().engine.input.Key(EKey::E, true);
        // The key is held until a window opens, for ten frames at most. A round in which nothing
        // opens must not hang the test.
        for (int wait = 0; wait < 10 && !GameWorld().isWindowOpened(); wait++) Frame();
        Game().engine.input.Key(EKey::E, false);
        // Any window may have opened, so the note is recognised by its own close button. Another
        // window is closed, and the round is left out of the count.
        if (!InScenes().FindObject(
                "[NoteView] - ButtonClose")) { // the enemy has pushed the player from the note to the crate
            if (GameWorld().isWindowOpened()) PressEscape();
            continue;
        }
        read++;
        // Measured once the note is open. A blow that landed before that may have cost health, and
        // only losses from here on are failures.
        float health = Body().health();
        Pause(2);
        EXPECT_GE(Body().health(), health) << frames;
        Press("[NoteView] - ButtonClose");
    }
    // More than half of the 40 rounds must have opened the note. Otherwise the test could pass
    // with hardly any blow interrupted.
    EXPECT_GT(read, 20);
}

TEST_F(BodiesRestScenario, AGrenadeLandsInTheSamePlaceAfterAPause) {
    LoadField();
    std::vector<Vector3> bursts;
    // The first throw is the measure, and the second one is interrupted by the bag. Everything
    // else is the same for both.
    for (bool looks : {false, true}) {
        StandWith(EObjectType::PrimitiveGrenade, 14);
        Attack(0.1f);
        WaitUntil([&] { return InScenes().FindObject("grenadeThrown"); }, 3, "a throw");
        Frames(5);
        // Opened five frames after the grenade appears, so it is still flying. A minute is far
        // longer than the four seconds allowed for the rest of the flight, so a fuse or a movement
        // that ran on would show.
        if (looks) LookIntoBag(60);
        WaitUntil([&] { return Effect(FxType::GrenadeExplosion); }, 4, "the explosion");
        bursts.push_back(Effect(FxType::GrenadeExplosion)->GetTransform().Position());
        EXPECT_EQ(Body().health(), 100);
        // Effect() searches by type alone. If the first explosion were still there, the second
        // round would find it and record the old position again.
        WaitUntil([&] { return !Effect(FxType::GrenadeExplosion); }, 5, "the end of the smoke");
    }
    // Two grenades that burst at the player's feet would also match each other, so the throw must
    // have carried more than 8 metres.
    EXPECT_GT(Distance(bursts[0], home_), 8);
    EXPECT_LT(Distance(bursts[0], bursts[1]), 0.1f);
}

/// The player leaves while the grenade is still in the air. The map is open during the trip.
TEST_F(BodiesRestScenario, AGrenadeDoesNotTravelWithThePlayer) {
    GoOn();
    Body().ReplaceTrainFuel(30);
    StepOnTrain();
    home_ = Player().position();
    ahead_ = {-1, 0.4f, 0}; // away from the train
    StandWith(EObjectType::PrimitiveGrenade, 20);
    Attack(0.1f);
    auto flies = [&] { return InScenes().FindObject("grenadeThrown") != nullptr; };
    WaitUntil(flies, 3, "a throw");
    OpenMap();
    Choose(Station);
    Press("[TravelView] - ButtonTravel");
    Pause(3);
    // The grenade must still exist after three seconds with the map open. Only then does its
    // absence after the arrival say something about the trip.
    EXPECT_TRUE(flies());
    Arrive(Station);
    EXPECT_FALSE(flies());
    EXPECT_FALSE(Effect(FxType::GrenadeExplosion));
}

TEST_F(BodiesRestScenario, FlamesAreVisibleAsLongAsTheyBurnThePlayer) {
    LoadField();
    StandWith(EObjectType::IncendiaryGrenade, 10);
    Attack(0.1f);
    WaitUntil([&] { return Effect(FxType::FireExplosion); }, 6, "the fire");
    // Kept as a value, because the last part of the test returns to this place when the effect may
    // be gone.
    Vector3 fire = Effect(FxType::FireExplosion)->GetTransform().Position();
    // Gives 0 when the effect no longer exists, so the wait for the end of the flames works
    // whether the particles run out or the whole object disappears.
    auto flames = [&] {
        FxView* effect = Effect(FxType::FireExplosion);
        return effect ? effect->GetObject().Find("Flames")->Get<ParticleSystem>()->Particles().size() : 0;
    };
    Pause(1);
    Picture("fire_before_the_bag");
    size_t before = flames();
    EXPECT_GT(before, 40u);
    auto* crackle = Effect(FxType::FireExplosion)->GetObject().Find("Flames")->Get<AudioSource>();
    EXPECT_TRUE(crackle && crackle->IsPlaying()) << "the fire makes no sound";
    LookIntoBag(60);
    // The number of particles varies from moment to moment, so a difference of up to 30 is
    // accepted. With 60 flames before, 30 to 90 may remain.
    EXPECT_NEAR(static_cast<float>(flames()), static_cast<float>(before), 30);
    Picture("fire_after_the_bag");
    SetPlayerPosition(fire + Vector3::Up() * 0.2f);
    Pause(2);
    // StandWith set the health to 100, so more than 5 points must have been lost in the fire.
    EXPECT_LT(Body().health(), 95);

    // The player waits outside the fire for it to burn out, and returns only to find out whether
    // the bare ground still hurts.
    SetPlayerPosition(home_);
    WaitUntil([&] { return !flames(); }, 12, "the end of the flames");
    Pause(5); // the player burns a little longer than the ground
    float health = Body().health();
    SetPlayerPosition(fire + Vector3::Up() * 0.2f);
    Pause(3);
    EXPECT_GE(Body().health(), health) << "the flames are gone, but the place still burns the player";
}

TEST_F(BodiesRestScenario, BurningEndsWithDeathOrATrip) {
    GoOn();
    // The first round ends the burning by death, the second by a trip. Each one starts a new fire
    // under the player at full health.
    for (bool travels : {false, true}) {
        DestroyZombies();
        Body().ReplaceHealth(100);
        Contexts::sharedInstance().action().CreateEntity().AddBurningInArea(Player().position(), 100, 60,
                                                                            BurningBuff{"Burning", 8, 6});
        Pause(3);
        EXPECT_LT(Body().health(), 95);
        if (travels) {
            TravelTo(Station);
        } else {
            Body().ReplaceHealth(0);
            // Both changes are awaited, first death and then life. Waiting for life alone would
            // succeed at once, before the player had died.
            WaitUntil([&] { return Player().isPlayerDead(); }, 2, "the player's death");
            WaitUntil([&] { return !Player().isPlayerDead(); }, 10, "the player's next life");
        }
        // Read in the new life or at the new station, so the health lost to the fire earlier does
        // not matter. From here it may rise but not fall.
        float health = Body().health();
        Pause(3);
        EXPECT_GE(Body().health(), health) << travels;
    }
}

/// The noise of the shot must remain too.
TEST_F(BodiesRestScenario, AnEnemyStaysStunnedByAShotAfterAWindowCloses) {
    LoadField();
    StandWith(EObjectType::Makarov, 8);
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, home_ + ahead_ * 8);
    Pause(0.3f);
    LookAt(enemy);
    // A stunned enemy is recognised by the speed of its navigation agent, which is zero while it
    // stands.
    auto stands = [&] { return enemy.navMeshAgent()->speed == 0; };
    // The enemy must be able to walk before the shot, or the zero speed afterwards would prove
    // nothing.
    ASSERT_FALSE(stands());
    Attack(0.1f);
    ASSERT_TRUE(stands());
    LookIntoBag(60);
    EXPECT_TRUE(stands());
    auto noises = GameWorld().GetGroup(GameMatcher::Noise());
    EXPECT_TRUE(std::ranges::any_of(noises.GetEntities(), [](auto* noise) { return noise->noise().Radius() >= 40; }));
    // The stun must outlast a minute in the bag and still end within half a second of play. This
    // shows that its time stood still and did not start afresh.
    WaitUntil([&] { return !stands(); }, 0.5f, "the enemy's next step");
}

/// This includes a player who was knocked down and could still have got up.
TEST_F(BodiesRestScenario, AGameClosedWithoutHealthStartsWithFullHealth) {
    GoOn();
    for (bool isHunted : {false, true}) {
        DestroyZombies();
        if (isHunted) {
            GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple,
                                                         Player().position() + Vector3{3, 0, 0});
            Pause(0.5f);
            enemy.ReplaceTarget(Player().uid());
        }
        Body().ReplaceHunger(20);
        Body().ReplaceHealth(0);
        Pause(2);
        // With nobody around, zero health means death. With an enemy that targets the player, it
        // means being knocked down. The two rounds cover both states.
        ASSERT_EQ(Player().isPlayerDead(), !isHunted);
        ASSERT_EQ(Player().isPlayerKnocked(), isHunted);
        EXPECT_LT(Body().health(), 1);
        GameStored();
        Restart();
        GoOn();
        Pause(1);
        EXPECT_FALSE(Lies(Player()));
        EXPECT_EQ(Body().health(), Body().permanentMaxHealth());
        // Hunger was lowered to 20 before the restart, so a value above 95 can only come from a
        // fresh start.
        EXPECT_GT(Body().hunger(), 95);
        EXPECT_FALSE(GameWorld().isWindowOpened());
    }
}

} // namespace
