// Enemies reach the player, or the train, from every side of the train.
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/wave.h"
#include "scenarios/harness/match_play.h"
#include "world/game_extensions.h"

namespace {

/// Places of the player, relative to the locomotive.
const std::map<std::string_view, Vector3> Places{{"on the carriage", {0, 1.4f, -14}},
                                                 {"at the end of the train", {0, 1.4f, -28}},
                                                 {"beside the train", {-2.6f, 0, -8}}};

class AroundTheTrainTest : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        longestScenario_ = 3000;
    }
    static WaveContext& Wave() { return Contexts::sharedInstance().wave(); }

    /// Sends one enemy after another from 24 sides.
    void ComeFromAllSides() {
        const Vector3 train = GameEntityExtensions::GetPosition(*GameWorld().locomotiveEntity());
        for (auto& [name, place] : Places)
            for (int turn = 0; turn < 360; turn += 15) {
                Vector3 side = Quaternion::Euler(0, static_cast<float>(turn), 0) * Vector3::Forward();
                SetPlayerPosition(train + place);
                RaycastHit ground; // the ground, or the platform
                Game().engine.physics.Raycast(train + Vector3{side.x * 4, 3, side.z * 20 - 9}, -Vector3::Up(), ground);
                GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, ground.point);
                Pause(0.2f);
                if (!Wave().isPlaying()) Hunt(enemy);
                WaitUntil(
                    [&] {
                        if (!Wave().isPlaying())
                            enemy.ReplaceAiKeepTargetTimer(5); // so that the enemy does not give up on the way
                        return HasStruck();
                    },
                    40, Format("a blow by an enemy from {1}°, with the player {0}", name, turn));
                DestroyZombies(0.1f);
            }
    }

private:
    void Hunt(GameEntity& enemy) {
        enemy.ReplaceAiPassiveRadius(100);
        enemy.ReplaceTarget(Player().uid());
        enemy.ReplaceAiKeepTargetTimer(5);
    }
    /// Whether the player or the train was hit. Heals both.
    static bool HasStruck() {
        AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
        GameEntity& train = *GameWorld().locomotiveEntity();
        bool isHurt = body.health() < body.activeMaxHealth() - 0.5f,
             isDamaged = train.hasHealth() && train.health() < train.permanentMaxHealth();
        if (body.health() < body.activeMaxHealth()) body.ReplaceHealth(body.activeMaxHealth());
        if (isDamaged) train.ReplaceHealth(train.permanentMaxHealth());
        return isHurt || isDamaged;
    }
};

TEST_F(AroundTheTrainTest, EnemiesReachThePlayerFromAllSidesInTheVillage) {
    Load("FishermanVillage");
    FakeMoveForward(); // enemies do nothing until the player has moved
    Pause(0.2f);
    FakeMoveStop();
    ComeFromAllSides();
}

TEST_F(AroundTheTrainTest, EnemiesReachThePlayerOrTheTrainInWaveMode) {
    LoadWaveMode("WaveModeLocation");
    Wave().ReplacePreparationTimer(1e6f);
    ComeFromAllSides();
}

} // namespace
