/*
 * Gathers changed entities in a collector and hands those that pass the subclass's filter to its
 * handler, as one list or one at a time. `Arm` must come first: without a collector, `React`,
 * `Activate` and `Clear` throw.
 */
#include "engine/ecs/reactive_system.h"

#include "engine/log/log.h"

AReactiveSystem::AReactiveSystem(AContext& context) : context_(context) {}
AReactiveSystem::~AReactiveSystem() = default;

void AReactiveSystem::Arm() {
    if (!collector_) collector_ = std::make_unique<Collector>(context_, TriggerParts());
}

Collector& AReactiveSystem::Armed() const {
    if (!collector_) [[unlikely]]
        throw std::logic_error("[" + NameOf(*this) + "] was never armed");
    return *collector_;
}

bool AReactiveSystem::Matches(const Entity& entity) const { return Armed().Matches(entity); }

void AReactiveSystem::Activate() { Armed().Activate(); }
void AReactiveSystem::Deactivate() { Armed().Deactivate(); }
void AReactiveSystem::Clear() { Armed().Clear(); }

void AReactiveSystem::KeepFlag(const DueFlag& flag) {
    // Before `Arm` there is no collector that could set the flag, so the flag is ignored and the
    // system runs in each frame.
    if (collector_) collector_->KeepFlag(flag);
}

void AReactiveSystem::Execute() {
    if (ReactsInFrames()) React();
}

void AReactiveSystem::React() {
    if (Armed().IsEmpty()) return;
    PooledEntityList entities = collector_->Take();
    entities.Filter([this](const Entity& entity) { return Passes(entity); });
    if (!entities.empty()) Handle(entities);
}

Gradual AReactiveSystem::ReactGradually() {
    PooledEntityList entities = Armed().Take();
    for (Entity* const& entity : entities) {
        // Tested one by one, unlike in `React`, so an entity that was changed while an earlier one
        // was handled is judged by its latest state.
        if (!Passes(*entity)) continue;
        Handle({&entity, 1});
        co_await Gradual::Rest();
    }
}

void LogSeveral(const ISystem& system, const Entity& handled) {
    Log::Error("Should be only one entity\n[{0}] handles only {1}", NameOf(system), handled);
}
