/*
 * Builds a tree of templates a few parts per frame and takes it down the same way.
 * `InstantiateAsync` puts the root on the stack `work_`, and a callback in the `Streams` phase
 * runs `Continue` until the stack is empty; only then are the collections told that the build is
 * complete. `working_` holds the single callback of an object, so starting the destruction
 * replaces a build in progress.
 */
#include "train/async_prefab.h"

#include "engine/container/container.h"
#include "engine/engine.h"
#include "engine/log/log.h"

REGISTER_COMPONENT(AsyncPrefabBehaviour)
REGISTER_COMPONENT(RootAsyncPrefabBehaviour)

void RootAsyncPrefabBehaviour::EachFrame(std::function<void()> work) {
    working_ = GetEngine().loop.On(EPhase::Streams, std::move(work));
}

void RootAsyncPrefabBehaviour::InstantiateAsync() {
    // A filled stack means that a build is already running, so a second call changes nothing.
    if (!work_.empty() || isLoaded_) return;
    Log::Info("[RootAsyncPrefabBehaviour] InstantiateAsync: {0}", Name());
    budget_ = maxInstantiateBatchTime;
    Begin(*this);
    EachFrame([this] {
        if (!Continue()) return;
        Log::Info("[RootAsyncPrefabBehaviour] InstantiateComplete: {0}", Name());
        isLoaded_ = true;
        working_.End();
        for (IComponentCollection* collection : std::exchange(collections_, {})) collection->OnInstantiateCompleted();
    });
}

void RootAsyncPrefabBehaviour::InstantiateImmediate() {
    if (isLoaded_) return;
    Log::Info("[RootAsyncPrefabBehaviour] InstantiateImmediate: {0}", Name());
    InstantiateAsync();
    // This has to follow `InstantiateAsync`, which resets the budget when it starts a new build.
    // If a build is already running, its next `Continue` picks up the new limit.
    budget_ = std::numeric_limits<float>::infinity();
}

void RootAsyncPrefabBehaviour::Begin(AsyncPrefabBehaviour& whole) {
    auto collections = whole.GetObject().GetAll<IComponentCollection>();
    collections_.insert(collections_.end(), collections.begin(), collections.end());
    work_.push_back({whole, std::move(collections)});
}

bool RootAsyncPrefabBehaviour::Continue() {
    auto start = std::chrono::steady_clock::now();
    while (!work_.empty()) {
        Work& work = work_.back();
        if (work.prefab == work.whole->prefabs.size()) {
            // The list is moved out first, because `pop_back` destroys `work`.
            auto made = std::move(work.made);
            work_.pop_back();
            // Pushed in reverse, so that the first part ends on top: for parts A and B, A is built
            // with everything inside it before B starts.
            for (size_t i = made.size(); i-- > 0;) Begin(*made[i]);
            continue;
        }
        const AsyncPrefabData& prefab = work.whole->prefabs[work.prefab];
        if (work.place == prefab.localPosition.size()) {
            work.prefab++;
            work.place = 0;
            continue;
        }
        Place(work, prefab);
        // The time is checked after a part is placed, so each call makes progress even with a tiny
        // budget, and can overrun it by one part.
        if (std::chrono::duration<float, std::milli>(std::chrono::steady_clock::now() - start).count() > budget_)
            return false;
    }
    return true;
}

void RootAsyncPrefabBehaviour::Place(Work& work, const AsyncPrefabData& prefab) {
    Transform& whole = work.whole->GetTransform();
    Quaternion turn = work.place < prefab.localRotation.size() ? prefab.localRotation[work.place] : Quaternion();
    SceneObject& part = container_->InstantiateTemplate(
        prefab.asyncPrefabBehaviour.name, {.parent = &work.whole->GetObject(),
                                           .position = whole.TransformPoint(prefab.localPosition[work.place]),
                                           .rotation = whole.Rotation() * turn});
    work.place++;
    // Only collections on the object being built receive the component, not those of objects
    // further up.
    for (auto* component : part.GetAllInChildren<ICollectableComponent>(true))
        for (auto* collection : work.collections)
            if (collection->ComponentType() == component->ComponentType()) collection->Add(*component);
    if (auto* itself = part.Get<AsyncPrefabBehaviour>()) work.made.push_back(itself);
}

namespace {

/// Destroys some parts of the object, and the parts of those first. Returns whether the object itself is destroyed.
bool TakeDown(SceneObject& object) {
    // The limit holds for each object separately: a nested object counts as one of the 15, but can
    // lose 15 parts of its own in the same call.
    constexpr size_t MinDestroyObjectsPerFrame = 15;
    auto children = object.Children();
    for (size_t i = 0; i < std::min(children.size(), MinDestroyObjectsPerFrame); i++) {
        // A nested object that is not finished stops the whole pass, and the next frame continues
        // with it.
        if (!children[i]->Get<AsyncPrefabBehaviour>()) children[i]->Destroy();
        else if (!TakeDown(*children[i])) return false;
    }
    if (children.size() > MinDestroyObjectsPerFrame) return false;
    object.Destroy();
    return true;
}

} // namespace

void RootAsyncPrefabBehaviour::DestroyAsync() {
    work_.clear();
    GetObject().SetActive(false);
    // Repeats each frame until the root itself is destroyed; `OnDestroyed` then ends the callback.
    EachFrame([this] { TakeDown(GetObject()); });
}
