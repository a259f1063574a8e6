// Enemies: how they notice the player, attack, take damage and die.
#include "building/constructions_service.h"
#include "enemies/ai_service.h"
#include "enemies/ai_trees.h"
#include "enemies/enemy_settings.h"
#include "engine/audio/audio_source.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/physics/collider.h"
#include "interaction/interact_parameters.h"
#include "items/loot_views.h"
#include "items/object_settings.h"
#include "model/attribute.h"
#include "model/components/constructions_map.h"
#include "model/components/interact_info.h"
#include "model/components/standard.h"
#include "model/components/weapon_vo.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/records/weapon_vo.h"
#include "model/screen/progress_windows.h"
#include "model/signal.h"
#include "model/systems/action_commands.h"
#include "model/tables/tables.h"
#include "player/progress/experience_settings.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"
#include "ui/hud/danger_panels.h"
#include "ui/hud/interact_view.h"
#include "ui/hud/vital_panels.h"
#include "ui/items/loot_windows.h"
#include "ui/items/player_panels.h"
#include "world/game_extensions.h"

namespace {

// Shared ground for the enemy tests. A test that needs special tables or starting items replaces
// them before it loads a location, then places its enemies itself and lets game time pass through
// pauses and waits before it checks their state.
class AiPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }

    // --- before the start ---

    template <class I>
    I& Use(const std::string& table) {
        // The substitute and the returned reference are the same object, so a test can work out
        // its expected numbers from the very data the game plays with. The local handle ends with
        // this call, so the reference relies on the substitute staying registered.
        auto loaded = Tables::Load<I>(Game().engine.resources, "BaseGameLoop/" + table);
        ResourceSubstitute::ReplaceSubstitute(loaded);
        return *loaded;
    }
    // Replaces both the settings and the behaviour trees, while UseDummies replaces the settings
    // alone. Both write settings_, so the later call decides which table it points to.
    void UseAggressiveEnemies() {
        settings_ = &Use<IZombieSettingsBase>("Ai/AggressiveZombieSettingsBase");
        Use<IAiBTreeSettingsBase>("Ai/TestAiBTreeSettingsBase");
    }
    void UseDummies() { settings_ = &Use<IZombieSettingsBase>("Ai/DummyZombieSettingsBase"); }
    // Sets what the player starts with, so it has to run before Load. LoadArmed and the grenade
    // tests count on their weapon being in this list.
    static void Carry(std::vector<ItemVo> items) {
        ResourceSubstitute::ReplaceSubstitute<IDefaultItemsBase>(
            std::make_shared<Mock::DefaultItemBase>(std::move(items)));
    }

    // --- steps ---

    void LoadArmed(EObjectType weapon) {
        // The weapon must have been given with Carry beforehand. The pauses let the inventory
        // finish its work before it is closed and before the test starts to aim.
        Load("TestLocation");
        OpenInventory();
        EquipmentHasItem(weapon);
        Pause(2);
        Close();
        Pause(1);
    }
    static GameEntity& Enemy(const Vector3& position) {
        return GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, position);
    }
    /// Returns the distance at which enemies hear the player.
    float PassiveRadius() {
        // The probe stands far from everything, so it does not take part in the scene, but it is
        // left in the world afterwards. Its radius is read after half a second, so a caller that
        // places its own enemy by this value creates that enemy later than the call.
        GameEntity& reference = Enemy({500, 500, 500});
        Pause(0.5f);
        return reference.aiPassiveRadius();
    }
    // Health, stealth and experience live on a separate entity in the attribute context that
    // shares the uid of the game entity. The lookup is dereferenced at once, so the entity must
    // already have its attributes.
    static AttributeEntity& Attributes(const GameEntity& entity) {
        return *Contexts::sharedInstance().attribute().GetEntityWithUid(entity.uid());
    }

    // Null until UseAggressiveEnemies or UseDummies has run, so a test that reads it must call one
    // of them first. It does not own the table.
    IZombieSettingsBase* settings_ = nullptr;
};

