/*
 * Tests the scenes with a real engine that reads scene and template files from a temporary folder.
 * Most tests create or load objects, step the engine by whole frames and then compare results. The
 * hooks of `Tracer` append words to one shared string, so a single comparison checks which hooks
 * ran, how often and in which order. Changes that act at once are checked before the next step,
 * deferred ones after it.
 */
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

std::string trace;

class Lamp : public Component {
public:
    // The templates below set other values, so a wrong override shows up as a different number.
    float brightness = 1;
    FIELDS(Lamp, brightness)
};
REGISTER_COMPONENT(Lamp)

class Tracer final : public Component, public IFrameHook {
public:
    // Tells the deletion of the component apart from its `OnDestroyed` hook, which comes earlier.
    ~Tracer() override { trace += "gone "; }
    void Frame() override { trace += "frame "; }
    FIELDS(Tracer, )

protected:
    void OnCreated() override { trace += "created "; }
    void OnEnabled() override { trace += "enabled "; }
    void OnLinked() override { trace += "linked "; }
    void OnStarted() override { trace += "started "; }
    void OnDisabled() override { trace += "disabled "; }
    void OnDestroyed() override { trace += "destroyed "; }
};
REGISTER_COMPONENT(Tracer)

class PanelView final : public Component {
public:
    // The template names `best` and `target` by path; the other fields are filled through their
    // `Near` and `Part` markers.
    Ref<Lamp> lamp, best;
    std::vector<Ref<Lamp>> lamps;
    Ref<Transform> target;
    Ref<Lamp> buttonStart, buttonStop;
    DERIVED_FIELDS(PanelView, Component, (lamp, Near()), best, (lamps, Near()), target, (buttonStart, Part()),
                   (buttonStop, Part("[PanelView] Button - Stop")))
};
REGISTER_COMPONENT(PanelView)

struct ScenesTest : testing::Test {
    // Declared before the engine and so destroyed after it: the files exist as long as the engine
    // does.
    TemporaryFolder folder;
    std::optional<Engine> engine;

    ScenesTest() {
        // The string is global, and the engine of the previous test may have added words while it
        // was destroyed.
        trace.clear();
        // B starts inactive, so loading the scene runs no hooks for its `Tracer`.
        File("scenes/First", R"({"/A": {"Tracer": {}}, "/B": {"active": false, "Tracer": {}}})");
        File("scenes/Second", "{}");
        engine.emplace(folder.Path());
    }
    void File(std::string_view path, std::string_view text) { folder.Write(Resources::FileOf(path), text); }
    void Frames(int count) {
        while (count--) engine->Step(0.01f);
    }
    // Uses a fresh engine for each text, since all of them are written to the same file. If
    // nothing is thrown, the result matches none of the expected messages.
    std::string ErrorOf(std::string_view templateText) {
        File("templates/broken", templateText);
        try {
            Engine(folder.Path()).scenes.Instantiate("broken");
            return "";
        } catch (const DataError& e) {
            return e.what();
        }
    }
};

TEST_F(ScenesTest, TheHooksOfAnObjectRunInOrder) {
    auto loading = engine->scenes.LoadAsync("First");
    bool done = false;
    auto subscription = loading->OnDone([&] { done = true; });
    auto inject = engine->scenes.BeforeLinked([](Scene&) { trace += "inject "; });
    EXPECT_FALSE(done);
    // The first frame brings the operation to 0.9, the second activates the scene and also starts
    // and runs its components.
    Frames(2);
    EXPECT_TRUE(done);
    // These words come from A alone. The injection falls between enabling and linking, where
    // `BeforeLinked` is called.
    EXPECT_EQ(trace, "created enabled inject linked started frame ");

    trace.clear();
    SceneObject* b = engine->scenes.FindObject("B", true);
    EXPECT_FALSE(engine->scenes.FindObject("B"));
    b->SetActive(true);
    // Outside of loading there is no "inject", and linking is finished before `SetActive` returns.
    EXPECT_EQ(trace, "created enabled linked ");

    trace.clear();
    Ref<SceneObject> ref = b;
    b->Destroy();
    // References and searches lose the object at once, while its hooks and its deletion wait for
    // the next frame.
    EXPECT_FALSE(ref);
    EXPECT_FALSE(engine->scenes.FindObject("B", true));
    EXPECT_EQ(trace, "");
    Frames(1);
    // The word "frame" comes from A, which still runs. B was destroyed before it could start, so
    // it adds only its last three words.
    EXPECT_EQ(trace, "frame disabled destroyed gone ");
}

