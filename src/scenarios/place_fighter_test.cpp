// Fights of a simulated player. In each location, the player must meet as many enemies as the map's danger says. In the
// more dangerous ones, a club is enough for a careful player, but hardly for a careless one; the chemical works need a
// gun. To print the results, for tuning:
//
//     FIGHTS=8 build/release/scenarios_tests --gtest_filter='*PrintsTheResult*'
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"
#include "scenarios/harness/shipped_places.h"

#include "model/attribute.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/systems/action_commands.h"
#include "places/location_settings.h"
#include "places/marked_places.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/line_of_sight.h"
#include "world/location_parts.h"
#include "world/ray_cast_provider.h"

namespace {

struct Manner {
    std::string name;
    float turn; // degrees a second
    /// A careful player steps back until the weapon is ready, lets enemies come closer, rests when hurt, and avoids
    /// enemies that are too strong for a club.
    bool isGuarded;
    EObjectType weapon = EObjectType::BaseballBat;

    bool Shoots() const { return weapon != EObjectType::BaseballBat; }
    float Reach() const { return Shoots() ? 9 : 2.1f; } // metres
    float Notices() const { return Shoots() ? 12 : 5; }
};
const Manner Careless{"careless", 120, false}, Careful{"careful", 200, true},
    Armed{"armed", 200, true, EObjectType::MP003}; // the gun that the story gives before the works

class PlaceFighter : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        longestScenario_ = 100'000;
    }

    struct Outcome {
        bool isDead = false;
        int killed = 0;
        float seconds = 0;
    };
    struct Visit {
        size_t met = 0;
        float lost = 0; // health
    };
    void Arrive(const Manner& manner, const std::string& place) {
        ResourceSubstitute::ReplaceSubstitute<IDefaultItemsBase>(
            std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>{{manner.weapon, 1}}));
        Load(place);
    }
    /// Goes from the train to one container after another, and fights on the way.
    Visit LookAbout(const Manner& manner, float seconds) {
        std::vector<Vector3> stops; // the nearest one is last
        for (const GameEntity* container : GameWorld().GetGroup(GameMatcher::ContainerType()).GetEntities())
            if (container->hasTransform()) stops.push_back(container->transform()->Position());
        AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
        Visit visit;
        std::set<Uid> met;
        float health = body.health(), searching = 0;
        bool isSearched = true, leaves = false;
        NavMeshPath path; // updated five times a second
        int frame = 0;
        for (float time = 0; time < seconds; time += FrameSeconds) {
            if (Player().isPlayerDead()) break; // some enemies kill with one blow
            Vector3 here = Player().position();
            auto away = [&](const Vector3& place) { return Distance(place, here); };
            if (std::exchange(isSearched, false)) std::ranges::sort(stops, std::greater(), away);

            const GameEntity* foe = nullptr;
            for (const GameEntity* enemy : enemies_) {
                if (enemy->isDead() || enemy->isFakeDead() || !enemy->hasTarget()) continue;
                met.insert(enemy->uid());
                if (away(enemy->position()) < (foe ? away(foe->position()) : manner.Notices())) foe = enemy;
            }
            bool left = std::exchange(leaves, foe && manner.isGuarded && !manner.Shoots() && IsTooMuchForAClub(*foe));
            if (leaves) foe = nullptr; // too strong, but slow: searches elsewhere first
            if (leaves && !left && !stops.empty()) std::rotate(stops.begin(), std::prev(stops.end()), stops.end());
            if (stops.empty()) path = {};
            else if (frame++ % 6 == 0) Game().engine.navigation.CalculatePath(here, stops.back(), path);
            auto corner = std::ranges::find_if(path.corners, [&](auto& one) { return away(one) > 1; });
            bool isThere = corner == path.corners.end();
            if (!foe && isThere && !stops.empty() && (searching += FrameSeconds) > 4) {
                stops.pop_back();
                searching = 0;
                isSearched = true;
            }
            Go(manner, isThere ? here : *corner, foe);
            Frame();
            visit.lost += std::max(health - body.health(), 0.f);
            if (body.health() < 75) { // heals the player, so that the visit continues
                body.ReplaceActiveMaxHealth(body.permanentMaxHealth());
                body.ReplaceHealth(body.permanentMaxHealth());
            }
            health = body.health();
        }
        visit.met = met.size();
        return visit;
    }

    struct Bout {
        float lost = 0, seconds = 0; // health
    };
    /// Measures a fight against one enemy on open ground. A careless player walks up and strikes.
    Bout Beat(EEnemyType kind, const Manner& manner = Careless) {
        DestroyZombies();
        MendWeapons();
        SetPlayerPosition({2, 0.1f, 24});
        AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
        body.ReplaceActiveMaxHealth(body.permanentMaxHealth());
        body.ReplaceHealth(body.permanentMaxHealth());
        const GameEntity& foe = GameExtensions::CreateAi(GameWorld(), kind, {9, 0, 24});
        Frame();
        Bout bout;
        for (; bout.seconds < 90 && !foe.isDead() && !Player().isPlayerDead(); bout.seconds += FrameSeconds) {
            Go(manner, foe.position(), &foe);
            Frame();
        }
        EXPECT_TRUE(foe.isDead()) << NameOf(kind);
        bout.lost = body.permanentMaxHealth() - body.health();
        return bout;
    }

    static void MendWeapons() {
        for (ContainerItemEntity* thing :
             Contexts::sharedInstance().containerItem().GetGroup(ContainerItemMatcher::MaxDurability()).GetEntities())
            thing->ReplaceDurability(thing->maxDurability());
    }

    /// The number of runs that are printed for each manner.
    static int Fights() {
        const char* fights = std::getenv("FIGHTS");
        return fights ? std::atoi(fights) : 0;
    }

    /// Fights in the yard until the player is dead, enough enemies are beaten, or the time is over.
    Outcome Fight(const Manner& manner, int enough, float most) {
        Outcome outcome;
        SetPlayerPosition(Gate);
        killed_.clear();
        MendWeapons();
        while (outcome.seconds < most) {
            outcome.seconds += FrameSeconds;
            outcome.isDead = Player().isPlayerDead() || Player().isPlayerKnocked();
            outcome.killed = static_cast<int>(killed_.size());
            if (outcome.isDead || outcome.killed >= enough) break;
            Act(manner);
            Frame();
        }
        Player().isPlayerKnocked(false);
        Contexts::sharedInstance().action().CreateEntity().AddRevive(true);
        Pause(3);
        return outcome;
    }

