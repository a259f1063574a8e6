// Each weapon hits what the player aims at.
#include "enemies/enemy_settings.h"
#include "engine/render/particle_system.h"
#include "engine/signals/signal_bus.h"
#include "items/container_service.h"
#include "items/game_object_factory.h"
#include "model/attribute.h"
#include "model/body_parts.h"
#include "model/components/constructions_map.h"
#include "model/components/hits.h"
#include "model/components/standard.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/signals/prompts.h"
#include "model/systems/uid_generator.h"
#include "model/tables/tables.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"
#include "ui/hud/interact_view.h"
#include "world/fx_view.h"
#include "world/game_extensions.h"

using enum EObjectType;

namespace {

// Plays the attack controls against enemies that do not fight back, then judges a weapon by what
// the model and the scene show: health lost, frames between shots, the object struck or the place
// of an explosion. The fixture's settings replace the enemy table, Hold puts a weapon into the
// player's hands, and Harm reads the damage from the enemy's attributes. Rows of a table share one
// loaded location, so a test destroys its enemies and waits before the next row. The trap tests
// build on the same fixture but place an object on the ground instead of attacking.
class WeaponsTest : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        // With an empty list of default items, the player holds only what a test hands out.
        ResourceSubstitute::ReplaceSubstitute<IDefaultItemsBase>(
            std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>{}));
        std::string standing; // stand still and take any damage
        // Builds one settings row for each enemy type and puts a comma before each but the first,
        // so that the joined rows form a valid JSON array. The tests create enemies of just these
        // four types; a test that needs another one must add it here.
        for (EEnemyType type : {EEnemyType::T1_Zombie_simple, EEnemyType::T1_Zombe_crawler, EEnemyType::T1_Zombie_hulk,
                                EEnemyType::T1_Zombie_tank})
            standing += Format(R"({0}["{1}", "", 0, 1, 1, 1, 5000, 0, 0, 90, 1, 10, [10, 10], [1, 1], [1, 1], [
              [5000, 0, 0, 0, 5, ["First", 1, 0, 0, 0, 1, 10, 0, [0, 0]], ["Second", 1, 0, 0, 0, 1, 10, 0, [0, 0]]]]])",
                               standing.empty() ? "" : ",", type);
        ResourceSubstitute::AddSubstitute(
            Tables::FromJson<IZombieSettingsBase>(Json::Parse(R"({ "settings": [)" + standing + "] }")));
    }
    // Swaps the equipment for a single weapon. It marks what is worn as destroyed, adds the weapon
    // straight to the equipment container and waits until the game has put it into the hands.
    // Callers then read itemInHands, so the check at the end guards that precondition.
    void Hold(EObjectType weapon) {
        Uid equipment = Contexts::sharedInstance().container().equipmentEntity()->uid();
        auto& items = Contexts::sharedInstance().containerItem();
        for (ContainerItemEntity* worn : items.GetEntitiesWithInContainer(equipment).GetEntities()) {
            // Taking the item out of its container frees the place before the new weapon is added,
            // while isDestroyed only marks the entity for removal.
            worn->RemoveInContainer();
            worn->isDestroyed(true);
        }
        SceneServices().Resolve<IContainerService>().AddItem(weapon, 1, 1, equipment);
        Pause(1);
        ASSERT_TRUE(Player().hasItemInHands());
    }
    // The attribute entity has the same uid as the enemy, which is how the two are joined. The
    // result counts from full health, so it adds up over several attacks: 4930 left of 5000 gives
    // 70. Call it before the enemy is destroyed, because the lookup is dereferenced.
    static float Harm(const GameEntity& enemy) {
        const AttributeEntity& body = *Contexts::sharedInstance().attribute().GetEntityWithUid(enemy.uid());
        return body.permanentMaxHealth() - body.health();
    }
};

