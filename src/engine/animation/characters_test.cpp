// Plays the animators of the game's characters. The state behaviours here replace those of the game.
#include "engine/animation/animator.h"
#include "engine/engine.h"
#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

// The behaviours are built by the animator from its file, so they report here rather than to the
// fixture.
std::string calls;

// Reports once per entry into its state, when `normalizedTime` reaches `eventTime` plus the length
// of a frame: at 0.5 and 30 frames a second, about 0.533. The time runs on past 1, so without
// `waits` a lasting state would report again in each further update. The exit is reported whether
// or not the call was made.
struct Callback : StateBehaviour {
    float eventTime = 0;
    DERIVED_FIELDS(Callback, StateBehaviour, eventTime)
    bool waits = false;
    const char* name;
    explicit Callback(const char* name) : name(name) {}
    void OnStateEnter(Animator&, const AnimatorStateInfo&, int) override { waits = true; }
    void OnStateUpdate(Animator& animator, const AnimatorStateInfo& state, int) override {
        if (!waits || state.normalizedTime < eventTime + animator.GetEngine().clock.DeltaTime()) return;
        waits = false;
        calls += std::string(name) + "! ";
    }
    void OnStateExit(Animator&, const AnimatorStateInfo&, int) override { calls += std::string("-") + name + " "; }
};
struct AttackCallbackStateMachine : Callback {
    AttackCallbackStateMachine() : Callback("attack") {}
};
// Animator files refer to behaviours by class name, and an unknown name makes loading fail, so
// these names have to match those in the game's files.
REGISTER_STATE_BEHAVIOUR(AttackCallbackStateMachine)

struct UseToolCallbackStateMachine : Callback {
    UseToolCallbackStateMachine() : Callback("tool") {}
};
REGISTER_STATE_BEHAVIOUR(UseToolCallbackStateMachine)

struct ClimbCallbackStateMachine : Callback {
    ClimbCallbackStateMachine() : Callback("climb") {}
};
REGISTER_STATE_BEHAVIOUR(ClimbCallbackStateMachine)

struct WakeCallbackStateMachine : Callback {
    WakeCallbackStateMachine() : Callback("wake") {}
};
REGISTER_STATE_BEHAVIOUR(WakeCallbackStateMachine)

struct ClimbEnterStateMachine : StateBehaviour {
    void OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) override {
        // Takes back a request that the player's test sets once and does not clear itself.
        animator.SetBool(Animator::Hash("Climbing"), false);
    }
};
REGISTER_STATE_BEHAVIOUR(ClimbEnterStateMachine)

struct ClimbOnEnterStateMachine : StateBehaviour {
    void OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) override {
        animator.SetBool(Animator::Hash("ClimbingOn"), false);
    }
};
REGISTER_STATE_BEHAVIOUR(ClimbOnEnterStateMachine)

struct AttackExitStateMachine : StateBehaviour {
    void OnStateExit(Animator& animator, const AnimatorStateInfo&, int) override {
        // Cleared on leaving, not on entering, so this hook leaves the parameter set while the
        // attack plays. The enemy test sets it once and relies on this to see a single strike.
        animator.SetBool(Animator::Hash("Attack"), false);
    }
};
REGISTER_STATE_BEHAVIOUR(AttackExitStateMachine)

struct ImpactExitStateMachine : StateBehaviour {
    void OnStateExit(Animator& animator, const AnimatorStateInfo&, int) override {
        animator.SetBool(Animator::Hash("Impact"), false);
    }
};
REGISTER_STATE_BEHAVIOUR(ImpactExitStateMachine)

struct Variant : StateBehaviour {
    int statesCount = 0;
    DERIVED_FIELDS(Variant, StateBehaviour, statesCount)
    const char* parameter;
    explicit Variant(const char* parameter) : parameter(parameter) {}
    void OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) override {
        animator.SetInteger(Animator::Hash(parameter), picksFirst ? 0 : statesCount - 1);
    }
    // Shared by all variants and kept between tests, so a test that changes it sets it back to
    // false.
    static inline bool picksFirst = false;
};
struct AttackRandomStateMachine : Variant {
    AttackRandomStateMachine() : Variant("AttackState") {}
};
REGISTER_STATE_BEHAVIOUR(AttackRandomStateMachine)

struct ImpactRandomStateMachine : Variant {
    ImpactRandomStateMachine() : Variant("ImpactState") {}
};
REGISTER_STATE_BEHAVIOUR(ImpactRandomStateMachine)

struct DieRandomStateMachine : Variant {
    DieRandomStateMachine() : Variant("DieState") {}
};
REGISTER_STATE_BEHAVIOUR(DieRandomStateMachine)

struct Feet : Component, IClipEventReceiver {
    // An event that finds no receiver leaves a message in the log, and the fixture fails on those,
    // so both names have to be accepted here.
    bool OnClipEvent(std::string_view method, int) override {
        return method == "PlayFootstep" || method == "PlayClimb";
    }
};

