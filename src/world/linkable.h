// Views that show one entity.
#pragma once

#include "engine/scene/cached_component.h"
#include "engine/scene/scene_object.h"

class AContext;
class Entity;

/// Something that can be found again as what a scene object is.
class IObjectHash {
public:
    virtual ~IObjectHash() = default;
    virtual int64_t Hash() const = 0;
};

class ILinkable : public IObjectHash {
public:
    /// None once its object is going.
    virtual Transform* LinkTransform() const = 0;
    virtual void Link(Entity& entity, AContext& context) = 0;
    virtual const std::vector<Ref<CachedComponent>>& CachedComponents() const = 0;

    /// The first kept component of that class; none if there is none.
    template <class T>
    T* TryGetCachedComponent() const {
        for (auto& component : CachedComponents())
            if (T* found = dynamic_cast<T*>(component.Get())) return found;
        return nullptr;
    }
};