TEST_F(ScenesTest, AHookMayAddComponentsToADestroyedObject) {
    struct Grower final : Component {
        void OnDisabled() override {
            // Eight additions are meant to outgrow the component list while `RemoveDestroyed` is
            // still looping over it.
            for (int i = 0; i < 8; i++) GetObject().Add<Lamp>();
        }
    };
    SceneObject& object = engine->scenes.Create("Object");
    object.Add<Grower>();
    object.Add<Tracer>();
    object.Destroy();
    Frames(1);
    // The `Tracer` comes after the growing component and still gets its last hooks. It was
    // destroyed before the frame, so it never starts.
    EXPECT_EQ(trace, "created enabled linked disabled destroyed gone ");
}

TEST_F(ScenesTest, ClearingAlsoDestroysWhatHooksCreateMeanwhile) {
    struct Vase final : Component {
        // Leaves a new root behind while the old one is being removed, which takes a second round
        // in `Clear`.
        void OnDestroyed() override { GetEngine().scenes.Create("Shards").Add<Tracer>(); }
    };
    engine->scenes.Create("Vase").Add<Vase>();
    engine->scenes.Clear();
    // No frame is stepped here: `Clear` has to finish the deletion itself.
    EXPECT_EQ(engine->scenes.ObjectCount(), 0u);
    EXPECT_EQ(trace, "created enabled linked disabled destroyed gone ");
}

TEST_F(ScenesTest, TheFirstOfTwoObjectsWithTheSameNameIsFound) {
    Scenes& scenes = engine->scenes;
    SceneObject &left = scenes.Create("Left"), &right = scenes.Create("Right");
    SceneObject& later = right.AddChild("Lamp");
    EXPECT_EQ(scenes.FindObject("Lamp"), &later);
    // Made later and nested deeper than the other lamp, but below the first root. The place in the
    // tree decides, not age or depth.
    SceneObject& lamp = left.AddChild("Bulb").AddChild("Lamp");
    EXPECT_EQ(scenes.FindObject("Lamp"), &lamp);
    EXPECT_EQ(scenes.FindObject("Right/Lamp"), &later);
    left.SetActive(false);
    EXPECT_EQ(scenes.FindObject("Lamp"), &later);
    EXPECT_EQ(scenes.FindObject("Lamp", true), &lamp);
    // Renaming has to move the object to another list of the name index, or the search would still
    // find it under the old name.
    lamp.Name("Candle");
    EXPECT_EQ(scenes.FindObject("Lamp", true), &later);
    EXPECT_EQ(scenes.FindObject("Candle", true), &lamp);
}

TEST_F(ScenesTest, CachedComponentsFollowChangesOfTheTree) {
    Scenes& scenes = engine->scenes;
    SceneObject &one = scenes.Create("One"), &other = scenes.Create("Other"), &low = scenes.Create("Low", &other);
    Lamp *first = nullptr, *second = nullptr;
    struct {
        const char* name;
        std::function<void()> change;
        // A function, because the lamps exist only after the first steps have run.
        std::function<std::vector<Lamp*>()> known;
    } steps[] = {
        {"added", [&] { second = &low.Add<Lamp>(); }, [&] { return std::vector{second}; }},
        {"another", [&] { first = &one.Add<Lamp>(); },
         [&] {
             return std::vector{first, second};
         }},
        {"switched off", [&] { other.SetActive(false); }, [&] { return std::vector{first}; }},
        {"switched on", [&] { other.SetActive(true); },
         [&] {
             return std::vector{first, second};
         }},
        {"moved", [&] { one.Parent(&low); },
         [&] {
             return std::vector{second, first};
         }},
        {"a component gone", [&] { second->Destroy(); }, [&] { return std::vector{first}; }},
        {"an object gone", [&] { low.Destroy(); }, [&] { return std::vector<Lamp*>(); }},
    };
    // No frame passes between the steps, so every change must make the cached result outdated
    // immediately. Destroying Low also removes One, which was moved below it.
    for (auto& step : steps) {
        step.change();
        EXPECT_EQ(std::get<0>(scenes.KnownOf<Lamp>()), step.known()) << step.name;
    }
    Frames(1);
    EXPECT_TRUE(std::get<0>(scenes.KnownOf<Lamp>()).empty());
}

