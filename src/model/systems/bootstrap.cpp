/*
 * Takes the systems from start to teardown and runs their phases. `Gradually` must finish before
 * anything runs; `Tick` then spreads the first run over frames, and the other phases wait until it
 * is done. `Reset` goes back to the start, while `End` is final.
 */
#include "model/systems/bootstrap.h"

#include "engine/ecs/context.h"
#include "engine/time/frame_loop.h"
#include "model/contexts.h"

Bootstrap::Bootstrap(CustomFeature& feature, Contexts& contexts, FrameLoop& loop, std::vector<ISystem*> systems,
                     std::vector<IStartable*> startables, std::vector<IResetable*> resetables)
    : feature_(feature), contexts_(contexts), loop_(loop), startables_(std::move(startables)),
      resetables_(std::move(resetables)) {
    // The phase lists are filled only here. A system added to the feature later gets no late,
    // fixed or drawing calls.
    for (ISystem* system : systems) {
        feature_.Add(*system);
        late_.Add(*system);
        fixed_.Add(*system);
        lateFixed_.Add(*system);
        gui_.Add(*system);
        gizmo_.Add(*system);
    }
}

Gradual Bootstrap::Gradually() {
    if (isInitialized_) throw std::logic_error("[MainBootstrap] Bootstrap already is initialized");
    for (IStartable* startable : startables_) startable->Start();
    for (Gradual work = feature_.InitializeGradually(); work.Step();) co_await Gradual::Rest();
    isInitialized_ = true;
}

void Bootstrap::Tick() {
    if (!isInitialized_ || isPaused_ || hasEnded_) return;
    if (hasRun_ && !firstRun_) return feature_.Execute();
    auto run = hasRun_ ? std::exchange(firstRun_, {}) : feature_.ExecuteGradually(); // an exception ends the first run
    // Set before the first step: if that step throws, the next tick uses `Execute` instead of
    // beginning another first run.
    hasRun_ = true;
    while (run->Step())
        if (loop_.IsLate()) {
            firstRun_ = std::move(run);
            return;
        }
}

void Bootstrap::LateTick() {
    if (!Runs()) return;
    late_.Run(&ILateSystem::Late);
    feature_.Cleanup();
}

void Bootstrap::FixedTick() {
    if (Runs()) fixed_.Run(&IFixedSystem::Fixed);
}

void Bootstrap::LateFixed() {
    if (Runs()) lateFixed_.Run(&ILateFixedSystem::LateFixed);
}

void Bootstrap::GuiRender() {
    if (Runs()) gui_.Run(&IGuiSystem::Gui);
}

void Bootstrap::GizmoRender() {
    if (Runs()) gizmo_.Run(&IGizmoSystem::Gizmo);
}

void Bootstrap::Reset() {
    // Off while the entities are destroyed, so that the old match is not handled as changes in the
    // new one.
    feature_.DeactivateReactiveSystems();
    for (AContext* context : contexts_.allContexts()) {
        context->DestroyAllEntities();
        context->ResetCreationIndex();
    }
    for (IResetable* resetable : resetables_) resetable->Reset();
    feature_.ActivateReactiveSystems();
    isInitialized_ = isPaused_ = hasRun_ = false;
    firstRun_.reset();
    Initialize();
}

void Bootstrap::End() {
    // The flag is set before the teardown, so `Dispose` after `End` does not tear down twice.
    if (!std::exchange(hasEnded_, true)) feature_.TearDown();
}

void Bootstrap::Dispose() {
    End();
    feature_.DeactivateReactiveSystems();
    contexts_.Reset();
}