private:
    static constexpr Vector3 Gate{0, 0, 0}, Yard{14, 0, 2}, Refuge{-18, 1.3f, 0};

    static bool IsTooMuchForAClub(const GameEntity& enemy) {
        const AttributeEntity* body = Contexts::sharedInstance().attribute().GetEntityWithUid(enemy.uid());
        return body && body->permanentMaxHealth() > 200;
    }

    void Act(const Manner& manner) {
        float health = Contexts::sharedInstance().attribute().playerEntity()->health();
        GameEntity& me = Player();
        GameEntity* near = nullptr;
        int at = 0; // how many enemies attack
        for (GameEntity* enemy : enemies_) {
            if (enemy->isDead()) killed_.insert(enemy->uid());
            if (enemy->isDead() || enemy->isFakeDead()) continue;
            float distance = Distance(enemy->position(), me.position());
            at += distance < 5 && enemy->hasTarget();
            if (!near || distance < Distance(near->position(), me.position())) near = enemy;
        }
        float distance = near ? Distance(near->position(), me.position()) : 1000;
        rests_ = manner.isGuarded && (health < 45 || (rests_ && health < 85)) && (at > 1 || distance > 3);
        Vector3 goal = rests_ ? Refuge : near && distance < 25 ? near->position() : Yard;
        if (manner.isGuarded && !rests_ && at > 0 && me.position().x > 4) goal = Gate; // lets them come closer
        bool isFighting = distance < 3 && !rests_ && !(manner.isGuarded && at > 1 && me.position().x > 4);
        Go(manner, goal, isFighting ? near : nullptr);
    }

protected:
    /// Attacks the enemy if there is one, otherwise walks on.
    void Go(const Manner& manner, const Vector3& goal, const GameEntity* foe) {
        GameEntity& me = Player();
        Vector3 way = (foe ? foe->position() : goal) - me.position();
        float distance = way.Magnitude(), pitch = 0;
        if (foe && manner.Shoots() && foe->hasLookPoint()) { // the line of sight passes beside the player's head
            way = foe->lookPoint()->Position() - StartOfSight(SceneServices().Resolve<IPlayerCameraHolder>());
            pitch = -std::atan2(way.y - 0.2f, std::hypot(way.x, way.z)) * Rad2Deg;
        }
        float yaw = std::atan2(way.x, way.z) * Rad2Deg, rest = std::remainder(yaw - yaw_, 360.f),
              mostTurn = manner.turn * FrameSeconds;
        yaw_ += std::clamp(rest, -mostTurn, mostTurn);
        ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::Euler(pitch, yaw_, 0));

        InputContext& input = Contexts::sharedInstance().input();
        bool strikes = foe && distance < manner.Reach() && std::abs(rest) < (manner.Shoots() ? 5 : 25);
        input.isInteractHeld(strikes);
        if (strikes) input.CreateEntity().isWeaponInteract(true);
        Vector2 walk;
        if (distance > (foe ? manner.Reach() - 0.4f : 0.8f)) walk = {0, 1};
        const GameEntity* club = me.hasItemInHands() ? GameWorld().GetEntityWithUid(me.itemInHands().ItemUid) : nullptr;
        bool waits = club && club->hasCountdown() && club->countdown().CurrentTimeS > 0.3f;
        if (manner.isGuarded && foe && distance < manner.Reach() + (waits ? 0.7f : -0.2f)) walk = {0, -1};
        if ((sinceLook_ += FrameSeconds) > 1) {
            isStuck_ = walk.y > 0 && Distance(me.position(), before_) < 0.5f;
            if (isStuck_) side_ = -side_;
            before_ = me.position();
            sinceLook_ = isStuck_ ? -1.f : 0;
        }
        if (isStuck_ && walk.y > 0) walk = {side_, 0.3f};
        HoldStick(walk);
    }

