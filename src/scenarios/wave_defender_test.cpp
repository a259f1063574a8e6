// How far a player of some skill comes against the waves. To tune them:
//
//     WAVE_MATCHES=5 build/release/scenarios_tests --gtest_filter='WaveDefender*'
#include "scenarios/harness/play_test.h"

#include "engine/scene/camera.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/input.h"
#include "model/records/wave.h"
#include "model/records/wave_mode_stats.h"
#include "model/systems/action_commands.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "ui/hud/stick.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"

#include <random>

namespace {

struct Skill {
    std::string name;
    float turn;     // degrees a second
    float scatter;  // degrees that his aim is off, as a rule
    float reaction; // seconds until he turns to somebody else
    float reach;    // metres at which he begins to shoot
    float distance; // metres at which he begins to walk backwards
    bool isTold;    // where they are; else he looks about
};
const Skill Lost{"lost", 90, 5, 1.2f, 10, 0, false}, Clumsy{"clumsy", 90, 5, 1.2f, 10, 0, true},
    Newcomer{"newcomer", 140, 2.2f, 0.8f, 14, 2.5f, true}, Good{"good", 260, 0.9f, 0.35f, 25, 5, true};

class WaveDefender : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        longestScenario_ = 40000;
    }

    /// Until the match is lost, or this many waves are over. Says how many were.
    int Play(const Skill& skill, int waves, unsigned seed, bool tells) {
        WaveContext& wave = Contexts::sharedInstance().wave();
        AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
        GameEntity& train = *GameWorld().locomotiveEntity();
        random_.seed(seed);
        target_ = {};
        float lowest = 1000;
        int number = 1, shown = 0;
        double began = Game().engine.clock.PreciseTime();
        while (wave.isPlaying()) {
            int done = wave.waveStats().wavesCompleted;
            lowest = std::min(lowest, body.health());
            if (done > shown) {
                if (tells)
                    std::cout << "  wave " << number << ": " << int(Game().engine.clock.PreciseTime() - began)
                              << " s, lowest health " << lowest << ", train " << train.health() << ", kills "
                              << wave.waveStats().zomsKilled << "\n";
                shown = done;
                lowest = 1000;
                number = wave.currentWave().waveIndex;
                began = Game().engine.clock.PreciseTime();
            }
            if (done >= waves) return done;
            if (wave.hasPreparationTimer() && wave.preparationTimer().CurrentTimeS > 3) wave.ReplacePreparationTimer(3);
            if (tells && wave.hasWaveTimer() && wave.waveTimer().CurrentTimeS < 12 &&
                int(wave.waveTimer().CurrentTimeS * 30) % 120 == 0) {
                Vector3 me = Player().position();
                std::cout << "    me " << me.x << " " << me.y << " " << me.z << " look " << yaw_ << " "
                          << stick_->Velocity.y << ":";
                for (GameEntity* enemy : enemies_)
                    std::cout << " (" << NameOf(enemy->enemyType()) << " " << enemy->position().x << " "
                              << enemy->position().y << " " << enemy->position().z << ")";
                std::cout << "\n";
            }
            Live(skill);
        }
        if (tells)
            std::cout << "  " << (Player().isPlayerDead() ? "killed" : "train lost") << " in wave " << number
                      << " after " << int(Game().engine.clock.PreciseTime() - began) << " s, train " << train.health()
                      << ", kills " << wave.waveStats().zomsKilled << "\n";
        return shown;
    }

