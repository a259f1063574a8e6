/*
 * Binds the systems that frame the ordered list: countdowns at its start, removal of destroyed
 * entities at its end. The countdown systems go to four fixed contexts, while the cleaners go to
 * each context that supports the flag. Each binding is a single instance per context type.
 */
#include "model/systems/common_systems.h"

#include "engine/container/container.h"
#include "model/all_contexts.h"
#include "model/systems/countdown_systems.h"
#include "model/systems/destroyed_cleaner.h"

template <template <class...> class TSystem>
static void BindForAll(Container& container) {
    container.BindInterfacesAndSelfTo<TSystem<GameContext>>().AsSingle();
    container.BindInterfacesAndSelfTo<TSystem<RestorableContext>>().AsSingle();
    container.BindInterfacesAndSelfTo<TSystem<CraftStationContext>>().AsSingle();
    container.BindInterfacesAndSelfTo<TSystem<TravelContext>>().AsSingle();
}

// The binding order follows the data: a countdown removed by the third system triggers the fourth,
// which then removes the end time.
void BindCountdownSystems(Container& container) {
    BindForAll<MissedTimeSystem>(container);
    BindForAll<TimestampToCountdownSystem>(container);
    BindForAll<CountdownSystem>(container);
    BindForAll<RemoveTimestampWithCountdownSystem>(container);
}

void BindDestroyedCleaners(Container& container, Contexts& contexts) {
    EachContext(contexts, [&]<class TContext>(TContext&) {
        // Checked at compile time, because the cleaner cannot be built for a context whose matcher
        // lacks this flag.
        if constexpr (requires { TContext::Matcher::Destroyed(); })
            container.BindInterfacesAndSelfTo<DestroyedCleaner<TContext>>().AsSingle();
    });
}
