/*
 * Plays small controllers, written as JSON into a temporary folder, in a real engine and checks
 * which states, poses, events and messages result. The fixture writes a shared file of clips
 * before it starts the engine; `Make` then writes a controller, builds a model with a few bones
 * and gives it an animator. `Witness` and `Ears` append state hooks and clip events to one string,
 * so a test can compare their order as text. Time passes only in `Frames`, so the expected numbers
 * follow from the count of steps.
 */
#include "engine/animation/animator_data.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "engine/physics/collider.h"

#include <gtest/gtest.h>

namespace {

// A global, since the animator itself creates the behaviours from the controller's JSON and a test
// cannot hand them a recorder.
std::string trace;

/// Records the hooks of a state.
struct Witness final : StateBehaviour {
    std::string name;
    DERIVED_FIELDS(Witness, StateBehaviour, name)
    void OnStateEnter(Animator&, const AnimatorStateInfo&, int) override { trace += "+" + name + " "; }
    // Writes "a0.6> " for a state that is being left and "b0.1 " for the one being entered. The
    // mark relies on `NextState` giving the present state when no transition runs.
    void OnStateUpdate(Animator& animator, const AnimatorStateInfo& state, int layer) override {
        trace += name + Format("{0:F1}", state.normalizedTime);
        trace += animator.NextState(layer).fullPath != state.fullPath ? "> " : " ";
    }
    void OnStateExit(Animator&, const AnimatorStateInfo&, int) override { trace += "-" + name + " "; }
};
REGISTER_STATE_BEHAVIOUR(Witness)

struct Ears : Component, IClipEventReceiver {
    bool OnClipEvent(std::string_view method, int value) override {
        trace += Format("{0}({1}) ", method, value);
        return method == "Step";
    }
};

struct AnimatorTest : testing::Test {
    TemporaryFolder folder;
    std::optional<Engine> engine;

    AnimatorTest() {
        trace.clear();
        File("animators/clips/clips", R"({
            "walk": {"length": 1, "loop": true, "bones": {"LeftUpperArm": [[0, -30], [0.5, 30], [1, -30]]}, "events": [[0.25, "Step", 1], [0.75, "Step", 2]]},
            "wave": {"length": 1, "bones": {"LeftUpperArm": [[0, -90]], "Head": [[0, 0, 40]]}},
            "nod": {"length": 2, "steps": true, "bones": {"LeftFoot": [[0, 10, 20], [0.5, 0], [1, 10, 20]]}}
        })");
        engine.emplace(folder.Path());
    }
    void File(std::string_view path, std::string_view text) { folder.Write(Resources::FileOf(path), text); }
    // Only these four bones get objects, so `Bone` is null for the others.
    Animator& Make(std::string_view controller) {
        File("animators/test", controller);
        SceneObject& object = engine->scenes.Create("Model");
        for (const char* bone : {"Head", "LeftUpperArm", "LeftFoot", "RightFoot"}) object.AddChild(bone);
        auto& animator = object.Add<Animator>();
        animator.Controller("test");
        return animator;
    }
    void Frames(int count, float seconds = 0.1f) {
        while (count--) engine->Step(seconds);
    }
    std::string Take() { return std::exchange(trace, {}); }
};

constexpr int layer = 0;

// At 0.1 seconds a frame, A with its length of 0.5 advances by 0.2 and B with its length of 1 by
// 0.1.
TEST_F(AnimatorTest, TheOldStateIsUpdatedUntilTheTransitionEnds) {
    Animator& animator = Make(R"({
        "parameters": {"Go": "trigger", "Speed": 0.5},
        "layers": [{"name": "Base", "start": "A", "states": {
            "A": {"length": 0.5, "behaviours": {"Witness": {"name": "a"}}, "next": [{"to": "B", "when": ["Go", "Speed > 1"], "time": 0.2}]},
            "B": {"length": 1, "behaviours": {"Witness": {"name": "b"}}, "next": [{"to": "A", "after": 0.3, "time": 0}]}}}]})");
    EXPECT_EQ(animator.GetBehaviours<Witness>().size(), 2u);
    Frames(1);
    EXPECT_EQ(Take(), "+a a0.2 ");
    int go = Animator::Hash("Go");
    // The trigger alone is not enough, as Speed is still 0.5. It stays set and waits until the
    // other condition holds too.
    animator.SetTrigger(go);
    Frames(1);
    EXPECT_EQ(Take(), "a0.4 ");
    animator.SetFloat(Animator::Hash("Speed"), 1.5f);
    Frames(1);
    // The transition of 0.2 seconds takes two frames. In both, the old state is updated before the
    // new one, and its exit hook runs at the end of the second.
    EXPECT_EQ(Take(), "+b a0.6> b0.1 ");
    EXPECT_TRUE(animator.IsInTransition(layer));
    EXPECT_FALSE(animator.GetBool(go));
    EXPECT_EQ(animator.CurrentState(layer).id, Animator::Hash("A"));
    EXPECT_EQ(animator.NextState(layer).fullPath, Animator::Hash("Base.B"));
    Frames(1);
    EXPECT_EQ(Take(), "a0.8> b0.2 -a ");
    Frames(1);
    EXPECT_EQ(Take(), "b0.3 ");
    // B reached 0.3 in the last frame, so `after` is met now. Even with a time of 0, the old state
    // gets one more update before its exit.
    Frames(1);
    EXPECT_EQ(Take(), "+a b0.4> a0.2 -b ");
    // 0.2 + 10 * 0.2 = 2.2. Speed is still above 1, so A stays only because the transition has
    // reset the trigger.
    Frames(10);
    EXPECT_NEAR(animator.CurrentState(layer).normalizedTime, 2.2f, 1e-3f); // goes on past 1
    Take();
    animator.Enabled(false);
    Frames(5);
    EXPECT_EQ(Take(), "");
    animator.Enabled(true);
    Frames(1);
    EXPECT_EQ(Take(), "a2.4 ");
}

