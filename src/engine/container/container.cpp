/*
 * Binds classes to contracts, makes their objects on demand and runs their hooks. A request goes
 * from `Get` through `Find` to `ObjectOf` of the container that holds the binding, and on to
 * `Construct`, whose parameters ask `Get` again, so making is recursive. `StartGradually` makes
 * the objects that have hooks. `Initialize` then calls their first hooks, and only afterwards
 * enters the ticking ones in the frame loop; `Dispose` ends them. A binding needs a scope before
 * its object is first requested.
 */
#include "engine/container/container.h"

#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/scene/component.h"
#include "engine/time/frame_loop.h"

namespace {

/// What is being made now, for the path in error messages. Everything here runs on the main thread.
struct Making {
    // Forms a list that runs through the stack, with the newest at its head. The destructor takes
    // it off again, also when an exception unwinds the stack.
    explicit Making(TypeId type) : type(type), outer(std::exchange(innermost, this)) {}
    ~Making() { innermost = outer; }
    Making(const Making&) = delete;

    static std::string Path() {
        std::string path;
        // Goes from the inside out and puts each name in front, so the result reads from the first
        // request to the last: `Shop > Wallet > Clock`.
        for (const Making* making = innermost; making; making = making->outer)
            path = NameOf(making->type) + (path.empty() ? "" : " > ") + path;
        return path;
    }

    TypeId type;
    const Making* outer;
    static inline const Making* innermost = nullptr;
};

[[noreturn]] void Fail(TypeId what, TypeId receiver, const std::string& reason) {
    // Read before the throw, as unwinding empties the list.
    std::string path = Making::Path();
    throw ContainerError(NameOf(what) + (receiver ? " for " + NameOf(receiver) : "") + ": " + reason +
                         (path.empty() ? "" : ". Path: " + path));
}

struct HookKind {
    TypeId type;
    void (*call)(void*);
    std::optional<EPhase> phase; // none: the container decides
};
// These are positions in `hookKinds` and `hooks_`, so the first two rows of the table must stay
// where they are.
constexpr size_t Initializing = 0, Disposing = 1;
// Each call expects the address of the interface, not of the object, because a cast from `void*`
// does not adjust it. `Contract::part` does that beforehand.
constexpr HookKind hookKinds[] = {
    {IdOf<IInitializable>, [](void* hook) { static_cast<IInitializable*>(hook)->Initialize(); }, {}},
    {IdOf<IDisposable>, [](void* hook) { static_cast<IDisposable*>(hook)->Dispose(); }, {}},
    {IdOf<ITickable>, [](void* hook) { static_cast<ITickable*>(hook)->Tick(); }, EPhase::Frame},
    {IdOf<ILateTickable>, [](void* hook) { static_cast<ILateTickable*>(hook)->LateTick(); }, EPhase::AfterFrame},
    {IdOf<IFixedTickable>, [](void* hook) { static_cast<IFixedTickable*>(hook)->FixedTick(); }, EPhase::Fixed},
    {IdOf<ILateFixed>, [](void* hook) { static_cast<ILateFixed*>(hook)->LateFixed(); }, EPhase::LateFixed},
};

/// Returns the index of a hook in `hookKinds`, or the number of hooks if the contract is not a hook.
size_t KindOf(const Contract& contract) {
    return std::ranges::find(hookKinds, contract.type, &HookKind::type) - std::begin(hookKinds);
}

} // namespace

Container::Container(std::string name, std::shared_ptr<Container> parent)
    : name_(std::move(name)), parent_(std::move(parent)) {
    // Services that ask for a `Container` get the nearest one. It is bound as a plain reference,
    // so it does not keep itself alive.
    Bind<Container>().FromInstance(*this);
}

Container::~Container() {
    initializing_.reset(); // before the services, as its coroutines still use them
    // All services still exist while the hooks run; they are destroyed only below.
    Dispose();
    while (!owned_.empty()) {
        auto last = std::move(owned_.back()); // destroyed after `pop_back`, as its destructor may resolve services
        owned_.pop_back();
    }
}

// --- binding ---

