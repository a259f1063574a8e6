// What the container needs to know about a class: its interfaces, and how to construct it. Keep the templates here
// small, because they are compiled for each class that an installer names.
#pragma once

#include "engine/container/service.h"

/// Converts the address of an object to the address of one of its base classes.
using PartOf = void* (*)(void* object);

/// A type under which an object can be requested, such as an interface.
struct Contract {
    TypeId type;
    PartOf part;
};

struct ClassInfo {
    TypeId type;
    std::span<const Contract> interfaces; // including the interfaces that they extend
    void* (*make)();                      // null if the container cannot construct the class
    void (*destroy)(void*);
    /// Passes services to the method `Construct`, then calls the function `Arm`, which systems have. Null if there is
    /// neither.
    void (*finish)(void*, Injection&);

    bool Implements(TypeId interface) const;
    template <class I>
    bool Implements() const {
        return Implements(IdOf<I>);
    }
    /// The conversion to an interface. Throws if the class does not name that interface.
    PartOf Part(TypeId interface) const;
};

namespace class_detail {

/// The argument for a constructor with one parameter. It does not convert to T itself, because the copy constructor
/// would match otherwise.
template <class T>
struct OnlyNeed {
    template <class P>
    requires(!std::is_same_v<std::remove_cv_t<P>, T>) operator P&() const { return Need(); }
    template <class P>
    requires(!std::is_same_v<std::remove_cv_t<P>, T>) operator P() { return Need(); }
};

template <class T, size_t Count, size_t>
using Argument = std::conditional_t<Count == 1, OnlyNeed<T>, Need>;

template <class T, class... A>
concept TakenBy = requires(A&... a) {
    T{a...};
};

template <class T, size_t... I>
constexpr bool Takes(std::index_sequence<I...>) {
    return TakenBy<T, Argument<T, sizeof...(I), I>...>;
}

constexpr size_t MostParameters = 40;

/// How many parameters the constructor has. If there is no constructor to call, this is above `MostParameters`.
template <class T, size_t N = 0>
consteval size_t ParameterCount() {
    if constexpr (N > MostParameters || Takes<T>(std::make_index_sequence<N>())) return N;
    else return ParameterCount<T, N + 1>();
}

template <class T, size_t... I>
void* New() {
    return new T{Argument<T, sizeof...(I), I>()...}; // in braces, arguments are evaluated from left to right
}

template <class T>
consteval bool CanBeMade() {
    if constexpr (std::is_abstract_v<T> || !std::is_destructible_v<T>) return false;
    else return ParameterCount<T>() <= MostParameters;
}

template <class T>
consteval auto Maker() -> void* (*)() {
    if constexpr (CanBeMade<T>()) return []<size_t... I>(std::index_sequence<I...>) {
            return &New<T, I...>;
        }
    (std::make_index_sequence<ParameterCount<T>()>());
    return nullptr;
}

/// Deletes through an interface if there is one. That call is virtual, so the destructor need not be compiled again
/// here.
template <class T, class Owner>
void Delete(void* object) {
    delete static_cast<Owner*>(static_cast<T*>(object));
}

template <class T, class Owner = T, class...>
consteval auto Deleter() -> void (*)(void*) {
    if constexpr (std::is_abstract_v<T> || !std::is_destructible_v<T>) return nullptr;
    else if constexpr (std::has_virtual_destructor_v<Owner>) return &Delete<T, Owner>;
    else return &Delete<T, T>;
}

template <class C, class... P>
struct Call {
    Call(C* object, void (C::*method)(P...), P... arguments) { (object->*method)(std::forward<P>(arguments)...); }
};
template <class C, class... P>
void CallWithServices(std::type_identity_t<C>* object, void (C::*method)(P...), Injection& injection) {
    Call<C, P...>{object, method, injection.Get<P>()...};
}
template <class C, class... P>
void ReturnsNothing(void (C::*method)(P...));
template <class T>
concept HasConstruct = requires {
    ReturnsNothing(&T::Construct);
};
template <class T>
concept HasArm = requires(T& object) {
    Arm(object);
};
template <class T>
void Finish(void* object, Injection& injection) {
    if constexpr (HasConstruct<T>) CallWithServices(static_cast<T*>(object), &T::Construct, injection);
    if constexpr (HasArm<T>) Arm(*static_cast<T*>(object));
}

template <class T>
consteval auto Finisher() -> void (*)(void*, Injection&) {
    if constexpr (HasConstruct<T> || HasArm<T>) return &Finish<T>;
    return nullptr;
}
template <class T, class I>
void* Cast(void* object) {
    return static_cast<I*>(static_cast<T*>(object));
}

template <class T, class Hook, class... I>
constexpr bool NamesHook = !std::is_base_of_v<Hook, T> || std::is_same_v<Hook, T> || (std::is_same_v<Hook, I> || ...);

template <class T, class... I>
const ClassInfo& Describe(TypeList<I...>) {
    static_assert(NamesHook<T, IInitializable, I...> && NamesHook<T, ITickable, I...> &&
                      NamesHook<T, ILateTickable, I...> && NamesHook<T, IFixedTickable, I...> &&
                      NamesHook<T, ILateFixed, I...> && NamesHook<T, IDisposable, I...>,
                  "a class names all its interfaces in one place: Implements<…>, or Extends<Base, …>");
    static constexpr std::array<Contract, sizeof...(I)> interfaces{{{IdOf<I>, &Cast<T, I>}...}};
    static constexpr ClassInfo info{IdOf<T>, interfaces, Maker<T>(), Deleter<T, I...>(), Finisher<T>()};
    return info;
}

} // namespace class_detail

/// Whether a container can make an object of this class by itself.
template <class T>
constexpr bool HasMaker = class_detail::CanBeMade<T>();

template <class T>
const ClassInfo& ClassOf() {
    return class_detail::Describe<T>(typename AllInterfacesOf<T>::List());
}
