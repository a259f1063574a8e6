/*
 * Reads type names out of signature texts, and finds an interface among those that a class lists.
 */
#include "engine/container/class_info.h"

#include "engine/container/container.h"

std::string NameOf(TypeId type) {
    // "… [with T = {anonymous}::Shop]" or "… [T = (anonymous namespace)::Shop]"
    std::string_view signature = type->signature;
    size_t begin = signature.find("T = ") + 4;
    // The last bracket ends the name, so an array type such as `int[3]` stays whole.
    std::string name(signature.substr(begin, signature.rfind(']') - begin));
    for (std::string_view noise : {"{anonymous}::", "(anonymous namespace)::", "__cxx11::"})
        for (size_t at; (at = name.find(noise)) != std::string::npos;) name.erase(at, noise.size());
    // Must follow the loop above, which removes `__cxx11::` from the middle of this text; 23 is
    // its length.
    for (size_t at; (at = name.find("std::basic_string<char>")) != std::string::npos;)
        name.replace(at, 23, "std::string");
    return name;
}

bool ClassInfo::Implements(TypeId interface) const {
    return std::ranges::any_of(interfaces, [&](const Contract& own) { return own.type == interface; });
}

PartOf ClassInfo::Part(TypeId interface) const {
    for (const Contract& own : interfaces)
        if (own.type == interface) return own.part;
    throw ContainerError(NameOf(type) + " does not name " + NameOf(interface) + " among its interfaces");
}
