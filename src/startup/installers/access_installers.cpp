// How games are saved: what copies entities into states and back, and what brings the states to the disk.

#include "engine/container/named_services.h"
#include "engine/scene/component.h"
#include "world/state_dao.h"

namespace {

/// The whole game as one text, for copies of it that are kept elsewhere.
class SaveFilesPersistenceInstaller final : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) override {
        BindService(container, "RegularGameLocalStorage").AsTransient().WithArguments("/gameState");
        BindService(container, "SandboxGameLocalStorage").AsTransient().WithArguments("/gameState.sandbox");
    }
};
REGISTER_COMPONENT(SaveFilesPersistenceInstaller)

/// What serves every game.
class ProjectAccessInstaller final : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) override {
        BindServices(container, {"SaveNews", "StateStore", "PurchaseLedger", "GeneralStateHolder"});
        BindServiceFromSubstitute<IGeneralStateDao>(container, "GeneralStateDao").AsSingle();
    }
};
REGISTER_COMPONENT(ProjectAccessInstaller)

/// What serves the game that is played.
class LocationAccessInstaller final : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) override {
        BindServices(container, {"GeneralStateAccess", "LocationStateAccess", "LocationStateDaoFactory"});
        BindServiceFromSubstitute<ILocationStateDaoHolder>(container, "LocationStateDaoHolder").AsSingle();
        BindServices(container, {"StateSaver", "PersistencePatcher"});
    }
};
REGISTER_COMPONENT(LocationAccessInstaller)

} // namespace
