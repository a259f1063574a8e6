/*
 * Loads small scenes from a temporary folder and checks which greeter each guest receives, and
 * when. Installers bind a greeter under a name from the scene file, and the guests report that
 * name as they are created and linked. Guests and greeters append to one shared trace, which a
 * test reads and empties to compare events in order. Loading and unloading advance only while a
 * test steps the engine.
 */
#include "engine/container/scene_containers.h"

#include "engine/engine.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

// Each event ends with a space, so an exact comparison checks both the events and their order. A
// guest without a greeter leaves nothing after the colon.
std::string trace;

struct IGreeter : Interface {
    virtual std::string Greet() const = 0;
};
class Greeter final : public Implements<IGreeter, IDisposable> {
public:
    explicit Greeter(std::string name) : name_(std::move(name)) {}
    std::string Greet() const override { return name_; }
    void Dispose() override { trace += "disposed:" + name_ + " "; }

private:
    std::string name_;
};

/// Binds a greeter with the name from the file.
class GreeterInstaller final : public Component, public IInstaller {
public:
    std::string name;
    DERIVED_FIELDS(GreeterInstaller, Component, name)

    void Construct(Engine*) { constructed_ = true; }
    void InstallBindings(Container& container) override {
        // Fails if the container asks for bindings before the installer itself has been given its
        // services.
        EXPECT_TRUE(constructed_);
        container.BindInterfacesTo<Greeter>().AsSingle().WithArguments(name);
    }

private:
    bool constructed_ = false;
};
REGISTER_COMPONENT(GreeterInstaller)

class GuestView : public Component {
public:
    // Empty until a container has supplied a greeter, so the name shows whether the guest was
    // served and by whom.
    std::string Greeter() const { return greeter_ ? greeter_->Greet() : ""; }

protected:
    void OnCreated() override { trace += "created:" + Greeter() + " "; }
    void OnLinked() override { trace += "linked:" + Greeter() + " "; }

private:
    Needed<IGreeter> greeter_{this};
};
REGISTER_COMPONENT(GuestView)

struct SceneContainersTest : testing::Test {
    // Members are destroyed in reverse order: the scene containers refer to the engine's scenes
    // and must go before the engine, and the folder goes last.
    TemporaryFolder folder;
    std::optional<Engine> engine;
    std::optional<SceneContainers> containers;

    SceneContainersTest() {
        trace.clear();
        File("templates/Program", R"({"ProgramContainer": {}, "GreeterInstaller": {"name": "program"}})");
        File("templates/guest", R"({"/Chair": {"GuestView": {}}})");
        engine.emplace(folder.Path());
        containers.emplace(engine->scenes);
    }
    void File(std::string_view path, std::string_view text) { folder.Write(Resources::FileOf(path), text); }
    void Load(std::string_view scene, LoadMode mode = LoadMode::Single) {
        auto operation = engine->scenes.LoadAsync(scene, mode);
        while (!operation->IsDone()) engine->Step(0.01f);
    }
    std::string Said() { return std::exchange(trace, ""); }
};

TEST_F(SceneContainersTest, ASceneGetsItsServicesBeforeItsObjectsAreLinked) {
    // The guest stands before the container's object, and this container has no installer of its
    // own, so the greeter must come from the program's container.
    File("scenes/Splash", R"({"/Guest": {"GuestView": {}}, "/Context": {"SceneContainer": {}}})");
    File(
        "scenes/Menu",
        R"({"/MenuContext": {"SceneContainer": {}, "GreeterInstaller": {"name": "menu"}}, "/Guest": {"GuestView": {}}})");
    Load("Splash");
    // The guest has no greeter when it is created but has one when it is linked, so injection
    // happens between the two.
    EXPECT_EQ(Said(), "created: linked:program ");
    Load("Menu");
    EXPECT_EQ(Said(), "created: linked:menu ");
    SceneContainer* menu = SceneContainer::Find(engine->scenes, "MenuContext");
    ASSERT_TRUE(menu);

    // The program's container stays when scenes change. If it is destroyed, the next scene gets a new one.
    engine->scenes.FindFirst<ProgramContainer>()->GetObject().Destroy();
    engine->Step(0.01f);
    // The menu's greeter is absent here: ending the program's container does not end the menu's.
    EXPECT_EQ(Said(), "disposed:program ");
    Load("Splash");
    EXPECT_EQ(Said(), "disposed:menu created: linked:program ");
}

