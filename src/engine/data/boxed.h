// A value whose type is known only while the game runs.
#pragma once

#include "engine/container/type_id.h"
#include "engine/data/fields.h"

class Boxed {
public:
    Boxed() = default;
    /// An empty optional counts as nothing, a filled one as its value.
    template <class T>
    explicit Boxed(const T& value) {
        if constexpr (fields_detail::IsOptional<T>::value) {
            if (value) *this = Boxed(*value);
        } else {
            value_ = std::make_shared<T>(value);
            id_ = IdOf<T>;
            type_ = &TypeOf<T>();
        }
    }

    bool IsEmpty() const { return !value_; }
    const void* Value() const { return value_.get(); }
    /// Null if it holds nothing.
    const TypeInfo* Type() const { return type_; }
    TypeId Id() const { return id_; }

    /// Null if the value is not exactly of this type.
    template <class T>
    const T* As() const {
        return id_ == IdOf<T> ? static_cast<const T*>(value_.get()) : nullptr;
    }
    /// Like `As`, but also converts numbers of a smaller type, if T can hold them all. A floating-point T accepts all
    /// whole numbers.
    template <class T>
    std::optional<T> To() const {
        if (auto same = As<T>()) return *same;
        if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>)
            if (value_ && Widens(TypeOf<T>())) return static_cast<T>(Number());
        return std::nullopt;
    }

private:
    bool Widens(const TypeInfo& to) const;
    double Number() const;

    std::shared_ptr<const void> value_;
    TypeId id_ = nullptr;
    const TypeInfo* type_ = nullptr;
};

/// The value as players and logs read it.
std::string ToText(const Boxed& boxed);
