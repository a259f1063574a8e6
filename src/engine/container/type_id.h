// The identifiers and names of types.
#pragma once

#include <string>

/// Identifies a type. Two classes with the same name in two source files are two types.
struct TypeTag {
    const char* signature;
};
using TypeId = const TypeTag*;

template <class T>
constexpr const char* TypeSignature() {
    return __PRETTY_FUNCTION__;
}
template <class T>
inline constexpr TypeTag tagOfType{TypeSignature<T>()};

/// The type may be incomplete.
template <class T>
inline constexpr TypeId IdOf = &tagOfType<T>;

/// The name in code: "ITravelService", "StartStepNode::TaskBuilder", "Holder<Door>".
std::string NameOf(TypeId type);