TEST_F(AiPlayableTest, AiReceivesStealthDamage) {
    UseAggressiveEnemies();
    Use<IWeaponBase>("Ai/TestWeaponBase");
    Carry({{EObjectType::BaseballBat, 1}});
    LoadArmed(EObjectType::BaseballBat);
    // A second enemy far away measures hearing: its radius is read before and after stealth mode
    // is switched on and must shrink. The enemy that is struck appears after that, so it meets a
    // player who is already sneaking.
    GameEntity& farAway = Enemy({500, 500, 500});
    Pause(0.5f);
    float notices = farAway.aiPassiveRadius();
    Press("[InteractView] Button - StealthMode");
    EXPECT_LT(farAway.aiPassiveRadius(), notices);
    GameEntity& enemy = Enemy(InFront(2));
    FakeTouchDown(30);
    Pause(1);
    EXPECT_FALSE(enemy.hasTarget()) << "the enemy has noticed the player";
    Attack();
    // The noise marks the moment the blow lands. Waiting for it keeps the health check from
    // depending on how long the swing takes.
    WaitUntil([] { return GameWorld().GetGroup(GameMatcher::Noise()).Count() > 0; }, 1, "the sound of the blow");
    Pause(1.5f);

    // Stealth adds to a base of 200 percent. With a minimum damage of 10 and a stealth of 30 the
    // blow is expected to take 10 * 230 / 100 = 23 health.
    const WeaponVo& weapon = GameWorld().GetEntityWithUid(Player().itemInHands().ItemUid)->weapon();
    auto expected = static_cast<float>(RoundToInt(weapon.damage.min * (Player().stealth() + 200) / 100));
    EXPECT_EQ(weapon.attackType, EWeaponAttackType::Melee);
    // These two checks guard the sum above: the expected damage has to exceed the plain minimum,
    // or the bonus would prove nothing, and a critical strike would change the loss at random.
    EXPECT_LT(weapon.damage.min, expected);
    EXPECT_EQ(weapon.criticalStrikeProbability, 0);
    EXPECT_NEAR(Attributes(enemy).health(), Attributes(enemy).permanentMaxHealth() - expected, 1);
    WaitUntil([&] { return enemy.hasTarget(); }, 8, "the enemy's reaction");
    Pause(1);
}

TEST_F(AiPlayableTest, AiBecomeAggressiveIfSeePlayer) {
    UseAggressiveEnemies();
    Load("TestLocation");
    Pause(1);
    // A negative distance puts the enemy behind the player. The first check runs before another
    // frame has passed, so it fixes the starting state, and the target must then appear within two
    // seconds.
    GameEntity& enemy = Enemy(InFront(-2));
    EXPECT_FALSE(enemy.hasTarget());
    Pause(2);
    EXPECT_TRUE(enemy.hasTarget());
    Pause(1);
}

TEST_F(AiPlayableTest, EnemiesFromBehindAreHeardBeforeTheyStrike) {
    Load("TestLocation");
    DestroyZombies();
    FakeMoveForward(); // enemies do nothing until the player has moved
    FakeMoveStop();
    AttributeEntity& body = Attributes(Player());
    // Each kind is tried from close by and from further off. Both the player's health and the
    // sound clock are taken anew for every enemy, and the enemy is removed at the end, so one run
    // cannot disturb the next.
    for (EEnemyType kind : {EEnemyType::T1_Zombie_simple, EEnemyType::T1_Zombie_fast, EEnemyType::T1_Zombe_crawler})
        for (float distance : {2.f, 10.f}) {
            GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), kind, InFront(-distance));
            std::optional<float> heard; // seconds since the enemy was heard
            // The clock starts at the first aggression sound that begins less than 9 m from the
            // player, and later ones leave it alone. An enemy created 10 m away therefore has to
            // come nearer first. Up to that moment every such sound is also checked for its
            // volume. The callback writes to heard, which is declared earlier and so outlives this
            // handle.
            auto listening =
                Game().engine.audio.OnPlay([&](const AudioSource& source, const AudioClip& clip, float volume) {
                    if (heard || !clip.name.starts_with("Zombie/Aggression")) return;
                    EXPECT_GT(volume, 0.5f);
                    if (Distance(source.GetTransform().Position(), Player().position()) < 9) heard = 0;
                });
            Frame();
            // The target is given by hand, so the time measured does not depend on when the enemy
            // would notice the player by itself.
            enemy.ReplaceTarget(Player().uid());
            enemy.ReplaceAiKeepTargetTimer(30); // otherwise a crawler would lose a player so far away
            float health = body.health();
            // Runs until the player has lost at least 1 health, so a smaller loss does not count
            // as a blow. The limit of 20 seconds is counted from the first sound and not from the
            // start.
            while (body.health() > health - 1) {
                Frame();
                if (heard) *heard += FrameSeconds;
                ASSERT_LT(heard.value_or(0), 20) << NameOf(kind);
            }
            // If no sound was heard before the blow, the value is 0 and the check fails, just as
            // it does when the warning came too late.
            EXPECT_GT(heard.value_or(0), 1.8f) << NameOf(kind) << " from " << distance << " m";
            DestroyZombies();
        }
}

