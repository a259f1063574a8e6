// Services that are bound by name, so that their classes need no header.
#pragma once

#include "engine/container/container.h"

/// Registers a service that every match (running game) has once. Write this at the end of the service's source file.
/// `BindMatchServices` binds it.
#define REGISTER_MATCH_SERVICE(...)                                                                                    \
    static_assert(!HasHooks<__VA_ARGS__>,                                                                              \
                  "hooks run in binding order: use REGISTER_SERVICE, and name the service in an installer");           \
    REGISTER_SERVICE_AT(__COUNTER__, true, __VA_ARGS__)
/// Registers any other service. An installer binds it by its name.
#define REGISTER_SERVICE(...) REGISTER_SERVICE_AT(__COUNTER__, false, __VA_ARGS__)
#define REGISTER_SERVICE_AT(number, ...) REGISTER_SERVICE_AS(number, __VA_ARGS__)
#define REGISTER_SERVICE_AS(number, isOfMatch, ...)                                                                    \
    static_assert(HasMaker<__VA_ARGS__>,                                                                               \
                  "a service needs a public constructor; an inherited protected one is not enough");                   \
    [[maybe_unused]] static const bool isNamedService##number =                                                        \
        NamedServices::Register(&ClassOf<__VA_ARGS__>, isOfMatch);

/// Whether the class has hooks that a container calls, such as `Tick`.
template <class T>
constexpr bool HasHooks =
    std::is_base_of_v<IInitializable, T> || std::is_base_of_v<IDisposable, T> || std::is_base_of_v<ITickable, T> ||
    std::is_base_of_v<ILateTickable, T> || std::is_base_of_v<IFixedTickable, T> || std::is_base_of_v<ILateFixed, T>;

namespace NamedServices {

bool Register(const ClassInfo& (*type)(), bool isOfMatch);
/// Null if there is no such service. Throws if two services have the same name.
const ClassInfo* Find(std::string_view name);
/// Like `Find`, but throws if there is no such service.
const ClassInfo& Get(std::string_view name);
/// The services that no installer has bound since the program started.
std::vector<std::string> Unused();

} // namespace NamedServices

/// Completes a binding, as `Binder` does.
class NamedBinder : AnyBinder {
public:
    explicit NamedBinder(const AnyBinder& binder) : AnyBinder(binder) {}

    NamedBinder& AsSingle() { return Scope(Maker::Scope::Single); }
    NamedBinder& AsCached() { return Scope(Maker::Scope::Cached); }
    NamedBinder& AsTransient() { return Scope(Maker::Scope::Transient); }
    template <class... A>
    NamedBinder& WithArguments(const A&... arguments) {
        AddArguments({Kept(arguments)...});
        return *this;
    }
    NamedBinder& NonLazy();
    NamedBinder& InitOrder(int order);
    template <class C>
    NamedBinder& NeedsAll() {
        binding_.needsAll = IdOf<C>;
        return *this;
    }
    NamedBinder& WhenInjectedInto(std::string receiver);
    /// Uses `make` instead of the constructor.
    NamedBinder& From(const ClassInfo& type, std::function<Product(Container&)> make);

private:
    NamedBinder& Scope(Maker::Scope scope) {
        SetScope(scope);
        return *this;
    }
};

/// Binds a class under its interfaces and itself: `BindService(container,
/// "DetectTargetService").AsSingle().WithArguments(5.f);`
NamedBinder BindService(Container& container, std::string_view name);
/// Binds one instance of each named service.
void BindServices(Container& container, std::initializer_list<std::string_view> names);
/// Binds all services of `REGISTER_MATCH_SERVICE`, in the order of their names.
void BindMatchServices(Container& container);
/// Binds one instance of each registered class that implements this interface.
void BindAll(Container& container, TypeId contract);
template <class TContract>
void BindAll(Container& container) {
    BindAll(container, IdOf<TContract>);
}

NamedBinder BindServiceFromSubstitute(Container& container, TypeId contract, std::shared_ptr<void> instance,
                                      const ClassInfo* type, std::string_view name);
/// Binds the contract to the substitute instance, or else to the substitute class, or else to the service of this name.
/// The contract's type may be incomplete.
template <class TContract>
NamedBinder BindServiceFromSubstitute(Container& container, std::string_view name) {
    return BindServiceFromSubstitute(container, IdOf<TContract>, ResourceSubstitute::GetSubstituteData<TContract>(),
                                     ResourceSubstitute::GetSubstituteType<TContract>(), name);
}
