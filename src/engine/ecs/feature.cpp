/*
 * Runs the systems of a feature in order and lets the lists change during a run. The execute phase
 * has one flag for each position and jumps from one set flag to the next, so a system without work
 * is not even called. Adding a feature copies its systems into the lists of the phases, while a
 * custom feature places or removes single systems.
 */
#include "engine/ecs/feature.h"

void ExecuteList::Run() {
    if (std::exchange(hasChanged_, false)) {
        // A new list, as removed systems may still write to the old one.
        due_ = std::make_shared<std::vector<char>>(systems_.size(), true);
        // The flags start as set, so a system that never clears its flag runs in each frame.
        for (size_t i = 0; i < systems_.size(); i++) systems_[i]->KeepFlag(DueFlag(due_, i));
    }
    Start start{next_};
    while (next_ < systems_.size()) {
        if (!hasChanged_) { // otherwise, the flags belong to other systems until the next run
            // With the flags 0, 0, 1, 0 and next_ at 0, this finds position 2. No set flag in the
            // rest ends the run.
            auto next = static_cast<char*>(std::memchr(due_->data() + next_, true, due_->size() - next_));
            if (!next) return;
            next_ = next - due_->data();
        }
        // Moves on before the call, because Insert and Remove correct next_ by position. If system
        // 2 removes itself, next_ goes from 3 back to 2, where its successor now is.
        systems_[next_++]->Execute();
    }
}

void Feature::Add(ISystem& system) {
    if (auto group = dynamic_cast<Feature*>(&system)) {
        initialize_.Add(group->initialize_);
        execute_.Add(group->execute_);
        cleanup_.Add(group->cleanup_);
        tearDown_.Add(group->tearDown_);
        return;
    }
    initialize_.Add(system);
    execute_.Add(system);
    cleanup_.Add(system);
    tearDown_.Add(system);
}

void Feature::EachReactive(void (IReactiveSystem::*call)()) {
    for (IExecuteSystem* system : execute_.All())
        if (auto reactive = dynamic_cast<IReactiveSystem*>(system)) (reactive->*call)();
}

void CustomFeature::Insert(const std::type_info& neighbour, size_t offset, ISystem& system) {
    auto insert = [&]<class TPhase>(SystemList<TPhase>& list, const char* phase) {
        // Comes before the search, so a neighbour is needed only in phases that the system takes
        // part in.
        if (!dynamic_cast<TPhase*>(&system)) return;
        auto& all = list.All();
        auto found = std::ranges::find_if(all, [&](TPhase* other) { return typeid(*other) == neighbour; });
        if (found == all.end())
            throw std::invalid_argument(std::string("[MainFeature] no ") + phase + " system " + NameOf(neighbour));
        // With the neighbour at position 4, offset 0 inserts at 4, before it, and offset 1 at 5,
        // after it.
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
