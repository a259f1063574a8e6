/*
 * Connects containers with scene objects: it gives components their services, makes objects for
 * bindings and runs the containers that sit in scenes. Loading a scene first makes sure that a
 * program container exists, then runs the scene containers marked to run by themselves, with the
 * program's container as their parent. A run binds the basics, lets the installers add to them,
 * starts the container step by step and then injects the objects. Containers are ended when their
 * scene unloads or when `SceneContainers` is destroyed.
 */
#include "engine/container/scene_containers.h"

#include "engine/data/text.h"
#include "engine/engine.h"

namespace {

// A component without a registered type is treated as a plain `Component`.
const ClassInfo& InfoOf(const Component& component) {
    const ComponentType* type = ComponentType::Of(component);
    return type ? type->info() : ClassOf<Component>();
}

/// Returns the address of the complete object, not of its base class `Component`.
void* AddressOf(Component& component) { return dynamic_cast<void*>(&component); }

} // namespace

// --- what a container does with scene objects ---

void Container::Inject(Component& component) { Inject(InfoOf(component), AddressOf(component), component.needs_); }

// Serves an object before its children. A child with a `ContainerObject` is skipped with all below
// it, but the object passed in is not checked for one, so a container can inject its own object.
// Installers are left out because `InstallFrom` injects them.
void Container::InjectObject(SceneObject& object) {
    // Counts by index and asks for the size each time, so components added during an injection are
    // reached too.
    for (size_t i = 0; i < object.Components().size(); i++) {
        Component& component = *object.Components()[i];
        bool isServed = component.class_->isServed || component.needs_; // most components need nothing
        if (isServed && !component.IsDestroyed() && !dynamic_cast<IInstaller*>(&component)) Inject(component);
    }
    // Walks a copy, since an injection may change the list of children. A child added to this
    // object meanwhile is not visited.
    for (SceneObject* child : std::vector(object.Children()))
        if (!child->IsDestroyed() && !child->Get<ContainerObject>()) InjectObject(*child);
}

// Each installer is injected only after those before it have installed, so their order matters.
void Container::InstallFrom(SceneObject& object) {
    for (IInstaller* installer : object.GetAll<IInstaller>()) {
        // Throws `std::bad_cast` if an installer is not a component.
        auto& component = dynamic_cast<Component&>(*installer);
        Inject(component);
        installer->InstallBindings(*this);
    }
}

void Container::BindInterfacesTo(Component& component) {
    const ClassInfo& info = InfoOf(component);
    Binding& binding = AddInterfaces(info);
    // The product has no owner, because the component's life belongs to its scene object and not
    // to the container.
    binding.maker->instance = Product{AddressOf(component), nullptr};
}

namespace {

/// Makes the container's scene the active one while the container makes an object.
class AtHome {
public:
    // The active scene is remembered before the body switches to another one. Without a bound
    // `Scene` nothing is switched.
    explicit AtHome(Container& container) : scenes_(container.Resolve<Scenes>()), active_(scenes_.Active()) {
        if (Scene* home = container.TryResolve<Scene>()) scenes_.Active(*home);
    }
    // Runs on an exception as well, so a failed creation also puts the former scene back.
    ~AtHome() { scenes_.Active(active_); }
    Scenes* operator->() const { return &scenes_; }

private:
    // Must be declared before `active_`, which is initialised from it.
    Scenes& scenes_;
    Scene& active_;
};

} // namespace

SceneObject& Container::InstantiateTemplate(std::string_view path, const Placement& placement) {
    Placement own = placement;
    if (!own.parent) own.parent = ParentOfNewObjects();
    // Injects the copy before the caller's own `prepare` runs, so that function finds the
    // components with their services.
    own.prepare = [&](SceneObject& copy) {
        InjectObject(copy);
        if (placement.prepare) placement.prepare(copy);
    };
    // The temporary `AtHome` lasts until the end of this statement, so the former scene returns
    // only after `Instantiate` is done.
    return AtHome(*this)->Instantiate(path, own);
}

Maker::Source AnyBinder::NewObject(std::unique_ptr<Component> (*make)(), void* (*cast)(Component&)) {
    return [make, cast](Container& container, const Maker& maker) -> Product {
        // `AtHome` ends with this statement, so the former scene is active again before the
        // component is added and injected.
        SceneObject& object = AtHome(container)->Create(NameOf(maker.type->type), container.ParentOfNewObjects());
        object.SetActive(false); // delays the hooks until the component has its services
        Component& component = object.Add(ComponentType{{}, nullptr, make, nullptr, nullptr});
        void* product = cast(component);
        container.Inject(*maker.type, product, component.needs_);
        object.SetActive(true);
        return {product, nullptr};
    };
}

// The first component in visiting order that `cast` accepts becomes the product; later matches are
// ignored. With a null `parent` the copy goes where the container puts its new objects.
Maker::Source AnyBinder::CopyOf(std::string path, SceneObject* parent, void* (*cast)(Component&)) {
    return [path = std::move(path), parent, cast](Container& container, const Maker& maker) -> Product {
        void* found = nullptr;
        container.InstantiateTemplate(path, {.parent = parent}).Visit([&](const SceneObject& object) {
            for (auto& component : object.Components())
                if (!found && !component->IsDestroyed()) found = cast(*component);
        });
        if (!found) throw ContainerError(Format("The template \"{0}\" holds no {1}", path, NameOf(maker.type->type)));
        return {found, nullptr};
    };
}