TEST_F(WeaponsTest, EachWeaponDealsItsDamageWithinItsRange) {
    struct Row {
        EObjectType weapon;
        float metres;      // distance of the enemy
        float least, most; // damage within 4 s
    };
    Load("TestLocation");
    // The difference of the two points, brought to length 1, is the direction the player faces, so
    // home + ahead * metres lies exactly that far away.
    Vector3 home = Player().position(), ahead = (InFront(1) - home).Normalized();
    // Both bounds are inclusive. A row with 0 and 0 therefore demands a miss: the MP003 must do
    // 100 to 250 at 5 m and nothing at all at 25 m.
    for (auto [weapon, metres, least, most] :
         {Row{BaseballBat, 1.8f, 45, 100},
          {Makarov, 15, 70, 140},
          {Makarov, 35, 45, 140}, // the crosshair turns red here, so the shot must count
          {Revolver, 15, 100, 250},
          {DesertEagle, 15, 120, 300},
          {MP003, 5, 100, 250},
          {MP003, 25, 0, 0},
          {FranchiSPAS_12, 5, 200, 450},
          {Uzi, 8, 150, 450},
          {BanditAS, 8, 150, 450},
          {Ak47, 15, 250, 800},
          {WestL3, 40, 100, 500},
          {SIG_SG552, 15, 250, 800},
          {M16_A1, 15, 250, 800},
          {SteyrAUG, 15, 300, 850},
          {FN_SCAR_L, 15, 300, 900}}) {
        Hold(weapon);
        // The distances in the table count from home, so the player goes back there before each
        // row.
        SetPlayerPosition(home);
        GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, home + ahead * metres);
        Pause(0.3f);
        LookAt(enemy);
        // The attack lasts the 4 s for which the table gives its damage; change both together.
        Attack(4);
        EXPECT_GE(Harm(enemy), least) << NameOf(weapon);
        EXPECT_LE(Harm(enemy), most) << NameOf(weapon);
        // The next enemy stands on the same line, and one left behind could take its shots.
        enemy.isDestroyed(true);
        Pause(0.1f);
    }
}

/// A shot comes two frames after the gun is ready.
TEST_F(WeaponsTest, GunsShootAsFastAsTheirDescriptionsSay) {
    // Counts frames between drops in durability, as a gun wears when it shoots, and compares the
    // interval with the reload time in its description.
    Load("TestLocation");
    std::map<int, float> cards; // reload time on the card, by the frames between two shots
    for (EObjectType weapon : {Makarov, Revolver, DesertEagle, MP003, FranchiSPAS_12, Uzi, BanditAS, Ak47, WestL3,
                               SIG_SG552, M16_A1, SteyrAUG, FN_SCAR_L}) {
        Hold(weapon);
        const GameEntity& gun = *GameWorld().GetEntityWithUid(Player().itemInHands().ItemUid);
        float card = gun.weapon().reloadTimeSec;
        std::vector<int> shots; // the frames in which the gun wears
        Vector2 trigger = Reach(AssertUiViewActive<AInteractView>().attackLinkableButton->ButtonInteract->GetObject());
        // The finger stays down until all shots are counted, so the gun's own reload time sets the
        // pace and not the speed of tapping.
        Game().engine.input.Touch(0, ETouchPhase::Down, trigger);
        // Five shots end the loop early. The limit of 400 frames lets a gun that does not shoot
        // fail at the size check below.
        for (int frame = 0; shots.size() < 5 && frame < 400; frame++) {
            float before = gun.durability();
            Frame();
            if (gun.durability() < before) shots.push_back(frame);
        }
        Game().engine.input.Touch(0, ETouchPhase::Up, trigger);
        Frame();
        ASSERT_EQ(shots.size(), 5u) << NameOf(weapon);
        // The last interval serves as the measure, and the three intervals after the second shot
        // must add up to three times as much. Shots in frames 2, 12, 20, 28 and 36 give 8, and 36
        // - 12 = 24 passes; the interval before the second shot is not judged.
        int frames = shots[4] - shots[3];
        EXPECT_EQ(shots[4] - shots[1], 3 * frames) << NameOf(weapon) << " shoots unevenly";
        // The tolerance covers the delay of two frames named above and half a frame for rounding
        // to whole frames.
        EXPECT_NEAR(static_cast<float>(frames) * FrameSeconds, card, 2.5f * FrameSeconds) << NameOf(weapon);
        // emplace keeps an entry that is already there and returns it, so a second gun with the
        // same interval is compared with the card of the first. Two guns that both need 8 frames
        // but state different times fail here.
        EXPECT_EQ(cards.emplace(frames, card).first->second, card)
            << NameOf(weapon) << " shoots as fast as a gun with another card";
    }
}