Binding& Container::Add(const ClassInfo& type, std::span<const Contract> contracts) {
    auto maker = std::make_shared<Maker>();
    maker->type = &type;
    // `entries_` and the binders keep the address of the binding, so `bindings_` must not move its
    // elements when it grows.
    Binding& binding = bindings_.emplace_back(Binding{*this, std::move(maker)});
    for (const Contract& contract : contracts) Enter(binding, contract);
    return binding;
}

Binding& Container::AddWithSelf(const ClassInfo& type) {
    Binding& binding = AddInterfaces(type);
    Enter(binding, {type.type, &Itself});
    return binding;
}

void Container::Enter(Binding& binding, const Contract& contract) {
    auto& entries = entries_[contract.type];
    // The last entry is enough to look at, as a binding enters its contracts before the next one
    // is added.
    if (!entries.empty() && entries.back().binding == &binding) return; // two of its interfaces extend this one
    entries.push_back({&binding, contract.part});
    if (KindOf(contract) < std::size(hookKinds)) binding.hooks.push_back(contract);
}

void AnyBinder::SetScope(Maker::Scope scope) {
    Maker& maker = *binding_.maker;
    maker.scope = scope;
    // A maker with its own source is not shared through `singles_`.
    if (scope != Maker::Scope::Single || maker.source) return;
    auto& single = binding_.home.singles_[maker.type->type];
    // The slot is free, or its maker has been given a source since and no longer stands for the
    // plain constructor.
    if (!single || single->source) {
        single = binding_.maker;
    } else if (single != binding_.maker) {
        // A second `AsSingle` for the class gives up its own maker for the shared one, and brings
        // its arguments and hooks along. The exchange comes first, because `AddArguments` writes
        // to the maker that the binding has by then.
        auto own = std::exchange(binding_.maker, single);
        AddArguments(std::move(own->arguments));
        for (auto& hook : own->created) single->created.push_back(std::move(hook));
    }
}

/// Whether another binding has also bound the class with `AsSingle`.
bool AnyBinder::IsShared() const { return binding_.maker.use_count() > 2; }

void AnyBinder::SetSource(const ClassInfo& type, Maker::Source source) {
    Maker& maker = *binding_.maker;
    // Fails for a binder of a base class: a binding of a derived class cannot take a source that
    // makes only the base.
    if (maker.type != &type)
        throw ContainerError(NameOf(maker.type->type) + " is bound, but its source makes " + NameOf(type.type));
    // One binding and `singles_` hold two references to a maker, so a third one means another
    // binding, whose source would change too.
    if (IsShared())
        throw ContainerError(NameOf(type.type) + ": bound AsSingle twice in " + binding_.home.Name() +
                             ", from different sources");
    maker.source = std::move(source);
}

void AnyBinder::SetInstance(const ClassInfo& type, Product instance) {
    SetSource(type, [instance = std::move(instance)](Container&, const Maker&) { return instance; });
    // `ObjectOf` rejects a binding without a scope, so an instance gets one here. A later
    // `AsSingle` changes only the scope, as there is a source now.
    SetScope(Maker::Scope::Cached);
}

void AnyBinder::AddArguments(KeptArguments arguments) {
    Maker& maker = *binding_.maker;
    // One binding may add arguments in several calls. Of several bindings that share a maker, only
    // one may bring them.
    if (!arguments.empty() && !maker.arguments.empty() && IsShared())
        throw ContainerError(NameOf(maker.type->type) + ": bound AsSingle twice in " + binding_.home.Name() +
                             ", with other arguments");
    std::move(arguments.begin(), arguments.end(), std::back_inserter(maker.arguments));
}

void AnyBinder::Remove(TypeId contract) {
    // Without this, the container would still call the hook, although nobody can request the
    // object under it.
    std::erase_if(binding_.hooks, [&](auto& known) { return known.type == contract; });
    std::erase_if(binding_.home.entries_[contract], [&](auto& entry) { return entry.binding == &binding_; });
}

void AnyBinder::ReportMissing(TypeId contract) { Log::Error("{0} is null during binding", NameOf(contract)); }

// --- resolving ---

