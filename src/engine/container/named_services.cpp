/*
 * Keeps one table of service classes by name for the whole program and binds classes from it into
 * containers. Registration only appends to a list; the first lookup sorts that list into a map and
 * checks for duplicate names. The map is not built again, so a class registered later is not
 * found. A lookup also marks its entry as used, and `Unused` reports the entries without that
 * mark.
 */
#include "engine/container/named_services.h"

namespace {

// Holds the function and not its result, so `Register` need not ask for a `ClassInfo` while other
// statics are still being set up.
struct Known {
    const ClassInfo& (*type)();
    bool isOfMatch;
    bool used = false;
};

/// Filled while the program starts. Sorted by name at the first request.
std::vector<Known>& Registered() {
    // As a static inside a function, the list exists by the first `Register`, whichever source
    // file's statics are initialised first.
    static std::vector<Known> registered;
    return registered;
}

std::map<std::string, Known, std::less<>>& ByName() {
    // If a duplicate name throws here, the static stays uninitialised, and the next call tries
    // again and throws again.
    static auto byName = [] {
        std::map<std::string, Known, std::less<>> all;
        for (const Known& known : Registered())
            if (std::string name = NameOf(known.type().type); !all.emplace(name, known).second)
                throw ContainerError("Two services are called " + name);
        return all;
    }();
    return byName;
}

} // namespace

bool NamedServices::Register(const ClassInfo& (*type)(), bool isOfMatch) {
    Registered().push_back({type, isOfMatch});
    return true;
}

const ClassInfo* NamedServices::Find(std::string_view name) {
    auto found = ByName().find(name);
    if (found == ByName().end()) return nullptr;
    // A lookup alone counts as use, whether or not a binding follows.
    found->second.used = true;
    return &found->second.type();
}

const ClassInfo& NamedServices::Get(std::string_view name) {
    if (const ClassInfo* type = Find(name)) return *type;
    throw ContainerError("There is no service called " + std::string(name));
}

std::vector<std::string> NamedServices::Unused() {
    std::vector<std::string> unused;
    for (auto& [name, known] : ByName())
        if (!known.used) unused.push_back(name);
    return unused;
}

NamedBinder& NamedBinder::NonLazy() {
    binding_.nonLazy = true;
    return *this;
}

NamedBinder& NamedBinder::InitOrder(int order) {
    binding_.initOrder = order;
    return *this;
}

NamedBinder& NamedBinder::WhenInjectedInto(std::string receiver) {
    // A receiver without a type never matches.
    binding_.into = [name = std::move(receiver)](TypeId type) { return type && NameOf(type) == name; };
    return *this;
}

NamedBinder& NamedBinder::From(const ClassInfo& type, std::function<Product(Container&)> make) {
    // `make` sees only the container; the `Maker`, with any arguments added to the binding, is not
    // passed on.
    SetSource(type, [make = std::move(make)](Container& container, const Maker&) { return make(container); });
    return *this;
}

NamedBinder BindService(Container& container, std::string_view name) {
    return NamedBinder(container.BindInterfacesAndSelfTo(NamedServices::Get(name)));
}

void BindServices(Container& container, std::initializer_list<std::string_view> names) {
    for (std::string_view name : names) BindService(container, name).AsSingle();
}

void BindMatchServices(Container& container) {
    // `BindService` looks the name up again and sets `used` during this loop. That changes an
    // entry but adds none, so the iteration stays valid.
    for (auto& [name, known] : ByName())
        if (known.isOfMatch) BindService(container, name).AsSingle();
}

void BindAll(Container& container, TypeId contract) {
    for (auto& [name, known] : ByName())
        if (known.type().Implements(contract)) BindService(container, name).AsSingle();
}

NamedBinder BindServiceFromSubstitute(Container& container, TypeId contract, std::shared_ptr<void> instance,
                                      const ClassInfo* type, std::string_view name) {
    if (instance) {
        // A `std::map` does not move its elements when others are added, so `info` stays valid
        // until the program ends. A second substitute for the same contract reuses the entry.
        static std::map<TypeId, ClassInfo> contracts;
        const ClassInfo& info =
            contracts.try_emplace(contract, ClassInfo{contract, {}, nullptr, nullptr, nullptr}).first->second;
        NamedBinder binder(container.BindInterfacesAndSelfTo(info));
        binder.From(info, [instance](Container&) { return Product{instance.get(), instance}; });
        return binder;
    }
    // The name is looked up only when there is no substitute class. With one, an unknown name does
    // not throw and the named service is not marked as used.
    return NamedBinder(container.BindInterfacesAndSelfTo(type ? *type : NamedServices::Get(name)));
}
