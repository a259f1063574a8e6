// Large objects that are built over several frames, with a few milliseconds of work in each.
#pragma once

#include "engine/container/type_id.h"
#include "engine/interface.h"
#include "engine/scene/scene_object.h"
#include "engine/streams/subscription.h"

/// A component that an `IComponentCollection` on a parent object collects.
struct ICollectableComponent : Interface {
    virtual const std::type_info& ComponentType() const = 0;
};

/// Collects all components of one type that are built on its object.
struct IComponentCollection : Interface {
    virtual const std::type_info& ComponentType() const = 0;
    virtual void Add(ICollectableComponent& component) = 0;
    /// Called when everything has been built.
    virtual void OnInstantiateCompleted() = 0;
};

/// Lists the templates that an object consists of, and their positions. Such a template can have a list of its own.
class AsyncPrefabBehaviour : public Component {
public:
    struct AsyncPrefabData {
        Template asyncPrefabBehaviour;
        std::vector<Vector3> localPosition;
        std::vector<Quaternion> localRotation; // one for each position; if missing, the object is not rotated
        FIELDS(AsyncPrefabData, asyncPrefabBehaviour, localPosition, localRotation)
    };
    std::vector<AsyncPrefabData> prefabs;

    const std::string& Name() const { return GetObject().Name(); }
    template <class T>
    T* TryGetMonoBehaviour() const {
        return GetObject().GetInChildren<T>(true);
    }
    template <class T>
    T& GetMonoBehaviour() const {
        if (T* found = TryGetMonoBehaviour<T>()) return *found;
        throw std::logic_error("[AsyncPrefabBehaviour] No component with type: " + NameOf(IdOf<T>));
    }

    DERIVED_FIELDS(AsyncPrefabBehaviour, Component, prefabs)
};

/// The root of an object that is built, and destroyed, over several frames.
class RootAsyncPrefabBehaviour final : public AsyncPrefabBehaviour {
public:
    float maxInstantiateBatchTime = 5; // milliseconds per frame

    bool IsLoaded() const { return isLoaded_; }
    void InstantiateAsync();
    /// In the next frame, builds everything that is missing, without a time limit.
    void InstantiateImmediate();
    /// Hides the object at once. Its parts are destroyed over several frames.
    void DestroyAsync();

    DERIVED_FIELDS(RootAsyncPrefabBehaviour, AsyncPrefabBehaviour, maxInstantiateBatchTime)

protected:
    void OnDestroyed() override { working_.End(); }

private:
    /// An object whose parts are being placed.
    struct Work {
        Ref<AsyncPrefabBehaviour> whole;
        std::vector<IComponentCollection*> collections;
        size_t prefab = 0, place = 0;              // indices of the next template and position
        std::vector<AsyncPrefabBehaviour*> made{}; // parts that consist of templates too
    };
    void Begin(AsyncPrefabBehaviour& whole);
    void Place(Work& work, const AsyncPrefabData& prefab);
    /// Builds until the time is up, and returns whether everything has been built.
    bool Continue();
    void EachFrame(std::function<void()> work);

    Needed<Container> container_{this};
    std::vector<Work> work_;                         // the last one is in progress
    std::vector<IComponentCollection*> collections_; // called when everything is built
    float budget_ = 0;
    bool isLoaded_ = false;
    Subscription working_;
};
