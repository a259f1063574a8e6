// All scenes that are loaded, and everything in them.
#pragma once

#include "engine/scene/scene_object.h"
#include "engine/streams/observers.h"

#include <any>
#include <tuple>
#include <typeindex>

class FrameLoop;
class Resources;

class Scene {
public:
    const std::string& Name() const { return name_; }
    const std::vector<SceneObject*>& Roots() const { return roots_; }
    Scenes& All() const { return scenes_; }

private:
    friend class Scenes;
    friend class SceneObject;
    Scene(Scenes& scenes, std::string name) : scenes_(scenes), name_(std::move(name)) {}

    Scenes& scenes_;
    std::string name_;
    std::vector<SceneObject*> roots_;
};

/// The loading or unloading of scenes. It ends in the phase `Loading` of a later frame, never inside the call.
class SceneOperation {
public:
    /// 0 to 1. Stays at 0.9 while activation is held back.
    float Progress() const { return progress_; }
    bool IsDone() const { return progress_ == 1; }
    void AllowActivation(bool allow) { allowActivation_ = allow; }
    /// Calls back once when the operation is done. Never calls back if it was done before.
    Subscription OnDone(std::function<void()> callback) { return done_.Add(std::move(callback)); }

private:
    friend class Scenes;
    std::function<void()> activate_; // runs after 0.9, once activation is allowed
    float progress_ = 0;
    bool allowActivation_ = true;
    Observers<> done_;
};

enum class LoadMode { Single, Additive };

/// Where and how to add a copy of a template.
struct Placement {
    SceneObject* parent = nullptr;
    std::optional<Vector3> position; // in the world
    std::optional<Quaternion> rotation;
    /// Called with the complete copy before any of its hooks run. This is where the container injects services.
    std::function<void(SceneObject&)> prepare;
};

class Scenes {
public:
    Scenes(Engine& engine, FrameLoop& loop, Resources& resources);
    ~Scenes();

    /// Throws if there is no such scene.
    std::shared_ptr<SceneOperation> LoadAsync(std::string_view name, LoadMode mode = LoadMode::Single);
    /// Unloads several scenes in the same frame, so that services of one scene do not outlive their views in another.
    std::shared_ptr<SceneOperation> UnloadAsync(std::vector<std::string> names);
    Scene* Find(std::string_view name) const;
    std::vector<Scene*> Loaded() const;
    /// The scene for new objects without a parent.
    Scene& Active() const { return *active_; }
    void Active(Scene& scene) { active_ = &scene; }

    SceneObject& Create(std::string name, SceneObject* parent = nullptr);
    /// Makes a copy of `data/templates/<name>.json`.
    SceneObject& Instantiate(std::string_view name, const Placement& placement = {});
    /// Keeps an object when scenes change.
    void KeepAlive(SceneObject& object);

    /// Destroys everything in all scenes.
    void Clear();

    /// Finds an object by its exact name, or by a path from a root ("Canvas/Menu/Play"), among the active objects of
    /// all scenes.
    SceneObject* FindObject(std::string_view nameOrPath, bool includeInactive = false) const;
    /// Returns all objects with this name, active or not, in no particular order.
    std::span<SceneObject* const> Named(std::string_view name) const;
    template <class T>
    std::vector<T*> FindAll(bool includeInactive = false) const {
        return std::get<0>(FindAllOf<T>(includeInactive));
    }
    /// Finds the components of several classes in one search.
    template <class... T>
    std::tuple<std::vector<T*>...> FindAllOf(bool includeInactive = false) const {
        std::tuple<std::vector<T*>...> all;
        auto collect = [&](const SceneObject& object) { (object.Collect(std::get<std::vector<T*>>(all)), ...); };
        for (auto& scene : scenes_)
            for (SceneObject* root : scene->Roots()) root->Visit(collect, includeInactive);
        return all;
    }
    /// Like `FindAllOf`, but fast enough for every frame: searches only if objects or components have changed. The
    /// result is valid until the next change.
    template <class... T>
    const std::tuple<std::vector<T*>...>& KnownOf() const {
        using All = std::tuple<std::vector<T*>...>;
        auto& [changes, all] = known_[typeid(All)];
        if (!all.has_value() || std::exchange(changes, changes_) != changes_) all = FindAllOf<T...>();
        return *std::any_cast<All>(&all);
    }
    template <class T>
    T* FindFirst(bool includeInactive = false) const {
        for (auto& scene : scenes_)
            for (SceneObject* root : scene->Roots())
                if (T* found = root->GetInChildren<T>(includeInactive)) return found;
        return nullptr;
    }

    /// Called when a scene's objects exist and are enabled, just before they are linked. The scene's container starts
    /// here and gives them their services.
    Subscription BeforeLinked(std::function<void(Scene&)> callback) { return beforeLinked_.Add(std::move(callback)); }
    Subscription OnLoaded(std::function<void(Scene&)> callback) { return loaded_.Add(std::move(callback)); }
    /// Called before the scene's objects are destroyed.
    Subscription OnUnloading(std::function<void(Scene&)> callback) { return unloading_.Add(std::move(callback)); }

    Engine& GetEngine() const { return engine_; }
    Resources& GetResources() const { return resources_; }
    size_t ObjectCount() const { return objects_.size(); }

private:
    friend class SceneObject;
    friend class Component;
    friend class SceneBuilder;

    /// Components that are called in every frame, in the order in which they became active.
    template <class Hook>
    struct Running {
        std::vector<std::pair<Hook*, Ref<Component>>> list;
        void Add(Component& component) {
            if (auto* hook = dynamic_cast<Hook*>(&component)) list.emplace_back(hook, Ref<Component>(component));
        }
        void Remove(Component& component);
        void Run(void (Hook::*method)());
    };

    Scene& MakeScene(std::string name);
    SceneObject& MakeObject(std::string_view name, Scene& scene, SceneObject* parent);
    SceneObject::Namesakes& NamesakesOf(std::string_view name);
    static void ForgetName(SceneObject& object);
    void Activate(Component& component);
    void Deactivate(Component& component);
    /// Runs the hooks of a new object and its children, once all of them are complete.
    void Wake(SceneObject& root, bool link);
    void StartWaiting();
    void Advance();
    void Unload(Scene& scene);
    void RemoveDestroyed();

    Engine& engine_;
    Resources& resources_;
    std::vector<std::unique_ptr<Scene>> scenes_;
    std::vector<std::unique_ptr<SceneObject>> objects_;
    uint64_t changes_ = 0; // how often objects were added, removed, moved in the tree, or switched on or off
    mutable std::unordered_map<std::type_index, std::pair<uint64_t, std::any>> known_; // results of `KnownOf`
    struct NameHash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    /// Unused names stay in the map. There are so few different names that this costs little memory.
    std::unordered_map<std::string, std::vector<SceneObject*>, NameHash, std::equal_to<>> byName_;
    Scene* active_ = nullptr;
    Scene* kept_ = nullptr; // holds objects that stay when scenes change
    std::vector<std::shared_ptr<SceneOperation>> operations_;
    std::vector<Ref<Component>> starting_;
    std::vector<SceneObject*> destroyed_;
    std::vector<Component*> destroyedComponents_;
    Running<IFrameHook> frame_;
    Running<IAfterFrameHook> afterFrame_;
    Running<IFixedHook> fixed_;
    Observers<Scene&> beforeLinked_, loaded_, unloading_;
    Subscriptions subscriptions_;
};
