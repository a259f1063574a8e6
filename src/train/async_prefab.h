// Large things that are built bit by bit, a few milliseconds per frame.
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

/// Lists the templates that an object consists of, and their places. The templates may have such lists themselves.
class AsyncPrefabBehaviour : public Component {
public:
    struct AsyncPrefabData {
        Template asyncPrefabBehaviour;
        std::vector<Vector3> localPosition;
        std::vector<Quaternion> localRotation; // one for each place; parts without one are not turned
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

/// Builds the whole object, and takes it down again.
class RootAsyncPrefabBehaviour final : public AsyncPrefabBehaviour {
public:
    float maxInstantiateBatchTime = 5; // milliseconds per frame

    bool IsLoaded() const { return isLoaded_; }
    void InstantiateAsync();
    /// Builds all that is left in the next frame.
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
        size_t prefab = 0, place = 0;              // next
        std::vector<AsyncPrefabBehaviour*> made{}; // parts that have parts themselves
    };
    void Begin(AsyncPrefabBehaviour& whole);
    void Place(Work& work, const AsyncPrefabData& prefab);
    /// Builds until the time is up, and returns whether everything has been built.
    bool Continue();
    void EachFrame(std::function<void()> work);

    Needed<Container> container_{this};
    std::vector<Work> work_;                         // the last one is in progress
    std::vector<IComponentCollection*> collections_; // of all objects
    float budget_ = 0;
    bool isLoaded_ = false;
    Subscription working_;
};
