// The phases that a system can take part in.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/due_flag.h"

#include <typeinfo>

/// Every system is bound under this interface, without naming it.
struct ISystem {
    using Interfaces = TypeList<ISystem>;
    virtual ~ISystem() = default;
};
struct IInitializeSystem : virtual ISystem {
    virtual void Initialize() = 0;
};
struct IExecuteSystem : virtual ISystem {
    virtual void Execute() = 0;
    /// Gives the system a flag, which is set at the start. If the system keeps the flag, it is skipped while the flag
    /// is not set. If it ignores the flag, it runs in each frame.
    virtual void KeepFlag(const DueFlag&) {}
};
struct ICleanupSystem : virtual ISystem {
    virtual void Cleanup() = 0;
};
struct ITearDownSystem : virtual ISystem {
    virtual void TearDown() = 0;
};

/// `Bootstrap` runs the following phases, not `Feature`.
struct IFixedSystem : virtual ISystem {
    virtual void Fixed() = 0;
};
struct ILateSystem : virtual ISystem {
    virtual void Late() = 0;
};
struct ILateFixedSystem : virtual ISystem {
    virtual void LateFixed() = 0;
};
struct IGuiSystem : virtual ISystem {
    virtual void Gui() = 0;
};
struct IGizmoSystem : virtual ISystem {
    virtual void Gizmo() = 0;
};

/// Works on the entities that were gathered since its last run.
struct IReactiveSystem : IExecuteSystem {
    /// Starts gathering. Call it before you use a new system. The constructor cannot do this, because the subclass
    /// decides what to gather. Further calls do nothing.
    virtual void Arm() = 0;
    virtual void Activate() = 0;
    /// Stops gathering and drops what was gathered.
    virtual void Deactivate() = 0;
    virtual void Clear() = 0;
};

/// Arms a system that was just constructed, if it is a reactive one. The container does this for every system that it
/// makes.
void Arm(ISystem& system);

/// Makes a system outside the container: `auto system = CreateSystem<TravelSystem>(contexts.travel(), service);`
template <class TSystem, class... Args>
std::unique_ptr<TSystem> CreateSystem(Args&&... args) {
    auto system = std::make_unique<TSystem>(std::forward<Args>(args)...);
    Arm(*system);
    return system;
}

/// The name of a class, without its namespaces.
std::string NameOf(const std::type_info& type);
std::string NameOf(const ISystem& system);