TEST_F(AnimatorTest, ATransitionFromAnyStateSkipsExcludedStates) {
    Animator& animator = Make(R"({
        "parameters": {"Die": false, "Kind": 0},
        "layers": [{"name": "Base", "start": "A",
            "any": [{"to": "Choose", "when": ["Die"], "time": 0, "except": ["Dead"]}],
            "states": {"A": {}, "Choose": {"next": [{"to": "Dead", "when": ["Kind = 2"], "time": 0}]}, "Dead": {"next": [{"to": "A", "when": ["!Die"]}]}}}]})");
    auto state = [&] { return animator.CurrentState(layer).id; };
    animator.SetBool(Animator::Hash("Die"), true);
    // Choose stays although Die still holds: Kind is 0, and `any` does not apply to its own
    // target.
    Frames(3);
    EXPECT_EQ(state(), Animator::Hash("Choose"));
    animator.SetInteger(Animator::Hash("Kind"), 2);
    // Without the exception, Die would lead from Dead back to Choose and on to Dead again.
    Frames(3);
    EXPECT_EQ(state(), Animator::Hash("Dead"));
    animator.SetBool(Animator::Hash("Die"), false);
    Frames(3);
    EXPECT_EQ(state(), Animator::Hash("A"));
    EXPECT_EQ(animator.Parameters()[1].type, ParameterType::Int);
    animator.SetBool(Animator::Hash("Die"), true);
    // One frame leads from A through Choose to Dead, since both transitions take no time and Kind
    // is still 2.
    Frames(1);
    EXPECT_EQ(state(), Animator::Hash("Dead")) << "a state that only chooses another one is visible";
}

/// Otherwise a runner who stops to strike would seem to limp for one frame.
TEST_F(AnimatorTest, AStateThatFadesOutKeepsItsBlend) {
    Animator& animator = Make(R"({"clips": "clips", "parameters": {"Speed": 1.0, "Stop": false},
        "layers": [{"name": "Base", "start": "Go", "states": {
            "Go": {"by": ["Speed"], "blend": [["walk", [0, 0]], ["wave", [1, 0]]], "next": [{"to": "Stay", "when": ["Stop"], "time": 0.5}]},
            "Stay": {"clip": "wave"}}}]})");
    animator.GetObject().Add<Ears>();
    Frames(2);
    // Speed 1 plays only "wave", which turns the head by 40 degrees; Speed 0 would play only
    // "walk", which leaves the head alone. If the new value reached Go while it fades out, the
    // head would sink back.
    animator.SetFloat(Animator::Hash("Speed"), 0);
    animator.SetBool(Animator::Hash("Stop"), true);
    for (int i = 0; i < 8; i++) {
        Frames(1);
        EXPECT_NEAR(Angle(animator.Bone(EBone::Head)->LocalRotation(), {}), 40, 0.1f) << i;
    }
}

TEST_F(AnimatorTest, ClipsCallMethodsByName) {
    Animator& animator = Make(R"({"clips": "clips", "parameters": {"Speed": 1.0},
        "layers": [{"name": "Base", "start": "A", "states": {"A": {"clip": "walk", "speedBy": "Speed"}}}]})");
    animator.GetObject().Add<Ears>();
    // Three laps of a clip of one second, with a step at 0.25 and at 0.75 in each.
    Frames(30);
    EXPECT_EQ(Take(), "Step(1) Step(2) Step(1) Step(2) Step(1) Step(2) ");
    animator.SetFloat(Animator::Hash("Speed"), -1); // down the ladder
    // Played backwards, the lap passes 0.75 before 0.25.
    Frames(10);
    EXPECT_EQ(Take(), "Step(2) Step(1) ");

    LogCapture log;
    animator.GetObject().Get<Ears>()->Destroy();
    // Two laps pass four events, but the lack of a receiver is reported once.
    Frames(20);
    EXPECT_EQ(log.Messages().size(), 1u);
    EXPECT_TRUE(log.Has("\"Step\""));
    animator.SetBool(Animator::Hash("Fly"), true);
    EXPECT_TRUE(log.Has("has no parameter \"Fly\""));
}

