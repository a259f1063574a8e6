// Drives all systems of the game, frame by frame.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/feature.h"

class Contexts;
class FrameLoop;

/// Started before the first system initialises.
class IStartable {
public:
    virtual ~IStartable() = default;
    virtual void Start() = 0;
};

/// Holds state of a game outside of the contexts.
class IResetable {
public:
    virtual ~IResetable() = default;
    virtual void Reset() = 0;
};

/// The game's own group, for those who add and remove systems while it runs.
class IGameFeature : public virtual ICustomFeature {};
class GameFeature final : public CustomFeature, public IGameFeature {};

/// Two more phases, of which only debug builds make use: see `DebugPasses`.
class IGuiRenderable {
public:
    virtual ~IGuiRenderable() = default;
    virtual void GuiRender() = 0;
};
class IGizmoRenderable {
public:
    virtual ~IGizmoRenderable() = default;
    virtual void GizmoRender() = 0;
};

class IBootstrap : public Implements<IInitializable, IDisposable> {
public:
    /// While paused no system runs; what changes meanwhile is handled afterwards.
    virtual void Pause(bool isPaused) = 0;
    /// Empties the world and starts it anew. It runs afterwards, even if it was paused.
    virtual void Reset() = 0;
    /// Whether all systems have come up. If one fails, none runs.
    virtual bool IsInitialized() const = 0;
    /// Whether they have not run yet, or their first run goes on.
    virtual bool IsInFirstRun() const = 0;
    /// The match is over: its systems are torn down while all that they know of still stands. None runs any more.
    virtual void End() = 0;
};

/// Order of binding is order of execution in every phase. Once it has ended it runs nothing more.
class Bootstrap final : public Implements<IBootstrap, ITickable, ILateTickable, IFixedTickable, ILateFixed,
                                          IGuiRenderable, IGizmoRenderable>,
                        public IGradual {
public:
    Bootstrap(CustomFeature& feature, Contexts& contexts, FrameLoop& loop, std::vector<ISystem*> systems,
              std::vector<IStartable*> startables, std::vector<IResetable*> resetables);

    void Initialize() override { Gradually().Finish(); }
    /// All that was saved comes up then. So the first run of all systems may last several frames, too.
    Gradual Gradually() override;
    void Tick() override;
    /// The late systems, then the cleanup.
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
    /// Ends, and leaves an empty world.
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
    std::optional<Gradual> firstRun_; // as long as it rests
};
