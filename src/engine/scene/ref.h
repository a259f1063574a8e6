// Objects that can be destroyed while other code refers to them, and handles that are null from then on.
#pragma once

#include "engine/data/fields.h"

#include <typeinfo>

/// A scene object or a component. Once it is destroyed, every `Ref` to it is null.
class Object {
public:
    Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    /// Identifies the object for its whole life. No number is used twice in a run.
    int64_t InstanceId() const { return id_; }
    bool IsDestroyed() const { return isDestroyed_; }

protected:
    void ReadAsNone() {
        isDestroyed_ = true;
        if (life_) life_->alive = false;
    }

private:
    friend class LifeHolder;
    struct Life {
        int holders;
        bool alive;
    };
    Life* Hold() const {
        if (!life_) life_ = new Life{1, !isDestroyed_};
        life_->holders++;
        return life_;
    }

    mutable Life* life_ = nullptr; // made with the first handle
    bool isDestroyed_ = false;
    int64_t id_;
};

/// Records whether an object still exists.
class LifeHolder {
public:
    LifeHolder() = default;
    explicit LifeHolder(const Object* object) : life_(object ? object->Hold() : nullptr) {}
    LifeHolder(const LifeHolder& o) : life_(o.life_) {
        if (life_) life_->holders++;
    }
    LifeHolder(LifeHolder&& o) noexcept : life_(std::exchange(o.life_, nullptr)) {}
    LifeHolder& operator=(LifeHolder o) noexcept {
        std::swap(life_, o.life_);
        return *this;
    }
    ~LifeHolder() {
        if (life_ && --life_->holders == 0) delete life_;
    }
    bool Alive() const { return life_ && life_->alive; }

private:
    Object::Life* life_ = nullptr;
};

[[noreturn]] void ThrowMissing(const std::type_info& wanted);

/// A handle to a scene object, a component, or an interface that a component implements.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : target_(target), life_(target ? dynamic_cast<const Object*>(target) : nullptr) {}
    Ref(T& target) : Ref(&target) {}
    template <class U>
    requires std::convertible_to<U*, T*> Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Get())) {}

    T* Get() const { return life_.Alive() ? target_ : nullptr; }
    explicit operator bool() const { return life_.Alive(); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!life_.Alive()) ThrowMissing(typeid(T));
        return *target_;
    }
    bool operator==(const Ref& o) const { return Get() == o.Get(); }
    bool operator==(const T* o) const { return Get() == o; }

private:
    T* target_ = nullptr;
    LifeHolder life_;
};
