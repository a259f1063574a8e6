// Tests and scenarios register substitutes for the game's own services here, before a container is filled.
#pragma once

#include "engine/container/class_info.h"

/// Holds a substitute instance, a substitute class, or both for a contract. Substitutes last as long as the process,
/// and affect only containers that are filled later.
class ResourceSubstitute {
public:
    /// Throws if the contract already has a substitute.
    template <class TContract>
    static void AddSubstitute(std::shared_ptr<TContract> instance) {
        Set(IdOf<TContract>, std::move(instance), false);
    }
    template <class TContract, class TConcrete>
    static void AddSubstitute() {
        Set(IdOf<TContract>, ClassOf<TConcrete>(), false);
    }
    template <class TContract>
    static void ReplaceSubstitute(std::shared_ptr<TContract> instance) {
        Set(IdOf<TContract>, std::move(instance), true);
    }
    template <class TContract, class TConcrete>
    static void ReplaceSubstitute() {
        Set(IdOf<TContract>, ClassOf<TConcrete>(), true);
    }

    /// Removes both the instance and the class. Returns whether there was one.
    template <class TContract>
    static bool RemoveSubstitute() {
        return Remove(IdOf<TContract>);
    }
    static void Clear();

    /// Null if none is registered.
    template <class TContract>
    static std::shared_ptr<TContract> GetSubstituteData() {
        return std::static_pointer_cast<TContract>(Instance(IdOf<TContract>));
    }
    template <class TContract>
    static const ClassInfo* GetSubstituteType() {
        return Type(IdOf<TContract>);
    }

private:
    static void Set(TypeId contract, std::shared_ptr<void> instance, bool replace);
    static void Set(TypeId contract, const ClassInfo& type, bool replace);
    static bool Remove(TypeId contract);
    static std::shared_ptr<void> Instance(TypeId contract);
    static const ClassInfo* Type(TypeId contract);
};
