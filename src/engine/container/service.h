// What the header of a service needs: how it names its interfaces, the hooks of its life, and the special kinds of
// constructor parameters.
#pragma once

#include "engine/container/type_id.h"

template <class... T>
struct TypeList {};
template <class... A, class... B>
TypeList<A..., B...> Joined(TypeList<A...>, TypeList<B...>);

/// What a class or interface names itself.
template <class T>
struct InterfacesOf {
    using List = TypeList<>;
};
template <class T>
requires requires { typename T::Interfaces; }
struct InterfacesOf<T> {
    using List = typename T::Interfaces;
};

/// With those that the interfaces extend.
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

/// The one place where a class says its interfaces: `class TravelService final : public Implements<ITravelService>`.
/// An interface that extends others says so in the same way, and whoever implements it is bound under all of them.
/// One that says `using Interfaces = TypeList<ItsOwnName>` need not even be named by those who implement it.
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

// --- hooks; a container calls them in binding order ---

/// At the start of the frame after the container was started, in ascending order number.
class IInitializable {
public:
    virtual ~IInitializable() = default;
    virtual void Initialize() = 0;
};

class ITickable {
public:
    virtual ~ITickable() = default;
    virtual void Tick() = 0;
};

class ILateTickable {
public:
    virtual ~ILateTickable() = default;
    virtual void LateTick() = 0;
};

class IFixedTickable {
public:
    virtual ~IFixedTickable() = default;
    virtual void FixedTick() = 0;
};

/// After the physics of a fixed step.
class ILateFixed {
public:
    virtual ~ILateFixed() = default;
    virtual void LateFixed() = 0;
};

/// When the container ends, in reverse binding order.
class IDisposable {
public:
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;
};

// --- parameters ---

/// Makes a new object whenever it is called; the arguments fill what the container does not know. In a test any
/// function will do.
template <class T, class... Args>
using Make = std::function<std::unique_ptr<T>(Args...)>;

class Container;

/// A question to a container that is asked later.
struct Deferred {
    Container* container = nullptr;
    TypeId receiver = nullptr;
    TypeId contract = nullptr;

    void* Resolve() const;
};

/// A service that is looked up when it is first used. It opens a cycle of services that need each other.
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
