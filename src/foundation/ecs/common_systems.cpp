/*
 * Registers systems that exist once per context as single instances in the container. The
 * countdown systems go to a fixed list of four contexts, while the cleaners go to those contexts
 * whose matcher knows Destroyed().
 */
#include "foundation/ecs/common_systems.h"

#include "engine/container/container.h"
#include "foundation/ecs/countdown_systems.h"
#include "foundation/ecs/destroyed_cleaner.h"
#include "model/all_contexts.h"

template <template <class...> class TSystem>
static void BindForAll(Container& container) {
    // A context added to this list gets all three countdown systems at once.
    container.BindInterfacesAndSelfTo<TSystem<GameContext>>().AsSingle();
    container.BindInterfacesAndSelfTo<TSystem<RestorableContext>>().AsSingle();
    container.BindInterfacesAndSelfTo<TSystem<CraftStationContext>>().AsSingle();
    container.BindInterfacesAndSelfTo<TSystem<TravelContext>>().AsSingle();
}

void BindCountdownSystems(Container& container) {
    BindForAll<TimestampToCountdownSystem>(container);
    BindForAll<CountdownSystem>(container);
    BindForAll<RemoveTimestampWithCountdownSystem>(container);
}

void BindDestroyedCleaners(Container& container, Contexts& contexts) {
    // Has to be a template: only there does a missing Destroyed() make the condition false instead
    // of stopping the build.
    EachContext(contexts, [&]<class TContext>(TContext&) {
        if constexpr (requires { TContext::Matcher::Destroyed(); }) container.BindInterfacesAndSelfTo<DestroyedCleaner<TContext>>().AsSingle();
    });
}
