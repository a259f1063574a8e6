/*
 * Checks tweens through a whole engine, stepped by hand with chosen frame lengths. Most tests let
 * tweens change the one `value` of the fixture, collect it after each frame with `Frames`, and let
 * `Note` write calls into `trace`, so that values and the order of callbacks can be compared. A
 * tween made between two frames moves in the next step by that step's full length. The last tests
 * cover the shortcuts for scene objects and the blending of texts.
 */
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/tween/scene_tweens.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

/// Has properties, like elements on a canvas.
class Label final : public Component {
public:
    const std::string& Value() const { return text_; }
    void Value(std::string text) { text_ = std::move(text); }
    ::Color Color() const { return color_; }
    void Color(const ::Color& color) { color_ = color; }

private:
    std::string text_ = "9";
    ::Color color_{0, 0, 0, 0};
};

struct TweenTest : testing::Test {
    // Comes first, because the references below are taken from it.
    Engine engine;
    Tweens& tweens = engine.tweens;
    SceneObject& owner = engine.scenes.Create("Owner");
    float value = 0;
    std::string trace;

    // Tweens made here read and write the same `value`, so one that begins later starts from what
    // the others have left.
    Tween To(float to, float seconds) { return To(owner, to, seconds); }
    Tween To(const Object& target, float to, float seconds) {
        return tweens.To(
            target, [this] { return value; }, [this](float v) { value = v; }, to, seconds);
    }
    std::function<void()> Note(std::string name) {
        return [this, name] { trace += name + " "; };
    }
    /// Returns the value after each of several frames.
    std::vector<float> Frames(int count, float seconds) {
        std::vector<float> values;
        while (count--) {
            engine.Step(seconds);
            values.push_back(value);
        }
        return values;
    }
};

using testing::ElementsAre;
using testing::FloatEq;
using testing::Pointwise;

TEST_F(TweenTest, EndsExactlyAtItsTarget) {
    value = 5;
    To(0.3f, 0.1f).Delay(0.05f).OnComplete(Note("done"));
    // The start is read when the delay is over, so the first frame shows 1.3 and not 5. Halfway to
    // 0.3 is 0.8.
    value = 1.3f; // before the tween starts
    EXPECT_THAT(Frames(3, 0.05f), Pointwise(FloatEq(), {1.3f, 0.8f, 0.3f}));
    EXPECT_EQ(value, 0.3f); // exactly
    EXPECT_EQ(trace, "done ");
    value = 7;
    EXPECT_THAT(Frames(1, 0.05f), ElementsAre(7)); // the tween no longer changes it
}

TEST_F(TweenTest, EndsOnTimeWithAnyFrameLength) {
    To(1, 1).OnComplete(Note("done"));
    // The sum of a hundred floats of 0.01 may fall just short of 1, which must not cost an extra
    // frame.
    Frames(99, 0.01f);
    EXPECT_EQ(trace, "");
    Frames(1, 0.01f);
    EXPECT_EQ(trace, "done ");
}

TEST_F(TweenTest, FollowsGameTimeByDefault) {
    engine.clock.TimeScale(0);
    To(1, 0.1f);
    EXPECT_THAT(Frames(2, 0.1f), ElementsAre(0, 0));
    tweens.KillAll(engine.scenes.Create("Other")); // not its target
    // The first tween still runs and writes 0 in each frame. This one was started later, so it
    // writes after it and its 1 remains.
    To(1, 0.1f).Unscaled();
    EXPECT_THAT(Frames(1, 0.1f), ElementsAre(1));
}

