// One binding of an installer: which class is bound, how its objects are made, and which receivers get them.
#pragma once

#include "engine/container/class_info.h"

#include <optional>

class Component;
class SceneObject;

/// The request for a service.
struct InjectContext {
    Container& container; // the container that makes the receiver
    TypeId receiver;      // null if there is no receiver, as in a direct call of `Resolve`
};

/// An object, and the owner that keeps it alive. The owner is null if the container does not own the object.
struct Product {
    void* object = nullptr;
    std::shared_ptr<void> owner;
};

/// An argument of `WithArguments` or `Instantiate`.
struct KeptArgument {
    TypeId type;
    std::shared_ptr<const void> value;
};
using KeptArguments = std::vector<KeptArgument>;

template <class T>
KeptArgument Kept(const T& value) {
    if constexpr (std::is_convertible_v<const T&, const char*>) return Kept(std::string(value));
    else if constexpr (std::is_same_v<std::unwrap_reference_t<T>, T>) {
        const Given given = GivenBy(value);
        if constexpr (std::is_pointer_v<T>) return {given.type, {std::shared_ptr<void>(), given.value}};
        else return {given.type, std::make_shared<T>(value)};
    } else return Kept(&value.get());
}

/// Makes the objects of a binding.
struct Maker {
    enum class Scope { None, Single, Cached, Transient };
    using Source = std::function<Product(Container&, const Maker&)>;

    const ClassInfo* type;
    Source source; // empty: the class's constructor
    KeptArguments arguments;
    std::vector<std::function<void(void*)>> created;
    Scope scope = Scope::None;
    std::optional<Product> instance;
    bool making = false;
};

struct Binding {
    Container& home;
    std::shared_ptr<Maker> maker; // shared by all bindings of the class with `AsSingle`
    std::vector<Contract> hooks;  // the interfaces that the container calls, such as `IInitializable`
    std::function<bool(TypeId receiver)> into;
    std::function<bool(const InjectContext&)> condition;
    bool nonLazy = false;
    int initOrder = 0;
    TypeId needsAll = nullptr; // a contract, see `Binder::NeedsAll`

    bool IsConditional() const { return into || condition; }
    bool Counts(const InjectContext& context) const {
        return (!into || into(context.receiver)) && (!condition || condition(context));
    }
};

inline void* Itself(void* object) { return object; }

class AnyBinder {
public:
    explicit AnyBinder(Binding& binding) : binding_(binding) {}
    void AsSingle() { SetScope(Maker::Scope::Single); }

protected:
    void SetScope(Maker::Scope scope);
    void SetSource(const ClassInfo& type, Maker::Source source);
    void SetInstance(const ClassInfo& type, Product instance);
    void AddArguments(KeptArguments arguments);
    bool IsShared() const;
    void Remove(TypeId contract);
    static void ReportMissing(TypeId contract);
    static Maker::Source NewObject(std::unique_ptr<Component> (*make)(), void* (*cast)(Component&));
    static Maker::Source CopyOf(std::string path, SceneObject* parent, void* (*cast)(Component&));

    Binding& binding_;
};

/// Completes a binding: `container.BindInterfacesTo<TravelService>().AsSingle().WithArguments(50.f);`
template <class T>
class Binder : public AnyBinder {
public:
    /// If the bound class is derived from T, `part` converts its objects to T.
    explicit Binder(Binding& binding, PartOf part = &Itself) : AnyBinder(binding), part_(part) {}

    // --- how many objects there are ---

    /// Makes one object for the whole container, even if several bindings name the class.
    Binder& AsSingle() {
        SetScope(Maker::Scope::Single);
        return *this;
    }
    /// Makes one object for this binding. Other bindings of the class have objects of their own.
    Binder& AsCached() {
        SetScope(Maker::Scope::Cached);
        return *this;
    }
    /// Makes a new object for every injection.
    Binder& AsTransient() {
        SetScope(Maker::Scope::Transient);
        return *this;
    }

    // --- sources other than the constructor ---

    /// The container does not own the instance.
    Binder& FromInstance(T& instance) {
        SetInstance(ClassOf<T>(), ProductOf(&instance));
        return *this;
    }
    Binder& FromInstance(std::shared_ptr<T> instance) {
        SetInstance(ClassOf<T>(), ProductOf(std::move(instance)));
        return *this;
    }
    /// Calls a function that returns a smart pointer, or a plain pointer to an object that is owned elsewhere.
    template <class F>
    Binder& From(F function) {
        SetSource(ClassOf<T>(),
                  [function](Container& container, const Maker&) { return ProductOf(function(container)); });
        return *this;
    }
    /// Calls the method `Create()` of a factory. The container makes the factory and passes the arguments to it.
    template <class Factory>
    Binder& FromFactory();
    /// Makes a component on a new scene object.
    Binder& FromNewObject() {
        SetSource(ClassOf<T>(), NewObject([]() -> std::unique_ptr<Component> { return T::template New<T>(); }, Cast));
        return *this;
    }
    /// Copies a template, and uses the component T of the copy.
    Binder& FromTemplate(std::string path, SceneObject* parent = nullptr) {
        SetSource(ClassOf<T>(), CopyOf(std::move(path), parent, Cast));
        return *this;
    }
    /// Uses the substitute instance if there is one, or else `instance`; see `ResourceSubstitute`.
    Binder& FromSubstitute(std::shared_ptr<T> instance);

    // --- other settings ---

    /// Arguments fill the constructor parameters that have exactly these types. Pass `std::ref` for anything that must
    /// not be copied.
    template <class... A>
    Binder& WithArguments(const A&... arguments) {
        AddArguments({Kept(arguments)...});
        return *this;
    }
    /// Makes the object when the container starts, even if nothing needs it.
    Binder& NonLazy() {
        binding_.nonLazy = true;
        return *this;
    }
    /// Decides when `Initialize` is called: lower numbers come first. The default is 0.
    Binder& InitOrder(int order) {
        binding_.initOrder = order;
        return *this;
    }
    /// For a class that needs a list of everything bound under the contract C. When the container starts, it makes
    /// these objects first, and can do so over several frames. Otherwise, all of them would be made in one frame,
    /// together with this class.
    template <class C>
    Binder& NeedsAll() {
        binding_.needsAll = IdOf<C>;
        return *this;
    }
    Binder& OnCreated(std::function<void(T&)> hook) {
        binding_.maker->created.push_back(
            [hook = std::move(hook), part = part_](void* object) { hook(*static_cast<T*>(part(object))); });
        return *this;
    }
    /// Uses the binding only if the condition holds, which is tested at each injection. Such a binding takes precedence
    /// over a binding without a condition.
    Binder& When(std::function<bool(const InjectContext&)> condition) {
        binding_.condition = std::move(condition);
        return *this;
    }
    template <class Receiver>
    Binder& WhenInjectedInto() {
        binding_.into = [](TypeId receiver) { return receiver == IdOf<Receiver>; };
        return *this;
    }
    /// For a receiver whose class is declared only in its own source file.
    Binder& WhenInjectedInto(std::string receiver) {
        binding_.into = [name = std::move(receiver)](TypeId receiver) { return receiver && NameOf(receiver) == name; };
        return *this;
    }
    /// Does not bind the class under its interface I.
    template <class I>
    Binder& Without() {
        Remove(IdOf<I>);
        return *this;
    }

private:
    static void* Cast(Component& component) { return dynamic_cast<T*>(&component); }
    static Product ProductOf(T* object) { return {object, nullptr}; }
    static Product ProductOf(std::shared_ptr<T> object) { return {object.get(), object}; }

    PartOf part_;
};
