// Binds the services for the tunnel between two locations.
#include "engine/container/container.h"
#include "engine/scene/component.h"
#include "model/tables/tables.h"
#include "train/chunk_views.h"
#include "train/location_providers.h"

namespace {

// The three tables are registered with BoundBy::Installer in tunnel_tables.cpp, which is why they
// are bound here by hand.
struct TunnelInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        Tables::Bind<ITransitionTunnelsDatabase>(container);
        Tables::Bind<IChunkGroupsDatabase>(container);
        Tables::Bind<ITransitionChunksDatabase>(container);
        // Users ask for the interfaces, not for the classes, and AsSingle makes them share one
        // instance.
        container.BindInterfacesTo<TransitionLocationProviderFactory>().AsSingle();
        container.BindInterfacesTo<ChunkLoader>().AsSingle();
        container.BindInterfacesTo<TransitionLocomotivePathService>().AsSingle();
        container.BindInterfacesTo<ChunkFogManager>().AsSingle();
    }
};
REGISTER_COMPONENT(TunnelInstaller)

} // namespace
