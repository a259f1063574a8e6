// Containers that stand in scenes, with their installers beside them.
#pragma once

#include "engine/container/container.h"
#include "engine/scene/scenes.h"

/// Holds the container that the installers on its object fill. It is named after the object.
class ContainerObject : public Component {
public:
    /// None before it runs, after it ended, and if an installer failed.
    const std::shared_ptr<Container>& GetContainer() const { return container_; }
    /// Lets the installers bind, starts the container and gives services to the objects that belong to it.
    void Run(std::shared_ptr<Container> parent) { RunGradually(std::move(parent)).Finish(); }
    Gradual RunGradually(std::shared_ptr<Container> parent);
    /// Called each time it has run.
    Subscription OnRun(std::function<void()> callback) { return ran_.Add(std::move(callback)); }
    void End();

    FIELDS(ContainerObject, )

protected:
    void OnDestroyed() override { End(); }
    virtual void Prepare(Container&) {}
    virtual void InjectObjects() { container_->InjectObject(GetObject()); }

private:
    std::shared_ptr<Container> container_, ended_; // what it gave to objects is there until they have gone
    Observers<> ran_;
};

/// Holds what lives as long as the program. Stands in the template "Program".
class ProgramContainer final : public ContainerObject {
public:
    /// None before the first scene is loaded.
    static ProgramContainer* Find(const Scenes& scenes) { return scenes.FindFirst<ProgramContainer>(true); }

private:
    void Prepare(Container& container) override;
};

/// Serves all objects of its scene.
class SceneContainer final : public ContainerObject {
public:
    using ContainerObject::Run;
    void Run() { RunGradually().Finish(); }
    Gradual RunGradually();
    /// The one on the first object of that name; none if there is none.
    static SceneContainer* Find(const Scenes& scenes, std::string_view name);

    /// Whether it runs when its scene is loaded, before the objects of the scene are linked, or when somebody says so.
    bool runsByItself = true;
    DERIVED_FIELDS(SceneContainer, ContainerObject, runsByItself)

private:
    /// What its services make stays in this scene, also while the next one is the active one already.
    void Prepare(Container& container) override;
    void InjectObjects() override;
};

/// Runs below the container of another scene, and serves the objects that stand below its own.
class LocationContainer final : public ContainerObject {};

/// Makes the program's container when a scene is loaded and there is none, runs the containers of scenes and ends them.
class SceneContainers {
public:
    /// What stands above the program is in `machine`, if given.
    explicit SceneContainers(Scenes& scenes, std::shared_ptr<Container> machine = nullptr);
    ~SceneContainers();

private:
    void Load(Scene& scene);

    Scenes& scenes_;
    std::shared_ptr<Container> machine_;
    Subscriptions subscriptions_;
};

// --- helpers for scene files ---

/// A component that is to be bound under its interfaces.
class ABindableComponent : public Component {};

class ComponentsInstaller final : public Component, public IInstaller {
public:
    std::vector<Ref<ABindableComponent>> components;
    DERIVED_FIELDS(ComponentsInstaller, Component, components)

    void InstallBindings(Container& container) override;
};

/// Gives the services of a container to components that stand elsewhere, once, as soon as it has run. A file names the
/// objects that hold them.
class ObjectContextInject final : public Component {
public:
    std::vector<Ref<SceneObject>> injectToComponents;
    Ref<ContainerObject> context;
    DERIVED_FIELDS(ObjectContextInject, Component, injectToComponents, context)

private:
    void OnCreated() override;
    void Inject();
    Subscription run_;
};
