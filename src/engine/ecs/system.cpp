/*
 * Makes short class names for messages from type information, and arms those systems that turn out
 * to be reactive.
 */
#include "engine/ecs/system.h"

#include <cxxabi.h>

std::string NameOf(const std::type_info& type) {
    std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    std::string name = text ? text.get() : type.name();
    size_t end = name.find('<'); // template arguments may contain "::" too
    // In `a::B<c::D>` the search starts at 4 and finds the "::" at 1, which leaves `B<c::D>`.
    size_t qualifier = name.rfind("::", end);
    return qualifier == std::string::npos ? name : name.substr(qualifier + 2);
}

std::string NameOf(const ISystem& system) { return NameOf(typeid(system)); }

void Arm(ISystem& system) {
    if (auto reactive = dynamic_cast<IReactiveSystem*>(&system)) reactive->Arm();
}