TEST_F(SceneContainersTest, AMissingServiceIsReportedWithItsReceiver) {
    Container empty("empty");
    auto& guest = engine->scenes.Create("Guest").Add<GuestView>();
    // The empty container has no parent, so the search ends there. The message names the contract,
    // the receiver and the container.
    EXPECT_THAT([&] { empty.Inject(guest); }, testing::ThrowsMessage<ContainerError>(
                                                  "IGreeter for GuestView: nothing bound in empty. Path: GuestView"));
}

TEST_F(SceneContainersTest, ObjectsCreatedByASceneEndWithIt) {
    File("scenes/Game", R"({"/GameContext": {"SceneContainer": {}, "GreeterInstaller": {"name": "game"}}})");
    File("scenes/Menu", "{}");
    Load("Game");
    auto game = SceneContainer::Find(engine->scenes, "GameContext")->GetContainer();
    Load("Menu", LoadMode::Additive);
    engine->scenes.Active(*engine->scenes.Find("Menu"));
    // Menu is the active scene here, yet the guest must go into Game, whose container makes it. In
    // Menu it would survive the unloading below.
    Ref guest = game->InstantiateTemplate("guest", {});
    EXPECT_EQ(engine->scenes.Active().Name(), "Menu");
    // Drops the test's own share, so that it does not keep the container alive during unloading.
    game.reset();
    auto unloading = engine->scenes.UnloadAsync({"Game"});
    while (!unloading->IsDone()) engine->Step(0.01f);
    EXPECT_FALSE(guest);
}

TEST_F(SceneContainersTest, ALocationUsesTheServicesOfAnotherScene) {
    File("scenes/Game",
         R"({"/GameContext": {"SceneContainer": {"runsByItself": false}, "GreeterInstaller": {"name": "game"}}})");
    // Near lies below the location and is served as part of it. Far lies outside and is served
    // because it is listed. Alone is neither, so it stays without a greeter.
    File("scenes/Village", R"({"/World": {
        "ObjectContextInject": {"context": "Location", "injectToComponents": ["Far"]},
        "/Location": {"LocationContainer": {}, "/Near": {"GuestView": {}}},
        "/Far": {"GuestView": {}},
        "/Alone": {"GuestView": {}}}})");
    Load("Game");
    Load("Village", LoadMode::Additive);
    Said();
    SceneContainer* game = SceneContainer::Find(engine->scenes, "GameContext");
    EXPECT_FALSE(game->GetContainer());
    game->Run();
    auto* location = engine->scenes.FindFirst<LocationContainer>();
    // The game's container must have run first, because it is null until then and becomes the
    // parent here.
    location->Run(game->GetContainer());
    auto greeterOf = [&](std::string_view path) {
        return engine->scenes.FindObject(path)->Get<GuestView>()->Greeter();
    };
    EXPECT_EQ(greeterOf("World/Location/Near"), "game");
    EXPECT_EQ(greeterOf("World/Far"), "game"); // served by name
    EXPECT_EQ(greeterOf("World/Alone"), "");

    engine->scenes.UnloadAsync({"Game"});
    engine->Step(0.01f);
    engine->Step(0.01f);
    EXPECT_EQ(Said(), "disposed:game ");
    // The greeter has been disposed but not freed: the location's container still reaches it
    // through its parent.
    EXPECT_EQ(location->GetContainer()->Resolve<IGreeter>().Greet(), "game");
}

TEST_F(SceneContainersTest, ComponentsCanBeBoundToNewObjectsOrTemplates) {
    File("scenes/Game", R"({"/GameContext": {"SceneContainer": {}, "GreeterInstaller": {"name": "game"}}})");
    Load("Game");
    Container& game = *SceneContainer::Find(engine->scenes, "GameContext")->GetContainer();
    game.BindInterfacesAndSelfTo<GuestView>().FromNewObject().AsSingle();
    EXPECT_EQ(game.Resolve<GuestView>().GetObject().Name(), "GuestView");
    // Unlike a guest loaded with a scene, one made by a container has its greeter already when it
    // is created.
    EXPECT_EQ(Said(), "created:game linked:game ");

    SceneObject& canvas = engine->scenes.Create("Canvas");
    auto child = std::make_shared<Container>("child", game.shared_from_this());
    // The view sits on Chair, a child of the template's root, so the binding has to find it below
    // the root. The callback has switched that object off by the time Resolve returns.
    child->Bind<GuestView>().FromTemplate("guest", &canvas).AsSingle().OnCreated([](GuestView& view) {
        view.GetObject().SetActive(false);
    });
    GuestView& view = child->Resolve<GuestView>();
    EXPECT_EQ(view.GetObject().Path(), "Canvas/guest/Chair");
    EXPECT_FALSE(view.IsActive());
    EXPECT_EQ(Said(), "created:game linked:game ");
}

} // namespace