bool Container::HasBinding(TypeId contract) const {
    // Conditions are not tested here, so `Get` may still find nothing for a particular receiver.
    for (const Container* level = this; level; level = level->parent_.get()) {
        auto found = level->entries_.find(contract);
        // A list can be there and be empty, for instance after `Remove`.
        if (found != level->entries_.end() && !found->second.empty()) return true;
    }
    return false;
}

Container::Entry Container::Find(TypeId contract, TypeId receiver) {
    // The nearest level with a binding that counts wins, even if a parent has a conditional one.
    for (Container* level = this; level; level = level->parent_.get()) {
        auto entries = level->entries_.find(contract);
        if (entries == level->entries_.end()) continue;
        Entry found, second;
        for (const Entry& entry : entries->second) {
            const Binding& binding = *entry.binding;
            // The condition sees the container that asks, not the level where the binding was
            // found.
            if (!binding.Counts({*this, receiver})) continue;
            if (!found.binding || (binding.IsConditional() && !found.binding->IsConditional())) {
                found = entry;
                // A clash between two bindings without a condition no longer matters once a
                // conditional one applies. With plain A, plain B and conditional C, the result is
                // C, without an error.
                second = {};
            } else if (binding.IsConditional() == found.binding->IsConditional()) {
                second = entry;
            }
        }
        if (second.binding)
            Fail(contract, receiver,
                 "bound twice in " + level->name_ + ", to " + NameOf(found.binding->maker->type->type) + " and " +
                     NameOf(second.binding->maker->type->type));
        if (found.binding) return found;
    }
    return {};
}

void* Container::Get(TypeId contract, TypeId receiver, bool must) {
    Entry found = Find(contract, receiver);
    if (!found.binding && !must) return nullptr;
    if (!found.binding) Fail(contract, receiver, "nothing bound in " + name_ + (parent_ ? " or above" : ""));
    // The home container makes and keeps the object, and looks up its services from there, so
    // bindings of a child do not reach an object of its parent.
    void* object = found.binding->home.ObjectOf(*found.binding->maker);
    if (object) return found.part(object);
    if (must) Fail(contract, receiver, "bound to null in " + found.binding->home.name_);
    return nullptr;
}

std::vector<void*> Container::GetAll(TypeId contract, TypeId receiver) {
    std::vector<Container*> levels;
    for (Container* level = this; level; level = level->parent_.get()) levels.push_back(level);
    std::vector<void*> all;
    // Objects of the outermost parent come first, then those of each child, in the order of
    // binding. Conditional bindings take no precedence here; everything that counts is in the
    // list.
    for (auto level = levels.rbegin(); level != levels.rend(); ++level) {
        auto entries = (*level)->entries_.find(contract);
        if (entries == (*level)->entries_.end()) continue;
        for (const Entry& entry : std::vector(entries->second)) // a copy, as making an object may bind more
            if (entry.binding->Counts({*this, receiver}))
                if (void* object = (*level)->ObjectOf(*entry.binding->maker)) all.push_back(entry.part(object));
    }
    return all;
}

// --- making ---

void* Container::ObjectOf(Maker& maker) {
    // An instance can hold null: a source that returned null is not asked again, unless the scope
    // is `Transient`.
    if (maker.instance) return maker.instance->object;
    TypeId type = maker.type->type;
    // Precedes the check for a cycle, so the path in its message ends with the repeated class, as
    // in `A > B > A`.
    Making making(type);
    if (maker.making) Fail(type, nullptr, "needs itself");
    if (maker.scope == Maker::Scope::None)
        Fail(type, nullptr, "bound without AsSingle, AsCached or AsTransient in " + name_);
    // Clears the flag on an exception too. Otherwise the next request would report a cycle instead
    // of the real reason.
    struct Busy {
        bool& flag;
        explicit Busy(bool& f) : flag(f) { flag = true; }
        ~Busy() { flag = false; }
    } busy(maker.making);

    Product product;
    if (maker.source) {
        product = maker.source(*this, maker);
    } else {
        product.object = Construct(*maker.type, maker.arguments, {});
        product.owner = std::shared_ptr<void>(product.object, maker.type->destroy);
    }
    // The instance is not stored yet, so a hook that requests this same object fails with "needs
    // itself".
    if (product.object)
        for (auto& hook : maker.created) hook(product.object);
    // Services that this container made for the object are already in the list, so they outlive
    // it. Transient objects also stay here until the container ends.
    if (product.owner) owned_.push_back(std::move(product.owner)); // destroyed in reverse order
    // The owner has been moved out above, so the instance holds only the address, and `owned_`
    // alone keeps the object.
    if (maker.scope != Maker::Scope::Transient) maker.instance = product;
    return product.object;
}

