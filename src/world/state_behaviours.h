// Animator states that report back to the rules of play.
#pragma once

#include "engine/animation/animator.h"
#include "engine/streams/stream.h"

/// Reports three moments of its state: `eventTime` is reached, the transition to another state begins, and the state is
/// left.
class ACallbackStateMachine : public StateBehaviour {
public:
    float eventTime = 0; // 1 is the length of the clip

    const Stream<>& Trigger() const { return trigger_; }
    const Stream<>& ExitTransition() const { return exitTransition_; }
    const Stream<>& Exit() const { return exit_; }

    void OnStateEnter(Animator& animator, const AnimatorStateInfo& state, int layer) override;
    void OnStateUpdate(Animator& animator, const AnimatorStateInfo& state, int layer) override;
    void OnStateExit(Animator&, const AnimatorStateInfo&, int) override { exit_.Next(); }

    DERIVED_FIELDS(ACallbackStateMachine, StateBehaviour, eventTime)

private:
    Subject<> trigger_, exitTransition_, exit_;
    bool waitsForTrigger_ = false, waitsForTransition_ = false;
};

class UseToolCallbackStateMachine final : public ACallbackStateMachine {};
class AttackCallbackStateMachine final : public ACallbackStateMachine {};
class ClimbCallbackStateMachine final : public ACallbackStateMachine {};
class WakeCallbackStateMachine final : public ACallbackStateMachine {};
class ImpactCallbackStateMachine final : public ACallbackStateMachine {};