struct CharacterAnimatorsTest : testing::Test {
    Engine engine;
    LogCapture log;
    Animator* animator = nullptr;

    // May be called again in a test: `calls` is emptied and `animator` points to the new model,
    // but the old one is not removed here.
    void Make(const char* controller) {
        calls.clear();
        SceneObject& model = engine.scenes.Create("Model");
        engine.scenes.Instantiate("characters/skeleton", {.parent = &model});
        model.Add<Feet>();
        animator = &model.Add<Animator>();
        animator->Controller(controller);
    }
    // Rounds up to whole frames: 0.03 gives 0.9, hence one frame of 1/30 second, and 0.5 gives 15.
    // Loops over 0.03 thus look at each frame.
    void Seconds(float seconds) {
        for (int i = 0; i < seconds * 30; i++) engine.Step(1 / 30.f);
    }
    // Whole numbers go through `SetInteger`, even for switches such as Attack; 0.75 goes through
    // `SetFloat`. Tests that run through a list of speeds call `SetFloat` directly.
    void Set(const char* parameter, float value) {
        if (value == static_cast<int>(value)) animator->SetInteger(Animator::Hash(parameter), static_cast<int>(value));
        else animator->SetFloat(Animator::Hash(parameter), value);
    }
    // During a transition the current state is still the old one, so this turns true only when the
    // transition to `state` has ended.
    bool Is(const char* state) { return animator->CurrentState(0).id == Animator::Hash(state); }
    Vector3 Place(EBone bone) { return animator->Bone(bone)->Position(); }
    std::string Take() { return std::exchange(calls, {}); }
    // A message logged at any point of a test fails it here. The first one is read only if the
    // check fails, when there is one.
    ~CharacterAnimatorsTest() override { EXPECT_TRUE(log.Messages().empty()) << log.Messages()[0].text; }
};

TEST_F(CharacterAnimatorsTest, ThePlayersAnimationsFollowTheParameters) {
    Make("player");
    Seconds(0.1f);
    EXPECT_NEAR(Place(EBone::Head).y, 1.61f, 0.03f);
    EXPECT_NEAR(Place(EBone::LeftFoot).y, 0.07f, 0.01f);

    Set("Y", 1); // running
    float reach = 0;
    // The foot swings, so a single frame could catch it behind the body; the furthest point within
    // a second counts.
    for (int i = 0; i < 30; i++) {
        Seconds(0.03f);
        reach = std::max(reach, Place(EBone::LeftFoot).z);
    }
    EXPECT_GT(reach, 0.3f);
    Set("Y", 0);

    Set("Attack", 1);
    Seconds(0.4f);
    EXPECT_EQ(Take(), "attack! ");
    Set("Attack", 0);
    Seconds(0.3f);
    EXPECT_EQ(Take(), "-attack ");
    Set("UseTool", 1);
    Seconds(0.5f);
    EXPECT_EQ(Take(), "tool! ");
    Set("UseTool", 0);
    Seconds(0.5f);
    // Drops what the end of the tool reports, so that the next check sees only the climb.
    Take();

    Set("Climbing", 1);
    Set("ClimbSpeed", 1);
    Seconds(0.5f);
    EXPECT_TRUE(Is("Climb"));
    EXPECT_GT(std::max(Place(EBone::LeftHand).y, Place(EBone::RightHand).y), 1.7f);
    Set("ClimbingOn", 1);
    Seconds(1.1f);
    EXPECT_TRUE(Is("ClimbOn"));
    Seconds(0.4f);
    EXPECT_TRUE(Is("Move"));
    EXPECT_EQ(Take(), "climb! -climb ");

    Set("IsSwim", 1);
    Set("SwimSpeed", 1);
    Seconds(1);
    EXPECT_GT(Place(EBone::Head).z - Place(EBone::LeftFoot).z, 0.8f); // the character lies in the water
    Set("Dead", 1);
    Seconds(1.5f);
    EXPECT_TRUE(Is("Dead"));
    EXPECT_LT(Place(EBone::Head).y, 0.35f);
}

TEST_F(CharacterAnimatorsTest, EnemyAnimationsFollowTheParameters) {
    Make("zombie");
    Set("Walk", 1);
    Set("Speed", 0.75f);
    Seconds(0.5f);
    EXPECT_TRUE(Is("Walk"));
    Set("AttackType", 1);
    Set("Attack", 1);
    Seconds(0.9f);
    EXPECT_EQ(Take(), "attack! ");
    Seconds(1);
    EXPECT_EQ(Take(), "-attack ");
    EXPECT_TRUE(Is("Walk")); // and it does not strike again by itself
    Set("Impact", 1);
    Seconds(0.3f);
    EXPECT_TRUE(Is("ImpactSide"));
    Seconds(1);
    EXPECT_TRUE(Is("Walk"));
    Set("Die", 1);
    Seconds(1.6f);
    EXPECT_TRUE(Is("DieFront"));
    EXPECT_LT(Place(EBone::Head).y, 0.35f);
    Set("Die", 0);
    Seconds(2.6f);
    EXPECT_EQ(Take(), "wake! -wake ");
    EXPECT_GT(Place(EBone::Head).y, 1.4f);

    Make("tutorial_zombie");
    Set("Agonize", 1);
    Seconds(0.5f);
    EXPECT_TRUE(Is("Agonize"));
    Set("Die", 1);
    // Checks along the way, since the final pose would not show that the enemy had stood up in
    // between.
    for (int i = 0; i < 15; i++) {
        Seconds(0.1f);
        ASSERT_LT(Place(EBone::Head).y, 0.6f) << "an enemy on the ground gets up to die";
    }
}