/// The camera looks past the shoulder, and a second enemy is right in front of the character.
TEST_F(WeaponsTest, TheEnemyAimedAtIsHitNotItsNeighbour) {
    Load("TestLocation");
    Vector3 home = Player().position(), ahead = (InFront(1) - home).Normalized();
    for (EObjectType weapon : {BaseballBat, Makarov}) {
        Hold(weapon);
        // Turns the forward direction about the vertical axis, so both enemies stand 1.4 m from
        // the player. At 35 degrees apart they are 2 * 1.4 * sin(17.5°), or about 0.84 m, from
        // each other.
        auto create = [&](float turn) -> GameEntity& {
            return GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple,
                                            home + Quaternion::Euler(0, turn, 0) * ahead * 1.4f);
        };
        GameEntity &enemy = create(0), &other = create(-35);
        Pause(0.3f);
        LookAt(enemy);
        Attack(1);
        EXPECT_GT(Harm(enemy), 0) << NameOf(weapon);
        EXPECT_EQ(Harm(other), 0) << NameOf(weapon);
        enemy.isDestroyed(true);
        other.isDestroyed(true);
        Pause(0.3f);
    }
}

/// The character hides these enemies from the camera, and the crosshair points past them at another one.
TEST_F(WeaponsTest, AShotHitsAnEnemyRightInFrontOfThePlayer) {
    struct Row {
        EEnemyType type;
        Vector3 at;
        float down; // degrees below the horizon
    };
    Load("TestLocation");
    Vector3 home = Player().position();
    // The offsets follow the world axes and not the player's view, so z is the distance along
    // Vector3::Forward and a negative x is to the left of it.
    for (auto [type, at, down] :
         {Row{EEnemyType::T1_Zombe_crawler, {0, 0, 0.8f}, 60}, // farther down than the view can tilt
          Row{EEnemyType::T1_Zombe_crawler, {0, 0, 0.8f}, 0}, Row{EEnemyType::T1_Zombe_crawler, {-0.3f, 0, 1.2f}, 10},
          Row{EEnemyType::T1_Zombie_simple, {-0.3f, 0, 0.6f}, 0},
          Row{EEnemyType::T1_Zombie_simple, {-0.5f, 0, 0.9f}, 0}}) {
        Hold(Makarov);
        SetPlayerPosition(home);
        GameEntity &enemy = GameExtensions::CreateAi(GameWorld(), type, home + at),
                   &other =
                       GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, home + Vector3{1.1f, 0, 9});
        Pause(0.3f);
        // Aims at a point 40 m from eye height, 1.6 m above the ground position. With down = 0
        // that is home + (0, 1.6, 40); with 60 it is about home + (0, -33, 20).
        LookAt(home + Vector3::Up() * 1.6f + Quaternion::Euler(down, 0, 0) * Vector3::Forward() * 40);
        Attack(2);
        EXPECT_GT(Harm(enemy), 50) << NameOf(type) << " " << at.x << " " << down;
        EXPECT_EQ(Harm(other), 0) << NameOf(type) << " " << at.x << " " << down;
        enemy.isDestroyed(true);
        other.isDestroyed(true);
        Pause(0.3f);
    }
}

/// An attack that began before the window opened does no damage behind it. A shot follows when the window closes, a
/// blow is lost.
TEST_F(WeaponsTest, AttacksDoNoDamageWhileAWindowIsOpen) {
    Load("TestLocation");
    Vector3 home = Player().position(), ahead = (InFront(1) - home).Normalized();
    for (EObjectType weapon : {BaseballBat, Makarov}) {
        Hold(weapon);
        GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, home + ahead * 1.5f);
        Pause(0.3f);
        LookAt(enemy);
        // One frame is enough to begin an attack, and the button is released before the flag is
        // set.
        Attack(FrameSeconds);
        // Sets the flag directly, without a real window, so nothing but the flag can hold the
        // attack back.
        GameWorld().isWindowOpened(true);
        Pause(2);
        EXPECT_EQ(Harm(enemy), 0) << NameOf(weapon);
        GameWorld().isWindowOpened(false);
        Pause(0.3f);
        // Compares two truth values: the pistol must have done damage by now, and the bat must
        // not.
        EXPECT_EQ(Harm(enemy) > 0, weapon == Makarov) << NameOf(weapon);
        Attack(1.5f);
        EXPECT_GT(Harm(enemy), 30) << NameOf(weapon) << " does no damage after the window has closed";
        enemy.isDestroyed(true);
        Pause(0.3f);
    }
}

