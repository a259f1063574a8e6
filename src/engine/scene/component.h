// The parts that scene objects are made of.
#pragma once

#include "engine/container/class_info.h"
#include "engine/scene/ref.h"

class CanvasWalk;
class Component;
class Engine;
class SceneObject;
class Transform;

/// A service that a component needs, declared as a member: `Needed<IVzAudio> audio_{this};`. It is null until a
/// container serves the component's object.
class AnyNeeded {
public:
    AnyNeeded(const AnyNeeded&) = delete;

protected:
    AnyNeeded(Component& owner, TypeId type);
    void* service_ = nullptr;

private:
    friend class Component;
    friend class Container;
    TypeId type_;
    AnyNeeded* next_;
};

template <class T>
class Needed : AnyNeeded {
public:
    explicit Needed(Component* owner) : AnyNeeded(*owner, IdOf<T>) {}
    operator T*() const { return static_cast<T*>(service_); }
    T* operator->() const { return *this; }
};

/// A component that implements one of these is called in every frame, or in every fixed step, while it is active.
struct IFrameHook {
    virtual ~IFrameHook() = default;
    virtual void Frame() = 0;
};
struct IAfterFrameHook {
    virtual ~IAfterFrameHook() = default;
    virtual void AfterFrame() = 0;
};
struct IFixedHook {
    virtual ~IFixedHook() = default;
    virtual void Fixed() = 0;
};

/// The hooks of a component run in this order: created (at once; on an inactive object, when that is first activated) →
/// enabled → linked → started (before its first frame) → frames → disabled → destroyed (end of the frame). Copies that
/// a container makes get their services before `OnCreated`, and objects of a scene before `OnLinked`.
class Component : public Object {
public:
    template <class T>
    static std::unique_ptr<T> New() {
        auto made = std::make_unique<T>();
        Component& component = *made;
        static const Class known{classCount_++, class_detail::HasConstruct<T> || class_detail::HasArm<T>, HooksOf<T>()};
        component.class_ = &known;
        return made;
    }
    /// Returns the number of the component's class, counted from 0.
    size_t ClassNumber() const { return class_->number; }

    SceneObject& GetObject() const { return *object_; }
    ::Transform& GetTransform() const;
    Engine& GetEngine() const;

    /// Whether the component is switched on, and its object and all parents are active.
    bool IsActive() const { return active_; }
    bool Enabled() const { return enabled_; }
    void Enabled(bool enabled);
    /// References to the component are null at once. It is deleted at the end of the frame.
    void Destroy();

    /// Gives services to a component that no container serves: `door.Give<IVzAudio, ISoundBase>(audio, sounds)`.
    template <class... T>
    void Give(T&... services) {
        (Give(IdOf<T>, &services), ...);
    }

    /// Draws the component on its canvas, or changes how its child objects are drawn.
    virtual void JoinCanvas(CanvasWalk&) {}

    FIELDS(Component, enabled_)

protected:
    /// Two more hooks. `OnAdded`: the component was added to its object, which may not be complete yet. `OnRead`: a
    /// file has set the fields.
    virtual void OnAdded() {}
    virtual void OnRead() {}

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnLinked() {}
    virtual void OnStarted() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}

private:
    friend class AnyBinder;
    friend class AnyNeeded;
    friend class Container;
    friend class SceneObject;
    friend class Scenes;
    friend class SceneBuilder;
    enum class Stage { Made, Created, Linked, Started };

    /// The hooks that a class overrides. Most classes have few, and the others are never called.
    struct Hooks {
        bool created = true, enabled = true, linked = true, started = true, disabled = true, destroyed = true;
        bool frames = false;
    };
    /// Data that all components of a class share.
    struct Class {
        size_t number;
        bool isServed; // whether a container has to call `Construct` or `Arm`
        Hooks has;
    };
    static inline size_t classCount_ = 0;

    template <class T>
    static constexpr Hooks HooksOf() {
        using None = void (Component::*)(); // a hook that a class overrides has another type
        Hooks has;
        if constexpr (requires { requires std::same_as<decltype(&T::OnCreated), None>; }) has.created = false;
        if constexpr (requires { requires std::same_as<decltype(&T::OnEnabled), None>; }) has.enabled = false;
        if constexpr (requires { requires std::same_as<decltype(&T::OnLinked), None>; }) has.linked = false;
        if constexpr (requires { requires std::same_as<decltype(&T::OnStarted), None>; }) has.started = false;
        if constexpr (requires { requires std::same_as<decltype(&T::OnDisabled), None>; }) has.disabled = false;
        if constexpr (requires { requires std::same_as<decltype(&T::OnDestroyed), None>; }) has.destroyed = false;
        has.frames = std::derived_from<T, IFrameHook> || std::derived_from<T, IAfterFrameHook> ||
                     std::derived_from<T, IFixedHook>;
        return has;
    }

    void Give(TypeId type, void* service) {
        for (AnyNeeded* need = needs_; need; need = need->next_)
            if (need->type_ == type) need->service_ = service;
    }

    SceneObject* object_ = nullptr;
    AnyNeeded* needs_ = nullptr; // a linked list, the last member first
    const Class* class_ = nullptr;
    bool enabled_ = true, active_ = false;
    Stage stage_ = Stage::Made;
};
extern template const FieldTable& Component::Fields<Component>();

inline AnyNeeded::AnyNeeded(Component& owner, TypeId type) : type_(type), next_(std::exchange(owner.needs_, this)) {}

/// A component class that files can name.
struct ComponentType {
    std::string_view name;
    const std::type_info* type;
    std::unique_ptr<Component> (*make)();
    const FieldTable& (*fields)();
    const ClassInfo& (*info)(); // how a `Container` passes services to the component

    /// Null for an unknown name.
    static const ComponentType* Find(std::string_view name);
    static const ComponentType* Of(const std::type_info& type);
    static const ComponentType* Of(const Component& component) { return Of(typeid(component)); }
    static std::vector<std::string_view> Names();
    static int Register(ComponentType type);
};

#define REGISTER_COMPONENT(Class) REGISTER_COMPONENT_AS(Class, Class)
/// Gives a class another name in files, if its own is taken: `REGISTER_COMPONENT_AS(WorldChestView, ChestView)`.
#define REGISTER_COMPONENT_AS(Name, ...)                                                                               \
    [[maybe_unused]] static const int registered##Name = ComponentType::Register(                                      \
        {#Name, &typeid(__VA_ARGS__), []() -> std::unique_ptr<Component> { return Component::New<__VA_ARGS__>(); },    \
         []() -> const FieldTable& { return __VA_ARGS__::Fields<__VA_ARGS__>(); }, &ClassOf<__VA_ARGS__>});
