// Creates the enemies of a step. Their places and types are marked in the location.
#include "missions/actions/scene_lookup.h"
#include "missions/steps/quest_nodes.h"
#include "missions/tutorial/tutorial_view.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "places/marked_places.h"
#include "world/game_extensions.h"

namespace {

/// Creates an enemy, unless the last one from this place still exists. The enemy belongs to the location, and is
/// destroyed with it.
void Spawn(GameContext& game, ComerPlace& place) {
    if (game.GetEntityWithUid(place.Comer)) return;
    GameEntity& enemy = GameExtensions::CreateAi(game, place.EnemyType, place.GetTransform().Position());
    if (const GameEntity* location = game.locationEntity()) enemy.AddOwner(location->uid());
    place.Comer = enemy.uid();
}

/// Creates the motionless enemies in the location of the tutorial.
struct InitStaticZombiesPreSa final : APreStepAction {
    std::string TaskName() const override { return "Init zombies"; }
    bool Run(QuestEntity&, ITutorialViewHolder& tutorialView) {
        auto view = tutorialView.Value();
        if (view) view->SpawnStaticZombies();
        else Log::Error("[InitStaticZombiesPreSa] TutorialView is null");
        return static_cast<bool>(view);
    }
};
REGISTER_QUEST_NODE(InitStaticZombiesPreSa)

/// Creates an enemy at each `ComerPlace` of an object and its children.
template <class Action>
class SpawnZombies : public Action {
public:
    std::string placesName;
    DERIVED_FIELDS(SpawnZombies, Action, (placesName, Required()))

    void Fill(TreeBuilder& tree, QuestEntity&, Scenes& scenes, GameContext& game) {
        std::vector<Ref<ComerPlace>> places;
        auto group = Prepare<Transform>(scenes, placesName);
        if (group)
            for (auto* place : group->GetObject().template GetAllInChildren<ComerPlace>()) places.emplace_back(place);
        tree.Condition(std::string(this->Kind()), [places, found = static_cast<bool>(group), &game] {
            for (auto& place : places)
                if (place) Spawn(game, *place);
            return found;
        });
    }
};
struct SpawnZombiesPreSa final : SpawnZombies<APreStepAction> {};
REGISTER_QUEST_NODE(SpawnZombiesPreSa)
struct SpawnZombiesPostSa final : SpawnZombies<APostStepAction> {};
REGISTER_QUEST_NODE(SpawnZombiesPostSa)

/// Removes the enemies that `SpawnZombies` has created at these places, such as one that is buried.
struct TakeAwayComersPostSa final : APostStepAction {
    std::string placesName;
    DERIVED_FIELDS(TakeAwayComersPostSa, APostStepAction, (placesName, Required()))

    void Run(QuestEntity&, Scenes& scenes, GameContext& game) {
        SceneObject* places = scenes.FindObject(placesName);
        if (!places) return;
        for (auto* place : places->GetAllInChildren<ComerPlace>())
            if (GameEntity* comer = game.GetEntityWithUid(place->Comer)) comer->isDestroyed(true);
    }
};
REGISTER_QUEST_NODE(TakeAwayComersPostSa)

struct SpawnWorkshopEnemyPreSa final : APreStepAction {
    std::string TaskName() const override { return "Create enemy"; }
    bool Run(QuestEntity&, Scenes& scenes, GameContext& game) {
        auto* place = FindNamed<ComerPlace>(scenes, "EnemySpawnPoint Workshop");
        if (place) Spawn(game, *place);
        return place != nullptr;
    }
};
REGISTER_QUEST_NODE(SpawnWorkshopEnemyPreSa)

} // namespace
