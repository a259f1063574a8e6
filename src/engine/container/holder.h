// A value that one service sets and others read, such as an `IProgressable*`. Use `Ref<LocationView>` for an object in
// a scene, which may be destroyed.
#pragma once

#include "engine/container/service.h"

template <class T>
struct IHolderReadOnly : Interface {
    /// Empty until it has been set.
    virtual T Value() const = 0;
};
template <class T>
struct IHolder : IHolderReadOnly<T> {
    using IHolderReadOnly<T>::Value;
    virtual void Value(T value) = 0;
};

/// For each value, derive a class from `AHolder`, and its interface from `IHolder`.
template <class T, class Contract = IHolder<T>>
class AHolder : public Implements<Contract> {
public:
    T Value() const override { return value_; }
    void Value(T value) override { value_ = std::move(value); }

private:
    T value_{};
};
