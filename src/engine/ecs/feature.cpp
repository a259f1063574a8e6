#include "engine/ecs/feature.h"

void Feature::Add(ISystem& system) {
    initialize_.Add(system);
    execute_.Add(system);
    cleanup_.Add(system);
    tearDown_.Add(system);
}

void Feature::EachReactive(void (IReactiveSystem::*call)()) {
    for (IExecuteSystem* system : execute_.All()) {
        if (auto reactive = dynamic_cast<IReactiveSystem*>(system)) (reactive->*call)();
        if (auto feature = dynamic_cast<Feature*>(system)) feature->EachReactive(call);
    }
}

void CustomFeature::Insert(const std::type_info& neighbour, size_t offset, ISystem& system) {
    auto insert = [&]<class TPhase>(SystemList<TPhase>& list, const char* phase) {
        if (!dynamic_cast<TPhase*>(&system)) return;
        auto& all = list.All();
        auto found = std::ranges::find_if(all, [&](TPhase* other) { return typeid(*other) == neighbour; });
        if (found == all.end())
            throw std::invalid_argument(std::string("[MainFeature] no ") + phase + " system " + NameOf(neighbour));
        list.Insert(system, found - all.begin() + offset);
    };
    insert(initialize_, "initialize");
    insert(execute_, "execute");
    insert(cleanup_, "cleanup");
    insert(tearDown_, "tear down");
}

void CustomFeature::Remove(ISystem& system) {
    if (auto reactive = dynamic_cast<IReactiveSystem*>(&system)) {
        reactive->Deactivate();
        execute_.Remove(system);
        return;
    }
    initialize_.Remove(system);
    execute_.Remove(system);
    cleanup_.Remove(system);
    tearDown_.Remove(system);
}
