// A place through which one part of the game hands something to others: `AHolder<IProgressable*>`, or
// `AHolder<Ref<LocationView>>` for what stands in a scene and may go.
#pragma once

template <class T>
class IHolderReadOnly {
public:
    virtual ~IHolderReadOnly() = default;
    /// Empty until somebody has set it.
    virtual T Value() const = 0;
};
template <class T>
class IHolder : public IHolderReadOnly<T> {
public:
    using IHolderReadOnly<T>::Value;
    virtual void Value(T value) = 0;
};

/// Each kind of holder is a class of its own.
template <class T>
class AHolder : public IHolder<T> {
public:
    T Value() const override { return value_; }
    void Value(T value) override { value_ = std::move(value); }

private:
    T value_{};
};
