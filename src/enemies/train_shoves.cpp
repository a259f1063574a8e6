// The moving train pushes enemies aside, even those that stand on it.

#include "engine/ecs/interval_execute_system.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/transform.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"

namespace {

struct TrainShovesSystem final : IExecuteSystem {
    void Execute() override {
        const GameEntity* train = game_.locomotiveEntity();
        if (!train || !train->hasTransform() || !train->hasBounds()) return;
        const Transform& place = *train->transform();
        if (std::exchange(was_, place.Position()) == place.Position()) return;
        for (GameEntity* enemy : enemies_)
            if (NavMeshAgent* agent = enemy->navMeshAgent().Get()) Shove(*agent, place, train->bounds());
    }

    /// Returns how far an enemy must move to the train's right to be out of its way. Negative for the left.
    static float MissingRoom(const NavMeshAgent& agent, const Transform& train, const Bounds& hull) {
        constexpr float Nose = 1.5f, // metres ahead of the hull in which enemies are pushed aside
            Steps = 0.9f;            // metres to keep free on each side of the hull
        Vector3 at = train.InverseTransformPoint(agent.GetTransform().Position()) - hull.center;
        float ahead = at.z - hull.extents.z;
        if (ahead > Nose || at.z < -hull.extents.z) return 0;
        float half = (hull.extents.x + Steps + agent.radius) * (1 - std::max(ahead, 0.f) / Nose);
        return std::abs(at.x) < half ? std::copysign(half - std::abs(at.x), at.x) : 0;
    }
    /// Shoves the enemy to the other side if a platform is in the way.
    static void Shove(NavMeshAgent& agent, const Transform& train, const Bounds& hull) {
        float missing = MissingRoom(agent, train, hull);
        if (missing == 0) return;
        agent.Move(train.Right() * missing);
        float width = 2 * (hull.extents.x + agent.radius);
        if (std::abs(MissingRoom(agent, train, hull)) > width / 4)
            agent.Move(train.Right() * std::copysign(width, -missing));
    }

    GameContext& game_ = Need();
    Group<GameEntity> enemies_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::NavMeshAgent())
                           .NoneOf(GameMatcher::Dead(), GameMatcher::FakeDead(), GameMatcher::Destroyed()));
    Vector3 was_;
};
REGISTER_GAME_SYSTEM(TrainShovesSystem)

} // namespace
