#include "model/game_ecs_systems.h"

#include "engine/container/container.h"
#include "engine/data/text.h"
#include "model/all_contexts.h"

/// Filled while the program starts, so it must be there before any class registers itself.
static std::span<GameSystem> Rows() {
    static GameSystem rows[] = {
#include "model/game_system_rows.inc"
    };
    return rows;
}

namespace GameEcsSystems {

std::span<const GameSystem> List() { return Rows(); }

bool Register(GameSystemRow row, const ClassInfo& (*type)()) {
    GameSystem& system = Rows()[static_cast<size_t>(row)];
    if (system.type) throw std::logic_error(Format("The system {0} is registered twice", system.name));
    system.type = type;
    return true;
}

void Install(Container& container, bool isDebug, const std::function<bool(const GameSystem&)>& gate) {
    for (const GameSystem& system : List()) {
        if ((system.mark == ESystemMark::Debug && !isDebug) || !gate(system)) continue;
        if (!system.type) throw std::logic_error(Format("There is no system {0}", system.name));
        container.BindInterfacesAndSelfTo(system.type()).AsSingle();
    }
}

} // namespace GameEcsSystems

void BindContexts(Container& container, Contexts& contexts) {
    EachContext(contexts, [&]<class TContext>(TContext& context) {
        container.Bind<TContext>().FromInstance(context);
        container.Bind<Context<EntityOf<TContext>>>().FromInstance(context);
    });
}
