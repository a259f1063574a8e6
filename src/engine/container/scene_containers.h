// Containers in scenes. Their installers are components of the same object.
#pragma once

#include "engine/container/container.h"
#include "engine/scene/scenes.h"

/// Holds a container, which the installers on its object fill. The container is named after the object.
class ContainerObject : public Component {
public:
    /// Null before `Run`, after `End`, and if an installer failed.
    const std::shared_ptr<Container>& GetContainer() const { return container_; }
    /// Lets the installers bind, starts the container and gives services to the objects that belong to it.
    void Run(std::shared_ptr<Container> parent) { RunGradually(std::move(parent)).Finish(); }
    Gradual RunGradually(std::shared_ptr<Container> parent);
    /// Calls the callback after each `Run`.
    Subscription OnRun(std::function<void()> callback) { return ran_.Add(std::move(callback)); }
    void End();

    FIELDS(ContainerObject, )

protected:
    void OnDestroyed() override { End(); }
    virtual void Prepare(Container&) {}
    virtual void InjectObjects() { container_->InjectObject(GetObject()); }

private:
    std::shared_ptr<Container> container_, ended_; // `ended_` lives until the objects that use its services have gone
    Observers<> ran_;
};

/// Holds everything that lives as long as the program. It is in the template "Program".
class ProgramContainer final : public ContainerObject {
public:
    /// Null before the first scene is loaded.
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
    /// The container on the first object of that name, or null.
    static SceneContainer* Find(const Scenes& scenes, std::string_view name);

    /// Whether the container runs by itself when its scene is loaded, before the objects of the scene are linked. If
    /// not, call `Run`.
    bool runsByItself = true;
    DERIVED_FIELDS(SceneContainer, ContainerObject, runsByItself)

private:
    /// Puts the objects that its services make into this scene, even when the next scene is already active.
    void Prepare(Container& container) override;
    void InjectObjects() override;
};

/// Runs as a child of another scene's container, and serves the objects below its own.
class LocationContainer final : public ContainerObject {};

/// Makes the program's container when a scene is loaded and there is none. Runs and ends the containers of scenes.
class SceneContainers {
public:
    /// `machine`, if given, becomes the parent of the program's container.
    explicit SceneContainers(Scenes& scenes, std::shared_ptr<Container> machine = nullptr);
    ~SceneContainers();

private:
    void Load(Scene& scene);

    Scenes& scenes_;
    std::shared_ptr<Container> machine_;
    Subscriptions subscriptions_;
};

// --- helpers for scene files ---

/// A component for `ComponentsInstaller`, which binds it under its interfaces.
class ABindableComponent : public Component {};

class ComponentsInstaller final : public Component, public IInstaller {
public:
    std::vector<Ref<ABindableComponent>> components;
    DERIVED_FIELDS(ComponentsInstaller, Component, components)

    void InstallBindings(Container& container) override;
};

/// Passes the services of a container to the components of other objects, once, as soon as the container has run.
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
