// Which type something is, and how that type is called.
#pragma once

/// Two classes of one name in two source files are two types.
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

/// The type need not be complete.
template <class T>
inline constexpr TypeId IdOf = &tagOfType<T>;

/// As the code calls it: "ITravelService", "StartStepNode::TaskBuilder", "Holder<Door>".
std::string NameOf(TypeId type);
