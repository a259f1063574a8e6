// Binds everything for saves: the copiers between entities and states, and the files.

#include "engine/container/named_services.h"
#include "engine/scene/component.h"
#include "world/state_dao.h"

namespace {

/// Stores the whole game as one text, for copies that are kept outside the saves.
struct SaveFilesPersistenceInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        BindService(container, "RegularGameLocalStorage").AsTransient().WithArguments("/gameState");
        BindService(container, "SandboxGameLocalStorage").AsTransient().WithArguments("/gameState.sandbox");
    }
};
REGISTER_COMPONENT(SaveFilesPersistenceInstaller)

/// Binds the services for saves that live as long as the program.
struct ProjectAccessInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        BindServices(container, {"SaveNews", "StateStore", "PurchaseLedger", "GeneralStateHolder"});
        BindServiceFromSubstitute<IGeneralStateDao>(container, "GeneralStateDao").AsSingle();
    }
};
REGISTER_COMPONENT(ProjectAccessInstaller)

/// Binds the access to the location's save, for one match.
struct LocationAccessInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        BindServiceFromSubstitute<ILocationStateDaoHolder>(container, "LocationStateDaoHolder").AsSingle();
    }
};
REGISTER_COMPONENT(LocationAccessInstaller)

} // namespace