void* Container::New(const ClassInfo& type, const KeptArguments& kept, std::span<const Given> later) {
    Making making(type.type);
    // The object goes neither into `owned_` nor into an instance; the caller receives it without
    // an owner.
    return Construct(type, kept, later);
}

void* Container::Construct(const ClassInfo& type, const KeptArguments& kept, std::span<const Given> later) {
    if (!type.make) Fail(type.type, nullptr, "has no single public constructor that the container can call");
    // The later arguments stand in front, so they are taken before kept ones of the same type.
    std::vector<Given> given(later.begin(), later.end());
    for (auto& argument : kept) given.push_back({argument.type, argument.value.get()});
    Injection injection(*this, type.type, given);
    // Destroys the object if `finish` throws or an argument is left over.
    std::unique_ptr<void, void (*)(void*)> object(type.make(), type.destroy);
    if (type.finish) type.finish(object.get(), injection);
    // Only now, as the method `Construct` may take arguments as well as the constructor.
    injection.CheckAllTaken();
    return object.release();
}

void Container::Inject(const ClassInfo& type, void* object, AnyNeeded* needs) {
    if (!type.finish && !needs) return;
    Making making(type.type);
    Injection injection(*this, type.type, {});
    // Filled before `finish`, so that `Construct` and `Arm` can already use these services.
    for (; needs; needs = needs->next_) needs->service_ = injection.Reference(needs->type_);
    if (type.finish) type.finish(object, injection);
}

// --- lifetime ---

Gradual Container::StartGradually(const Clock& clock, FrameLoop& loop) {
    // Holds back the initialization of child containers until `Initialize` has ended here.
    isComingUp_ = true;
    for (size_t i = 0; i < bindings_.size(); i++) { // by index, as making an object may bind more
        Binding& binding = bindings_[i];
        // There is no receiver, so a binding with `WhenInjectedInto<Shop>` does not count, and its
        // hooks are not called.
        bool isCalled = !binding.hooks.empty() && binding.Counts({*this, nullptr});
        if (!isCalled && !binding.nonLazy) continue;
        // Without `NeedsAll` the type is null, nothing is entered under it, and the loop does not
        // run.
        for (const Entry& entry : std::vector(entries_[binding.needsAll])) { // a copy, as making one may bind more
            Maker& maker = *entry.binding->maker;
            // A transient object made here would reach nobody, as the list makes its own.
            if (maker.scope == Maker::Scope::Transient || maker.instance) continue;
            if (!entry.binding->Counts({*this, nullptr})) continue;
            ObjectOf(maker);
            co_await Gradual::Rest();
        }
        if (void* object = ObjectOf(*binding.maker); object && isCalled)
            for (const Contract& hook : binding.hooks)
                hooks_[KindOf(hook)].push_back({binding.initOrder, hook.part(object)});
        co_await Gradual::Rest();
    }
    // Stable, so hooks with equal numbers keep the order of binding. The other kinds are not
    // sorted by `InitOrder`.
    std::ranges::stable_sort(hooks_[Initializing], [](auto& a, auto& b) { return a.order < b.order; });
    // Parents start before their children, so their hooks come first in every phase.
    phases_ += loop.On(EPhase::Initialize, [this, &clock, &loop, frame = clock.FrameCount()] {
        // Waits for a later frame than the one in which the objects were finished, and for the
        // parent.
        if (clock.FrameCount() <= frame || (parent_ && parent_->isComingUp_)) return;
        auto alive = shared_from_this();
        if (!initializing_) initializing_ = Initialize(loop);
        // At least one step is done in each frame, however late it is, so the start cannot stall.
        while (initializing_->Step())
            if (loop.IsLate()) return;
        initializing_.reset();
    });
}