TEST_F(ScenesTest, SwitchingAnObjectOnTwiceStartsItOnce) {
    SceneObject& object = engine->scenes.Create("Late");
    object.Add<Tracer>();
    // Switched off before the first frame, so its entry in the waiting list is dropped without a
    // start.
    object.SetActive(false);
    Frames(2);
    EXPECT_EQ(trace.find("started"), std::string::npos);
    // Puts the component on the waiting list twice. The second entry must be ignored, and the
    // frame hook must still run just once per frame.
    for (bool active : {true, false, true}) object.SetActive(active);
    trace.clear();
    Frames(2);
    EXPECT_EQ(trace, "started frame frame ");
}

TEST_F(ScenesTest, AComponentIsStartedBeforeItsFirstAfterFrame) {
    struct Follower final : Component, IAfterFrameHook {
        void OnStarted() override { trace += "started "; }
        void AfterFrame() override { trace += "after "; }
    };
    Subscription create = engine->loop.On(EPhase::Frame, [&] {
        // Ends its own subscription, so that the second frame does not create another follower.
        create.End();
        engine->scenes.Create("Follower").Add<Follower>();
    });
    Frames(2);
    // In the first frame the follower appears after the waiting components were started, so its
    // `AfterFrame` is skipped. The second frame starts it and then calls the hook.
    EXPECT_EQ(trace, "started after ");
}

TEST_F(ScenesTest, ActivationOfASceneCanBeDelayed) {
    Frames(1);
    auto first = engine->scenes.LoadAsync("First");
    first->AllowActivation(false);
    Frames(5);
    // The first of the five frames reaches 0.9, and the others change nothing.
    EXPECT_FLOAT_EQ(first->Progress(), 0.9f);
    EXPECT_FALSE(engine->scenes.Find("First"));
    first->AllowActivation(true);
    // One frame is enough here, because the progress is already at 0.9.
    Frames(1);
    EXPECT_TRUE(engine->scenes.Find("First"));

    SceneObject& kept = engine->scenes.Create("Kept");
    engine->scenes.KeepAlive(kept);
    // The result can be dropped, as the queue holds the operation until it ends.
    engine->scenes.LoadAsync("Second");
    Frames(2);
    EXPECT_FALSE(engine->scenes.Find("First"));
    EXPECT_EQ(engine->scenes.FindObject("Kept"), &kept);
    // The second scene is empty and the objects of the first are deleted, so only the kept one
    // counts.
    EXPECT_EQ(engine->scenes.ObjectCount(), 1u);
    EXPECT_THROW(engine->scenes.LoadAsync("Third"), DataError);
}

TEST_F(ScenesTest, TransformsFollowTheirParents) {
    auto& parent = engine->scenes.Create("Parent").GetTransform();
    auto& child = parent.GetObject().AddChild("Child").GetTransform();
    child.LocalPosition({0, 0, 2});
    parent.Place({10, 0, 0}, Quaternion::Euler(0, 90, 0));
    // The turn by 90 degrees maps the child's z axis to x, so its offset of 2 gives 10 + 2 = 12.
    EXPECT_LT(Distance(child.Position(), {12, 0, 0}), 1e-4f);
    // Keeps the place in the world, so the local position takes over the world's numbers.
    child.Parent(nullptr);
    EXPECT_LT(Distance(child.LocalPosition(), {12, 0, 0}), 1e-4f);
    EXPECT_NEAR(child.EulerAngles().y, 90, 1e-3f);
    // With false, the local position (12, 0, 0) stays instead. The parent's turn maps x to
    // negative z, which gives (0, 0, -12) once the parent is at the origin.
    child.Parent(&parent, false);
    parent.Position({0, 0, 0});
    EXPECT_LT(Distance(child.Position(), {0, 0, -12}), 1e-4f);
    uint32_t version = child.Version();
    // Writes back equal values, which must not count as a movement.
    parent.Place(parent.Position(), parent.Rotation());
    parent.LocalScale(parent.LocalScale());
    EXPECT_EQ(child.Version(), version) << "the version has changed, although nothing has moved";
    parent.Position({0, 1, 0});
    EXPECT_NE(child.Version(), version);
    // A parent below its own child would form a cycle.
    EXPECT_THROW(parent.Parent(&child), std::logic_error);
}

