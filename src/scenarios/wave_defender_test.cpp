// Measures how many waves simulated players survive. To print the results, for tuning:
//
//     WAVE_MATCHES=5 build/release/scenarios_tests --gtest_filter='WaveDefender*'
#include "scenarios/harness/match_play.h"

#include "engine/scene/camera.h"
#include "model/attribute.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/wave.h"
#include "model/records/wave_mode_stats.h"
#include "model/systems/action_commands.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"

#include <random>

namespace {

// Plays wave mode with simulated players of different skill and counts the waves they win. Each
// frame first picks a target and turns the view, then chooses how to walk; that order matters
// because walking relies on the target, distance and shooting state just stored. One test requires
// a steady player to win two waves, while the other only prints results and runs on request. The
// random numbers are seeded anew for each match, but the view and the other remembered state carry
// over.
struct Skill {
    std::string name;
    float turn;     // degrees a second
    float scatter;  // the usual error of the aim, in degrees
    float reaction; // seconds until the player turns to another enemy
    float reach;    // metres at which the player begins to shoot
    float distance; // metres at which the player begins to walk backwards
    bool isTold;    // knows where the enemies are; otherwise looks around
};
// The first two players differ only in whether they are told where enemies are, so comparing them
// shows what that knowledge is worth. Their distance of 0 means that they never back away.
const Skill Lost{"lost", 90, 5, 1.2f, 10, 0, false}, Clumsy{"clumsy", 90, 5, 1.2f, 10, 0, true},
    Steady{"steady", 140, 2.2f, 0.8f, 14, 2.5f, true}, Good{"good", 260, 0.9f, 0.35f, 25, 5, true};

class WaveDefender : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        longestScenario_ = 100'000;
    }

    /// Plays until the match is lost or so many waves are over. Returns the number of waves won.
    int Play(const Skill& skill, int waves, unsigned seed) {
        Step step(*this, "Play");
        WaveContext& wave = Contexts::sharedInstance().wave();
        random_.seed(seed);
        while (wave.isPlaying() && wave.waveStats().wavesCompleted < waves) {
            // Shortens the break between waves to three seconds at most: 30 becomes 3, while 2
            // stays 2. Repeating this every frame therefore does not hold the timer up.
            if (wave.hasPreparationTimer())
                wave.ReplacePreparationTimer(std::min(wave.preparationTimer().CurrentTimeS, 3.f));
            Look(skill);
            Walk(skill);
            Frame();
        }
        return wave.waveStats().wavesCompleted;
    }

    // Reads the current state of the match, so it must be called before the next match is started.
    static std::string_view HowItEnded() {
        if (Contexts::sharedInstance().wave().isPlaying()) return "holds";
        return Player().isPlayerDead() ? "fell" : "train";
    }

