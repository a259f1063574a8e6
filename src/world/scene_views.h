// For code that sets up a location: its views, and the entities behind them.
#pragma once

#include "engine/data/text.h"
#include "engine/log/log.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/systems/linked_entity_repository.h"
#include "model/systems/location_initialize_system.h"
#include "world/linkable_view.h"
#include "world/scene_link.h"

/// Returns the views that are in the scene.
template <class T>
std::vector<T*> Present(const std::vector<Ref<T>>& views) {
    std::vector<T*> present;
    for (auto& view : views)
        if (view) present.push_back(view.Get());
    return present;
}

/// Returns the views that are in the scene. If two have the same index, logs an error and returns only the first.
template <class T>
std::vector<T*> PresentIndexed(const std::vector<Ref<T>>& views) {
    std::set<int> seen;
    auto present = Present(views);
    std::erase_if(present, [&](T* view) {
        if (seen.insert(view->Index()).second) return false;
        Log::Error("[Location] Two views have index {0}: {1}", view->Index(), view->GetObject().Path());
        return true;
    });
    return present;
}

/// Returns saved entities by the index of their views. If two have the same index, logs an error and destroys the
/// second.
template <class TMatcher>
std::map<int, GameEntity*> RestoredByIndex(GameContext& game, TMatcher kind) {
    std::map<int, GameEntity*> restored;
    for (GameEntity* entity :
         game.GetGroup(GameMatcher::AllOf(kind, GameMatcher::Index()).NoneOf(GameMatcher::Destroyed())).GetEntities()) {
        if (restored.emplace(entity->index(), entity).second) continue;
        Log::Error("[Location] Two saved entities have index {0}; this one is removed: {1}", entity->index(), *entity);
        entity->isDestroyed(true);
    }
    return restored;
}

/// The base of systems that link the objects of a scene.
class ASceneObjectsSystem : public ALocationInitializeSystem {
protected:
    Uid Location() const { return game_.locationEntity()->uid(); }
    void Link(GameEntity& entity, LinkableView& view) { LinkSceneView(view, entity, game_, linkedEntities_); }

    GameContext& game_ = Need();
    ILinkedEntityRepository& linkedEntities_ = Need();
};
