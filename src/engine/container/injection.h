// Answers what a constructor, or a method `Construct`, asks for.
#pragma once

#include "engine/container/service.h"

/// An argument that is given and not looked up. For something passed by reference or pointer: that thing itself.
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

class Injection {
public:
    Injection(Container& container, TypeId receiver, std::span<const Given> given)
        : container_(&container), receiver_(receiver), given_(given) {}

    /// What belongs in a parameter of type P.
    template <class P>
    P Get() {
        return Get(std::type_identity<P>());
    }

    void* Reference(TypeId type);

    /// An argument that nobody asked for is an error: its type is wrong.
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
    uint64_t taken_ = 0; // a bit for each given argument
};