// --- containers in scenes ---

REGISTER_COMPONENT(ProgramContainer)
REGISTER_COMPONENT(SceneContainer)
REGISTER_COMPONENT(LocationContainer)
REGISTER_COMPONENT(ComponentsInstaller)
REGISTER_COMPONENT(ObjectContextInject)

Gradual ContainerObject::RunGradually(std::shared_ptr<Container> parent) {
    if (container_) throw ContainerError(GetObject().Name() + " is already running");
    container_ = std::make_shared<Container>(GetObject().Name(), std::move(parent));
    try {
        Prepare(*container_);
        container_->InstallFrom(GetObject());
    } catch (...) { // a half-filled container must not be used
        // Also empties `container_`, so a later run is not refused as already running.
        End();
        throw;
    }
    co_await Gradual::Rest();
    // Rests after each step, which spreads a long start over time instead of doing it in one go.
    for (Gradual start = container_->StartGradually(GetEngine().clock, GetEngine().loop); start.Step();)
        co_await Gradual::Rest();
    // Comes after the start, so objects receive services from a container that has finished
    // starting. Those waiting for `ran_` are told last.
    InjectObjects();
    ran_.Notify();
}

void ContainerObject::End() {
    if (!container_) return;
    // `container_` is emptied before `Dispose`, so if a service calls `End` while it is being
    // disposed, that call returns at once. `ended_` keeps the container alive meanwhile.
    ended_ = std::exchange(container_, nullptr);
    ended_->Dispose();
}

void ProgramContainer::Prepare(Container& container) {
    Engine& engine = GetEngine();
    container.Bind<Engine>().FromInstance(engine);
    container.Bind<Clock>().FromInstance(engine.clock);
    container.Bind<FrameLoop>().FromInstance(engine.loop);
    container.Bind<MainThread>().FromInstance(engine.mainThread);
    container.Bind<Timers>().FromInstance(engine.timers);
    container.Bind<Tweens>().FromInstance(engine.tweens);
    container.Bind<Resources>().FromInstance(engine.resources);
    container.Bind<Scenes>().FromInstance(engine.scenes);
    container.NewObjectsBelow(GetObject());
}

Gradual SceneContainer::RunGradually() {
    ProgramContainer* program = ProgramContainer::Find(GetEngine().scenes);
    // Without a program container the scene's container has no parent and must provide everything
    // itself.
    return ContainerObject::RunGradually(program ? program->GetContainer() : nullptr);
}

SceneContainer* SceneContainer::Find(const Scenes& scenes, std::string_view name) {
    SceneObject* object = scenes.FindObject(name);
    return object ? object->Get<SceneContainer>() : nullptr;
}

void SceneContainer::Prepare(Container& container) { container.Bind<Scene>().FromInstance(GetObject().GetScene()); }

// `InjectObject` checks only children for containers of their own, so the roots have to be checked
// here.
void SceneContainer::InjectObjects() {
    // Installers already have their services. Objects below a location's container wait for that container.
    for (SceneObject* root : std::vector(GetObject().GetScene().Roots()))
        if (root == &GetObject() || !root->Get<ContainerObject>()) GetContainer()->InjectObject(*root);
}

SceneContainers::SceneContainers(Scenes& scenes, std::shared_ptr<Container> machine)
    : scenes_(scenes), machine_(std::move(machine)) {
    subscriptions_ += scenes.BeforeLinked([this](Scene& scene) { Load(scene); });
    subscriptions_ += scenes.OnUnloading([](Scene& scene) {
        for (SceneObject* root : std::vector(scene.Roots())) // a copy, as services that end may detach objects
            for (ContainerObject* container : root->GetAllInChildren<ContainerObject>(true)) container->End();
    });
}

// Containers end before the scenes are cleared, so services being disposed can still reach their
// scene objects.
SceneContainers::~SceneContainers() {
    auto containers = scenes_.FindAll<ContainerObject>(true);
    for (auto container = containers.rbegin(); container != containers.rend(); ++container) // children first
        (*container)->End();
    scenes_.Clear();
}

void SceneContainers::Load(Scene& scene) {
    if (!ProgramContainer::Find(scenes_)) {
        auto run = [this](SceneObject& program) {
            // Runs the program's container while its object is being prepared, so the scene
            // containers started below find it as a parent.
            Ref<ProgramContainer>(program.Get<ProgramContainer>())->Run(machine_);
        };
        scenes_.KeepAlive(scenes_.Instantiate("Program", {.prepare = run}));
    }
    for (SceneObject* root : std::vector(scene.Roots()))
        for (SceneContainer* container : root->GetAllInChildren<SceneContainer>())
            if (container->runsByItself) container->Run();
}

// --- helpers for scene files ---

void ComponentsInstaller::InstallBindings(Container& container) {
    // The components exist already, so the container makes nothing here and hands out these very
    // objects.
    for (auto& component : components) container.BindInterfacesTo(static_cast<Component&>(*component));
}

// Works whichever comes first: if the context has a container, injects at once, otherwise waits
// for its run.
void ObjectContextInject::OnCreated() {
    if (context->GetContainer()) Inject();
    else run_ = context->OnRun([this] { Inject(); });
}

void ObjectContextInject::Inject() {
    // Ends the subscription first, so another run of the context does not inject the same objects
    // again.
    run_.End();
    for (auto& object : injectToComponents)
        if (object) context->GetContainer()->InjectObject(*object);
}
