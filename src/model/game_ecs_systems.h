// The ordered list of the game's systems, and how a system takes its place in it.
#pragma once

#include "engine/container/class_info.h"
#include "model/game_system_row.h"

class Container;
class Contexts;

enum class ESystemMark : uint8_t { All, Regular, Waves, Debug };

/// A row of systems.list.
struct GameSystem {
    GameSystemRow row;
    std::string_view name;
    ESystemMark mark;
    const ClassInfo& (*type)() = nullptr;
};

namespace GameEcsSystems {

/// All rows, in order.
std::span<const GameSystem> List();
/// Binds the systems, so that a `std::vector<ISystem*>` has them in their order; those for debugging only in a debug
/// build. The gate says whether one takes part in this match.
void Install(Container& container, bool isDebug, const std::function<bool(const GameSystem&)>& gate);
/// Throws if the row is taken: a program with two such classes does not start.
bool Register(GameSystemRow row, const ClassInfo& (*type)());

} // namespace GameEcsSystems

/// Hangs a class on its row of systems.list. Stands in the class's own source file.
#define REGISTER_GAME_SYSTEM(Class)                                                                                    \
    static_assert(HasMaker<Class>, "it needs one public constructor; a protected one that it inherits is none");       \
    [[maybe_unused]] static const bool isRegistered##Class =                                                           \
        GameEcsSystems::Register(GameSystemRow::Class, &ClassOf<Class>);

/// Each context under its class, and for the bases of systems as `Context<GameEntity>`.
void BindContexts(Container& container, Contexts& contexts);
