// What a system can take part in, and ordered groups of systems.
#pragma once

struct ISystem {
    virtual ~ISystem() = default;
};
struct IInitializeSystem : virtual ISystem {
    virtual void Initialize() = 0;
};
struct IExecuteSystem : virtual ISystem {
    virtual void Execute() = 0;
};
struct ICleanupSystem : virtual ISystem {
    virtual void Cleanup() = 0;
};
struct ITearDownSystem : virtual ISystem {
    virtual void TearDown() = 0;
};

/// These phases are run by the game's driver, not by the groups below.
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

/// Works on what was gathered since its last run.
struct IReactiveSystem : IExecuteSystem {
    /// Starts gathering. A constructor cannot ask a subclass what to gather, so whoever creates a system arms it
    /// before anybody else sees it. Arming again does nothing.
    virtual void Arm() = 0;
    virtual void Activate() = 0;
    /// Stops gathering and drops what was gathered.
    virtual void Deactivate() = 0;
    virtual void Clear() = 0;
};

/// Arms a system that was just constructed, if it is one that gathers. The container does this for all that it makes.
void Arm(ISystem& system);

/// Makes a system outside the container: `auto system = CreateSystem<TravelSystem>(contexts.travel(), service)`.
template <class TSystem, class... Args>
std::unique_ptr<TSystem> CreateSystem(Args&&... args) {
    auto system = std::make_unique<TSystem>(std::forward<Args>(args)...);
    Arm(*system);
    return system;
}

/// The class of a system without its namespaces.
std::string NameOf(const ISystem& system);

/// Runs systems in order. It does not own them. The list may change while it is walked: no system is skipped or run
/// twice. A group in a group counts as a system of all four kinds.
class Feature : public IInitializeSystem, public IExecuteSystem, public ICleanupSystem, public ITearDownSystem {
public:
    Feature() = default;
    Feature(const Feature&) = delete;
    Feature& operator=(const Feature&) = delete;

    void Add(ISystem& system);

    void Initialize() override;
    void Execute() override;
    void Cleanup() override;
    void TearDown() override;

    /// For all reactive systems, those of groups within included.
    void ActivateReactiveSystems();
    void DeactivateReactiveSystems();

protected:
    /// The systems of one kind, with the place of the next one to run.
    template <class T>
    struct Phase {
        struct Entry {
            ISystem* system;
            T* phase;
        };
        std::vector<Entry> systems;
        size_t next = 0;
    };
    Phase<IInitializeSystem> initialize_;
    Phase<IExecuteSystem> execute_;
    Phase<ICleanupSystem> cleanup_;
    Phase<ITearDownSystem> tearDown_;
};

/// Changes the running group of systems.
class ICustomFeature {
public:
    virtual ~ICustomFeature() = default;

    /// Next to the first system of exactly this class; throws if there is none.
    template <class T>
    void AddBefore(ISystem& system) { Insert(typeid(T), system, 0); }
    template <class T>
    void AddAfter(ISystem& system) { Insert(typeid(T), system, 1); }
    virtual void Remove(ISystem& system) = 0;

protected:
    virtual void Insert(const std::type_info& neighbour, ISystem& system, int offset) = 0;
};

class CustomFeature : public Feature, public virtual ICustomFeature {
public:
    void Remove(ISystem& system) override;

protected:
    void Insert(const std::type_info& neighbour, ISystem& system, int offset) override;
};
