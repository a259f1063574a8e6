// The ordered list of the game's systems, and how a system is added to it.
#pragma once

#include "engine/container/class_info.h"

class Container;
class Contexts;

enum class ESystemMark : uint8_t { All, Regular, Waves, Debug };

/// A row of `systems.list`.
struct GameSystem {
    std::string_view name;
    ESystemMark mark;
    const ClassInfo& (*type)() = nullptr;
    std::string_view file = {}; // where the class is: "craft.cpp"
};

namespace GameEcsSystems {

/// All rows, in order. Throws if a registered class has no row.
std::span<const GameSystem> List();
/// Binds the systems in the order of `systems.list`. An injected `std::vector<ISystem*>` has the same order. Debug
/// systems are left out unless `isDebug`. `gate` decides which systems take part in this match.
void Install(Container& container, bool isDebug, const std::function<bool(const GameSystem&)>& gate);
/// Binds only these systems, for tests and trials. "craft.cpp" stands for all systems in that file.
void Install(Container& container, const std::vector<std::string_view>& names);
/// Throws if the name is already taken, so that the program does not start.
bool Register(std::string_view name, const ClassInfo& (*type)(), std::string_view file);

} // namespace GameEcsSystems

/// Adds a class to the row with its name in `systems.list`. Use the macro in the source file of the class.
#define REGISTER_GAME_SYSTEM(Class)                                                                                    \
    static_assert(HasMaker<Class>, "a system needs a public constructor; an inherited protected one is not enough");   \
    [[maybe_unused]] static const bool isRegistered##Class =                                                           \
        GameEcsSystems::Register(#Class, &ClassOf<Class>, __FILE_NAME__);

/// Binds each context as its own class, and as `Context<…>` of its entities, which the base classes of systems need.
void BindContexts(Container& container, Contexts& contexts);