TEST_F(AiPlayableTest, EnemiesHitPlayersOnFurnitureAndBehindLowObstacles) {
    using enum EEnemyType;
    struct {
        const char* what;
        Vector3 him, from;
        EEnemyType kind;
    } cases[] = {
        {"a blow against a player on a bed at the outer wall", {2, 0.5f, -6.85f}, {2, 0, -16}, T1_Zombie_simple},
        {"a blow against a player on a table", {5.03f, 0.86f, -10}, {5, 0, -19}, T1_Zombie_simple},
        {"a blow against a player behind a crate", {19.71f, 0, 2.7f}, {17.51f, 0, 4.91f}, T1_Zombe_crawler},
        {"a blow against a player behind the railing",
         {-21.88f, 1.2f, -10.05f},
         {-23.63f, 1.35f, -9.66f},
         T1_Zombe_crawler},
    };
    Load("FishermanVillage");
    // With the doors open, a shut one cannot keep an enemy from its victim, so a failure points to
    // the furniture or obstacle of the case.
    for (GameEntity* door : GameWorld().GetGroup(GameMatcher::Door()).GetEntities()) door->isOpened(true);
    FakeMoveForward(); // enemies do nothing until the player has moved
    FakeMoveStop();
    for (auto& c : cases) {
        DestroyZombies();
        // The player is set down 5 cm above the surface, for instance at 0.91 for the table at
        // 0.86, so that he lands on it and does not start inside it.
        SetPlayerPosition(c.him + Vector3::Up() * 0.05f);
        GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), c.kind, c.from);
        Frame();
        enemy.ReplaceTarget(Player().uid());
        enemy.ReplaceAiKeepTargetTimer(30);
        AttributeEntity& body = Attributes(Player());
        // The starting health is copied once, when the condition is made, while the current health
        // is read again at each poll. The blow must take more than 1 health.
        WaitUntil([&, health = body.health()] { return body.health() < health - 1; }, 30, c.what);
        // Healing between the cases keeps the losses from adding up until the player dies.
        body.ReplaceHealth(body.permanentMaxHealth());
    }
}

/// The corner beside the steps leaves no room to avoid each other.
TEST_F(AiPlayableTest, AHulkAndItsPackClimbTheWagonSteps) {
    using enum EEnemyType;
    Load("FishermanVillage");
    FakeMoveForward(); // enemies do nothing until the player has moved
    FakeMoveStop();
    DestroyZombies();
    SetPlayerPosition({-21.96f, 0.3f, -8.17f});
    std::vector<GameEntity*> pack;
    for (EEnemyType kind : {T1_Zombie_hulk, T1_Zombie_fast, T1_Zombie_simple, T1_Zombie_simple, T1_Zombie_simple}) {
        // Spreads the five over a circle of 0.9 m radius, at 0, 72, 144, 216 and 288 degrees.
        // Neighbours start about 1.06 m apart, which keeps the pack tight without stacking its
        // members on one spot.
        Vector3 side = Quaternion::Euler(0, static_cast<float>(pack.size()) * 72, 0) * Vector3{0, 0, 0.9f};
        pack.push_back(&GameExtensions::CreateAi(GameWorld(), kind, Vector3{-28.66f, 0, -15.7f} + side));
    }
    Frame();
    for (GameEntity* one : pack) {
        one->ReplaceTarget(Player().uid());
        // The timer is twice as long as the wait below, so none of them should drop the target on
        // the way.
        one->ReplaceAiKeepTargetTimer(60);
    }
    auto arrives = [this](const GameEntity* one) { return Distance(one->position(), Player().position()) < 5; };
    WaitUntil(
        [&] {
            // The first to arrive strike while the others still climb, so the player is healed at
            // each poll to survive until the last one comes. The condition holds once all five are
            // within 5 m at the same moment.
            Attributes(Player()).ReplaceHealth(100);
            return std::ranges::all_of(pack, arrives);
        },
        30, "all of them near the player");
}

TEST_F(AiPlayableTest, ThePlayerCanWalkOutOfARingOfEnemies) {
    Load("TestLocation");
    Vector3 home = Player().position();
    for (int i = 0; i < 6; i++) {
        // Six enemies stand 1.2 m from the player at 30, 90, 150, 210, 270 and 330 degrees.
        // Neighbours are also 1.2 m apart, and the offset of 30 leaves a gap at 0 degrees.
        Vector3 side = Quaternion::Euler(0, static_cast<float>(i) * 60 + 30, 0) * Vector3{0, 0, 1.2f};
        GameEntity& enemy = Enemy(home + side);
        Frame();
        enemy.ReplaceTarget(Player().uid());
    }
    Pause(1);
    FakeMoveForward();
    Pause(2);
    FakeMoveStop();
    // Two seconds of walking must carry the player more than 5 m, so enemies that hold him fast or
    // merely let him squeeze along fail the test. The health bound allows some blows in passing.
    EXPECT_GT(Distance(Player().position(), home), 5);
    EXPECT_GT(Attributes(Player()).health(), 40);
}

TEST_F(AiPlayableTest, AiReceiveDamage) {
    UseDummies();
    // This small table replaces the whole weapon base, so the test does not depend on the balance
    // of the real weapons.
    ResourceSubstitute::ReplaceSubstitute(Tables::FromJson<IWeaponBase>(
        Json::Parse(R"({ "weapons": [["Ak47", "Range", [5, 5], 200, 1, 0, 1, 2, 0]] })")));
    Carry({{EObjectType::Ak47, 1}});
    LoadArmed(EObjectType::Ak47);
    GameEntity& enemy = Enemy(InFront(1.8f));
    FakeTouchDown(30);
    FakeTouchLeft(200);
    Pause(1);
    AttributeEntity& attributes = Attributes(enemy);
    // Full health here proves that the loss checked later comes from the shot.
    EXPECT_EQ(attributes.health(), attributes.permanentMaxHealth());
    // What the player aims at is taken before the shot, since the shot may change it. The
    // assertion below must come before the cast, which reads through this handle. A cast to the
    // wrong pointer type gives null and so fails the check.
    auto aim = GameWorld().weaponInteractInfo();
    Attack();
    Pause(2);
    ASSERT_TRUE(aim);
    EXPECT_TRUE(dynamic_cast<const WeaponInteractParameters*>(aim->Parameters.get()));
    EXPECT_LT(attributes.health(), attributes.permanentMaxHealth());
    Pause(1);
}