TEST_F(AnimatorTest, LayersMoveBonesByWeight) {
    Animator& animator = Make(R"({"clips": "clips", "layers": [
        {"name": "Base", "start": "A", "states": {"A": {"clip": "walk"}}},
        {"name": "Feet", "start": "A", "states": {"A": {"clip": "nod"}}},
        {"name": "Top", "weight": 0, "start": "A", "states": {"A": {"clip": "wave"}}}]})");
    animator.GetObject().Add<Ears>();
    SceneObject& arm = *animator.GetObject().Find("LeftUpperArm");
    auto& hand = arm.AddChild("HitBox").Add<SphereCollider>();
    hand.Center({0, -0.5f, 0});
    auto turn = [&](const char* bone) {
        Vector3 e = animator.GetObject().Find(bone)->GetTransform().LocalEulerAngles();
        return Vector3{DeltaAngle(0, e.x), DeltaAngle(0, e.y), DeltaAngle(0, e.z)};
    };
    // After half a second "walk" is at its middle key, 30. The right foot has no keys and reads
    // those of the left at three quarters of the clip, halfway between two keys as well.
    Frames(5);
    EXPECT_NEAR(turn("LeftUpperArm").x, 30, 0.01f);
    // After a quarter of the clip, both feet are in the same pose, mirrored.
    EXPECT_LT(Distance(turn("LeftFoot"), turn("RightFoot") * Vector3{1, -1, -1}), 0.01f);
    EXPECT_EQ(animator.LayerIndex("Top"), 2);
    EXPECT_EQ(animator.LayerIndex("Tip"), -1);
    animator.LayerWeight(2, 0.5f);
    Frames(10);
    // After 1.5 seconds "walk" is at 30 again. Halfway from there to -90 is -30, and half of the
    // head's 40 is 20, as no layer below turns the head.
    EXPECT_NEAR(turn("LeftUpperArm").x, -30, 0.01f);
    EXPECT_NEAR(turn("Head").y, 20, 0.01f);
    animator.LayerWeight(2, 1);
    Frames(1);
    EXPECT_NEAR(turn("LeftUpperArm").x, -90, 0.01f);
    RaycastHit hit; // the arm points forwards, and its hitbox moves with it
    // Turned by -90 degrees, the centre (0, -0.5, 0) comes to lie at (0, 0, 0.5), right under the
    // ray.
    ASSERT_TRUE(engine->physics.Raycast({0, 2, 0.5f}, {0, -1, 0}, hit));
    EXPECT_EQ(hit.object->Name(), "HitBox");
    EXPECT_EQ(animator.Bone(EBone::LeftUpperArm), &arm.GetTransform());
    EXPECT_EQ(animator.Bone(EBone::LeftHand), nullptr);
}

// Errors found while reading the JSON give the line and the path of the value; those found
// afterwards name the layer and the state.
TEST_F(AnimatorTest, ErrorsInAnimatorFilesSayWhatIsWrong) {
    struct {
        const char* text;
        const char* error;
    } cases[] = {
        {R"({"layers": [{"name": "Base", "start": "A"}]})", R"(animators/test.json: Base: there is no state "A")"},
        {R"({"layers": [{"name": "Base", "start": "A", "states": {"A": {"next": [{"to": "A", "when": ["Jmp"]}]}}}]})",
         R"(animators/test.json: Base.A: there is no parameter "Jmp")"},
        {R"({"clips": "clips", "layers": [{"name": "Base", "start": "A", "states": {"A": {"clip": "fly"}}}]})",
         R"(animators/test.json: Base.A: there is no clip "fly")"},
        {R"({"layers": [{"name": "Base", "start": "A", "states": {"A": {"behaviours": {"Witnes": {}}}}}]})",
         R"(animators/test.json:1: layers[0].states["A"].behaviours.Witnes: there is no state behaviour "Witnes"; did you mean "Witness"?)"},
    };
    for (auto& c : cases) {
        File("animators/test", c.text);
        try {
            Engine(folder.Path()).animators.Load("test");
            ADD_FAILURE() << c.error;
        } catch (const DataError& e) {
            EXPECT_STREQ(e.what(), c.error);
        }
    }
}

} // namespace