TEST_F(TweenTest, AKilledTweenKeepsItsValueAndACompletedOneJumpsToTheEnd) {
    struct Case {
        const char* what;
        std::function<void(Tween&, SceneObject&)> end;
        float value;
        std::string trace;
    };
    const Case cases[] = {
        {"kill one", [](Tween& tween, SceneObject&) { tween.Kill(); }, 0.5f, ""},
        {"complete one", [](Tween& tween, SceneObject&) { tween.Complete(); }, 1, "done "},
        {"kill all of a target", [&](Tween&, SceneObject& target) { tweens.KillAll(target); }, 0.5f, ""},
        {"complete all of a target", [&](Tween&, SceneObject& target) { tweens.CompleteAll(target); }, 1, "done "},
        {"the target goes", [](Tween&, SceneObject& target) { target.Destroy(); }, 0.5f, ""},
        {"the owner goes", [](Tween& tween, SceneObject&) { (void)tween.Hold(); }, 0.5f, ""},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        value = 0;
        trace.clear();
        SceneObject& target = engine.scenes.Create("Target");
        Tween tween = To(target, 1, 0.2f).OnComplete(Note("done"));
        Frames(1, 0.1f);
        EXPECT_FLOAT_EQ(tween.Elapsed(), 0.1f);
        c.end(tween, target);
        // Checked before the next frame, as ending a tween must take effect within the call, and
        // again after two more frames, in which nothing may follow.
        EXPECT_EQ(value, c.value);
        EXPECT_EQ(trace, c.trace); // within the call
        EXPECT_FALSE(tween.IsRunning());
        EXPECT_EQ(tween.Elapsed(), 0);
        Frames(2, 0.1f);
        EXPECT_EQ(value, c.value);
        EXPECT_EQ(trace, c.trace);
    }
}

TEST_F(TweenTest, ACallbackMayCompleteAndReplaceItsTween) {
    SceneObject& target = engine.scenes.Create("Target");
    Tween tween = To(target, 1, 0.1f);
    tween.OnComplete([&] {
        trace += "done ";
        // The tween is already over but still in the list, so `CompleteAll` finds it and must not
        // call this callback again.
        tweens.CompleteAll(target);
        // Replaces the handle through which `Complete` is running, which must keep the old tween
        // alive until it returns.
        tween = To(target, 2, 0.1f).OnComplete(Note("next"));
    });
    tween.Complete();
    EXPECT_EQ(trace, "done ");
    EXPECT_THAT(Frames(1, 0.1f), ElementsAre(2));
    EXPECT_EQ(trace, "done next ");
}

TEST_F(TweenTest, RepeatsFromItsStartOrBackAndForth) {
    value = 1;
    To(3, 0.2f).Loops(2);
    EXPECT_THAT(Frames(5, 0.1f), ElementsAre(2, 1, 2, 3, 3)); // at 0.2 s it is at its start again
    Tween blink = To(1, 0.2f).BackAndForth(Tween::Forever);
    EXPECT_THAT(Frames(5, 0.1f), ElementsAre(2, 1, 2, 3, 2));
    // After 0.5 s it is in its third pass, which runs forwards from 3 to 1, so it ends at 1.
    blink.Complete(); // ends with the current pass
    EXPECT_EQ(value, 1);
    EXPECT_THAT(Frames(1, 0.1f), ElementsAre(1));
}

TEST_F(TweenTest, ASequenceRunsItsPartsInOrder) {
    float other = 0;
    // The parts in seconds: the way to 1 from 0 to 0.2, `other` from 0 to 0.4, "both" at 0.4, a
    // pause until 0.5, and the way back to 0 until 0.6, where the sequence ends.
    tweens.Sequence(owner)
        .Append(Note("start"))
        .Append(To(1, 0.2f))
        .Join(tweens.To(
            owner, [&] { return other; }, [&](float v) { other = v; }, 4.f, 0.4f)) // in parallel
        .Append(Note("both"))
        .Wait(0.1f)
        .Append(To(0, 0.1f))
        .Insert(0.3f, Note("inserted"))
        .OnComplete(Note("end"));
    EXPECT_THAT(Frames(4, 0.1f), ElementsAre(0.5f, 1, 1, 1));
    EXPECT_EQ(other, 4);
    EXPECT_EQ(trace, "start inserted both ");
    EXPECT_THAT(Frames(3, 0.1f), ElementsAre(1, 0, 0));
    EXPECT_EQ(trace, "start inserted both end ");
}

TEST_F(TweenTest, ALongFrameSkipsNoPartOfASequence) {
    tweens.Sequence(owner).Append(To(1, 0.05f)).Append(Note("between")).Append(To(3, 0.2f));
    // The first part ends at 0.05 s, which leaves 0.1 s of the second part's 0.2 s: halfway from 1
    // to 3 is 2. From 0 it would be 1.5.
    EXPECT_THAT(Frames(1, 0.15f), ElementsAre(FloatEq(2))); // from 1, not from 0
    EXPECT_EQ(trace, "between ");
}

