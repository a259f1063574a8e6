#pragma once

#include "model/game.h"
#include "model/systems/linked_entity_repository.h"
#include "world/linkable.h"

/// Returns the entity of the nearest view, on `part` itself or on one of its parents, or null.
inline GameEntity* LinkedEntityOf(const ILinkedEntityRepository& linkedEntities, const Transform* part) {
    for (; part; part = part->Parent()) {
        auto* view = part->GetObject().Get<IObjectHash>();
        if (GameEntity* entity = linkedEntities.TryGet(view ? view->Hash() : part->InstanceId())) return entity;
    }
    return nullptr;
}

/// Returns the entity's view if it is a `T`, or else null.
template <class T>
T* ViewOf(const GameEntity* thing) {
    return thing && thing->hasLink() ? dynamic_cast<T*>(thing->link().View.Get()) : nullptr;
}

/// Links a view that is already in the scene to its new entity, so that hits on the view find the entity. Calling this
/// again changes nothing.
inline void LinkSceneView(ILinkable& view, GameEntity& entity, GameContext& game,
                          ILinkedEntityRepository& linkedEntities) {
    if (entity.hasLink() && entity.link().View && entity.link().View->Hash() == view.Hash()) return;
    view.Link(entity, game);
    linkedEntities.Add(view.Hash(), entity);
    entity.ReplaceLink(&view);
}