/// The crosshair is on the head, and the shot must hit it there, not the broad back in front of it.
TEST_F(WeaponsTest, AShotAtTheHeadHitsTheHeadFromBehind) {
    Load("TestLocation");
    Hold(Makarov);
    Vector3 home = Player().position();
    for (EEnemyType type : {EEnemyType::T1_Zombie_simple, EEnemyType::T1_Zombie_hulk, EEnemyType::T1_Zombie_tank})
        for (float metres : {2.f, 3.f}) {
            // The enemy stands on the +z side of the player. As long as it looks along +z too, its
            // back is turned to the player.
            GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), type, home + Vector3::Forward() * metres);
            Pause(0.5f);
            // A z of 0.9 in a unit vector allows a turn of about 25 degrees. Beyond that the shot
            // would no longer come from behind, and the test would prove nothing.
            ASSERT_GT(enemy.lookDirection().z, 0.9f) << "the enemy has turned round";
            const SceneObject& head = enemy.targetPoints().front()->GetObject();
            LookAt(head.GetTransform().Position());
            Attack();
            const GameEntity& gun = *GameWorld().GetEntityWithUid(Player().itemInHands().ItemUid);
            auto& hit = gun.weaponAttackInfos().front().InteractedInfo;
            // The pointer to the hit is tested first, as a miss leaves nothing to dereference.
            // Comparing addresses demands the very object aimed at, so a hit on another part of
            // the same enemy fails.
            EXPECT_TRUE(hit && &hit->Transform->GetObject() == &head) << NameOf(type) << " " << metres;
            enemy.isDestroyed(true);
            Pause(0.5f);
        }
}

TEST_F(WeaponsTest, AWornOutGunIsReplacedByTheNextWeapon) {
    Load("TestLocation");
    Hold(Makarov);
    // The callback writes into this list by reference, so it is declared before the subscription
    // and outlives it.
    std::vector<std::string> told;
    auto ear = SceneServices().Resolve<SignalBus>().Subscribe<SignalInfoMessage>(
        [&](const SignalInfoMessage& signal) { told.push_back(signal.Message); });
    auto& world = Contexts::sharedInstance();
    // The bat goes into the inventory and not the equipment, so it reaches the hands only if the
    // game itself fetches it.
    SceneServices().Resolve<IContainerService>().AddItem(BaseballBat, 1, 1, world.container().inventoryEntity()->uid());
    ContainerItemEntity& gun = *world.containerItem().GetEntityWithUid(Player().itemInHands().ItemUid);
    // Starts one point above a third of the maximum, for instance at 31 of 90, so that the
    // messages come after a few shots.
    gun.ReplaceDurability(gun.maxDurability() / 3 + 1);
    // The uid is copied because the entity disappears when the gun is worn out, and the loop must
    // still be able to ask for it.
    Uid uid = gun.uid();
    Vector2 trigger = Reach(AssertUiViewActive<AInteractView>().attackLinkableButton->ButtonInteract->GetObject());
    // The counter grows only in frames in which the gun no longer exists. The loop thus shoots for
    // as long as the gun lasts, and then 60 frames more, in which the next weapon can be equipped.
    for (int without = 0; without < 60; without += !world.containerItem().GetEntityWithUid(uid)) {
        for (ETouchPhase phase : {ETouchPhase::Down, ETouchPhase::Up}) Game().engine.input.Touch(0, phase, trigger);
        Frame();
    }
    // Comparing the whole list also checks the order and that no message is repeated.
    EXPECT_EQ(told,
              (std::vector<std::string>{"Makarov: wearing out. Repair it in your inventory",
                                        "Makarov: nearly worn out. Repair it in your inventory", "Makarov: worn out"}));
    EXPECT_EQ(GameWorld().GetEntityWithUid(Player().itemInHands().ItemUid)->objectType(), BaseballBat);
}