TEST_F(AiPlayableTest, AiWakingAfterDeath) {
    UseDummies();
    Use<IWeaponBase>("Ai/TestWeaponBase");
    Carry({{EObjectType::Ak47, 1}});
    LoadArmed(EObjectType::Ak47);
    GameEntity& enemy = Enemy(InFront(1.8f));
    FakeTouchDown(30);
    FakeTouchLeft(200);
    Pause(1);
    Attack();
    Pause(1);
    // The shot takes the whole health of 20, yet the enemy feigns death at this point. Zero health
    // alone does not mean that it is dead.
    EXPECT_EQ(AssertUiViewActive<EnemyParametersView>().HealthIndicator->TextValue->Plain(), "0/20");
    EXPECT_TRUE(enemy.isFakeDead());
    Picture("enemy_feigns_death");
    // Getting up has two stages: first the enemy stops feigning death and is waking, then the
    // waking flag clears. Waiting for them one by one shows which stage is stuck.
    WaitUntil([&] { return !enemy.isFakeDead() && enemy.isAiWaking(); }, 11, "the enemy getting up");
    WaitUntil([&] { return !enemy.isAiWaking(); }, 4, "the enemy on its feet");
    // The enemy has used up all the awakenings its settings grant, which is why the next shot must
    // kill it for good.
    EXPECT_EQ(enemy.aiWakeCount(), settings_->Get(enemy.enemyType()).MaxWakeCount());
    Attack();
    Pause(2);
    EXPECT_TRUE(enemy.isDead());
    EXPECT_EQ(Attributes(enemy).health(), 0);
    Pause(1);
}

TEST_F(AiPlayableTest, AiBecomeAggressiveAfterShotNoise) {
    UseAggressiveEnemies();
    Use<IWeaponBase>("Ai/TestWeaponBase");
    Carry({{EObjectType::Ak47, 1}});
    LoadArmed(EObjectType::Ak47);
    // The enemy stands 2 m beyond its hearing radius: with a radius of 6 it would be 8 m away. It
    // must stay calm until the shot, so the noise has to reach further than the mere presence of
    // the player.
    GameEntity& enemy = Enemy(InFront(PassiveRadius() + 2));
    // Turns the weapon aside so that the shot misses. The health check at the end confirms it,
    // because a hit could also give the enemy its target.
    FakeTouchRight(50);
    Pause(1);
    EXPECT_FALSE(enemy.hasTarget());
    Attack();
    Pause(2);
    EXPECT_TRUE(enemy.hasTarget()) << "Ai has target";
    EXPECT_EQ(Attributes(enemy).health(), Attributes(enemy).permanentMaxHealth()) << "the shot has hit the enemy";
    Pause(2);
}

TEST_F(AiPlayableTest, AiBecomeAggressiveAfterWalkNoise) {
    UseAggressiveEnemies();
    Load("TestLocation");
    Pause(1);
    // Here the enemy is inside the radius, at 3.5 m for a radius of 6. Four seconds without a
    // target show that a player who stands still goes unheard even there, so the steps must be
    // what wakes it.
    GameEntity& enemy = Enemy(InFront(PassiveRadius() - 2.5f));
    Pause(4);
    EXPECT_FALSE(enemy.hasTarget());
    FakeMoveBackward();
    Pause(0.7f); // steps sound every 0.6 s
    FakeMoveStop();
    Pause(2);
    EXPECT_TRUE(enemy.hasTarget()) << "Ai has target";
    Pause(1);
}

TEST_F(AiPlayableTest, AiBecomeAggressiveAfterRadioEnable) {
    UseAggressiveEnemies();
    Load("TestLocation");
    Pause(1);
    // As in the shot test, the enemy is too far away to hear the player, so a target gained after
    // the radio is switched on comes from the radio.
    GameEntity& enemy = Enemy(InFront(PassiveRadius() + 2));
    Pause(1);
    EXPECT_FALSE(enemy.hasTarget());
    Vector3 shelf =
        Player().position() + Vector3{0.15f, 1.1f, 1}; // not at the player's feet, where the camera cannot look
    GameEntity& radio =
        GameExtensions::CreateNoiseSource(GameWorld(), shelf, ENoiseType::Radio, EObjectType::RadioTablet);
    Pause(1);
    FakeTouchLeft(200);
    FakeTouchDown(60);
    Pause(1);
    Interact();
    Pause(2);
    EXPECT_TRUE(radio.hasNoise());
    EXPECT_TRUE(enemy.hasTarget()) << "Ai has target";
    Pause(2);
}