TEST_F(ScenesTest, TemplatesCanBeUsedAndOverridden) {
    File("templates/lamp", R"({"Lamp": {"brightness": 2}, "/Bulb": {"at": [0, 1, 0], "Lamp": {}}})");
    // "/Bulb" changes a child that the used template already has, while "+/Sign" adds a new one.
    File("templates/panel", R"({
        "PanelView": {"best": "Row/Lamp", "target": "Row"},
        "/Row": {
            "/Lamp": {"use": "lamp", "turn": 90, "Lamp": {"brightness": 3}, "/Bulb": {"active": false}, "+/Sign": {}},
            "@ButtonStart": {"Lamp": {"brightness": 7}}
        }})");
    PanelView& panel = *engine->scenes.Instantiate("panel").Get<PanelView>();
    // The value where the template is used wins over the 2 in the template itself.
    EXPECT_EQ(panel.best->brightness, 3);
    EXPECT_EQ(panel.lamp, panel.best);
    // The bulb counts although it is inactive.
    EXPECT_EQ(panel.lamps.size(), 4u); // the lamp, its bulb and both buttons
    EXPECT_EQ(panel.target->GetObject().Name(), "Row");
    EXPECT_TRUE(panel.best->GetObject().Find("Sign"));
    EXPECT_FALSE(panel.best->GetObject().Find("Bulb")->ActiveSelf());
    EXPECT_EQ(panel.buttonStart->brightness, 7);
    EXPECT_EQ(panel.buttonStart->GetObject().Name(), "[PanelView] - ButtonStart");
    EXPECT_EQ(panel.buttonStop->GetObject().Name(), "[PanelView] Button - Stop"); // its file has no layout for it
}

TEST_F(ScenesTest, ErrorsNameTheFileAndLineAndSuggestAFix) {
    // Has no children, which the case with "/Bulb" below depends on.
    File("templates/lamp", R"({"Lamp": {}})");
    struct {
        const char* text;
        const char* error;
    } cases[] = {
        {R"({"Lamb": {}})", R"(templates/broken.json:1: broken: there is no component "Lamb"; did you mean "Lamp"?)"},
        {"{\n\"Lamp\": {\"brigtness\": 1}}",
         R"(templates/broken.json:2: broken.Lamp: Lamp has no field "brigtness"; did you mean "brightness"?)"},
        {R"({"att": [0, 0, 0]})",
         R"(templates/broken.json:1: broken.att: objects have no such attribute; did you mean "at"?)"},
        {R"({"PanelView": {"best": "Nowhere"}})",
         R"(templates/broken.json:1: broken: there is no object "Nowhere" from here)"},
        {R"({"/X": {"use": "lamp", "/Bulb": {}}})",
         R"(templates/broken.json:1: X: the template has no child "Bulb"; write "+/Bulb" to add one)"},
        {R"({"use": "broken"})", "templates/broken.json: uses itself"},
        {R"({"": {}})", "templates/broken.json:1: broken: \"\" is neither an attribute, a component nor a child; "
                        "children begin with a slash"},
    };
    for (auto& c : cases) EXPECT_EQ(ErrorOf(c.text), c.error);
}

TEST_F(ScenesTest, AThrowingHookDoesNotStopOthers) {
    struct Bad final : Component {
        // Thrown inside `Add`, which must return normally all the same, with the exception logged
        // as one error.
        void OnCreated() override { throw std::runtime_error("bad"); }
    };
    LogCapture log;
    SceneObject& object = engine->scenes.Create("Object");
    object.Add<Bad>();
    object.Add<Tracer>();
    EXPECT_EQ(log.Errors().size(), 1u);
    // The second component of the same object goes through its hooks as usual. It is not started,
    // as no frame is stepped.
    EXPECT_EQ(trace, "created enabled linked ");
}

} // namespace
