// A place through which one part of the game passes something to others. It holds `IProgressable*`, for example, or
// `Ref<LocationView>` for an object in a scene that may go.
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

/// Each type of holder is a class of its own, with an interface of its own that extends `IHolder`.
template <class T, class Contract = IHolder<T>>
class AHolder : public Implements<Contract> {
public:
    T Value() const override { return value_; }
    void Value(T value) override { value_ = std::move(value); }

private:
    T value_{};
};
