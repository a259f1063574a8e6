// Behaviour tree tasks that this game adds to those of the engine, and how to put them into a tree.
#pragma once

#include "engine/math/math.h"
#include "engine/tree/tree_builder.h"

struct IRandomProvider;
struct ITimeProvider;

/// Begins with the first task again in each turn, and goes on to the next task as long as tasks end with `next`. So
/// conditions are checked in every turn, even while a later task is running.
template <ETaskStatus next>
class EachTurnAnew final : public TreeParent {
protected:
    ETaskStatus OnUpdate() override {
        for (size_t i = 0; i < Children().size(); i++) {
            if (i < ChildIndex()) Children()[i]->Reset();
            ETaskStatus status = Children()[i]->Tick();
            if (status == next) continue;
            if (status != ETaskStatus::Failure) ChildIndex(i);
            return status;
        }
        return next;
    }
};
/// Runs all tasks, one after another.
using Repeater = EachTurnAnew<ETaskStatus::Success>;
/// Runs the first task that does not fail.
using SelectorRepeater = EachTurnAnew<ETaskStatus::Failure>;

/// Waits by the game's clock. `DelayFunc` is called at the start of each wait.
class WaitCustomTimeWithProvider : public TreeTask {
public:
    explicit WaitCustomTimeWithProvider(ITimeProvider& time) : time_(time) {}

    std::function<float()> DelayFunc;    // seconds
    std::function<void()> ContinueLogic; // called in every turn of the wait

protected:
    void OnStart() override;
    ETaskStatus OnUpdate() override;

private:
    ITimeProvider& time_;
    float endTime_ = 0;
};

class WaitTimeWithProvider final : public WaitCustomTimeWithProvider {
public:
    explicit WaitTimeWithProvider(ITimeProvider& time);

    float Delay = 1;
    std::function<void()> StartLogic;

protected:
    void OnStart() override;
};

/// Succeeds with the probability `chance`, from 0 to 1.
class CustomRandomChance final : public TreeTask {
public:
    CustomRandomChance(IRandomProvider& random, std::function<float()> chance)
        : random_(random), chance_(std::move(chance)) {}

protected:
    ETaskStatus OnUpdate() override;

private:
    IRandomProvider& random_;
    std::function<float()> chance_;
};

/// Each function adds a task to the tree and returns the tree. The repeaters stay open for child tasks.
namespace BehaviourTreeBuilderExtensions {
TreeBuilder& WaitTime(TreeBuilder& tree, std::string name, ITimeProvider& time, float delay,
                      std::function<void()> startLogic = nullptr, std::function<void()> continueLogic = nullptr);
TreeBuilder& WaitCustomTime(TreeBuilder& tree, std::string name, ITimeProvider& time, std::function<float()> delayFunc,
                            std::function<void()> continueLogic = nullptr);
TreeBuilder& Repeater(TreeBuilder& tree, std::string name);
TreeBuilder& SelectorRepeater(TreeBuilder& tree, std::string name);
TreeBuilder& RandomChance(TreeBuilder& tree, std::string name, IRandomProvider& random, std::function<float()> chance);
} // namespace BehaviourTreeBuilderExtensions

namespace NavigationUtils {
constexpr float FleeRadius = 10;
/// Returns the target, or a point on the way to it if it is farther away than `FleeRadius`.
Vector3 CalculateDesiredPosition(const Vector3& position, const Vector3& target);
} // namespace NavigationUtils