private:
    Group<GameEntity> enemies_ = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Position()));
    std::set<Uid> killed_;
    Vector3 before_;
    float yaw_ = 90, side_ = 1, sinceLook_ = 0;
    bool isStuck_ = false, rests_ = false;
};

TEST_F(PlaceFighter, ACarefulPlayerSurvivesAtTheShelter) {
    Load("SheriffShelter");
    int alive = 0;
    for (int fight = 0; fight < 3; fight++) alive += !Fight(Careful, 2, 120).isDead;
    EXPECT_GE(alive, 2);
}

TEST_F(PlaceFighter, PrintsTheResultOfEachFight) {
    if (!Fights()) GTEST_SKIP() << "set FIGHTS to the number of runs for each manner";
    Load("SheriffShelter");
    for (const Manner* manner : {&Careless, &Careful})
        for (int fight = 0; fight < Fights(); fight++) {
            Outcome outcome = Fight(*manner, 8, 300);
            std::cout << Format("{0}: {1} after {2} s, {3} beaten\n", manner->name, outcome.isDead ? "dead" : "alive",
                                RoundToInt(outcome.seconds), outcome.killed);
        }
}

TEST_F(PlaceFighter, AClubBeatsAllEnemiesOfTheStation) {
    Load("Station");
    std::set<EEnemyType> kinds;
    for (auto* place : InScenes().FindAll<EnemySpawnPointPlace>()) kinds.insert(place->EnemyType);
    EXPECT_GT(kinds.size(), 3u);
    for (EEnemyType kind : kinds) EXPECT_LT(Beat(kind).lost, 35) << NameOf(kind);
}

/// Walking backwards must not be enough to beat a boss.
TEST_F(PlaceFighter, BossesReachAPlayerWhoShootsAndStepsBack) {
    Arrive(Armed, "Station");
    constexpr int Bouts = 16; // with eight, one average in fifteen is too low by chance
    for (EEnemyType kind : {EEnemyType::T1_Zombie_bear, EEnemyType::T1_Zombie_tank}) {
        Bout bout;
        for (int fight = 0; fight < Bouts; fight++) {
            Bout one = Beat(kind, Armed);
            bout.lost += one.lost / Bouts;
            bout.seconds += one.seconds / Bouts;
        }
        bool isBear = kind == EEnemyType::T1_Zombie_bear; // takes half a minute, and is down for 10 s of it
        EXPECT_GT(bout.lost, isBear ? 4 : 8) << NameOf(kind);
        EXPECT_LT(bout.lost, isBear ? 40 : 70) << NameOf(kind);
        EXPECT_GT(bout.seconds, isBear ? 20 : 8) << NameOf(kind);
        EXPECT_LT(bout.seconds, isBear ? 40 : 30) << NameOf(kind);
    }
}

/// Follows the advice of the game: sneaks from the train to the book behind the gate.
TEST_F(PlaceFighter, EnemiesIgnoreAPlayerWhoSneaksThroughTheShelter) {
    Arrive(Careful, "SheriffShelter");
    auto hunters = GameWorld().GetGroup(
        GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Target()).NoneOf(GameMatcher::Destroyed()));
    Contexts::sharedInstance().input().isStealthModePressed(true);
    Pause(5);
    constexpr Vector3 Book{7.6f, 0, -3.6f};
    NavMeshPath path;
    for (float seconds = 0; Distance(Player().position(), Book) > 1.5f; seconds += FrameSeconds) {
        ASSERT_LT(seconds, 60);
        Vector3 here = Player().position();
        Game().engine.navigation.CalculatePath(here, Book, path);
        auto corner = std::ranges::find_if(path.corners, [&](auto& one) { return Distance(one, here) > 0.8f; });
        Go(Careful, corner == path.corners.end() ? Book : *corner, nullptr);
        Frame();
        for (const GameEntity* hunter : hunters)
            FAIL() << NameOf(hunter->enemyType()) << " from " << Distance(hunter->position(), here)
                   << " m away has noticed the player after " << seconds << " s at " << here.x << ", " << here.z;
    }
}

