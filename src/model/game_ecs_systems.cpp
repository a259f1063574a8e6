/*
 * Joins two sources into one ordered list of systems. The included rows give order, name and mark;
 * the registrations, which run before `main`, give class and source file. `List` joins them on its
 * first call and keeps the result, so a registration after that call has no effect on it. Both
 * forms of `Install` walk this list, and the one with names is just a gate for the other.
 */
#include "model/game_ecs_systems.h"

#include "engine/container/container.h"
#include "engine/data/text.h"
#include "model/all_contexts.h"

/// Returns a local variable, so that it exists before the first class registers itself, which is before `main`.
static std::unordered_map<std::string_view, GameSystem>& Registered() {
    static std::unordered_map<std::string_view, GameSystem> classes;
    return classes;
}

static std::vector<GameSystem> MakeList() {
    // The rows have a name and a mark but no class yet, so `type` stays null for a system that
    // nobody has registered.
    std::vector<GameSystem> rows = {
#include "model/game_system_rows.inc"
    };
    // A copy, from which each row takes its own registration. Whatever is left at the end has no
    // row.
    auto left = Registered();
    for (GameSystem& row : rows)
        if (auto known = left.extract(row.name)) {
            row.type = known.mapped().type;
            row.file = known.mapped().file;
        }
    for (auto& [name, system] : left) throw std::logic_error(Format("The system {0} has no row in systems.list", name));
    return rows;
}

namespace GameEcsSystems {

std::span<const GameSystem> List() {
    static const std::vector<GameSystem> list = MakeList();
    return list;
}

bool Register(std::string_view name, const ClassInfo& (*type)(), std::string_view file) {
    if (!Registered().try_emplace(name, GameSystem{name, {}, type, file}).second)
        throw std::logic_error(Format("The system {0} is registered twice", name));
    // The result exists so that the macro can call this as the initializer of a static variable.
    return true;
}

void Install(Container& container, bool isDebug, const std::function<bool(const GameSystem&)>& gate) {
    for (const GameSystem& system : List()) {
        // The mark is tested first, so the gate is not asked about debug systems that are left
        // out. A row without a class is an error only if the gate accepts it.
        if ((system.mark == ESystemMark::Debug && !isDebug) || !gate(system)) continue;
        if (!system.type) throw std::logic_error(Format("The system {0} in systems.list has no class", system.name));
        container.BindInterfacesAndSelfTo(system.type()).AsSingle();
    }
}

void Install(Container& container, const std::vector<std::string_view>& names) {
    // Each wanted text may be the name of a system or of a file. A row strikes out both of its
    // own, so what remains in `unknown` matched nothing.
    std::set<std::string_view> wanted(names.begin(), names.end()), unknown = wanted;
    Install(container, true, [&](const GameSystem& system) {
        unknown.erase(system.name);
        unknown.erase(system.file);
        return wanted.contains(system.name) || wanted.contains(system.file);
    });
    if (!unknown.empty()) throw std::logic_error(Format("The system {0} has no row in systems.list", *unknown.begin()));
}

} // namespace GameEcsSystems

void BindContexts(Container& container, Contexts& contexts) {
    EachContext(contexts, [&]<class TContext>(TContext& context) {
        container.Bind<TContext>().FromInstance(context);
        container.Bind<Context<EntityOf<TContext>>>().FromInstance(context);
    });
}
