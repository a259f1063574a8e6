// Scripted play: the whole game on a virtual clock, pressed and looked at as a player would. A scenario is an ordinary
// test:
//
//     TEST_F(SplitItemTest, Split_Item_Success) {
//         Load("TestLocation");
//         Press("[InventoryView] Button - Split");
//         Pause(1);
//         …
//     }
//
// Each step runs as many frames as it needs. The first expectation that fails ends the scenario and says where it
// stood.
#pragma once

#include "engine/container/substitutes.h"
#include "engine/files/killed_files.h"
#include "engine/log/log.h"
#include "startup/program.h"

#include <gtest/gtest.h>

/// Why a scenario ended.
struct ScenarioFailure : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// What a step waits for.
class ICondition {
public:
    virtual ~ICondition() = default;
    virtual bool Satisfied() = 0;
    /// As a failure names it.
    virtual std::string Text() const = 0;
};

/// A range of angles or the like, both ends included.
struct Interval {
    float Origin = 0, End = 0;
};
std::string ToText(const Interval& interval);

/// Each has its own empty data folder and leaves a clean process. An error in the log fails it.
class UiTest : public testing::Test {
public:
    UiTest();
    ~UiTest() override;

    static constexpr float FrameSeconds = 1 / 30.f;

    // --- waiting ---

    void Frame();
    void Frames(int count);
    /// Seconds of game time.
    void Pause(float seconds);
    /// On an ordinary and on a long screen, with PICTURES=folder, to be looked at; on others with
    /// PICTURE_SIZES="640x360 2340x1080".
    void Picture(const std::string& name);
    void WaitFor(ICondition& condition, float timeout);
    void WaitUntil(std::function<bool()> holds, float timeout, std::string text = "condition");
    void WaitWhile(std::function<bool()> holds, float timeout, std::string text = "condition");
    /// The menu, a match or another location is up.
    void LoadingEnds();

    // --- what a player does, to things by their names, or by paths such as "Canvas/Menu" ---

    void LoadScene(const std::string& name);
    void Press(const std::string& name);
    /// A finger comes down on its middle and leaves it again. For two seconds something else may lie over it there.
    void Press(const SceneObject& object, float seconds = 0);
    void Press(const Component& control, float seconds = 0) { Press(control.GetObject(), seconds); }
    /// A second tap follows at once, on whatever lies there by then.
    void PressTwice(const std::string& name);
    void DragTo(const Component& from, const Component& to);
    /// One of his fingers, or the mouse, for a frame.
    void Touch(ETouchPhase phase, Vector2 point, int finger = 0);
    static constexpr int Mouse = -1;
    /// It comes down on the first point, goes over the others, and leaves the last.
    void Stroke(std::initializer_list<Vector2> way, int finger = 0);
    void PressKey(EKey key, float seconds = 0.1f);
    /// At a desk it leaves what is open.
    void PressEscape() { PressKey(EKey::Escape); }

    // --- what a player sees; each waits 2 s for it ---

    void ObjectActive(const std::string& id);
    void ObjectInactive(const std::string& id);
    void AssertObjectArrayActive(const std::vector<std::string>& ids);
    void AssertObjectArrayInactive(const std::vector<std::string>& ids);
    void AssertLabel(const std::string& id, const std::string& text);
    void AssertToggle(const std::string& id, bool on);
    void AssertSlider(const std::string& id, float value);
    void AssertObjectEulerRotationZ(const std::string& id, const Interval& range);

    /// Names what goes on while it lives, for the report of a failure.
    struct Step {
        Step(UiTest& test, std::string name) : test(test) { test.steps_.push_back(std::move(name)); }
        ~Step() { test.steps_.pop_back(); }
        UiTest& test;
    };
    [[noreturn]] void Fail(const std::string& reason);

    /// Ends the game as a player does, and makes it anew on the same files. The next step starts it.
    void Restart();
    /// Plays the script in a process of its own, on the same files and with all that the scenario knows by now. It ends
    /// the game as a player does. Here the game is over; `Restart` begins it again.
    void InNewProcess(const std::function<void()>& script) { ExpectStatus(script, 0); }
    /// The same, but the script must not come to its end.
    void UntilKilled(const std::function<void()>& script);
    /// Ends the process at once, between two frames.
    [[noreturn]] void Kill();
    Program& Game() { return *program_; }
    Scenes& InScenes() { return program_->engine.scenes; }
    /// Of the scene that is played.
    Container& SceneServices();

protected:
    /// Puts the scenario's own services and tables in the place of the game's, before these are made.
    virtual void SubstituteResources() {}
    /// A scenario that goes on with the files of another one names its folder.
    virtual std::filesystem::path DataFolder();
    /// The game is over.
    void End();
    /// In a process of its own; says how that ended.
    int StatusOf(const std::function<void()>& script);
    std::vector<std::string> LoggedErrors() const { return log_.Errors(); }
    const std::vector<LogMessage>& Logged() const { return log_.Messages(); }
    /// Where a finger meets it. Waits until it does.
    Vector2 Reach(const SceneObject& object);
    float longestScenario_ = 300; // seconds of game time

    void SetUp() override;
    void TearDown() override;

private:
    void ExpectStatus(const std::function<void()>& script, int status);
    /// Waits for an object, and for what else must hold of it. The text says what is wrong, or nothing.
    void WaitForObject(const std::string& kind, const std::string& id,
                       const std::function<std::string(SceneObject&)>& fault);

    void MakeProgram();

    static constexpr float UsualTimeout = 2;
    /// As the player's calendar has it; it moves with the frames, whatever day it is in truth.
    std::chrono::system_clock::time_point now_ =
        std::chrono::sys_days(std::chrono::year(2024) / 5 / 14) + std::chrono::hours(12);
    LogCapture log_;
    std::optional<TemporaryFolder> folder_;
    std::unique_ptr<Program> program_;
    std::vector<std::string> steps_; // under way, the outermost first
};
