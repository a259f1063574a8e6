// Scripted play: the whole game runs on a virtual clock, and the test touches and reads the screen as a player would. A
// scenario is an ordinary test:
//
//     TEST_F(SplitItemTest, AStackCanBeSplit) {
//         Load("TestLocation");
//         Press("[InventoryView] Button - Split");
//         Pause(1);
//         …
//     }
//
// Each step runs as many frames as it needs. The first failed expectation ends the scenario and names the steps that
// were under way.
#pragma once

#include "engine/container/substitutes.h"
#include "engine/files/temporary_folder.h"
#include "engine/interface.h"
#include "engine/log/log.h"
#include "startup/program.h"

#include <gtest/gtest.h>

struct ScenarioFailure : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Something that a step waits for.
struct ICondition : Interface {
    virtual bool Satisfied() = 0;
    /// Returns the name of the condition for the report of a failure.
    virtual std::string Text() const = 0;
};

/// A range, for example of angles. Both ends are included.
struct Interval {
    float Origin = 0, End = 0;
};
std::string ToText(const Interval& interval);

/// The base class of all scenarios. Each scenario has its own empty data folder. It fails if the log contains an error.
class UiTest : public testing::Test {
public:
    UiTest();
    ~UiTest() override;

    static constexpr float FrameSeconds = 1 / 30.f;

    // --- waiting ---

    void Frame();
    void Frames(int count);
    /// Waits for seconds of game time.
    void Pause(float seconds);
    /// Saves a picture of the screen in the folder `PICTURES`, if that is set, in a normal and a wide format.
    /// `PICTURE_SIZES="640x360 2340x1080"` sets other sizes.
    void Picture(const std::string& name);
    void WaitFor(ICondition& condition, float timeout);
    void WaitUntil(std::function<bool()> holds, float timeout, std::string text = "condition");
    void WaitWhile(std::function<bool()> holds, float timeout, std::string text = "condition");
    /// Waits until the loading screen is gone.
    void LoadingEnds();

    // --- what a player does; objects are named, or given by a path such as "Canvas/Menu" ---

    void LoadScene(const std::string& name);
    void Press(const std::string& name);
    /// Puts a finger on the middle of the object and lifts it. Waits up to 2 s if something else covers the object.
    void Press(const SceneObject& object, float seconds = 0);
    void Press(const Component& control, float seconds = 0) { Press(control.GetObject(), seconds); }
    /// Taps twice in a row. The second tap hits whatever is there by then.
    void PressTwice(const std::string& name);
    void DragTo(const Component& from, const Component& to);
    /// Moves a finger or the mouse, then makes a frame.
    void Touch(ETouchPhase phase, Vector2 point, int finger = 0);
    static constexpr int Mouse = -1;
    /// Puts a finger on the first point, moves it over the others and lifts it at the last.
    void Stroke(std::initializer_list<Vector2> way, int finger = 0);
    void PressKey(EKey key, float seconds = 0.1f);
    /// Closes the open window, as a player with a keyboard would.
    void PressEscape() { PressKey(EKey::Escape); }

    // --- what a player sees; each waits up to 2 s for it ---

    void ObjectActive(const std::string& id);
    void ObjectInactive(const std::string& id);
    void AssertObjectArrayActive(const std::vector<std::string>& ids);
    void AssertObjectArrayInactive(const std::vector<std::string>& ids);
    void AssertLabel(const std::string& id, const std::string& text);
    void AssertToggle(const std::string& id, bool on);
    void AssertSlider(const std::string& id, float value);
    void AssertObjectEulerRotationZ(const std::string& id, const Interval& range);

    /// The name of a step in the report of a failure. The step ends when the object is destroyed.
    struct Step {
        Step(UiTest& test, std::string name) : test(test) { test.steps_.push_back(std::move(name)); }
        ~Step() { test.steps_.pop_back(); }
        UiTest& test;
    };
    [[noreturn]] void Fail(const std::string& reason);

    /// Ends the game normally and creates it again on the same files. `LoadScene` or a similar step starts the new
    /// game.
    void Restart();
    /// Ends the test's own game, then runs the script in another process, on the same files and with the same replaced
    /// services. Call `Restart` to create the test's own game again.
    void InNewProcess(const std::function<void()>& script) { ExpectStatus(script, 0); }
    /// Like `InNewProcess`, but the script must end with `Kill` or another SIGKILL.
    void UntilKilled(const std::function<void()>& script);
    /// Ends the process at once, between two frames.
    [[noreturn]] void Kill();
    Program& Game() { return *program_; }
    Scenes& InScenes() { return program_->engine.scenes; }
    Container& SceneServices();

protected:
    /// Replaces services and tables of the game, before they are created.
    virtual void SubstituteResources() {}
    /// Override this to continue with the files of another scenario.
    virtual std::filesystem::path DataFolder();
    void End();
    /// Runs the script in another process, and returns the exit status of that process.
    int StatusOf(const std::function<void()>& script);
    std::vector<std::string> LoggedErrors() const { return log_.Errors(); }
    const std::vector<LogMessage>& Logged() const { return log_.Messages(); }
    /// Waits until a finger can touch the object, and returns the point.
    Vector2 Reach(const SceneObject& object);
    float longestScenario_ = 300; // seconds of game time

    void SetUp() override;
    void TearDown() override;

private:
    void ExpectStatus(const std::function<void()>& script, int status);
    /// Waits until the object is active and `fault` returns an empty text.
    void WaitForObject(const std::string& kind, const std::string& id,
                       const std::function<std::string(SceneObject&)>& fault);

    void MakeProgram();

    static constexpr float UsualTimeout = 2;
    /// The date on the player's calendar. It starts the same in each run and moves with the frames.
    std::chrono::system_clock::time_point now_ =
        std::chrono::sys_days(std::chrono::year(2024) / 5 / 14) + std::chrono::hours(12);
    LogCapture log_;
    std::optional<TemporaryFolder> folder_;
    std::unique_ptr<Program> program_;
    std::vector<std::string> steps_; // running steps, the outermost first
};
