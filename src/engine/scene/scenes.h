// All scenes that are loaded, and everything that stands in them.
#pragma once

#include "engine/scene/scene_object.h"
#include "engine/streams/observers.h"

#include <any>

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

/// Loading or unloading on its way. It ends in the phase `Loading` of a later frame, never inside the call.
class SceneOperation {
public:
    /// 0 to 1; stays at 0.9 while activation is held.
    float Progress() const { return progress_; }
    bool IsDone() const { return progress_ == 1; }
    void AllowActivation(bool allow) { allowActivation_ = allow; }
    /// Called once when it is done, but never if it is done already.
    Subscription OnDone(std::function<void()> callback) { return done_.Add(std::move(callback)); }

private:
    friend class Scenes;
    std::function<void()> activate_; // what happens at 0.9 once it may
    float progress_ = 0;
    bool allowActivation_ = true;
    Observers<> done_;
};

enum class LoadMode { Single, Additive };

/// Where and how a copy of a template appears.
struct Placement {
    SceneObject* parent = nullptr;
    std::optional<Vector3> position; // in the world
    std::optional<Quaternion> rotation;
    /// Called with the whole copy before any of its hooks run: the container injects here.
    std::function<void(SceneObject&)> prepare;
};

class Scenes {
public:
    Scenes(Engine& engine, FrameLoop& loop, Resources& resources);
    ~Scenes();

    /// An unknown scene is an error.
    std::shared_ptr<SceneOperation> LoadAsync(std::string_view name, LoadMode mode = LoadMode::Single);
    /// Several go in the same frame: services of one that serve another need not outlive what they show.
    std::shared_ptr<SceneOperation> UnloadAsync(std::vector<std::string> names);
    Scene* Find(std::string_view name) const;
    std::vector<Scene*> Loaded() const;
    /// Objects made without a parent go there.
    Scene& Active() const { return *active_; }
    void Active(Scene& scene) { active_ = &scene; }

    SceneObject& Create(std::string name, SceneObject* parent = nullptr);
    /// A copy of `data/templates/<name>.json`.
    SceneObject& Instantiate(std::string_view name, const Placement& placement = {});
    /// Survives scene changes.
    void KeepAlive(SceneObject& object);

    /// Destroys everything that stands in any scene.
    void Clear();

    /// By exact name, or by path from a root ("Canvas/Menu/Play"), among active objects of all scenes.
    SceneObject* FindObject(std::string_view nameOrPath, bool includeInactive = false) const;
    /// All objects of that name, in no order, active or not.
    std::span<SceneObject* const> Named(std::string_view name) const;
    template <class T>
    std::vector<T*> FindAll(bool includeInactive = false) const {
        return std::get<0>(FindAllOf<T>(includeInactive));
    }
    /// Several classes at once, for who looks in each frame.
    template <class... T>
    std::tuple<std::vector<T*>...> FindAllOf(bool includeInactive = false) const {
        std::tuple<std::vector<T*>...> all;
        auto collect = [&](const SceneObject& object) { (object.Collect(std::get<std::vector<T*>>(all)), ...); };
        for (auto& scene : scenes_)
            for (SceneObject* root : scene->Roots()) root->Visit(collect, includeInactive);
        return all;
    }
    /// The same, for who looks in each frame: looks only when the tree has changed. Holds until it changes again.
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

    /// A scene's objects stand and are enabled, and will be linked next: its container starts and injects them here.
    Subscription BeforeLinked(std::function<void(Scene&)> callback) { return beforeLinked_.Add(std::move(callback)); }
    Subscription OnLoaded(std::function<void(Scene&)> callback) { return loaded_.Add(std::move(callback)); }
    /// The scene's objects are about to go.
    Subscription OnUnloading(std::function<void(Scene&)> callback) { return unloading_.Add(std::move(callback)); }

    Engine& GetEngine() const { return engine_; }
    Resources& GetResources() const { return resources_; }
    size_t ObjectCount() const { return objects_.size(); }

private:
    friend class SceneObject;
    friend class Component;
    friend class SceneBuilder;

    /// Components that take part in frames, in the order in which they became active.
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
    /// Runs the waiting hooks of a copy that is whole.
    void Wake(SceneObject& root, bool link);
    void Link(SceneObject& root);
    void StartWaiting();
    void Advance();
    void Unload(Scene& scene);
    void RemoveDestroyed();

    Engine& engine_;
    Resources& resources_;
    std::vector<std::unique_ptr<Scene>> scenes_;
    std::vector<std::unique_ptr<SceneObject>> objects_;
    uint64_t changes_ = 0; // of the tree: what comes, goes, moves in it, or is switched on or off
    mutable std::unordered_map<std::type_index, std::pair<uint64_t, std::any>> known_; // and when
    struct NameHash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    /// Names stay when nobody has them any more: those of files and code are few.
    std::unordered_map<std::string, std::vector<SceneObject*>, NameHash, std::equal_to<>> byName_;
    Scene* active_ = nullptr;
    Scene* kept_ = nullptr; // holds what survives scene changes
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