TEST_F(AiPlayableTest, TheHitMarkTurnsWithTheView) {
    Load("TestLocation");
    Pause(1);
    // The damage is signalled directly, without an enemy. Its direction equals the player's line
    // of sight, as for a blow from behind, so the mark must stand at 180 degrees.
    Contexts::sharedInstance().signal().CreateEntity().AddSignalDamage(Uid::Empty(), Player().uid(),
                                                                       Player().lookDirection(), 5.f);
    Frame();
    // Returns -1 when no mark is visible, which is out of reach of both expected angles, so a
    // missing mark fails the checks too.
    auto angle = [this] {
        for (auto* mark : Game().engine.scenes.FindAll<DamageDirectionView>())
            if (mark->IsVisible()) return mark->GetTransform().LocalEulerAngles().z;
        return -1.f;
    };
    EXPECT_NEAR(angle(), 180, 1) << "the mark does not point behind the player";
    Vector3 look = Contexts::sharedInstance().input().rotation().EulerAngles();
    // Just the yaw changes, by 90 degrees, so the mark must go from 180 to 270. The same mark is
    // measured again, which proves that it follows the view while it is shown.
    ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(),
                                       Quaternion::Euler(look.x, look.y + 90, look.z));
    Pause(0.2f);
    EXPECT_NEAR(angle(), 270, 1) << "the mark has not turned with the view";
}

/// Otherwise the player could shoot them from a safe distance.
TEST_F(AiPlayableTest, EnemiesHitFromAfarComeToThePlayer) {
    Load("TestLocation");
    for (EEnemyType type : {EEnemyType::T1_Zombie_simple, EEnemyType::T1_Zombie_hulk}) {
        GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), type, InFront(25));
        Pause(1);
        // Raises the flag without taking any health, so the test covers the reaction alone. To
        // come within 3 m from 25 m in 20 seconds the enemy must average at least 1.1 m/s.
        enemy.isInteracted(true); // hit once
        WaitUntil([&] { return Distance(enemy.position(), Player().position()) < 3; }, 20,
                  Format("{0} near the player", type));
        DestroyZombies();
    }
}

TEST_F(AiPlayableTest, AnEnemyHitByASinglePelletTurnsToThePlayer) {
    Carry({{EObjectType::MP003, 1}});
    LoadArmed(EObjectType::MP003);
    GameEntity& enemy = Enemy(InFront(15));
    Pause(1);
    float health = Attributes(enemy).health();
    // Pellets scatter, so a shot may miss. The loop fires up to 12 times and stops at the first
    // loss of health, aiming anew each time because the enemy may have moved.
    for (int shots = 0; shots < 12 && Attributes(enemy).health() == health; shots++) {
        LookAt(enemy.position() + Vector3{0, 1.2f, 0});
        Attack();
        Pause(0.1f);
    }
    ASSERT_LT(Attributes(enemy).health(), health);
    Pause(1.5f);
    Vector3 way = Player().position() - enemy.position();
    // The enemy's facing is compared with the way from it to the player. Having started 15 m away,
    // it must also have come at least about a metre closer.
    EXPECT_LT(Angle(enemy.rotation() * Vector3::Forward(), way), 45);
    EXPECT_LT(way.Magnitude(), 14);
}

TEST_F(AiPlayableTest, RapidShotsDoNotStopAHulk) {
    Carry({{EObjectType::SIG_SG552, 1}});
    LoadArmed(EObjectType::SIG_SG552);
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_hulk, InFront(12));
    Pause(1);
    enemy.isInteracted(true);
    Pause(1.5f);
    for (int bursts = 0; bursts < 6; bursts++) {
        // Full health before each burst keeps the hulk alive, so the test measures whether hits
        // slow it down and not whether they kill it. It must still get from 12 m to within 3 m.
        Attributes(enemy).ReplaceHealth(Attributes(enemy).permanentMaxHealth());
        LookAt(enemy.position() + Vector3{0, 1.2f, 0});
        Attack(0.4f);
    }
    EXPECT_LT(Distance(enemy.position(), Player().position()), 3);
    GameEntity& ordinary = Enemy(InFront(9));
    Frame();
    EXPECT_TRUE(IsLarge(*enemy.navMeshAgent()) && !IsLarge(*ordinary.navMeshAgent()));
}

TEST_F(AiPlayableTest, ARewardWaitsUntilTheFightIsOver) {
    Load("TestLocation");
    GameEntity& enemy = Enemy(InFront(4));
    Frame();
    enemy.ReplaceTarget(Player().uid());
    bool isTold = false;
    // The callback sets the flag when the reward is told. It must stay unset up to the first blow,
    // and be set within 5 seconds once the last enemy is gone.
    SceneServices().Resolve<IQuestRewardsViewController>().Show("Wood", {}, [&] { isTold = true; });
    WaitUntil([&] { return Attributes(Player()).health() < Attributes(Player()).activeMaxHealth(); }, 8,
              "a blow against the player");
    EXPECT_FALSE(isTold);
    DestroyZombies();
    WaitUntil([&] { return isTold; }, 5, "the reward");
}