TEST_F(TweenTest, ALoopedSequenceStartsFromTheCurrentValue) {
    // Only the first pass starts from 9. The second starts from the 0 that the first has left, so
    // 9 never comes back.
    value = 9;
    Tween pulse =
        tweens.Sequence(owner).Append(To(1, 0.1f)).Append(To(0, 0.1f)).Append(Note("beat")).Loops(Tween::Forever);
    EXPECT_THAT(Frames(5, 0.1f), ElementsAre(1, 0, 1, 0, 1));
    EXPECT_EQ(trace, "beat beat ");
    pulse.Kill();
    EXPECT_THAT(Frames(1, 0.1f), ElementsAre(1));
}

TEST_F(TweenTest, ASequenceCanRunBackwardsAndBeEased) {
    tweens.Sequence(owner).Append(To(1, 0.1f)).Append(To(4, 0.1f)).BackAndForth(2);
    // The way back undoes the second part, from 4 to 1, and then the first, from 1 to 0.
    EXPECT_THAT(Frames(4, 0.1f), Pointwise(testing::FloatNear(1e-5f), {1.f, 4.f, 1.f, 0.f}));
    tweens.Sequence(owner).Append(To(8, 0.2f)).Ease(Ease::InCubic);
    // Easing a sequence bends its time: at half time the cube of 0.5 gives 0.125, and an eighth of
    // the way to 8 is 1.
    EXPECT_THAT(Frames(2, 0.1f), ElementsAre(FloatEq(1), 8));
}

TEST_F(TweenTest, CompletingASequenceRunsItsRemainingParts) {
    SceneObject& target = engine.scenes.Create("Target");
    tweens.Sequence(owner)
        .Append(To(target, 1, 1))
        .Append(Note("call"))
        .Wait(2)
        .Append(To(3, 1))
        .OnComplete(Note("end"));
    // No frame has passed, so all parts, the pause and both calls are played within this call.
    tweens.CompleteAll(target); // finds the sequence by the target of one part
    EXPECT_EQ(value, 3);
    EXPECT_EQ(trace, "call end ");
}

TEST_F(TweenTest, ACallbackMayKillItsSequence) {
    Tween sequence;
    // The handle is declared before, so that the callback can reach it. Once killed, the sequence
    // must play neither the next part nor its own end.
    sequence = tweens.Sequence(owner).Append([&] { sequence.Kill(); }).Append(Note("late")).OnComplete(Note("end"));
    Frames(2, 0.1f);
    EXPECT_EQ(trace, "");
}

TEST_F(TweenTest, AThrowingTweenDoesNotStopOthers) {
    LogCapture log;
    // Stands before the good tween in the list, so its exception comes first in the frame. Two
    // frames give only one error, because the tween is ended after the first.
    tweens.To(
        owner, [] { return 0.f; }, [](float) { throw std::runtime_error("[Bad] broke"); }, 1.f, 1);
    To(1, 0.2f);
    EXPECT_THAT(Frames(2, 0.1f), ElementsAre(0.5f, 1));
    EXPECT_EQ(log.Errors(), std::vector<std::string>{"[Bad] broke"});
}

TEST_F(TweenTest, SceneObjectsMoveTurnAndScale) {
    SceneObject& parent = engine.scenes.Create("Parent");
    Transform& transform = engine.scenes.Create("Door", &parent).GetTransform();
    // With the parent at y 5, the goal {2, 5, 0} is {2, 0, 0} below it. The later tween then puts
    // the local y at 4.
    parent.GetTransform().Position({0, 5, 0});
    transform.LocalEulerAngles({0, 350, 0});
    MoveTo(transform, {2, 5, 0}, 0.2f);
    LocalMoveYTo(transform, 4, 0.2f); // comes later, so it decides about y
    LocalRotateTo(transform, Quaternion::Euler(0, 90, 0), 0.2f);
    ScaleTo(transform, {1, 3, 1}, 0.2f);
    engine.Step(0.1f);
    // From 350 to 90 degrees the shorter way is 100 degrees. Half of it leads to 400, which is 40.
    EXPECT_NEAR(transform.LocalEulerAngles().y, 40, 1e-3); // the shorter way, through 0
    EXPECT_EQ(transform.LocalScale(), (Vector3{1, 2, 1}));
    engine.Step(0.1f);
    EXPECT_EQ(transform.LocalPosition(), (Vector3{2, 4, 0}));
}

