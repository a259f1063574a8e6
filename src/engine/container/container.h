// Composes the services of the program, of a scene, or of a location. docs/composition.md shows how to use it.
#pragma once

#include "engine/container/binding.h"
#include "engine/container/memory_pool.h"
#include "engine/container/substitutes.h"
#include "engine/interface.h"
#include "engine/streams/subscription.h"
#include "engine/time/gradual.h"

class AnyNeeded;
class Clock;
class FrameLoop;
struct Placement;

/// A missing or wrong binding: "IPay for Shop: nothing bound in game or above. Path: Menu > Shop".
class ContainerError : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

/// Fills a container. Installers get their own services before they bind.
struct IInstaller : Interface {
    virtual void InstallBindings(Container& container) = 0;
};

/// Creates services, and passes them to the objects that need them. Always lives in a `std::shared_ptr`. A child keeps
/// its parent alive, and so the parent's instances.
class Container : public std::enable_shared_from_this<Container> {
public:
    explicit Container(std::string name, std::shared_ptr<Container> parent = nullptr);
    ~Container();
    Container(const Container&) = delete;
    Container& operator=(const Container&) = delete;

    const std::string& Name() const { return name_; }
    Container* Parent() const { return parent_.get(); }

    // --- binding ---

    /// Binds under one contract only. Without a second type, the contract is the class itself.
    template <class C, class T = C>
    Binder<T> Bind() {
        return Binder<T>(Add(ClassOf<T>(), Contract{IdOf<C>, &class_detail::Cast<T, C>}));
    }
    template <class T>
    Binder<T> BindInterfacesTo() {
        static_assert(!std::is_same_v<typename InterfacesOf<T>::List, TypeList<>>,
                      "it names no interfaces: see Implements<…>");
        return Binder<T>(AddInterfaces(ClassOf<T>()));
    }
    template <class T>
    Binder<T> BindInterfacesAndSelfTo() {
        return Binder<T>(AddWithSelf(ClassOf<T>()));
    }
    /// For a class of which only the `ClassInfo` is known.
    template <class C>
    Binder<C> Bind(const ClassInfo& type) {
        return Binder<C>(Add(type, Contract{IdOf<C>, type.Part(IdOf<C>)}), type.Part(IdOf<C>));
    }
    AnyBinder BindInterfacesAndSelfTo(const ClassInfo& type) { return AnyBinder(AddWithSelf(type)); }
    /// Binds all interfaces of a component's own class to that component.
    void BindInterfacesTo(Component& component);

    /// `BindFactory<Make<LoadLocationProcess, Uid>>()`. The second type is the class to make, if the first one is an
    /// interface.
    template <class M, class T = typename M::result_type::element_type>
    Binder<M> BindFactory();
    /// A memory pool that starts with this many objects. Pass `make` for objects that the container cannot construct.
    template <class C, class Pool>
    Binder<Pool> BindMemoryPool(size_t initialSize = 0,
                                std::function<std::shared_ptr<typename Pool::Item>(Container&)> make = {});

    // These functions use a registered substitute if there is one; see `ResourceSubstitute`.

    /// Binds the contract to the substitute instance, or else all interfaces of `TType`.
    template <class TContract, class TType>
    Binder<TContract> BindFromSubstitute();
    /// Binds the contract to the substitute instance, or else to `instance`.
    template <class TContract>
    Binder<TContract> BindFromSubstitute(std::shared_ptr<TContract> instance);
    template <class TContract>
    Binder<TContract> BindInterfacesAndSelfToFromSubstitute(std::shared_ptr<TContract> instance);
    /// Binds the contract and its interfaces to the substitute instance, or else all interfaces of the substitute class
    /// or of `TConcrete`.
    template <class TContract, class TConcrete>
    Binder<TContract> BindSubstituteInterfacesTo();
    /// Ignores substitute instances, and sets `concreteType` to the class that is bound.
    template <class TContract, class TConcrete>
    Binder<TContract> BindSubstituteInterfacesTo(const ClassInfo*& concreteType);
    /// Binds all interfaces of the substitute class, or else the contract to the substitute instance, or else all
    /// interfaces of `TConcrete`, which the factory makes.
    template <class TContract, class TConcrete, class TFactory>
    Binder<TContract> BindSubstituteInterfacesToFromFactory();
    /// Binds each instance under its own class.
    template <class... T>
    void BindFromSubstitutions(std::shared_ptr<T>... instances) {
        (..., BindFromSubstitute(std::move(instances)));
    }

    // --- resolving ---