TEST_F(AiPlayableTest, AiDropsLootableContainerAfterDeath) {
    // Both tables are kept to calculate the expected experience and level further down, so that
    // the checks follow the test data and not fixed numbers.
    auto& kills = Use<IExperienceByKillBase>("Experience/TestExperienceByKillBase");
    auto& levels = Use<IExperienceLevelBase>("Experience/TestExperienceLevelBase");
    Use<IExperienceByActionBase>(
        "Experience/TestExperienceByActionBase"); // so that only the kill itself earns experience
    UseDummies();
    Use<IWeaponBase>("Ai/TestWeaponBase");
    Use<IAiContainersBase>("Ai/KillTest_AiContainersBase");
    Carry({{EObjectType::Ak47, 1}});
    LoadArmed(EObjectType::Ak47);
    GameEntity& enemy = Enemy(InFront(1.5f));
    FakeTouchDown(70);
    Pause(0.5f);
    FakeTouchLeft(200);
    Pause(1);
    // With the same settings and weapon table, the first shot in AiWakingAfterDeath leaves the
    // enemy feigning death. The long pause gives it time to get up before the second shot.
    Attack();
    Pause(7);
    Attack();
    Pause(5);
    EXPECT_TRUE(enemy.isDead());
    EXPECT_TRUE(InScenes().FindFirst<DropContainerView>()->GetObject().Get<Collider>()->IsTrigger())
        << "the body blocks the way";

    int experience = Attributes(Player()).experience();
    EXPECT_EQ(experience, kills.GetExperienceByEnemyKill(EEnemyType::T1_Zombie_simple)->SuddenExperience);
    // The bar shows the progress within the level and not the total. If a level starts at 100 and
    // the next at 300, an experience of 150 fills (150 - 100) / (300 - 100) = 0.25 of it. The
    // casts keep the division from being cut to an integer.
    int level = levels.GetLevelByExperience(experience), start = levels.GetExperienceByLevel(level);
    auto& shown = AssertUiViewActive<PlayerExperienceView>();
    EXPECT_EQ(shown.TextLevel->Plain(), Format("LVL. {0}", level));
    EXPECT_FLOAT_EQ(shown.ImageProgress->Amount(),
                    static_cast<float>(experience - start) /
                        static_cast<float>(levels.GetExperienceByLevel(level + 1) - start));

    SetPlayerPosition(enemy.position() + Vector3{0, 0, 1.2f});
    LookAt(enemy.position());
    InteractWithContainer();
    Pause(1);
    auto& inventory = *AssertUiViewActive<InventoryView>().linkableContainerItems;
    AssertUiViewActive<DropContainerPanelView>();
    // A slot with a default uid is empty. The inventory must be empty before the loot is taken,
    // otherwise a filled slot would prove nothing.
    auto filled = [&] { return std::ranges::any_of(inventory, [](auto& slot) { return slot->EntityUid() != Uid(); }); };
    EXPECT_FALSE(filled());
    Picture("zombie_loot");
    Press("[DropContainer] Button - TakeAll");
    Pause(1);
    EXPECT_TRUE(filled());
}

/// Builds a floor and four walls around the player.
TEST_F(AiPlayableTest, Breaking_Walls) {
    UseAggressiveEnemies();
    Load("TestLocation");
    // The pieces are built into this entity, so it needs its uid, an empty map and the container
    // flag before the factory is called.
    GameEntity& yard = GameWorld().CreateEntity();
    yard.AddUid(UidGenerator::Next());
    yard.AddConstructionsMap({});
    yard.isConstructionContainer(true);
    struct Piece {
        EObjectType type;
        ConstructionPlace place;
        float turn;
    };
    for (auto& [type, place, turn] :
         {Piece{EObjectType::WoodenFloor, {0, 0, 0}, 0}, Piece{EObjectType::WoodenWall, {-3, 0, 0}, 90},
          Piece{EObjectType::WoodenWall, {0, 0, 3}, 0}, Piece{EObjectType::WoodenWall, {3, 0, 0}, 90},
          Piece{EObjectType::WoodenWall, {0, 0, -3}, 0}})
        SceneServices().Resolve<IFurnitureFactory>().Create(yard, type, place, Quaternion::Euler(0, turn, 0));
    Pause(1);
    // The group is live, so its count falls when a piece is destroyed. Checking for 5 first
    // matters: if a piece had failed to appear, the check at the end would pass without a broken
    // wall.
    auto built = GameWorld().GetGroup(GameMatcher::Place());
    EXPECT_EQ(built.Count(), 5u);
    Enemy({0.5f, 0.3f, -5.5f});
    WaitUntil([&] { return Attributes(Player()).health() < Attributes(Player()).activeMaxHealth(); }, 20,
              "Player received damage");
    EXPECT_LT(built.Count(), 5u) << "the enemy has hit the player through an intact wall";
}

