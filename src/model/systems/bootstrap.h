// Runs all systems of the game, frame by frame.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/feature.h"

class Contexts;
class FrameLoop;

/// A service that starts before the systems are initialised.
struct IStartable : Interface {
    virtual void Start() = 0;
};

/// A service with state of the match that is not in the contexts.
struct IResetable : Interface {
    virtual void Reset() = 0;
};

/// The game's own group of systems, for code that adds and removes systems while it runs.
class IGameFeature : public virtual ICustomFeature {};
class GameFeature final : public CustomFeature, public IGameFeature {};

/// Drawing for developers. Only debug builds call these functions: see `DebugPasses`.
struct IGuiRenderable : Interface {
    virtual void GuiRender() = 0;
};
struct IGizmoRenderable : Interface {
    virtual void GizmoRender() = 0;
};

class IBootstrap : public Implements<IInitializable, IDisposable> {
public:
    /// While paused, no system runs. Changes made meanwhile are handled afterwards.
    virtual void Pause(bool isPaused) = 0;
    /// Empties all contexts and starts again. Also ends a pause.
    virtual void Reset() = 0;
    /// Whether all systems have started. If a system fails to start, no system runs.
    virtual bool IsInitialized() const = 0;
    /// Whether the systems have not finished their first run yet.
    virtual bool IsInFirstRun() const = 0;
    /// Ends the match: tears down its systems while everything they use still exists. No system runs afterwards.
    virtual void End() = 0;
};

/// Systems run in the order in which they are bound, in every phase. After `End`, nothing runs.
class Bootstrap final : public Implements<IBootstrap, ITickable, ILateTickable, IFixedTickable, ILateFixed,
                                          IGuiRenderable, IGizmoRenderable>,
                        public IGradual {
public:
    Bootstrap(CustomFeature& feature, Contexts& contexts, FrameLoop& loop, std::vector<ISystem*> systems,
              std::vector<IStartable*> startables, std::vector<IResetable*> resetables);

    void Initialize() override { Gradually().Finish(); }
    /// The first run can take several frames too, because it creates everything from the save.
    Gradual Gradually() override;
    void Tick() override;
    /// Runs the late systems, then the cleanup.
    void LateTick() override;
    void FixedTick() override;
    void LateFixed() override;
    void GuiRender() override;
    void GizmoRender() override;

    void Pause(bool isPaused) override { isPaused_ = isPaused; }
    void Reset() override;
    bool IsInitialized() const override { return isInitialized_; }
    bool IsInFirstRun() const override { return isInitialized_ && (!hasRun_ || firstRun_); }
    void End() override;
    /// Ends the match and empties all contexts.
    void Dispose() override;

private:
    bool Runs() const { return isInitialized_ && !isPaused_ && !hasEnded_ && !firstRun_; }

    CustomFeature& feature_;
    Contexts& contexts_;
    FrameLoop& loop_;
    std::vector<IStartable*> startables_;
    std::vector<IResetable*> resetables_;
    SystemList<ILateSystem> late_;
    SystemList<IFixedSystem> fixed_;
    SystemList<ILateFixedSystem> lateFixed_;
    SystemList<IGuiSystem> gui_;
    SystemList<IGizmoSystem> gizmo_;
    bool isInitialized_ = false, isPaused_ = false, hasEnded_ = false, hasRun_ = false;
    std::optional<Gradual> firstRun_; // the rest of the first run, for the next frames
};