private:
    /// Chooses an enemy close to the player, otherwise the one nearest to the train.
    GameEntity* Choose(const Skill& skill) const {
        Vector3 me = Player().position(), train = GameEntityExtensions::GetPosition(*GameWorld().locomotiveEntity());
        GameEntity* best = nullptr;
        float least = 1e9f;
        for (GameEntity* enemy : enemies_) {
            Vector3 way = enemy->position() - me;
            float distance = way.Magnitude();
            // A player who is not told sees only enemies within 30 m and within 40 degrees to
            // either side of the view.
            if (!skill.isTold && (distance > 30 || std::abs(Turn(Yaw(way))) > 40)) continue;
            // Enemies within 8 m score below 8 and all others at least 20, so a close one wins in
            // any case. One at 7 m scores 7, while one at 9 m that stands 1 m from the train
            // scores 21.
            float matters = distance < 8 ? distance : 20 + Distance(enemy->position(), train);
            if (matters < least) {
                least = matters;
                best = enemy;
            }
        }
        return best;
    }

    void Look(const Skill& skill) {
        GameEntity* next = Choose(skill);
        // The target is looked up by its uid every frame instead of trusting the old pointer, as
        // the entity may be gone by now.
        target_ = GameWorld().GetEntityWithUid(chosen_);
        if (target_ && (target_->isDead() || target_->isDestroyed())) target_ = nullptr;
        // Time adds up only while the best choice differs from the current target. A dead target
        // is dropped at once, but the next is taken only after the reaction time, 0.8 seconds for
        // the steady player.
        if (next == target_) thinking_ = 0;
        else if ((thinking_ += FrameSeconds) > skill.reaction) {
            target_ = next;
            thinking_ = 0;
        }
        chosen_ = target_ ? target_->uid() : Uid();

        // The error is drawn anew every 0.4 seconds and held in between, so the aim is off for a
        // while instead of trembling each frame.
        if ((steady_ -= FrameSeconds) < 0) {
            steady_ = 0.4f;
            std::normal_distribution<float> scatter(0, skill.scatter);
            error_ = {scatter(random_), scatter(random_)};
        }
        Vector3 eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform().Position();
        Vector3 way = target_ ? target_->position() + Vector3{0, 1.1f, 0} - eye : Vector3{0, 0, 1};
        float most = skill.turn * FrameSeconds, rest = Turn(Yaw(way) + error_.x);
        if (!target_ && !skill.isTold) rest = 20 * FrameSeconds; // looks around
        // The sign is reversed because a negative pitch looks up: a target above the eye gives a
        // positive angle here.
        float pitch = -std::atan2(way.y, std::hypot(way.x, way.z)) * Rad2Deg + error_.y;
        yaw_ += std::clamp(rest, -most, most);
        pitch_ += std::clamp(pitch - pitch_, -most, most);
        ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::Euler(pitch_, yaw_, 0));

        distance_ = target_ ? Distance(target_->position(), Player().position()) : 1000;
        // The angle includes the error, so the player shoots when the aim seems right and may
        // still miss. Without a target, the distance of 1000 exceeds every reach.
        isShooting_ = distance_ < skill.reach && std::abs(rest) < 5;
        InputContext& input = Contexts::sharedInstance().input();
        input.isInteractHeld(isShooting_);
        if (isShooting_) input.CreateEntity().isWeaponInteract(true);
    }

    // Later rules replace earlier ones: keep the distance, return to the post, step aside when
    // shots do no harm, get unstuck.
    void Walk(const Skill& skill) {
        Vector2 walk;
        // The steady player advances beyond 11.2 m, which is 80 percent of 14, backs away under
        // 2.5 m, and stands still in between.
        if (target_ && distance_ > skill.reach * 0.8f) walk = {0, 1};
        if (distance_ < skill.distance) walk = {0.3f, -1};
        Vector3 me = Player().position(), toPost = Vector3{-4, 0, 8} - me;
        if (!target_ && toPost.Magnitude() > 3) {
            // The stick is relative to the view, so the direction in the world is turned back by
            // the yaw.
            Vector3 way = Quaternion::Euler(0, -yaw_, 0) * toPost.Normalized();
            walk = {way.x, way.z};
        }
        int harm = Contexts::sharedInstance().wave().waveStats().damageDealt;
        // The exchange stands first so that it runs every frame; after the other condition it
        // could be skipped and the remembered damage would go stale.
        if (harm != std::exchange(harm_, harm) || !isShooting_) inVain_ = 0;
        if ((inVain_ += FrameSeconds) > 4) walk = {side_, 0.5f}; // something is in the way of the shots
        if ((sinceLook_ += FrameSeconds) > 1) {
            isStuck_ = walk.y > 0 && Distance(me, before_) < 0.5f;
            if (isStuck_) side_ = -side_;
            before_ = me;
            // Starting at -1.5 gives a stuck player 2.5 seconds of stepping aside before progress
            // is measured again. If that fails, the side changes.
            sinceLook_ = isStuck_ ? -1.5f : 0;
        }
        if (isStuck_ && walk.y > 0) walk = {side_, 0.2f};
        HoldStick(walk);
    }

    static float Yaw(const Vector3& way) { return std::atan2(way.x, way.z) * Rad2Deg; }
    // Gives the shorter way round, from -180 to 180 degrees: from 10 to 350 it is -20, not 340.
    float Turn(float yaw) const { return std::remainder(yaw - yaw_, 360.f); }
    static GameEntity& Player() { return *GameWorld().playerEntity(); }

    Group<GameEntity> enemies_ =
        GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Link()).NoneOf(GameMatcher::Dead()));
    std::mt19937 random_;
    Uid chosen_;
    GameEntity* target_ = nullptr;
    Vector2 error_;
    Vector3 before_;
    float distance_ = 0, yaw_ = 0, pitch_ = 0, side_ = 1;
    float thinking_ = 0, steady_ = 0, inVain_ = 0, sinceLook_ = 0; // seconds
    int harm_ = 0;
    bool isShooting_ = false, isStuck_ = false;
};

TEST_F(WaveDefender, ASteadyPlayerWinsTheFirstWaves) {
    LoadWaveMode("WaveModeLocation");
    EXPECT_EQ(Play(Steady, 2, 1), 2);
}

TEST_F(WaveDefender, PrintsTheWavesThatEachSkillWins) {
    const char* matches = std::getenv("WAVE_MATCHES");
    if (!matches) GTEST_SKIP() << "set WAVE_MATCHES to the number of matches for each player";
    LoadWaveMode("WaveModeLocation");
    for (const Skill* skill : {&Lost, &Clumsy, &Steady, &Good}) {
        std::cout << skill->name << ", waves won:";
        // The match number is the seed, so every skill meets the same series of seeds.
        for (int match = 0; match < std::atoi(matches); match++) {
            float start = Game().engine.clock.Time();
            int won = Play(*skill, 12, match);
            std::cout << Format(" {0} ({1}, {2} min)", won, HowItEnded(),
                                static_cast<int>((Game().engine.clock.Time() - start) / 60))
                      << std::flush;
            Pause(1);
            // Requested after every match, even the last, so that the next skill also begins with
            // a new one. The location itself is loaded only once.
            Contexts::sharedInstance().waveAction().CreateEntity().isStartWaveMode(true);
            Pause(1);
        }
        std::cout << "\n";
    }
}

} // namespace