/// Enemies come close enough to hit, but not so close that a face fills the view in the first person.
TEST_F(AiPlayableTest, EnemiesStrikeFromArmsLength) {
    Load("TestLocation");
    AttributeEntity& body = Attributes(Player());
    using enum EEnemyType;
    for (const std::vector<EEnemyType>& types :
         {std::vector{T1_Zombie_simple}, {T1_Zombie_simple, T1_Zombie_fast, T1_Zombie_simple2}, {T1_Zombie_hulk}}) {
        std::vector<GameEntity*> enemies;
        for (EEnemyType type : types) { // the first one right in front of the player
            // The first enemy starts at 0.5 m, closer than the test allows, and has to get the
            // distance right within the pause. The others start at 4 m, shifted sideways by 0.3 m
            // and 0.6 m.
            Vector3 side{0.3f * static_cast<float>(enemies.size()), 0, 0};
            enemies.push_back(&GameExtensions::CreateAi(GameWorld(), type, InFront(enemies.empty() ? 0.5f : 4) + side));
        }
        Frame();
        for (GameEntity* enemy : enemies) enemy->ReplaceTarget(Player().uid());
        Pause(4);
        // The distance is sampled once a second for six seconds, with the player healed each time
        // so that the blows do not kill him.
        for (float second = 0; second < 6; second++) {
            body.ReplaceHealth(body.activeMaxHealth());
            Pause(1);
            for (GameEntity* enemy : enemies)
                EXPECT_GT(Distance(enemy->position(), Player().position()), 1.2f)
                    << NameOf(enemy->enemyType()) << " of " << enemies.size() << " after " << second;
        }
        // Keeping away is not enough. From full health the player must still be hit within 5
        // seconds, or enemies that merely stand back would pass.
        body.ReplaceHealth(body.activeMaxHealth());
        WaitUntil([&] { return body.health() < body.activeMaxHealth(); }, 5, "a blow against the player");
        DestroyZombies();
    }
}

/// The harvested object no longer blocks the way between the enemy and the player.
TEST_F(AiPlayableTest, EnemiesStrikeAcrossAHarvestedResource) {
    Load("Station");
    DestroyZombies();
    GameWorld().locationEntity()->ReplaceEnemyCount(0); // so that no other enemies appear
    AttributeEntity& body = Attributes(Player());
    std::map<EObjectType, int> tried;
    for (GameEntity* thing :
         GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Resource(), GameMatcher::Position())).GetEntities()) {
        // Tests the first three objects of each type. A type not met before counts as 0, and the
        // fourth object finds 3 and is skipped, which limits the duration in a location with many
        // of them.
        if (tried[thing->objectType()]++ >= 3) continue;
        Vector3 place = thing->position();
        // The player stands 1.2 m on one side and the enemy 1 m on the other, so the object lies
        // right between them. Zero durability is what makes it harvested.
        SetPlayerPosition(place + Vector3{0, 0.1f, 1.2f});
        thing->ReplaceDurability(0);
        Pause(0.5f);
        body.ReplaceHealth(body.activeMaxHealth());
        Enemy(place - Vector3{0, 0, 1}); // facing the player
        WaitUntil([&] { return body.health() < body.activeMaxHealth(); }, 8,
                  Format("a blow beside {0} at x {1}", thing->objectType(), place.x));
        DestroyZombies();
    }
    // Shows that the loop did some work: with no resources in the location it would pass without a
    // single blow.
    EXPECT_GE(tried.size(), 2u);
}

/// Enemies cannot climb the rock, but their blows must reach as high as their rules assume.
TEST_F(AiPlayableTest, EnemiesHitAPlayerOnALowRock) {
    UseAggressiveEnemies();
    Load("TestLocation");
    Pause(1);
    AttributeEntity& body = Attributes(Player());
    // Fixed before the loop, because the player is moved onto the rock and InFront would then give
    // another place for each height.
    const Vector3 place = InFront(6);
    for (float height : {0.5f, 0.75f, 1.f, 1.25f}) {
        SceneObject& rock = InScenes().Create("Rock");
        // The box is centred on its position, so raising it by half its height puts its base on
        // the ground. For a height of 1 the centre is at 0.5, the top at 1 and the player starts
        // at 1.05.
        rock.GetTransform().Position(place + Vector3{0, height / 2, 0});
        rock.Add<BoxCollider>().Size({1.2f, height, 1.2f});
        SetPlayerPosition(place + Vector3{0, height + 0.05f, 0});
        Pause(1);
        body.ReplaceHealth(body.permanentMaxHealth());
        Enemy(place - Vector3{0, 0, 4}); // facing the player
        WaitUntil([&] { return body.health() < body.permanentMaxHealth(); }, 20, Format("a blow {0} m up", height));
        DestroyZombies();
        rock.Destroy();
    }
}