private:
    /// One frame.
    void Live(const Skill& skill) {
        constexpr float Step = FrameSeconds;
        Vector3 me = Player().position(), train = GameEntityExtensions::GetPosition(*GameWorld().locomotiveEntity());
        GameEntity* next = nullptr;
        float best = 1e9f;
        for (GameEntity* enemy : enemies_) {
            Vector3 to = enemy->position() - me;
            if (!skill.isTold && (Distance(enemy->position(), me) > 30 ||
                                  std::abs(std::remainder(std::atan2(to.x, to.z) * 57.29578f - yaw_, 360.f)) > 40))
                continue;
            float toMe = Distance(enemy->position(), me);
            float matters = toMe < 8 ? toMe : 20 + Distance(enemy->position(), train);
            if (matters < best) {
                best = matters;
                next = enemy;
            }
        }
        GameEntity* target = GameWorld().GetEntityWithUid(target_);
        if (target && (target->isDead() || target->isDestroyed())) target = nullptr;
        if (next != target && (thinking_ += Step) > skill.reaction) {
            target = next;
            thinking_ = 0;
        } else if (next == target) thinking_ = 0;
        target_ = target ? target->uid() : Uid();

        if ((off_ -= Step) < 0) {
            off_ = 0.4f;
            std::normal_distribution<float> scatter(0, skill.scatter);
            error_ = {scatter(random_), scatter(random_)};
        }
        Vector3 eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform().Position();
        looking_ += Step * 0.35f;
        Vector3 ahead =
            skill.isTold ? Vector3{-2, 1, 30} : eye + Vector3{std::sin(looking_), 0, std::cos(looking_)} * 9;
        Vector3 at = target ? target->position() + Vector3{0, 1.1f, 0} : ahead;
        Vector3 way = at - eye;
        float yaw = std::atan2(way.x, way.z) * 57.29578f + error_.x;
        float pitch = -std::atan2(way.y, std::hypot(way.x, way.z)) * 57.29578f + error_.y;
        float rest = std::remainder(yaw - yaw_, 360.f);
        yaw_ += std::clamp(rest, -skill.turn * Step, skill.turn * Step);
        pitch_ += std::clamp(pitch - pitch_, -skill.turn * Step, skill.turn * Step);
        ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::Euler(pitch_, yaw_, 0));

        float distance = target ? Distance(target->position(), me) : 1000;
        bool isAimed = target && std::abs(rest) < 5 && distance < skill.reach;
        InputContext& input = Contexts::sharedInstance().input();
        input.isInteractHeld(isAimed);
        if (isAimed && (pull_ -= Step) < 0) {
            pull_ = 0.25f;
            input.CreateEntity().isWeaponInteract(true);
        }
        if (!stick_) stick_ = &AssertUiViewActive<MoveView>();
        Vector2 walk;
        if (target && distance > skill.reach * 0.8f) walk = {0, 1};
        if (target && distance < skill.distance) walk = {0.3f, -1};
        if (!target && Distance(me, Post) > 3) {
            Vector3 home = Quaternion::Euler(0, -yaw_, 0) * (Post - me).Normalized();
            walk = {home.x, home.z};
        }
        int harm = Contexts::sharedInstance().wave().waveStats().damageDealt;
        if (harm != harm_ || !isAimed) inVain_ = 0;
        harm_ = harm;
        if ((inVain_ += Step) > 4) walk = {side_, 0.5f}; // something stands between them
        if ((since_ += Step) > 1) { // something is in his way: he goes round it
            isStuck_ = walk.y > 0 && Distance(me, before_) < 0.5f;
            if (isStuck_) side_ = -side_;
            before_ = me;
            since_ = isStuck_ ? -1.5f : 0;
        }
        if (isStuck_ && walk.y > 0) walk = {side_, 0.2f};
        stick_->Velocity = walk;
        Frame();
    }

    static constexpr Vector3 Post{-4, 0, 8};
    Group<GameEntity> enemies_ =
        GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Link()).NoneOf(GameMatcher::Dead()));
    std::mt19937 random_;
    Uid target_;
    Vector2 error_;
    Vector3 before_;
    int harm_ = 0;
    float inVain_ = 0;
    bool isStuck_ = false;
    float since_ = 0, side_ = 1;
    float thinking_ = 0, off_ = 0, pull_ = 0, yaw_ = 0, pitch_ = 0, looking_ = 0;
    MoveView* stick_ = nullptr;
};

TEST_F(WaveDefender, ComesFar) {
    const char* matches = std::getenv("WAVE_MATCHES");
    if (!matches) GTEST_SKIP() << "WAVE_MATCHES says how many he plays";
    LoadWaveMode("WaveModeLocation");
    const char* only = std::getenv("WAVE_SKILL");
    for (const Skill* skill : {&Lost, &Clumsy, &Newcomer, &Good})
        if (!only || skill->name == only)
            for (int match = 0; match < std::atoi(matches); match++) {
                std::cout << skill->name << " " << match << "\n";
                int waves = Play(*skill, 10, match, true);
                std::cout << skill->name << " " << match << ": " << waves << " waves\n" << std::flush;
                Pause(1);
            Contexts::sharedInstance().waveAction().CreateEntity().isStartWaveMode(true);
                Pause(1);
            }
}

} // namespace
