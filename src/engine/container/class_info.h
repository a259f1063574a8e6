// How the container sees a class: its interfaces, and how to make one. Installers name many classes, so there is little
// here that is compiled anew for each.
#pragma once

#include "engine/container/service.h"

/// The way from an object to the part of it that has another type.
using PartOf = void* (*)(void* object);

/// A type under which an object is given out.
struct Contract {
    TypeId type;
    PartOf part;
};

struct ClassInfo {
    TypeId type;
    std::span<const Contract> interfaces; // with those that interfaces extend
    void* (*make)();                      // none for a class without one public constructor that the container can call
    void (*destroy)(void*);
    /// Hands services to its method `Construct`, then calls the function `Arm` that stands beside its base; none if it
    /// has neither.
    void (*finish)(void*, Injection&);

    bool Implements(TypeId interface) const;
    template <class I>
    bool Implements() const {
        return Implements(IdOf<I>);
    }
    /// The way to an interface; an error if the class does not name it.
    PartOf Part(TypeId interface) const;
};

namespace class_detail {

/// Stands for a single parameter: there the class itself is refused, or copying would pass for a constructor.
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

/// How many parameters the constructor has; more than the most if there is none to call.
template <class T, size_t N = 0>
consteval size_t ParameterCount() {
    if constexpr (N > MostParameters || Takes<T>(std::make_index_sequence<N>())) return N;
    else return ParameterCount<T, N + 1>();
}

template <class T, size_t... I>
void* New() {
    return new T{Argument<T, sizeof...(I), I>()...}; // braces: from left to right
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

/// Through an interface, if there is one: that call is virtual, and the destructor need not be compiled here again.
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

/// Whether a container can make one by itself.
template <class T>
constexpr bool HasMaker = class_detail::CanBeMade<T>();

template <class T>
const ClassInfo& ClassOf() {
    return class_detail::Describe<T>(typename AllInterfacesOf<T>::List());
}