/// Enemies outside come as close to the player as the wall allows.
TEST_F(AiPlayableTest, EnemiesCannotHitThroughAHouseWall) {
    Load("Station");
    DestroyZombies();
    GameWorld().locationEntity()->ReplaceEnemyCount(0); // so that no other enemies appear
    const Vector3 house{14, 0, 8};                      // its door is shut
    AttributeEntity& body = Attributes(Player());
    for (EEnemyType type : {EEnemyType::T1_Zombe_crawler, EEnemyType::T1_Zombie_fast})
        for (float x : {-0.8f, 1.2f}) {
            // The player stands at z 8.9 and the enemy starts at z 12, with the wall between them.
            // The two values of x try different stretches of it.
            SetPlayerPosition(house + Vector3{x, 0.1f, 0.9f});
            body.ReplaceHealth(body.activeMaxHealth());
            GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), type, house + Vector3{x, 0, 4});
            Frame();
            enemy.ReplaceRotation(Quaternion::Euler(0, 180, 0));
            enemy.ReplaceTarget(Player().uid());
            enemy.ReplaceAiKeepTargetTimer(20);
            Pause(6);
            LookAt(enemy);
            Picture(Format("wall_between_{0}_{1}", type, x > 0));
            // An unhurt player means little if the enemy stayed away, so it must have come from z
            // 12 to below 11.2. The health is then compared exactly, since even a slight wound
            // counts as a hit through the wall.
            EXPECT_LT(enemy.position().z, house.z + 3.2f) << NameOf(type) << " does not come to the wall";
            EXPECT_EQ(body.health(), body.activeMaxHealth()) << NameOf(type) << " at " << x;
            DestroyZombies();
        }
}

/// The crawler's head is far below the player's.
TEST_F(AiPlayableTest, CrawlersHitAPlayerOnAStep) {
    Load("TestLocation");
    Pause(1);
    AttributeEntity& body = Attributes(Player());
    const Vector3 place = InFront(6);
    SceneObject& step = InScenes().Create("Step");
    step.GetTransform().Position(place + Vector3{0, 0.35f, 0});
    step.Add<BoxCollider>().Size({1.2f, 0.7f, 1.2f});
    // The step is 0.7 m high and 1.2 m wide, so a crawler that starts 2 m from its centre is 1.4 m
    // from the edge. All four sides are tried, because the player does not turn to face each one.
    for (const Vector3& from : {Vector3{0, 0, -2}, Vector3{2, 0, 0}, Vector3{0, 0, 2}, Vector3{-2, 0, 0}}) {
        SetPlayerPosition(place + Vector3{0, 0.75f, 0});
        Pause(1);
        body.ReplaceHealth(body.permanentMaxHealth());
        GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombe_crawler, place + from);
        Frame();
        enemy.ReplaceTarget(Player().uid());
        WaitUntil([&] { return body.health() < body.permanentMaxHealth(); }, 12,
                  Format("a blow from {0}, {1}", from.x, from.z));
        DestroyZombies();
    }
}

// --- grenades ---

class ThrowableWeaponPlayableTest : public AiPlayableTest {
protected:
    /// Equips one of ten grenades, and creates an enemy at that distance in front of the player.
    GameEntity& LoadWith(EObjectType grenade, float distance) {
        // The tables and the grenades must be replaced before the location loads. The enemy comes
        // last, after the inventory is closed, so it has no time to notice the player during the
        // preparations.
        UseAggressiveEnemies();
        Carry({{grenade, 10}});
        Load("TestLocation");
        OpenInventory();
        InventoryHasItem(0, grenade, 1);
        PressInventoryItem(grenade);
        Pause(1);
        Press("[InventoryView] Button - PutOn");
        Close();
        Pause(2);
        return Enemy(InFront(distance));
    }
};

TEST_F(ThrowableWeaponPlayableTest, AiDeadByFragGrenade) {
    GameEntity& enemy = LoadWith(EObjectType::PrimitiveGrenade, 20);
    Pause(2);
    float healthy = Attributes(enemy).health();
    EXPECT_FALSE(enemy.hasTarget());
    Attack();
    Pause(3);
    Attack();
    Pause(6);
    // As the health must end at 0, the loss equals the health the enemy started with, and the
    // range bounds that value too. A feigned death would also pass, since isDead is not checked.
    float lost = healthy - Attributes(enemy).health();
    EXPECT_TRUE(lost >= 10 && lost <= 80) << lost;
    EXPECT_EQ(Attributes(enemy).health(), 0);
}

TEST_F(ThrowableWeaponPlayableTest, AiDeadByIncendiaryGrenade) {
    GameEntity& enemy = LoadWith(EObjectType::IncendiaryGrenade, 12);
    Pause(2);
    float healthy = Attributes(enemy).health();
    EXPECT_FALSE(enemy.hasTarget());
    Attack();
    // One throw has to be enough here. The long pause gives the fire time to take the health bit
    // by bit.
    Pause(9);
    float lost = healthy - Attributes(enemy).health();
    EXPECT_TRUE(lost >= 15 && lost <= 75) << lost;
    EXPECT_EQ(Attributes(enemy).health(), 0);
}

} // namespace
