// In each location, enemies must reach every place that they set out for. To test more walks, and list those that fail:
//
//     WALKS=10000 WALK_SEED=1 build/release/scenarios_tests --gtest_filter='*EnemyWalks*'
#include "scenarios/harness/match_play.h"

#include "engine/navigation/nav_mesh_agent.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/wave.h"
#include "scenarios/harness/shipped_places.h"

#include <random>

namespace {

class EnemyWalks : public PlayTest, public testing::WithParamInterface<std::string> {
protected:
    void SubstituteResources() override {
        StartAfresh();
        longestScenario_ = 1'000'000;
    }

    /// The number of walks in each location.
    static int Walks() {
        const char* all = std::getenv("WALKS");
        return all ? std::atoi(all) / static_cast<int>(ShippedPlaces().size()) + 1 : 60;
    }
    struct Walk {
        NavMeshAgent* agent = nullptr;
        Vector3 from, to;
        float left = 0; // seconds until the walk has failed
    };

    void SetOut(Walk& walk) {
        NavMeshHit place;
        Navigation& navigation = Game().engine.navigation;
        do {
            while (!navigation.SamplePosition(Somewhere(), place, 3)) {}
            walk.agent->Warp(place.position);
            walk.from = walk.agent->GetTransform().Position();
            // A third of the goals are straight along an axis, as some borders of the mesh are.
            Vector3 goal = Somewhere();
            if (int along = Number(0, 5); along < 2) (along ? goal.x : goal.z) = along ? walk.from.x : walk.from.z;
            if (!navigation.SamplePosition(goal, place, 3)) continue;
            walk.to = place.position;
        } while (!walk.agent->CanReach(walk.to) || Distance(walk.from, walk.to) < 2);
        walk.agent->speed = Number(0.9f, 4.2f);
        walk.agent->Destination(walk.to);
        walk.left = walk.agent->RemainingDistance() / walk.agent->speed * 2 + 10;
    }
    /// Returns a random place. Half of them are on a grid that includes the borders between tiles of the mesh.
    Vector3 Somewhere() {
        Vector3 place{Number(-45.f, 45.f), Number(0.f, 5.f), Number(-45.f, 45.f)};
        if (Number(0, 1)) place = {std::round(place.x / 0.6f) * 0.6f, place.y, std::round(place.z / 0.6f) * 0.6f};
        return place;
    }
    /// Whether the enemy has arrived. It may stop a little short of the goal, even on a steep slope.
    static bool IsAt(const Vector3& here, const Vector3& there) {
        constexpr float near = 1.3f;
        return std::hypot(here.x - there.x, here.z - there.z) <= near && std::abs(here.y - there.y) <= near;
    }
    /// Whether there is ground below, or an edge close by.
    bool IsOnGround(const Vector3& here) {
        constexpr float Foot = 0.25f, Most = 0.5f; // metres
        static const uint32_t ground = Layers::Mask({"Default", "Interactable", "Ground", "Floor"});
        RaycastHit hit;
        return Game().engine.physics.SphereCast(here + Vector3::Up(), Foot, -Vector3::Up(), hit, 1 + Most, ground,
                                                Triggers::Ignore);
    }
    int Number(int least, int most) { return std::uniform_int_distribution(least, most)(random_); }
    float Number(float least, float most) { return std::uniform_real_distribution(least, most)(random_); }

    static unsigned Seed() {
        const char* seed = std::getenv("WALK_SEED");
        return seed ? static_cast<unsigned>(std::atoi(seed)) : 1;
    }
    std::mt19937 random_{Seed()};
};
INSTANTIATE_TEST_SUITE_P(Places, EnemyWalks, testing::ValuesIn(ShippedPlaces()),
                         [](auto& scene) { return scene.param; });

std::string ToText(const Vector3& p) { return Format("{0}, {1}, {2}", p.x, p.y, p.z); }

TEST_P(EnemyWalks, ReachTheirDestination) {
    if (GetParam().starts_with("Wave")) LoadWaveMode(GetParam());
    else Load(GetParam());
    DestroyZombies();
    GameWorld().isGamePaused(true);
    Contexts::sharedInstance().wave().isPlaying(false);
    std::array<Walk, 50> walks;
    int left = Walks();
    for (Walk& walk : walks) {
        walk.agent = &InScenes().Create("Walker").Add<NavMeshAgent>();
        walk.agent->stoppingDistance = 0.8f; // so that two walkers can have the same goal
    }
    int under = 0;
    std::string lost;
    do {
        under = 0;
        for (Walk& walk : walks) {
            Vector3 here = walk.agent->GetTransform().Position();
            bool goes = walk.agent->HasPath();
            if (goes && Number(0, 50) == 0) walk.agent->Move({Number(-0.15f, 0.15f), 0, Number(-0.15f, 0.15f)});
            if (goes && Number(0, 9) == 0 && !IsOnGround(here)) lost += Format("in the air at {0}\n", ToText(here));
            if (goes && (walk.left -= FrameSeconds) > 0) {
                under++;
                continue;
            }
            if (walk.left != 0 && (goes || !IsAt(here, walk.to)))
                lost += Format("from {0} to {1}: {2} at {3}\n", ToText(walk.from), ToText(walk.to),
                               goes ? "stuck" : "gave up", ToText(here));
            walk.agent->ResetPath();
            walk.left = 0;
            if (left <= 0) continue;
            left--;
            under++;
            SetOut(walk);
        }
        Frame();
    } while (under);
    EXPECT_EQ(lost, "");
}

} // namespace
