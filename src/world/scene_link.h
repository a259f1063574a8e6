#pragma once

#include "model/game.h"
#include "model/systems/linked_entity_repository.h"
#include "world/linkable.h"

/// Whose part it is: the entity of the nearest view, from the part itself upwards. Null if it is nobody's.
inline GameEntity* LinkedEntityOf(const ILinkedEntityRepository& linkedEntities, const Transform* part) {
    for (; part; part = part->Parent()) {
        auto* view = part->GetObject().Get<IObjectHash>();
        if (GameEntity* entity = linkedEntities.TryGet(view ? view->Hash() : part->InstanceId())) return entity;
    }
    return nullptr;
}

/// Its view, if that is one of these; null for what has none.
template <class T>
T* ViewOf(const GameEntity* thing) {
    return thing && thing->hasLink() ? dynamic_cast<T*>(thing->link().View.Get()) : nullptr;
}

/// For what stands in the scene already, and gets its entity afterwards: hits on the view find it from now on. Doing it
/// again changes nothing.
inline void LinkSceneView(ILinkable& view, GameEntity& entity, GameContext& game,
                          ILinkedEntityRepository& linkedEntities) {
    if (entity.hasLink() && entity.link().View && entity.link().View->Hash() == view.Hash()) return;
    view.Link(entity, game);
    linkedEntities.Add(view.Hash(), entity);
    entity.ReplaceLink(&view);
}
