// What the header of a service needs: how it names its interfaces, the hooks that a container calls, and how it gets
// other services.
#pragma once

#include "engine/container/type_id.h"
#include "engine/interface.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

template <class... T>
struct TypeList {};
template <class... A, class... B>
TypeList<A..., B...> Joined(TypeList<A...>, TypeList<B...>);

/// The interfaces that a class or interface names in its own `Implements<…>`.
template <class T>
struct InterfacesOf {
    using List = TypeList<>;
};
template <class T>
requires requires { typename T::Interfaces; }
struct InterfacesOf<T> {
    using List = typename T::Interfaces;
};

/// All interfaces of a class, including those that its interfaces extend.
template <class T, class Named = typename InterfacesOf<T>::List>
struct AllInterfacesOf {
    using List = TypeList<>;
};
template <class T, class I, class... Rest>
struct AllInterfacesOf<T, TypeList<I, Rest...>> {
    using Extended =
        typename std::conditional_t<std::is_same_v<T, I>, AllInterfacesOf<T, TypeList<>>, AllInterfacesOf<I>>::List;
    using List =
        decltype(Joined(Joined(TypeList<I>(), Extended()), typename AllInterfacesOf<T, TypeList<Rest...>>::List()));
};

/// A class names its interfaces here: `class TravelService final : public Implements<ITravelService>`. Interfaces that
/// extend others do the same, and the class is bound under all of them. Classes can derive directly from an interface
/// that contains `using Interfaces = TypeList<ItsOwnName>`.
template <class... I>
class Implements : public I... {
public:
    using Interfaces = TypeList<I...>;
};

/// Adds interfaces to those of a base class.
template <class Base, class... I>
class Extends : public Base, public I... {
public:
    using Base::Base;
    using Interfaces = decltype(Joined(typename InterfacesOf<Base>::List(), TypeList<I...>()));
};

// --- hooks, which a container calls in binding order ---

/// Called at the start of the frame after the container was started, in ascending `InitOrder`.
struct IInitializable : Interface {
    virtual void Initialize() = 0;
};

struct ITickable : Interface {
    virtual void Tick() = 0;
};

struct ILateTickable : Interface {
    virtual void LateTick() = 0;
};

struct IFixedTickable : Interface {
    virtual void FixedTick() = 0;
};

/// Called after the physics of a fixed step.
struct ILateFixed : Interface {
    virtual void LateFixed() = 0;
};

/// Called when the container ends, in reverse binding order.
struct IDisposable : Interface {
    virtual void Dispose() = 0;
};

// --- parameters ---

/// Makes a new object at each call. The arguments fill the parameters for which the container has no value. Tests can
/// use any function.
template <class T, class... Args>
using Make = std::function<std::unique_ptr<T>(Args...)>;

class Container;

/// A request that is sent to a container later.
struct Deferred {
    Container* container = nullptr;
    TypeId receiver = nullptr;
    TypeId contract = nullptr;

    void* Resolve() const;
};

/// A service that is looked up when it is first used. Use it where services need each other in a cycle.
template <class T>
class Lazy {
public:
    Lazy(T& known) : known_(&known) {}
    explicit Lazy(const Deferred& deferred) : deferred_(deferred) {}

    T& operator*() const {
        if (!known_) known_ = static_cast<T*>(deferred_.Resolve());
        return *known_;
    }
    T* operator->() const { return &**this; }

private:
    mutable T* known_ = nullptr;
    Deferred deferred_;
};

/// An argument from the caller, not from the container. For references and pointers, `value` is the object's address.
struct Given {
    TypeId type;
    const void* value;
};

template <class T>
constexpr TypeId GivenTypeOf() {
    return IdOf<std::remove_cv_t<std::remove_pointer_t<T>>>;
}
template <class T>
Given GivenBy(const T& value) {
    if constexpr (std::is_pointer_v<T>) return {GivenTypeOf<T>(), value};
    else return {GivenTypeOf<T>(), &value};
}

/// Provides the services for one object while it is being made.
class Injection {
public:
    Injection(Container& container, TypeId receiver, std::span<const Given> given)
        : container_(&container), receiver_(receiver), given_(given), outer_(std::exchange(innermost, this)) {}
    ~Injection() { innermost = outer_; }
    Injection(const Injection&) = delete;
    Injection& operator=(const Injection&) = delete;

    /// The injection of the object that is being made now. Throws if no container is making one.
    static Injection& Current(TypeId wanted);

    template <class P>
    P Get() {
        return Get(std::type_identity<P>());
    }

    void* Reference(TypeId type);

    /// Throws if an argument was not used, because its type must be wrong.
    void CheckAllTaken() const;

private:
    template <class T>
    T& Get(std::type_identity<T&>) {
        return *static_cast<T*>(Reference(IdOf<std::remove_cv_t<T>>));
    }
    template <class T>
    T* Get(std::type_identity<T*>) {
        return static_cast<T*>(Optional(IdOf<std::remove_cv_t<T>>));
    }
    template <class T>
    std::vector<T*> Get(std::type_identity<std::vector<T*>>) {
        std::vector<T*> list;
        for (void* service : List(IdOf<std::remove_cv_t<T>>)) list.push_back(static_cast<T*>(service));
        return list;
    }
    template <class T>
    Lazy<T> Get(std::type_identity<Lazy<T>>) {
        return Lazy<T>(Later(IdOf<T>));
    }
    template <class T>
    T Get(std::type_identity<T>) {
        return *static_cast<const T*>(Reference(IdOf<T>));
    }

    void* Optional(TypeId type);
    std::vector<void*> List(TypeId type);
    Deferred Later(TypeId type);

    const Given* Take(TypeId type);

    Container* container_;
    TypeId receiver_;
    std::span<const Given> given_;
    uint64_t taken_ = 0; // one bit for each given argument
    Injection* outer_;
    static inline Injection* innermost = nullptr; // everything here runs on the main thread
};

/// The initial value of a member that holds a service: `GameContext& game_ = Need();`. The container that makes the
/// object fills in the member by its type, just like a constructor parameter.
class Need {
public:
    template <class P>
    operator P&() const {
        return *static_cast<P*>(Injection::Current(IdOf<std::remove_cv_t<P>>).Reference(IdOf<std::remove_cv_t<P>>));
    }
    // Not const, so that it is preferred if both conversions are possible.
    template <class P>
    operator P() {
        return Injection::Current(IdOf<P>).template Get<P>();
    }
};
