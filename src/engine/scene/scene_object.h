// Anything in a scene: a name, a position, children, components.
#pragma once

#include "engine/scene/layers.h"
#include "engine/scene/transform.h"
#include "engine/streams/call.h"

class Scene;
class Scenes;

/// Caches the offset of one base class in each component class, because `dynamic_cast` is slow.
class KnownCasts {
public:
    void* Cast(Component& component, void* (*cast)(Component&));

private:
    static constexpr ptrdiff_t Unknown = PTRDIFF_MAX, None = PTRDIFF_MIN;
    std::vector<ptrdiff_t> places_; // by class number: the offset from the start of the component
};

class SceneObject final : public Object {
public:
    const std::string& Name() const { return named_->first; }
    void Name(std::string name);
    std::string Path() const;
    int Layer() const { return layer_; }
    void Layer(int layer);
    /// Sets the layer of this object and of everything below it.
    void LayerOfAll(int layer);
    const std::string& Tag() const { return tag_; }
    void Tag(std::string tag) { tag_ = std::move(tag); }

    bool ActiveSelf() const { return activeSelf_; }
    bool ActiveInHierarchy() const { return activeInHierarchy_; }
    void SetActive(bool active);

    ::Transform& GetTransform() const { return *transform_; }
    Engine& GetEngine() const;
    ::Scene& GetScene() const { return *scene_; }

    SceneObject* Parent() const { return parent_; }
    void Parent(SceneObject* parent, bool worldPositionStays = true);
    const std::vector<SceneObject*>& Children() const { return children_; }
    int SiblingIndex() const;
    void SiblingIndex(int index);
    /// Finds a child by name or path ("Leaf/Handle"), active or not; ".." goes up. Null if there is none.
    SceneObject* Find(std::string_view path) const;
    SceneObject& AddChild(std::string name);

    template <class T>
    T& Add() {
        auto component = Component::New<T>();
        T& added = *component;
        Adopt(std::move(component));
        return added;
    }
    Component& Add(const ComponentType& type);

    /// Casts a component to a class or interface. Returns null if the component has another type.
    template <class T>
    static T* As(Component& component) {
        if (component.IsDestroyed()) return nullptr;
        if constexpr (!std::is_final_v<T>) {
            static KnownCasts known;
            return static_cast<T*>(known.Cast(component, [](Component& c) -> void* { return dynamic_cast<T*>(&c); }));
        }
        // Nothing can be derived from a final class, so it is enough to compare the names. This is much faster than a
        // cast: each class has only one name object in a program, so only the pointers are compared.
        else
            return typeid(component).name() == typeid(T).name() ? static_cast<T*>(&component) : nullptr;
    }

    /// Returns the first component of a class or interface, or null.
    template <class T>
    T* Get() const {
        for (auto& component : components_)
            if (T* found = As<T>(*component)) return found;
        return nullptr;
    }
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> all;
        Collect(all);
        return all;
    }
    /// Searches this object, then its parents.
    template <class T>
    T* GetInParent() const {
        for (const SceneObject* object = this; object; object = object->parent_)
            if (T* found = object->Get<T>()) return found;
        return nullptr;
    }
    /// Searches this object and everything below it, parents first. Skips inactive objects by default.
    template <class T>
    std::vector<T*> GetAllInChildren(bool includeInactive = false) const {
        std::vector<T*> all;
        Visit([&](const SceneObject& object) { object.Collect(all); }, includeInactive);
        return all;
    }
    template <class T>
    T* GetInChildren(bool includeInactive = false) const {
        if (IsDestroyed() || (!includeInactive && !activeInHierarchy_)) return nullptr;
        T* found = Get<T>();
        for (size_t i = 0; !found && i < children_.size(); i++) found = children_[i]->GetInChildren<T>(includeInactive);
        return found;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }

    /// Visits this object and everything below it, parents first.
    void Visit(Call<void(SceneObject&)> visit, bool includeInactive = true) const;

    /// References to the object are null at once. At the end of the frame, its hooks run and it is deleted.
    void Destroy();
    void DestroyChildren();