TEST_F(TweenTest, AnyComponentMayHaveItsPropertiesTweened) {
    auto& label = engine.scenes.Create("Label").Add<Label>();
    ColorTo(label, {1, 0, 0, 0}, 0.2f);
    // The color tween aims at an alpha of 0 and this later one at 1, and the alpha follows the
    // later one.
    FadeTo(label, 1, 0.2f);
    TextTo(label, "10", 0.2f);
    engine.Step(0.1f);
    EXPECT_EQ(label.Color(), (Color{0.5f, 0, 0, 0.5f}));
    // Half of the two characters of "10" is one, and it has replaced the only character of "9".
    EXPECT_EQ(label.Value(), "1");
    engine.Step(0.1f);
    EXPECT_EQ(label.Color(), (Color{1, 0, 0, 1}));
    EXPECT_EQ(label.Value(), "10");
}

TEST_F(TweenTest, PunchedAndShakenObjectsReturnToTheirStart) {
    Transform& transform = engine.scenes.Create("Tree").GetTransform();
    transform.LocalPosition({1, 2, 3});
    transform.LocalRotation(Quaternion::Euler(10, 20, 30));
    transform.LocalScale({0.3f, 1, 1});
    // Read back after setting, so that the end is compared with what the transform really holds.
    Vector3 position = transform.LocalPosition(), scale = transform.LocalScale();
    Quaternion rotation = transform.LocalRotation();
    PunchScale(transform, {0.05f, 0.05f, 0.05f}, 0.5f);
    ShakePosition(transform, 0.5f, 0.2f, 100, 179);
    ShakeRotation(transform, 0.5f, 1.3f);
    float moved = 0, turned = 0, grown = 0;
    // Fifty steps of 0.01 s make 0.5 s, after which each value must be back exactly, not just
    // nearly.
    for (int i = 0; i < 50; i++) {
        engine.Step(0.01f);
        moved = std::max(moved, Distance(transform.LocalPosition(), position));
        turned = std::max(turned, Angle(transform.LocalRotation(), rotation));
        grown = std::max(grown, transform.LocalScale().x - scale.x);
    }
    // The lower limits show that something moved at all, the upper ones that it stayed within
    // bounds.
    EXPECT_TRUE(moved > 0.1f && moved <= 0.2f) << moved;
    EXPECT_TRUE(turned > 0.6f && turned <= 2.6f) << turned;
    EXPECT_TRUE(grown > 0.04f && grown <= 0.05f) << grown;
    EXPECT_EQ(transform.LocalPosition(), position);
    EXPECT_EQ(transform.LocalRotation(), rotation);
    EXPECT_EQ(transform.LocalScale(), scale);
}

TEST_F(TweenTest, TextsChangeLetterByLetter) {
    // 0.4 of five characters is two: "+1" from the new text, then "00", which is the old one
    // without its first two.
    EXPECT_EQ(Blend("1000", std::string("+1001"), 0.4f), "+100");
    // Four of five characters, though the letters ü and ß take two bytes each. A count of bytes
    // would cut elsewhere.
    EXPECT_EQ(Blend("", std::string("Grüße"), 0.8f), "Grüß");
    std::string from = "<size=9>abcd</size>", to = "1<color=#F00>23</color>4";
    // Tags do not count, so half of the four characters is two. The color tag is closed after the
    // 2, and the size tag is opened again before the rest of the old text.
    EXPECT_EQ(Blend(from, to, 0.5f), "1<color=#F00>2</color><size=9>cd</size>");
    EXPECT_EQ(Blend(from, to, 0), from);
    EXPECT_EQ(Blend(from, to, 1), to);
}

} // namespace
