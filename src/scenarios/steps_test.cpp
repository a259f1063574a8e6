// The steps of scenarios themselves: they go on as soon as their condition holds, and otherwise say what is wrong.

#include "model/game.h"
#include "scenarios/harness/match_play.h"

namespace {

// Runs steps that should pass and steps that should fail, and compares what they report. Says
// turns a thrown ScenarioFailure into its text, so that success is an empty string and both
// outcomes fit in one table or one comparison. The tests cover the checks of objects in a scene,
// the waiting itself with a limit of zero, and the filter, count and match of entities.
class StepsTest : public PlayTest {
protected:
    /// Returns the message that ended the scenario, or an empty text.
    static std::string Says(const std::function<void()>& step) {
        try {
            step();
        } catch (const ScenarioFailure& failure) {
            return failure.what();
        }
        return "";
    }
};

TEST_F(StepsTest, FailedStepsReportWhatTheyFound) {
    LoadScene("Menu");
    // The tags show that AssertLabel compares the text without its markup: this label counts as
    // "Way out".
    InScenes().Create("Sign").Add<Text>().Value("<b>Way</b> out");
    InScenes().Create("Switch").Add<Toggle>().IsOn(true);
    InScenes().Create("Volume").Add<Slider>().Value(0.5f);
    InScenes().Create("Hidden").SetActive(false);
    // An angle of 90 lies inside 0 to 100 and outside 100 to 180, the two ranges tried below.
    InScenes().Create("Needle").GetTransform().LocalRotation(Quaternion::Euler(0, 0, 90));

    struct {
        std::function<void()> step;
        std::string says; // the start of the message, after the time
    } cases[] = {
        {[&] { AssertLabel("Sign", "Way out"); }, ""},
        {[&] { AssertLabel("Sign", "Way in"); }, "Label Sign\n text expected: Way in,\n actual: Way out"},
        {[&] { AssertLabel("Hidden", "Way in"); }, "Label object Hidden is inactive"},
        {[&] { AssertLabel("Nowhere", "Way in"); }, "Label object Nowhere does not exist"},
        {[&] { AssertLabel("Switch", "Way in"); }, "Label object Switch has no Text attached"},
        {[&] { AssertToggle("Switch", true); }, ""},
        {[&] { AssertToggle("Switch", false); }, "Toggle Switch\n value expected: False,\n actual: True"},
        {[&] { AssertSlider("Volume", 0.5f); }, ""},
        {[&] { AssertSlider("Volume", 0.6f); }, "Slider Volume\n value expected: 0.6,\n actual: 0.5"},
        {[&] {
             AssertObjectEulerRotationZ("Needle", {0, 100});
         },
         ""},
        {[&] {
             AssertObjectEulerRotationZ("Needle", {100, 180});
         },
         "Object Needle\n z expected inside: Origin: 100, End: 180,\n actual: "},
        {[&] {
             AssertObjectArrayActive({"Sign", "Switch"});
         },
         ""},
        {[&] {
             AssertObjectArrayActive({"Sign", "Hidden"});
         },
         "ObjectAppeared(Hidden)"},
        {[&] {
             // An object that doesn't exist counts as inactive, so "Nowhere" passes here and isn't
             // the one named in the failing case below.
             AssertObjectArrayInactive({"Nowhere", "Hidden"});
         },
         ""},
        {[&] {
             AssertObjectArrayInactive({"Nowhere", "Sign"});
         },
         "ObjectDisappeared(Sign)"},
    };
    for (auto& [step, says] : cases) {
        std::string expected = says.empty() ? "" : "Operation timed out (2s): " + says, said = Says(step);
        // Only the start is compared, because some entries leave the end open, such as the
        // measured angle of the needle.
        ASSERT_EQ(said.substr(0, expected.size()), expected);
        // An empty expectation is the start of every text, so the line above would let an
        // unexpected failure through.
        ASSERT_EQ(said.empty(), expected.empty()) << said;
    }
}

TEST_F(StepsTest, AWaitChecksItsConditionBeforeItFails) {
    LoadScene("Menu");
    int asked = 0;
    // Makes a condition that counts its calls in asked and holds from the given call on.
    auto ask = [&](int from) { return [&asked, from] { return ++asked >= from; }; };
    WaitUntil(ask(1), 0, "at once");
    EXPECT_EQ(std::exchange(asked, 0), 1);
    EXPECT_EQ(Says([&] { WaitUntil(ask(9), 0, "the ninth time"); }), "Operation timed out (0s): the ninth time");
    // Even with no time to wait, the condition is asked once at the start and once more before the
    // failure.
    EXPECT_EQ(asked, 2);
}

TEST_F(StepsTest, EntitiesAreCountedAndChecked) {
    LoadScene("Menu");
    for (float health : {1.f, 2.f, 3.f}) GameWorld().CreateEntity().AddHealth(health);
    auto says = [&](std::function<bool(const GameEntity&)> filter, std::optional<size_t> count,
                    std::function<bool(const GameEntity&)> match) {
        return Says([&] {
            AssertEntityMatch<GameEntity>({"Trial", GameWorld().GetGroup(GameMatcher::Health()), filter, count, match});
        });
    };
    auto above = [](float health) { return [health](const GameEntity& entity) { return entity.health() > health; }; };
    EXPECT_EQ(says({}, {}, {}), "");
    // Of the healths 1, 2 and 3, two are above 1, and both pass the same test as a match.
    EXPECT_EQ(says(above(1), 2, above(1)), "");
    EXPECT_EQ(says(above(1), 3, {}),
              "Operation timed out (2s): EntityMatch(Trial : Unexpected count case, actual count: 2)");
    // The count is right, but the entity with health 2 is not above 2.
    EXPECT_EQ(says(above(1), 2, above(2)),
              "Operation timed out (2s): EntityMatch(Trial : Unexpected entity match case)");
}

} // namespace