private:
    friend class Scenes;
    friend class Component;
    friend class SceneBuilder;

    /// A name, and all objects that have it.
    using Namesakes = std::pair<const std::string, std::vector<SceneObject*>>;
    SceneObject(Namesakes& named, ::Scene& scene);

    template <class T>
    void Collect(std::vector<T*>& all) const {
        for (auto& component : components_)
            if (T* found = As<T>(*component)) all.push_back(found);
    }
    void Adopt(std::unique_ptr<Component> component);
    void UpdateActive();
    void MarkDestroyed();
    void Detach();
    void ChildrenChanged();

    Namesakes* named_;
    std::string tag_;
    int layer_ = 0;
    bool activeSelf_ = true, activeInHierarchy_ = false;
    /// `building_`: a file is being read, so hooks wait. `templateRoot_`: the search for near components ends here.
    bool building_ = false, templateRoot_ = false;
    bool isGoing_ = false; // deleted at the end of this frame
    size_t place_ = 0;     // in the list of all objects
    ::Scene* scene_;
    SceneObject* parent_ = nullptr;
    std::vector<SceneObject*> children_;
    std::vector<std::unique_ptr<Component>> components_;
    ::Transform* transform_;
};

// --- references in files ---

constexpr uint32_t NearMark = FirstOwnMark << 0;
constexpr uint32_t PartMark = FirstOwnMark << 1;
/// If a file does not set the reference, it gets the nearest component of its type: on the same object, below it, then
/// upwards to the template's root. A list gets all that are on the same object and below it.
constexpr Mark Near() { return {NearMark}; }
/// A part of a window or view, such as "@ButtonStart" in its file. If it is not in the file, a plain one is created.
/// The object is named "[StationCraftStartView] - ButtonStart", or `objectName` if that is given.
constexpr Mark Part(const char* objectName = nullptr) { return {PartMark, objectName}; }

/// A path to a template under `data/templates/`. It is checked in all files.
struct Template {
    std::string name;
    explicit operator bool() const { return !name.empty(); }
    bool operator==(const Template&) const = default;
};
template <>
struct CustomField<Template> {
    static constexpr std::string_view Name = "template";
    static void Read(const Json& json, Template& value, JsonReader& reader);
    static Json Write(const Template& value) { return value.name; }
};

/// What the scene builder needs for a `Ref<T>` without knowing T.
struct RefInfo {
    const std::type_info* target;
    bool (*assign)(void* ref, SceneObject* object); // false if the object has no such component
    SceneObject* (*object)(const void* ref);        // returns the object to which the reference leads, or null
};
void ReadReference(const Json& json, void* ref, const RefInfo& info, JsonReader& reader);

Json WriteReference(const void* ref, const RefInfo& info);

template <class T>
inline constexpr RefInfo RefInfoOf{&typeid(T),
                                   [](void* ref, SceneObject* object) {
                                       T* found = nullptr;
                                       if constexpr (std::is_same_v<T, SceneObject>) found = object;
                                       else if (object) found = object->Get<T>();
                                       *static_cast<Ref<T>*>(ref) = Ref<T>(found);
                                       return !object || found;
                                   },
                                   [](const void* ref) -> SceneObject* {
                                       T* target = static_cast<const Ref<T>*>(ref)->Get();
                                       if constexpr (std::is_same_v<T, SceneObject>) return target;
                                       else
                                           return target ? &dynamic_cast<const Component&>(*target).GetObject()
                                                         : nullptr;
                                   }};

template <class T>
struct CustomField<Ref<T>> {
    static constexpr std::string_view Name = "reference";
    static constexpr const RefInfo* Extra() { return &RefInfoOf<T>; }
    static void Read(const Json& json, Ref<T>& value, JsonReader& reader) {
        ReadReference(json, &value, *Extra(), reader);
    }
    static Json Write(const Ref<T>& value) { return WriteReference(&value, *Extra()); }
};

extern template const TypeInfo& TypeOf<Template>();
extern template const TypeInfo& TypeOf<Ref<SceneObject>>();
