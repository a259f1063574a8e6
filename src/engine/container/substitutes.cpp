/*
 * Keeps substitute instances and substitute classes in two process-wide maps keyed by contract, so
 * one contract can have either or both.
 */
#include "engine/container/substitutes.h"

#include "engine/container/container.h"

namespace {

// The pointers are untyped, so each must be stored under the type it was converted from, to which
// the header casts it back.
std::unordered_map<TypeId, std::shared_ptr<void>> instances;
std::unordered_map<TypeId, const ClassInfo*> types;

template <class Map, class Value>
void Put(Map& map, TypeId contract, Value value, bool replace) {
    // Looks at one map only: a class can be added beside an instance.
    if (!replace && map.contains(contract))
        throw ContainerError("[ResourceSubstitute] There is a substitute already: " + NameOf(contract));
    map[contract] = std::move(value);
}

} // namespace

void ResourceSubstitute::Set(TypeId contract, std::shared_ptr<void> instance, bool replace) {
    Put(instances, contract, std::move(instance), replace);
}
void ResourceSubstitute::Set(TypeId contract, const ClassInfo& type, bool replace) {
    Put(types, contract, &type, replace);
}

// Adds the counts because a short-circuiting test could skip the second erase.
bool ResourceSubstitute::Remove(TypeId contract) { return instances.erase(contract) + types.erase(contract) > 0; }

void ResourceSubstitute::Clear() {
    instances.clear();
    types.clear();
}

std::shared_ptr<void> ResourceSubstitute::Instance(TypeId contract) {
    auto found = instances.find(contract);
    return found == instances.end() ? nullptr : found->second;
}

const ClassInfo* ResourceSubstitute::Type(TypeId contract) {
    auto found = types.find(contract);
    return found == types.end() ? nullptr : found->second;
}
