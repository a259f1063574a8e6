// Interfaces of views that show an entity.
#pragma once

#include "engine/interface.h"
#include "engine/scene/cached_component.h"
#include "engine/scene/scene_object.h"

class AContext;
class Entity;

/// Identifies a scene object, so that its entity can be found.
struct IObjectHash : Interface {
    virtual int64_t Hash() const = 0;
};

struct ILinkable : IObjectHash {
    /// Returns null once the scene object is being destroyed.
    virtual Transform* LinkTransform() const = 0;
    virtual void Link(Entity& entity, AContext& context) = 0;
    virtual const std::vector<Ref<CachedComponent>>& CachedComponents() const = 0;

    /// Returns the first cached component of that class, or null.
    template <class T>
    T* TryGetCachedComponent() const {
        for (auto& component : CachedComponents())
            if (T* found = dynamic_cast<T*>(component.Get())) return found;
        return nullptr;
    }
};
