/*
 * Runs the whole game frame by frame on a virtual clock, feeds it touches and keys, and polls the
 * screen until it shows what a test expects. Waiting steps end up in WaitFor, which makes frames
 * until a condition holds or its time is up. Frame is also the place where a failed expectation
 * stops the scenario, through the exception that Fail throws. End and MakeProgram bracket the life
 * of one program. The date in now_ and the data folder outlive it, so that Restart and the scripts
 * in other processes continue where the last game stopped.
 */
#include "scenarios/harness/scripted_play.h"

#include "camera/world_picture.h"
#include "engine/canvas/controls.h"
#include "engine/data/text.h"
#include "engine/display/display.h"
#include "engine/loading/loading_progress.h"
#include "engine/math/random.h"
#include "model/contexts.h"
#include "saves/state_store.h"
#include "scenarios/harness/doubles.h"

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

std::string ToText(const Interval& interval) { return Format("Origin: {0}, End: {1}", interval.Origin, interval.End); }

namespace {

struct NamedCondition final : ICondition {
    NamedCondition(std::function<bool()> holds, std::string text) : holds(std::move(holds)), text(std::move(text)) {}
    // An empty function counts as not satisfied, so waiting for it ends in a timeout with a
    // readable text, not in an exception from the call.
    bool Satisfied() override { return holds && holds(); }
    std::string Text() const override { return text; }
    std::function<bool()> holds;
    std::string text;
};

// The tolerance is a millionth of the larger value: at 100, a difference below 0.0001 passes. The
// second term keeps the tolerance above zero, since otherwise two zeros would fail the strict
// comparison.
bool NearlyEqual(float a, float b) {
    return std::abs(b - a) <
           std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

} // namespace

// --- a scenario's life ---

UiTest::UiTest() = default;
UiTest::~UiTest() = default;

void UiTest::SetUp() {
    // Replacements are shared by the whole process, so those of an earlier scenario have to go
    // before new ones are added.
    ResourceSubstitute::Clear();
    ResourceSubstitute::AddSubstitute<ISeparateThreadExecutor<>, Mock::WorkAtOnce<>>();
    ResourceSubstitute::AddSubstitute<ISeparateThreadExecutor<std::string>, Mock::WorkAtOnce<std::string>>();
    StateStore::IsInstant = true;
    SystemRandomProvider::FirstSeed = 1; // with a random seed, a scenario would fail once in a thousand runs
    MakeProgram();                       // creates no services before its first scene
    // Comes after MakeProgram so that an override can already use Game(), for example to load a
    // table from its resources, and before the first scene, when services are created.
    SubstituteResources();
}

void UiTest::TearDown() {
    // The game ends before the log is checked, so errors logged during its shutdown count too. The
    // folder goes last, when no program uses its files any more.
    End();
    EXPECT_EQ(log_.Errors(), std::vector<std::string>());
    ResourceSubstitute::Clear();
    folder_.reset();
}

void UiTest::MakeProgram() {
    program_ = std::make_unique<Program>(DataFolder());
    // Continues the calendar from the previous program instead of starting again at the initial
    // date.
    program_->engine.clock.UtcNow(now_);
}

void UiTest::End() {
    // The time has to be read before the program is destroyed. Without a program the old value
    // stays, so End may be called twice in a row.
    if (program_) now_ = program_->engine.clock.UtcNow();
    program_.reset();
    // The contexts are a singleton that outlives the program. Without this reset, entities of the
    // old game would turn up in the next one.
    Contexts::sharedInstance().Reset();
}

void UiTest::Restart() {
    End();
    MakeProgram();
}

int UiTest::StatusOf(const std::function<void()>& script) {
    // The test's own game must be gone before the fork, or two games would work on the same files.
    // It stays gone afterwards, until the caller uses Restart.
    End();
    std::fflush(nullptr); // otherwise both processes would write the buffered text
    pid_t process = fork();
    if (process == 0) {
        // No exception may leave this branch. It would unwind into the test runner, and the child
        // would carry on with the tests as a second copy of the parent.
        try {
            MakeProgram();
            script();
        } catch (const std::exception& failure) {
            ADD_FAILURE() << failure.what();
        }
        End();
        EXPECT_EQ(log_.Errors(), std::vector<std::string>());
        std::fflush(nullptr);
        // Leaves without running destructors or exit handlers, so the child does not clean up what
        // the parent still needs, such as the data folder. The exit code is 1 after a failed
        // expectation and 0 otherwise.
        _exit(HasFailure());
    }
    int status = 0;
    waitpid(process, &status, 0);
    // This is the raw status from waitpid. On Linux it is 0 after _exit(0), 256 after _exit(1) and
    // 9 after SIGKILL, which is why UntilKilled can compare it with the signal number itself.
    return status;
}

void UiTest::ExpectStatus(const std::function<void()>& script, int status) {
    int actual = StatusOf(script);
    if (actual != status) Fail(Format("The other process ended with status {0}", actual));
}

void UiTest::UntilKilled(const std::function<void()>& script) { ExpectStatus(script, SIGKILL); }

void UiTest::Kill() {
    // The checks at the end of StatusOf are not reached after a kill, so the log is checked and
    // the output flushed here.
    EXPECT_EQ(log_.Errors(), std::vector<std::string>());
    std::fflush(nullptr);
    // A normal exit with code 1 differs from the status that UntilKilled expects, so the failure
    // also reaches the parent process.
    if (HasFailure()) _exit(1);
    kill(getpid(), SIGKILL);
    std::abort(); // never reached
}

std::filesystem::path UiTest::DataFolder() {
    // Created on first use and then kept, so programs made later in the same scenario find the
    // same files.
    if (!folder_) folder_.emplace();
    return folder_->Path();
}

Container& UiTest::SceneServices() {
    // The first root object whose container has been created wins. Before the scene has set up its
    // container, the search ends in Fail.
    for (SceneObject* root : InScenes().Active().Roots())
        if (auto* container = root->Get<SceneContainer>(); container && container->GetContainer())
            return *container->GetContainer();
    Fail("The active scene has no container");
}

void UiTest::Fail(const std::string& reason) {
    std::string text = reason;
    // Lists the innermost step first: a failure in LoadMenu reads "in LoadMenu", then "in
    // Load(TestLocation)". The text must be complete before the throw, because unwinding removes
    // the steps.
    for (auto step = steps_.rbegin(); step != steps_.rend(); ++step) text += "\n  in " + *step;
    throw ScenarioFailure(text);
}

// --- waiting ---

void UiTest::Frame() {
    // EXPECT macros only record a failure and let the code run on. This check turns the record
    // into an exception at the next frame.
    if (HasFailure()) Fail("An expectation failed");
    if (program_->engine.clock.UnscaledTime() > longestScenario_)
        Fail(Format("A scenario ends after {0}s", longestScenario_));
    // The step has a fixed length, whatever the speed of the machine: 30 frames make one second.
    program_->engine.Step(FrameSeconds);
}

void UiTest::Frames(int count) {
    while (count-- > 0) Frame();
}

// A pause of 0 seconds makes no frame at all.
void UiTest::Pause(float seconds) {
    Clock& clock = program_->engine.clock;
    // Menus can stop game time; the time of the pause still has to pass then.
    for (double end = clock.PreciseTime() + seconds; clock.PreciseTime() < end;) {
        Frame();
        // While the time scale is 0, game time stands still and the loop would not end. Moving the
        // end closer by the length of each frame makes a pause of 1 s last about 30 frames in that
        // case too.
        if (clock.TimeScale() == 0) end -= clock.UnscaledDeltaTime();
    }
}

void UiTest::WaitFor(ICondition& condition, float timeout) {
    // Counts unscaled time, so a timeout also runs out while a menu has stopped the game. The
    // condition is checked before the time: one that already holds costs no frame, and one that
    // comes true in the last frame still passes.
    for (float waited = 0; !condition.Satisfied(); waited += program_->engine.clock.UnscaledDeltaTime()) {
        if (waited > timeout) Fail(Format("Operation timed out ({0}s): {1}", timeout, condition.Text()));
        Frame();
    }
}

void UiTest::WaitUntil(std::function<bool()> holds, float timeout, std::string text) {
    NamedCondition condition(std::move(holds), std::move(text));
    WaitFor(condition, timeout);
}

void UiTest::WaitWhile(std::function<bool()> holds, float timeout, std::string text) {
    // The reference to `holds` is good for as long as it is needed, because WaitUntil returns only
    // when the waiting is over.
    WaitUntil([&] { return !holds(); }, timeout, "not " + text);
}

void UiTest::LoadingEnds() {
    auto& loading = Game().Project().Resolve<ILoadingProgressHolder>();
    // Returns at once if no loading is under way, so the step that starts the loading has to come
    // first.
    WaitWhile([&] { return loading.Value() != nullptr; }, 30, "loading");
}

// --- doing ---

void UiTest::LoadScene(const std::string& name) {
    Step step(*this, Format("LoadScene({0})", name));
    program_->Start(name);
    WaitUntil([&] { return InScenes().Active().Name() == name; }, UsualTimeout, Format("SceneLoaded '{0}'", name));
}

void UiTest::Press(const std::string& name) {
    Step step(*this, Format("Press({0})", name));
    SceneObject* found = nullptr;
    // The assignment inside the condition keeps the object from the last check. No frame runs
    // between that check and the use of the pointer below.
    WaitUntil([&] { return (found = InScenes().FindObject(name)); }, UsualTimeout, Format("ObjectAppeared({0})", name));
    Press(*found);
}

// Finds the point to touch by asking what a finger on the middle of the object would hit, once per
// frame, until that is the object itself or something inside it.
Vector2 UiTest::Reach(const SceneObject& object) {
    struct Reachable final : ICondition {
        Reachable(Engine& engine, const SceneObject& object)
            : engine(engine), object(const_cast<SceneObject&>(object)), name(object.Name()) {}
        bool Satisfied() override {
            const RectTransform* area =
                object && object->ActiveInHierarchy() ? object->GetTransform().Rectangle() : nullptr;
            // Being gone or inactive is not final: the object may become active again before the
            // time is up.
            if (!area) return met = "nothing: it is gone", false;
            point = area->ScreenRect().Center();
            SceneObject* hit = engine.canvases.HitTest(point);
            met = hit ? hit->Path() : "nothing";
            while (hit && hit != object.Get()) hit = hit->Parent();
            // At this point the loop above has climbed from the hit object through its parents, so
            // a label on a button counts as the button. If the climb passes the root, something
            // else covers the object. A match still has to wait until the pointer system regards
            // the point as settled.
            if (hit && !engine.pointers.IsSettled(point)) return met += ", which has just changed", false;
            return hit;
        }
        std::string Text() const override { return Format("{0} cannot be touched: the finger meets {1}", name, met); }

        Engine& engine;
        Ref<SceneObject> object;
        // The name is copied because the object may already be destroyed when Text() needs it for
        // the report.
        std::string name, met;
        Vector2 point;
    } reachable(program_->engine, object);
    WaitFor(reachable, UsualTimeout);
    return reachable.point;
}

void UiTest::Touch(ETouchPhase phase, Vector2 point, int finger) {
    program_->engine.input.Touch(finger, phase, point);
    Frame();
}

void UiTest::Stroke(std::initializer_list<Vector2> way, int finger) {
    // Each point takes one frame, and lifting the finger takes one more: three points give Down,
    // Move, Move and Up in four frames. The list needs at least one point, since the last one is
    // read again below.
    for (const Vector2& point : way)
        Touch(&point == way.begin() ? ETouchPhase::Down : ETouchPhase::Move, point, finger);
    Touch(ETouchPhase::Up, *(way.end() - 1), finger);
}

void UiTest::Press(const SceneObject& object, float seconds) {
    // The point is fixed here. If the object moves during the press, the finger is still lifted
    // where it went down.
    Vector2 point = Reach(object);
    Log::Info("Pressed: {0}", object.Name());
    Touch(ETouchPhase::Down, point);
    Pause(seconds);
    Touch(ETouchPhase::Up, point);
}

void UiTest::PressTwice(const std::string& name) {
    ObjectActive(name);
    // ObjectActive has just seen the object, so the search finds it. The point is determined once,
    // and the second tap does not wait for the object to be reachable again.
    Vector2 point = Reach(*InScenes().FindObject(name));
    for (int tap = 0; tap < 2; tap++) {
        Touch(ETouchPhase::Down, point);
        Frames(2);
        Touch(ETouchPhase::Up, point);
        Frame();
    }
}

void UiTest::DragTo(const Component& from, const Component& to) {
    // Both ends must be reachable before the finger goes down, as Reach may make frames while it
    // waits.
    Vector2 start = Reach(from.GetObject()), end = Reach(to.GetObject());
    Stroke({start, (start + end) * 0.5f, end});
}

void UiTest::PressKey(EKey key, float seconds) {
    program_->engine.input.Key(key, true);
    // Key() itself makes no frame, so the frames of this pause are what lets the game see the key
    // held: about three for 0.1 s.
    Pause(seconds);
    program_->engine.input.Key(key, false);
    Frames(2);
}

// --- seeing ---

void UiTest::ObjectActive(const std::string& id) {
    WaitUntil([&] { return InScenes().FindObject(id); }, UsualTimeout, Format("ObjectAppeared({0})", id));
}

void UiTest::ObjectInactive(const std::string& id) {
    WaitUntil([&] { return !InScenes().FindObject(id); }, UsualTimeout, Format("ObjectDisappeared({0})", id));
}

void UiTest::AssertObjectArrayActive(const std::vector<std::string>& ids) {
    // The objects are checked one after another, each with its own timeout. An earlier one may
    // have changed again by the time the last is found.
    for (auto& id : ids) ObjectActive(id);
    Frame();
}

void UiTest::AssertObjectArrayInactive(const std::vector<std::string>& ids) {
    for (auto& id : ids) ObjectInactive(id);
    Frame();
}

void UiTest::WaitForObject(const std::string& kind, const std::string& id,
                           const std::function<std::string(SceneObject&)>& fault) {
    struct ObjectCondition final : ICondition {
        // The reason of the latest look is kept, so a timeout reports what was wrong at the end of
        // the wait and not at its start.
        bool Satisfied() override { return (reason = look()).empty(); }
        std::string Text() const override { return reason; }
        std::function<std::string()> look;
        std::string reason;
    } condition;
    condition.look = [&]() -> std::string {
        // With `true` the search also returns inactive objects, so the report can tell an inactive
        // object from a missing one.
        SceneObject* object = InScenes().FindObject(id, true);
        if (!object) return Format("{0} object {1} does not exist", kind, id);
        if (!object->ActiveInHierarchy()) return Format("{0} object {1} is inactive", kind, id);
        return fault(*object);
    };
    WaitFor(condition, UsualTimeout);
}

namespace {

/// Compares what a control should show with what it shows.
template <class T, class Look>
std::string Compare(SceneObject& object, const char* kind, const char* what, const auto& expected, Look look) {
    T* control = object.Get<T>();
    if (!control) return Format("{0} object {1} has no {2} attached", kind, object.Name(), NameOf(IdOf<T>));
    auto actual = look(*control);
    bool same;
    // Floating-point values are compared with a tolerance, everything else must be exactly equal.
    if constexpr (std::is_floating_point_v<decltype(actual)>) same = NearlyEqual(actual, expected);
    else same = actual == expected;
    return same ? ""
                : Format("{0} {1}\n {2} expected: {3},\n actual: {4}", kind, object.Name(), what, expected, actual);
}

} // namespace

void UiTest::AssertLabel(const std::string& id, const std::string& text) {
    WaitForObject("Label", id, [&](SceneObject& object) {
        return Compare<Text>(object, "Label", "text", text, [](Text& t) { return t.Plain(); });
    });
}

void UiTest::AssertToggle(const std::string& id, bool on) {
    WaitForObject("Toggle", id, [&](SceneObject& object) {
        return Compare<Toggle>(object, "Toggle", "value", on, [](Toggle& t) { return t.IsOn(); });
    });
}

void UiTest::AssertSlider(const std::string& id, float value) {
    WaitForObject("Slider", id, [&](SceneObject& object) {
        return Compare<Slider>(object, "Slider", "value", value, [](Slider& s) { return s.Value(); });
    });
}

void UiTest::AssertObjectEulerRotationZ(const std::string& id, const Interval& range) {
    WaitForObject("Object", id, [&](SceneObject& object) -> std::string {
        float z = object.GetTransform().EulerAngles().z;
        // The angle is compared as it comes, without wrapping around: a range from 350 to 10 would
        // match nothing.
        return z >= range.Origin && z <= range.End
                   ? ""
                   : Format("Object {0}\n z expected inside: {1},\n actual: {2}", id, range, z);
    });
}

void UiTest::Picture(const std::string& name) {
    const char* folder = std::getenv("PICTURES");
    // Without the variable no frame is made either, so calls to Picture can stay in a scenario
    // without changing its timing.
    if (!folder) return;
    Engine& engine = Game().engine;
    ScreenInfo usual = engine.device.Screen();
    const char* wanted = std::getenv("PICTURE_SIZES");
    std::istringstream sizes(wanted ? wanted : "1280x720 1600x720");
    char by;
    // Reads a number, one character and a number, so "1280x720" gives 1280, 'x' and 720. The loop
    // ends at the end of the text or at the first part that does not fit.
    for (int width, height; sizes >> width >> by >> height;) {
        ScreenInfo screen = usual;
        screen.width = width;
        screen.height = height;
        engine.device.Screen(screen);
        // Gives the interface time to adapt to the new size before the picture is taken.
        Frames(2);
        Art art(engine.resources);
        Daylight daylight(engine.resources);
        Display display(art, {.width = width, .height = height, .window = false});
        Clearing clearing;
        auto picture = TakePicture(engine, art.palette, daylight, &clearing);
        display.Draw(picture, TakePortrait(engine, art.palette), clearing);
        // The name contains the width but not the height, as in "tree_1280.png", so two sizes of
        // equal width share one file name.
        display.SavePng(std::filesystem::path(folder) / Format("{0}_{1}.png", name, width));
    }
    engine.device.Screen(usual);
    Pause(0.3f); // elements have to settle: a press on something that has just changed does not count
}
