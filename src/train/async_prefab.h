// Large things that are built bit by bit, a few milliseconds in each frame.
#pragma once

#include "engine/container/type_id.h"
#include "engine/scene/scene_object.h"
#include "engine/streams/subscription.h"

/// A component that somebody on the object above wants to know.
class ICollectableComponent {
public:
    virtual ~ICollectableComponent() = default;
    virtual const std::type_info& ComponentType() const = 0;
};

/// Gets the components of one kind from what is built on its object.
class IComponentCollection {
public:
    virtual ~IComponentCollection() = default;
    virtual const std::type_info& ComponentType() const = 0;
    virtual void Add(ICollectableComponent& component) = 0;
    /// Everything stands.
    virtual void OnInstantiateCompleted() = 0;
};

/// Names the templates that it consists of, and their places. These may have such parts themselves.
class AsyncPrefabBehaviour : public Component {
public:
    struct AsyncPrefabData {
        Template asyncPrefabBehaviour;
        std::vector<Vector3> localPosition;
        std::vector<Quaternion> localRotation; // place by place; those left out stand straight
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

/// Builds the whole of it, and takes it down again.
class RootAsyncPrefabBehaviour final : public AsyncPrefabBehaviour {
public:
    float maxInstantiateBatchTime = 5; // milliseconds of a frame

    bool IsLoaded() const { return isLoaded_; }
    void InstantiateAsync();
    /// All that is left in the next frame.
    void InstantiateImmediate();
    /// Out of sight at once; its objects go over some frames.
    void DestroyAsync();

    DERIVED_FIELDS(RootAsyncPrefabBehaviour, AsyncPrefabBehaviour, maxInstantiateBatchTime)

protected:
    void OnDestroyed() override { working_.End(); }

private:
    /// Something whose parts are being placed.
    struct Work {
        Ref<AsyncPrefabBehaviour> whole;
        std::vector<IComponentCollection*> collections;
        size_t prefab = 0, place = 0;              // next
        std::vector<AsyncPrefabBehaviour*> made{}; // those that have parts themselves
    };
    void Begin(AsyncPrefabBehaviour& whole);
    void Place(Work& work, const AsyncPrefabData& prefab);
    /// Whether everything stands.
    bool Continue();
    void EachFrame(std::function<void()> work);

    Needed<Container> container_{this};
    std::vector<Work> work_;                         // the last one is under way
    std::vector<IComponentCollection*> collections_; // of all of them
    float budget_ = 0;
    bool isLoaded_ = false;
    Subscription working_;
};