TEST_F(CharacterAnimatorsTest, ASwimmersLegsKickAlternately) {
    Make("player");
    Set("IsSwim", 1);
    Set("SwimSpeed", 1);
    Seconds(1);
    float apart = 0;
    for (int i = 0; i < 40; i++) {
        Seconds(0.03f);
        // A swimmer lies flat, so a kick moves a foot up or down. Legs that kicked together would
        // keep this near 0.
        apart = std::max(apart, std::abs(Place(EBone::LeftFoot).y - Place(EBone::RightFoot).y));
    }
    EXPECT_GT(apart, 0.3f);
}

/// This way, a player who sneaks can see whether an enemy has noticed them.
TEST_F(CharacterAnimatorsTest, OnlyHuntingEnemiesReachOutTheirArms) {
    Make("zombie");
    Set("Walk", 1);
    for (float speed : {0.7f, 1.7f})
        for (bool hunts : {false, true}) {
            Set("Hunts", hunts);
            animator->SetFloat(Animator::Hash("Speed"), speed);
            Seconds(1);
            // Measured from the spine, so that a body that leans or moves forwards does not count
            // as reaching.
            float ahead = std::max(Place(EBone::LeftHand).z, Place(EBone::RightHand).z) - Place(EBone::Spine).z;
            EXPECT_EQ(ahead > 0.45f, hunts) << speed << ": " << ahead;
        }
}

/// The other hand reaches forwards close to the ground.
TEST_F(CharacterAnimatorsTest, ACrawlerKeepsOneHandOnTheGround) {
    Make("crawler");
    for (float speed : {0.f, 0.45f, 0.8f, 1.6f}) {
        Set("Walk", speed > 0);
        animator->SetFloat(Animator::Hash("Speed"), speed);
        Seconds(1);
        for (int i = 0; i < 50; i++) {
            Seconds(0.03f);
            float left = Place(EBone::LeftHand).y, right = Place(EBone::RightHand).y;
            // The lower hand has to be near the ground in each of the 50 frames; which hand it is
            // may change.
            ASSERT_LT(std::min(left, right), 0.13f) << speed;
            ASSERT_LT(std::max(left, right), 0.25f) << speed;
        }
    }
}

TEST_F(CharacterAnimatorsTest, AnEnemyKeepsItsArmsDownWhenHit) {
    for (const char* kind : {"zombie", "crawler"})
        for (bool isFirst : {true, false}) {
            Make(kind);
            Set("Walk", 1);
            Set("Speed", 0.75f);
            Seconds(1);
            Variant::picksFirst = isFirst;
            Set("Impact", 1);
            for (int i = 0; i < 15; i++) {
                Seconds(0.03f);
                Vector3 left = Place(EBone::LeftHand), right = Place(EBone::RightHand);
                EXPECT_LT(std::abs(left.x - right.x), 1.15f) << kind << ", " << i;
            }
        }
    Variant::picksFirst = false;
}

TEST_F(CharacterAnimatorsTest, AnEnemyKilledWhileGettingUpFallsBackTheSameWay) {
    for (auto [kind, isFirst] : {std::pair{"zombie", true}, {"zombie", false}, {"crawler", true}, {"crawler", false}}) {
        Make(kind);
        Variant::picksFirst = isFirst;
        Set("Die", 1);
        Seconds(1.6f);
        auto belly = [&] { return animator->Bone(EBone::Hips)->Forward().y; }; // 1: on the back
        float lies = belly();
        Set("Die", 0);
        Seconds(0.5f);
        // Half a second after the enemy begins to wake. From here the head may rise by no more
        // than 0.3, so the enemy cannot stand up first and then die.
        float height = Place(EBone::Head).y;
        Set("Die", 1);
        for (int i = 0; i < 15; i++) {
            Seconds(0.1f);
            ASSERT_LT(Place(EBone::Head).y, height + 0.3f) << kind;
        }
        EXPECT_LT(Place(EBone::Head).y, 0.45f) << kind;
        // A fall onto the other side would turn the value from 1 to about -1, a difference of 2
        // against the permitted 0.2.
        EXPECT_NEAR(belly(), lies, 0.2f) << kind;
    }
    Variant::picksFirst = false;
}

} // namespace