/// The story sends the player to a seat on Bear's oak, with a gun that is good enough.
TEST_F(PlaceFighter, BearCanBeShotFromHisOak) {
    Arrive(Armed, "BearShelter");
    DestroyZombies();
    FakeMoveForward(); // enemies do nothing until the player has moved
    FakeMoveStop();
    SetPlayerPosition({32.3f, 8.2f, -1.2f});
    const GameEntity& bear = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_bear, {34, 0, -24});
    Pause(8);
    auto& rays = SceneServices().Resolve<IRayCastProvider>();
    InputContext& input = Contexts::sharedInstance().input();
    float standing = 0, seen = 0; // seconds
    for (float seconds = 0; seconds < 120 && !bear.isDead(); seconds += FrameSeconds) {
        Vector3 breast = bear.lookPoint()->Position() - Vector3::Up() * 0.4f;
        bool isUp = !bear.isFakeDead() && !bear.isAiWaking(),
             isSeen = isUp && HasLineOfFire(rays, Player().lookPoint()->Position(), breast);
        standing += isUp ? FrameSeconds : 0;
        seen += isSeen ? FrameSeconds : 0;
        Vector3 way = breast - StartOfSight(SceneServices().Resolve<IPlayerCameraHolder>());
        ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::LookRotation(way));
        input.isInteractHeld(isSeen);
        if (isSeen) input.CreateEntity().isWeaponInteract(true);
        Frame();
    }
    EXPECT_TRUE(bear.isDead());
    EXPECT_GT(seen, 0.5f * standing);
}

TEST_F(PlaceFighter, ThePlayerCanOutrunTheColossusAfterItsBlow) {
    Load("Station");
    DestroyZombies();
    SetPlayerPosition({2, 0.1f, 28});
    ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::Euler(0, 180, 0));
    GameEntity& foe = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_tank, {2, 0, 31});
    AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
    FakeMoveForward(); // enemies do nothing until the player has moved
    FakeMoveStop();
    foe.isInteracted(true); // as if the player had hit it
    WaitUntil([&] { return body.health() < body.permanentMaxHealth(); }, 20, "a blow against the player");
    FakeMoveForward();
    Pause(1.5f);
    EXPECT_GT(Distance(foe.position(), Player().position()), 5);
}

/// The story gives the player the hunter's gun before this location, as a club is not enough here.
TEST_F(PlaceFighter, ACarefulPlayerWithTheStorysGunCanSearchTheWorks) {
    int unhurt = 0;
    for (int visit = 0; visit < 3 && unhurt < 2; visit++) {
        if (visit > 0) Restart();
        Arrive(Armed, "ChemicalLaboratory");
        unhurt += LookAbout(Armed, 180).lost < 50;
    }
    EXPECT_EQ(unhurt, 2) << "too many visits have cost 50 health or more";
}

class PlaceVisitor : public PlaceFighter, public testing::WithParamInterface<std::string> {};
INSTANTIATE_TEST_SUITE_P(, PlaceVisitor, testing::ValuesIn(DangerousPlaces()), [](auto& scene) { return scene.param; });

TEST_P(PlaceVisitor, ThePlayerMeetsAsManyEnemiesAsTheMapSays) {
    constexpr size_t Visits = 3, Chance = 1; // one more enemy may come by in three visits
    size_t danger = 0, met = 0;
    for (size_t visit = 0; visit < Visits; visit++) {
        if (visit > 0) Restart();
        Load(GetParam());
        ELocationType type = SceneServices().Resolve<ILocationViewHolder>().Value()->LocationType();
        danger = static_cast<size_t>(SceneServices().Resolve<ILocationSettingsBase>().GetSettings(type).difficulty - 1);
        met += LookAbout(Careful, 180).met;
    }
    EXPECT_GE(met, danger * Visits);
    EXPECT_LE(met, 2 * danger * Visits + Chance);
}

TEST_P(PlaceVisitor, PrintsTheResultOfEachVisit) {
    if (!Fights()) GTEST_SKIP() << "set FIGHTS to the number of runs for each manner";
    for (const Manner* manner : {&Careless, &Careful, &Armed})
        for (int i = 0; i < Fights(); i++) {
            Restart();
            Arrive(*manner, GetParam());
            Pause(static_cast<float>(i)); // changes which enemies appear, and where
            Visit visit = LookAbout(*manner, 180);
            std::cout << Format("{0} in {1}: {2} met, {3} health lost\n", manner->name, GetParam(), visit.met,
                                RoundToInt(visit.lost));
        }
}

} // namespace