    /// Whether anything is bound under a contract, here or in a parent.
    template <class T>
    bool HasBinding() const {
        return HasBinding(IdOf<T>);
    }
    template <class T>
    T& Resolve() {
        return *static_cast<T*>(Get(IdOf<T>, nullptr, true));
    }
    /// Null if nothing is bound.
    template <class T>
    T* TryResolve() {
        return static_cast<T*>(Get(IdOf<T>, nullptr, false));
    }
    /// Resolves a class of which only the `ClassInfo` is known, and returns its interface C.
    template <class C>
    C& Resolve(const ClassInfo& type) {
        return *static_cast<C*>(type.Part(IdOf<C>)(Get(type.type, nullptr, true)));
    }
    /// Returns everything that is bound under a contract, in binding order. Objects of parents come first.
    template <class T>
    std::vector<T*> ResolveAll();
    /// Makes an object that the caller owns. The arguments fill the parameters for which the container has no value.
    template <class T, class... A>
    std::unique_ptr<T> Instantiate(const A&... arguments) {
        return std::unique_ptr<T>(static_cast<T*>(New(ClassOf<T>(), {Kept(arguments)...}, {})));
    }
    /// Passes services to an existing object: first to the `Needed` members of a component, then to the method
    /// `Construct`.
    template <class T>
    void Inject(T& object) {
        if constexpr (std::is_base_of_v<Component, T>) Inject(ClassOf<T>(), &object, object.needs_);
        else Inject(ClassOf<T>(), &object, nullptr);
    }
    /// Passes services to a component whose exact class is not known here.
    void Inject(Component& component);
    /// Passes services to all components on and below a scene object, except for the objects of other containers and
    /// all objects below them.
    void InjectObject(SceneObject& object);
    /// Copies a template. Its components get their services before any of their hooks run.
    SceneObject& InstantiateTemplate(std::string_view path, const Placement& placement);
    /// Sets the parent of new scene objects that are given none. By default they go to the active scene.
    void NewObjectsBelow(SceneObject& parent) { newObjectsBelow_ = &parent; }

    // --- lifetime ---

    /// Makes the installer and lets it bind.
    template <class Installer, class... A>
    void Install(const A&... arguments);
    /// Lets all installers on a scene object bind.
    void InstallFrom(SceneObject& object);
    /// Makes all objects that have hooks, such as `Tick`, or are bound as `NonLazy`. The `Initialize` hooks run at the
    /// start of the next frame, or of several frames if they take long. All other hooks follow.
    void Start(const Clock& clock, FrameLoop& loop) { StartGradually(clock, loop).Finish(); }
    Gradual StartGradually(const Clock& clock, FrameLoop& loop);
    /// Whether the container has been started, but not all `Initialize` hooks have run yet.
    bool IsComingUp() const { return isComingUp_; }
    /// Keeps a subscription until the container ends.
    void Keep(Subscription subscription) { kept_ += std::move(subscription); }
    /// Calls the `Dispose` hooks and stops all others. The instances stay until the container is destroyed.
    void Dispose();

    /// Makes everything that is bound, and returns what could not be made. For tests.
    std::vector<std::string> Faults();

private:
    friend class AnyBinder;
    template <class>
    friend class Binder;
    friend class Injection;
    friend struct Deferred;

    struct Entry {
        Binding* binding = nullptr;
        PartOf part = nullptr;
    };

    Binding& Add(const ClassInfo& type, std::span<const Contract> contracts);
    Binding& Add(const ClassInfo& type, const Contract& contract) { return Add(type, std::span(&contract, 1)); }
    Binding& AddInterfaces(const ClassInfo& type) { return Add(type, type.interfaces); }
    Binding& AddWithSelf(const ClassInfo& type);
    void Enter(Binding& binding, const Contract& contract);
    template <class TContract>
    Binder<TContract> BindClass(const ClassInfo& type) {
        return Binder<TContract>(AddInterfaces(type), type.Part(IdOf<TContract>));
    }
    template <class T, class I, class... Args>
    static void MakeFactory(Maker& maker, std::type_identity<Make<I, Args...>>);

    SceneObject* ParentOfNewObjects() const { return newObjectsBelow_; }
    bool HasBinding(TypeId contract) const;
    Entry Find(TypeId contract, TypeId receiver);
    void* Get(TypeId contract, TypeId receiver, bool must);
    std::vector<void*> GetAll(TypeId contract, TypeId receiver);
    void* ObjectOf(Maker& maker);
    void* New(const ClassInfo& type, const KeptArguments& kept, std::span<const Given> later);
    void* Construct(const ClassInfo& type, const KeptArguments& kept, std::span<const Given> later);
    void Inject(const ClassInfo& type, void* object, AnyNeeded* needs);

    Gradual Initialize(FrameLoop& loop);
    void Call(size_t kind);

    std::string name_;
    std::shared_ptr<Container> parent_;
    SceneObject* newObjectsBelow_ = nullptr;
    std::deque<Binding> bindings_;
    std::unordered_map<TypeId, std::vector<Entry>> entries_;
    std::unordered_map<TypeId, std::shared_ptr<Maker>> singles_;
    std::vector<std::shared_ptr<void>> owned_; // in order of creation

    struct Hook {
        int order;
        void* object;
    };
    std::array<std::vector<Hook>, 6> hooks_; // by kind, in binding order
    Subscriptions phases_, kept_;
    bool isComingUp_ = false;
    std::optional<Gradual> initializing_;
};