Gradual Container::Initialize(FrameLoop& loop) {
    for (size_t i = 0; i < hooks_[Initializing].size(); i++) {
        auto* hook = static_cast<IInitializable*>(hooks_[Initializing][i].object);
        std::optional<Gradual> work;
        // A hook that is also `IGradual` is stepped through `Gradually`, and its `Initialize` is
        // not called.
        if (auto* gradual = dynamic_cast<IGradual*>(hook)) work = gradual->Gradually();
        for (bool goesOn = true; goesOn;) {
            // Stays false if the step throws, so a failed hook is not stepped again.
            goesOn = false;
            FrameLoop::Guarded([&] {
                if (work) goesOn = work->Step();
                else hook->Initialize();
            });
            co_await Gradual::Rest();
        }
    }
    // Removes the handler from `StartGradually`. The ticking hooks follow only now, so none of
    // them runs before all hooks here have been initialized.
    phases_.Clear();
    isComingUp_ = false;
    for (size_t kind = 0; kind < std::size(hookKinds); kind++)
        if (!hooks_[kind].empty() && hookKinds[kind].phase)
            phases_ += loop.On(*hookKinds[kind].phase, [this, kind] { Call(kind); });
}

void Container::Call(size_t kind) {
    auto alive = shared_from_this(); // keeps this container, as a hook may end it
    // The size is read on each turn, so the loop ends if a hook leads to `Dispose`, which empties
    // the lists.
    for (size_t i = 0; i < hooks_[kind].size(); i++)
        FrameLoop::Guarded([&] { hookKinds[kind].call(hooks_[kind][i].object); });
}

void Container::Dispose() {
    // Comes first, so that nothing ticks on services that are already disposed.
    phases_.Clear();
    // Moved out, so a second call, such as the one from the destructor, disposes nothing twice.
    // The list is filled by `StartGradually`; a container that never started calls no hooks here.
    auto disposing = std::move(hooks_[Disposing]);
    for (auto& hooks : hooks_) hooks.clear();
    for (auto hook = disposing.rbegin(); hook != disposing.rend(); ++hook)
        FrameLoop::Guarded([&] { hookKinds[Disposing].call(hook->object); });
    kept_.Clear();
}

std::vector<std::string> Container::Faults() {
    std::vector<std::string> faults;
    for (size_t i = 0; i < bindings_.size(); i++) {
        try {
            // Really makes the object, with its hooks from `OnCreated`. A failure is noted, and
            // the remaining bindings are still tried.
            ObjectOf(*bindings_[i].maker);
        } catch (const std::exception& e) {
            faults.push_back(e.what());
        }
    }
    return faults;
}

// --- injection ---

void* Deferred::Resolve() const { return container->Get(contract, receiver, true); }

Injection& Injection::Current(TypeId wanted) {
    if (!innermost) Fail(wanted, nullptr, "needed by an object that no container makes");
    return *innermost;
}

void Injection::CheckAllTaken() const {
    for (size_t i = 0; i < given_.size(); i++)
        if (!(taken_ >> i & 1))
            Fail(receiver_, nullptr, "no parameter takes the argument of type " + NameOf(given_[i].type));
}

const Given* Injection::Take(TypeId type) {
    for (size_t i = 0; i < given_.size(); i++) {
        // Each argument is used once. Of two arguments of the same type, the first parameter that
        // asks gets the first, and the next gets the second.
        if (given_[i].type != type || taken_ >> i & 1) continue;
        taken_ |= uint64_t(1) << i;
        return &given_[i];
    }
    return nullptr;
}

void* Injection::Reference(TypeId type) {
    const Given* given = Take(type);
    // A null argument counts as taken, but the container supplies the service, since a reference
    // needs an object.
    return given && given->value ? const_cast<void*>(given->value) : container_->Get(type, receiver_, true);
}

void* Injection::Optional(TypeId type) {
    const Given* given = Take(type);
    // Here a null argument is passed on as it is, so a caller can withhold a service that is
    // bound.
    return given ? const_cast<void*>(given->value) : container_->Get(type, receiver_, false);
}

std::vector<void*> Injection::List(TypeId type) { return container_->GetAll(type, receiver_); }

Deferred Injection::Later(TypeId type) { return {container_, receiver_, type}; }