TEST_F(WeaponsTest, AGrenadeExplodesInsideTheAimingRing) {
    Load("TestLocation");
    Vector3 home = Player().position(), ahead = (InFront(1) - home).Normalized();
    // Searches the scene anew at each call and returns null if no explosion is shown, so it serves
    // both to wait for the start and to wait for the end.
    auto burst = [&]() -> const FxView* {
        for (const FxView* effect : InScenes().FindAll<FxView>())
            if (effect->ApplyFxType() == FxType::GrenadeExplosion) return effect;
        return nullptr;
    };
    for (float metres : {4.f, 20.f}) {
        Hold(PrimitiveGrenade);
        LookAt(home + ahead * metres);
        Pause(0.2f);
        auto& ring = *InScenes().FindObject("Ring");
        // Copies the position before the throw, because the ring is gone afterwards. The explosion
        // is compared with the ring and not with the point aimed at.
        Vector3 expected = ring.GetTransform().Position();
        Attack(0.1f);
        WaitUntil([&] { return burst(); }, 4, "the explosion");
        EXPECT_LT(Distance(burst()->GetTransform().Position(), expected), 0.5f) << metres;
        // The particles need a moment to appear before their positions can be read.
        Pause(0.1f);
        auto& fire = burst()->GetObject().Find("Fire")->Get<ParticleSystem>()->Particles();
        ASSERT_FALSE(fire.empty());
        // Particles move away from the centre, so the limit is wider than the 0.5 for the effect
        // itself.
        EXPECT_LT(Distance(fire.front().position, expected), 3) << "the fire is not where the grenade exploded";
        // The next round must not find this explosion and take it for its own.
        WaitUntil([&] { return !burst(); }, 5, "the end of the smoke");
        EXPECT_FALSE(InScenes().FindObject("Ring")) << "the ring is still there";
    }
}

/// Traps that the player has placed on the ground.
class TrapsTest : public WeaponsTest {
protected:
    // Creates the trap as a placed construction and asks for its view with isInstantiate. The view
    // is linked only after some frames, hence the pause before link() is read. A caller whose trap
    // may explode should keep the uid and not the reference.
    GameEntity& Lay(EObjectType trap, const Vector3& at) {
        GameEntity& piece = SceneServices().Resolve<IGameObjectFactory>().Create(trap, UidGenerator::Next());
        piece.AddPosition(at);
        piece.AddPlace(ConstructionPlace{});
        piece.isInstantiate(true);
        Pause(0.3f);
        // Moves the visible object to the same point as the model. The cast to a reference throws
        // std::bad_cast if the view is not a Component.
        dynamic_cast<Component&>(*piece.link().View).GetTransform().Position(at);
        return piece;
    }
};

TEST_F(TrapsTest, AMineExplodesUnderAnEnemyNotUnderThePlayer) {
    Load("TestLocation");
    Vector3 home = Player().position(), at = home + (InFront(1) - home).Normalized() * 1.2f;
    Uid mine = Lay(ExplosiveMine, at).uid();
    // Stands on the mine for a second; its entity must still be there afterwards.
    SetPlayerPosition(at);
    Pause(1);
    EXPECT_TRUE(GameWorld().GetEntityWithUid(mine)) << "the mine has exploded below the player who placed it";
    // Goes 8 m beyond home, away from the mine. That makes 9.2 m between them, so only the enemy
    // created next stands on it.
    SetPlayerPosition(home + (home - at).Normalized() * 8);
    Pause(0.5f);
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, at);
    Pause(0.5f);
    // A lookup that finds no entity is the sign that the mine has gone off.
    EXPECT_FALSE(GameWorld().GetEntityWithUid(mine));
    EXPECT_GT(Harm(enemy), 60);
}

TEST_F(TrapsTest, BarbedWireHurtsTheLegs) {
    Load("TestLocation");
    Vector3 at = InFront(6);
    Lay(BarbedWire, at);
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, at + Vector3{0, 0, 0.7f});
    Pause(3.5f);
    EXPECT_GT(Harm(enemy), 4);
    // Damage to the body alone would not do: the legs have their own health in another context,
    // under the same uid. The limit lies 20 below the 5000 in the settings.
    EXPECT_LT(Contexts::sharedInstance().bodyParts().GetEntityWithUid(enemy.uid())->legsHealth(), 4980);
}

} // namespace
