// How a player with a club fares where the dead are many: careful, he lives; careless, he hardly does. To tune it:
//
//     FIGHTS=8 build/release/scenarios_tests --gtest_filter='PlaceFighter*'
#include "scenarios/harness/play_test.h"

#include "model/attribute.h"
#include "model/container_item.h"
#include "model/input.h"
#include "model/systems/action_commands.h"
#include "ui/hud/stick.h"
#include "world/game_extensions.h"

namespace {

struct Manner {
    std::string name;
    float turn;     // degrees a second
    bool isGuarded; // steps back while he cannot strike, lets them come to him, and goes out to rest when he is hurt
};
const Manner Careless{"careless", 120, false}, Careful{"careful", 200, true};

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
    /// From the gate into the yard, until he is dead, has beaten so many, or the time is over.
    Outcome Fight(const Manner& manner, int enough, float most) {
        Outcome outcome;
        SetPlayerPosition(Gate);
        killed_.clear();
        for (ContainerItemEntity* thing :
             Contexts::sharedInstance().containerItem().GetGroup(ContainerItemMatcher::MaxDurability()).GetEntities())
            thing->ReplaceDurability(thing->maxDurability());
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

    void Act(const Manner& manner) {
        float health = Contexts::sharedInstance().attribute().playerEntity()->health();
        GameEntity& me = Player();
        GameEntity* near = nullptr;
        int at = 0; // so many are at him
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
        if (manner.isGuarded && !rests_ && at > 0 && me.position().x > 4) goal = Gate; // lets them come to him
        bool isFighting = distance < 3 && !rests_ && !(manner.isGuarded && at > 1 && me.position().x > 4);
        Vector3 way = isFighting ? near->position() - me.position() : goal - me.position();
        float yaw = std::atan2(way.x, way.z) * Rad2Deg, rest = std::remainder(yaw - yaw_, 360.f),
              mostTurn = manner.turn * FrameSeconds;
        yaw_ += std::clamp(rest, -mostTurn, mostTurn);
        ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::Euler(0, yaw_, 0));

        InputContext& input = Contexts::sharedInstance().input();
        bool strikes = isFighting && distance < 2.1f && std::abs(rest) < 25;
        input.isInteractHeld(strikes);
        if (strikes) input.CreateEntity().isWeaponInteract(true);
        Vector2 walk;
        if (way.Magnitude() > (isFighting ? 1.7f : 0.8f)) walk = {0, 1};
        const GameEntity* club = me.hasItemInHands() ? GameWorld().GetEntityWithUid(me.itemInHands().ItemUid) : nullptr;
        bool waits = club && club->hasCountdown() && club->countdown().CurrentTimeS > 0.3f;
        if (manner.isGuarded && isFighting && distance < (waits ? 2.8f : 1.9f)) walk = {0, -1};
        if ((sinceLook_ += FrameSeconds) > 1) {
            isStuck_ = walk.y > 0 && Distance(me.position(), before_) < 0.5f;
            if (isStuck_) side_ = -side_;
            before_ = me.position();
            sinceLook_ = isStuck_ ? -1.f : 0;
        }
        if (isStuck_ && walk.y > 0) walk = {side_, 0.3f};
        AssertUiViewActive<MoveView>().Velocity = walk;
    }

    Group<GameEntity> enemies_ = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Position()));
    std::set<Uid> killed_;
    Vector3 before_;
    float yaw_ = 90, side_ = 1, sinceLook_ = 0;
    bool isStuck_ = false, rests_ = false;
};

TEST_F(PlaceFighter, WithCareTheShelterCanBeHeld) {
    Load("SheriffShelter");
    int alive = 0;
    for (int fight = 0; fight < 3; fight++) alive += !Fight(Careful, 2, 120).isDead;
    EXPECT_GE(alive, 2);
}

TEST_F(PlaceFighter, Fares) {
    const char* fights = std::getenv("FIGHTS");
    if (!fights) GTEST_SKIP() << "FIGHTS says how many there are of each manner";
    Load("SheriffShelter");
    for (const Manner* manner : {&Careless, &Careful})
        for (int fight = 0; fight < std::atoi(fights); fight++) {
            Outcome outcome = Fight(*manner, 8, 300);
            std::cout << Format("{0}: {1} after {2} s, {3} beaten\n", manner->name, outcome.isDead ? "dead" : "alive",
                                RoundToInt(outcome.seconds), outcome.killed);
        }
}

} // namespace
