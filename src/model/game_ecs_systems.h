// The ordered list of the game's systems, and how a system takes its place in it.
#pragma once

#include "engine/container/class_info.h"

class Container;
class Contexts;

enum class ESystemMark : uint8_t { All, Regular, Waves, Debug };

/// A row of systems.list.
struct GameSystem {
    std::string_view name;
    ESystemMark mark;
    const ClassInfo& (*type)() = nullptr;
};

namespace GameEcsSystems {

/// All rows, in order. Throws if a registered class has none.
std::span<const GameSystem> List();
/// Binds the systems, so that a `std::vector<ISystem*>` has them in their order; those for debugging only in a debug
/// build. The gate says whether one takes part in this match.
void Install(Container& container, bool isDebug, const std::function<bool(const GameSystem&)>& gate);
/// Only these, for tests and trials.
void Install(Container& container, std::vector<std::string_view> names);
/// Throws if there is such a class already: the program does not start.
bool Register(std::string_view name, const ClassInfo& (*type)());

} // namespace GameEcsSystems

/// Hangs a class on the row of systems.list that has its name. Stands in the class's own source file.
#define REGISTER_GAME_SYSTEM(Class)                                                                                    \
    static_assert(HasMaker<Class>, "it needs one public constructor; a protected one that it inherits is none");       \
    [[maybe_unused]] static const bool isRegistered##Class = GameEcsSystems::Register(#Class, &ClassOf<Class>);

/// Each context under its class, and for the bases of systems as `Context<GameEntity>`.
void BindContexts(Container& container, Contexts& contexts);