template <class T>
std::vector<T*> Container::ResolveAll() {
    std::vector<T*> all;
    for (void* object : GetAll(IdOf<T>, nullptr)) all.push_back(static_cast<T*>(object));
    return all;
}

template <class Installer, class... A>
void Container::Install(const A&... arguments) {
    std::shared_ptr<Installer> installer = Instantiate<Installer>(arguments...);
    owned_.push_back(installer);
    installer->InstallBindings(*this);
}

template <class T, class I, class... Args>
void Container::MakeFactory(Maker& maker, std::type_identity<Make<I, Args...>>) {
    maker.source = [](Container& container, const Maker& maker) -> Product {
        auto make = std::make_shared<Make<I, Args...>>([&container, &maker](Args... arguments) {
            const std::array<Given, sizeof...(Args)> given{GivenBy(arguments)...};
            return std::unique_ptr<I>(static_cast<T*>(container.New(ClassOf<T>(), maker.arguments, given)));
        });
        return {make.get(), make};
    };
}

template <class M, class T>
Binder<M> Container::BindFactory() {
    Binding& binding = Add(ClassOf<M>(), Contract{IdOf<M>, &Itself});
    MakeFactory<T>(*binding.maker, std::type_identity<M>());
    return Binder<M>(binding).AsCached();
}

template <class C, class Pool>
Binder<Pool> Container::BindMemoryPool(size_t initialSize,
                                       std::function<std::shared_ptr<typename Pool::Item>(Container&)> make) {
    if (!make) make = [](Container& container) { return container.Instantiate<typename Pool::Item>(); };
    return Bind<C, Pool>().OnCreated([this, initialSize, make](Pool& pool) {
        pool.ItemsFrom([this, make] { return make(*this); });
        pool.Resize(initialSize);
    });
}

// --- substitutes ---

template <class T>
template <class Factory>
Binder<T>& Binder<T>::FromFactory() {
    SetSource(ClassOf<T>(), [factory = std::shared_ptr<Factory>()](Container& container, const Maker& maker) mutable {
        if (!factory) factory.reset(static_cast<Factory*>(container.New(ClassOf<Factory>(), maker.arguments, {})));
        return ProductOf(factory->Create());
    });
    return *this;
}

template <class T>
Binder<T>& Binder<T>::FromSubstitute(std::shared_ptr<T> instance) {
    if (!instance) ReportMissing(IdOf<T>);
    auto substitute = ResourceSubstitute::GetSubstituteData<T>();
    return FromInstance(substitute ? substitute : instance);
}

template <class TContract>
Binder<TContract> Container::BindFromSubstitute(std::shared_ptr<TContract> instance) {
    auto substitute = ResourceSubstitute::GetSubstituteData<TContract>();
    return Bind<TContract>().FromInstance(substitute ? substitute : instance);
}

template <class TContract>
Binder<TContract> Container::BindInterfacesAndSelfToFromSubstitute(std::shared_ptr<TContract> instance) {
    auto substitute = ResourceSubstitute::GetSubstituteData<TContract>();
    return BindInterfacesAndSelfTo<TContract>().FromInstance(substitute ? substitute : instance);
}

template <class TContract, class TType>
Binder<TContract> Container::BindFromSubstitute() {
    if (auto substitute = ResourceSubstitute::GetSubstituteData<TContract>())
        return Bind<TContract>().FromInstance(substitute);
    return BindClass<TContract>(ClassOf<TType>());
}

template <class TContract, class TConcrete>
Binder<TContract> Container::BindSubstituteInterfacesTo() {
    if (auto substitute = ResourceSubstitute::GetSubstituteData<TContract>())
        return BindInterfacesAndSelfTo<TContract>().FromInstance(substitute);
    const ClassInfo* type;
    return BindSubstituteInterfacesTo<TContract, TConcrete>(type);
}

template <class TContract, class TConcrete>
Binder<TContract> Container::BindSubstituteInterfacesTo(const ClassInfo*& concreteType) {
    concreteType = ResourceSubstitute::GetSubstituteType<TContract>();
    if (!concreteType) concreteType = &ClassOf<TConcrete>();
    return BindClass<TContract>(*concreteType);
}

template <class TContract, class TConcrete, class TFactory>
Binder<TContract> Container::BindSubstituteInterfacesToFromFactory() {
    if (auto* type = ResourceSubstitute::GetSubstituteType<TContract>()) return BindClass<TContract>(*type);
    if (auto substitute = ResourceSubstitute::GetSubstituteData<TContract>())
        return Bind<TContract>().FromInstance(substitute);
    Binding& binding = AddInterfaces(ClassOf<TConcrete>());
    Binder<TConcrete>(binding).template FromFactory<TFactory>();
    return Binder<TContract>(binding, ClassOf<TConcrete>().Part(IdOf<TContract>));
}
