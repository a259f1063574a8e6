// What tests and scenarios put in place of the game's own services before a container is filled.
#pragma once

#include "engine/container/class_info.h"

/// Holds a replacement instance, a replacement class, or both for a contract. It lives as long as the process and
/// changes only containers that are filled later.
class ResourceSubstitute {
public:
    /// A second one for the same contract is an error.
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

    /// Both kinds; whether there was one.
    template <class TContract>
    static bool RemoveSubstitute() {
        return Remove(IdOf<TContract>);
    }
    static void Clear();

    /// None if none is registered.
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
