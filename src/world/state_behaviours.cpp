/*
 * Lets animator states act on the game and on their own parameters. The callback behaviours report
 * a moment within a state and the start of the way out of it, each once per entry. The others
 * write to the animator on entering or leaving: some reset the flag that led to the state, and
 * some draw a random number that can select an animation. All the random ones share one generator.
 */
#include "world/state_behaviours.h"

#include "engine/engine.h"
#include "engine/math/random.h"
#include "world/animation_keys.h"

void ACallbackStateMachine::OnStateEnter(Animator&, const AnimatorStateInfo&, int) {
    // Rearms both reports, so a state that is entered again sends them again.
    waitsForTrigger_ = waitsForTransition_ = true;
}

void ACallbackStateMachine::OnStateUpdate(Animator& animator, const AnimatorStateInfo& state, int layer) {
    // With eventTime 0.5 and a frame of 0.02, the first update at 0.52 or later sends the report.
    if (waitsForTrigger_ && state.normalizedTime >= eventTime + animator.GetEngine().clock.DeltaTime()) {
        // The flag is cleared before the report, so an update caused by a subscriber can't send it
        // a second time.
        waitsForTrigger_ = false;
        trigger_.Next();
    }
    // A transition back into the same state doesn't count as leaving. This check doesn't wait for
    // the trigger, so a state left early can report its exit alone.
    if (waitsForTransition_ && animator.IsInTransition(layer) && animator.NextState(layer).fullPath != state.fullPath) {
        waitsForTransition_ = false;
        exitTransition_.Next();
    }
}

REGISTER_STATE_BEHAVIOUR(UseToolCallbackStateMachine)
REGISTER_STATE_BEHAVIOUR(AttackCallbackStateMachine)
REGISTER_STATE_BEHAVIOUR(ClimbCallbackStateMachine)
REGISTER_STATE_BEHAVIOUR(WakeCallbackStateMachine)
REGISTER_STATE_BEHAVIOUR(ImpactCallbackStateMachine)

namespace {

/// Resets the parameter that started the state.
template <const int& Key>
struct AEnterStateMachine : StateBehaviour {
    // Key is a reference, so its value is read on entry and needn't be known at compile time.
    void OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) override { animator.SetBool(Key, false); }
};
template <const int& Key>
struct AExitStateMachine : StateBehaviour {
    // Unlike the variant above, this leaves the parameter set for as long as the state lasts.
    void OnStateExit(Animator& animator, const AnimatorStateInfo&, int) override { animator.SetBool(Key, false); }
};

struct ClimbEnterStateMachine final : AEnterStateMachine<AnimationKeys::Climbing> {};
REGISTER_STATE_BEHAVIOUR(ClimbEnterStateMachine)
struct ClimbOnEnterStateMachine final : AEnterStateMachine<AnimationKeys::ClimbingOn> {};
REGISTER_STATE_BEHAVIOUR(ClimbOnEnterStateMachine)
struct AttackExitStateMachine final : AExitStateMachine<AnimationKeys::Attack> {};
REGISTER_STATE_BEHAVIOUR(AttackExitStateMachine)
struct ImpactExitStateMachine final : AExitStateMachine<ZombieAnimationKeys::Impact> {};
REGISTER_STATE_BEHAVIOUR(ImpactExitStateMachine)

/// Returns a generator with the same numbers in every run, so that a scripted scene always looks alike.
IRandomProvider& Chance() {
    // Seeded once, at the first use. The behaviours draw from one sequence, so an additional draw
    // shifts the numbers that all later ones get.
    static SystemRandomProvider chance = [] {
        SystemRandomProvider seeded;
        seeded.Seed(1);
        return seeded;
    }();
    return chance;
}

/// Picks one of several animations for a state.
struct ARandomStateMachine : StateBehaviour {
    int statesCount = 0;
    DERIVED_FIELDS(ARandomStateMachine, StateBehaviour, statesCount)

    virtual int StateKey() const = 0;
    void OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) override {
        // With no states to choose from, the parameter keeps its value and no number is drawn.
        if (statesCount > 0) animator.SetInteger(StateKey(), Chance().Range(0, statesCount));
    }
};
struct AttackRandomStateMachine final : ARandomStateMachine {
    int StateKey() const override { return ZombieAnimationKeys::AttackState; }
};
REGISTER_STATE_BEHAVIOUR(AttackRandomStateMachine)

struct ImpactRandomStateMachine final : ARandomStateMachine {
    int StateKey() const override { return ZombieAnimationKeys::ImpactState; }
};
REGISTER_STATE_BEHAVIOUR(ImpactRandomStateMachine)

struct DieRandomStateMachine final : ARandomStateMachine {
    int StateKey() const override { return ZombieAnimationKeys::DieState; }
};
REGISTER_STATE_BEHAVIOUR(DieRandomStateMachine)

struct RandomStateMachine final : ARandomStateMachine {
    // The parameter's name comes from the data, so it is hashed at each entry instead of using a
    // fixed key.
    std::string animatorKey;
    DERIVED_FIELDS(RandomStateMachine, ARandomStateMachine, animatorKey)
    int StateKey() const override { return Animator::Hash(animatorKey); }
};
REGISTER_STATE_BEHAVIOUR(RandomStateMachine)

struct RandomFloatStateMachine final : StateBehaviour {
    std::string floatParamName;
    DERIVED_FIELDS(RandomFloatStateMachine, StateBehaviour, floatParamName)
    void OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) override {
        animator.SetFloat(Animator::Hash(floatParamName), Chance().Value());
    }
};
REGISTER_STATE_BEHAVIOUR(RandomFloatStateMachine)

} // namespace
