// Tasks of behaviour trees that this game adds to those of the engine, and how to put them into a tree.
#pragma once

#include "engine/math/math.h"
#include "engine/tree/tree_builder.h"

class IRandomProvider;
class ITimeProvider;

/// Goes through its tasks from the first one each turn, as long as they end with `next`: what was true a moment ago
/// must still be true now. Tasks before the one that it had reached start afresh.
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
/// All of them, one after another.
using Repeater = EachTurnAnew<ETaskStatus::Success>;
/// The first one that can.
using SelectorRepeater = EachTurnAnew<ETaskStatus::Failure>;

/// Waits by the clock of the game, each time for as long as `DelayFunc` says then.
class WaitCustomTimeWithProvider : public TreeTask {
public:
    explicit WaitCustomTimeWithProvider(ITimeProvider& time) : time_(time) {}

    std::function<float()> DelayFunc;    // seconds
    std::function<void()> ContinueLogic; // in every turn that it waits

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

/// Succeeds as often as `chance` says, 0 to 1.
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

/// Each adds a task to the tree and gives the tree back. The repeaters stay open.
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
/// The target, or a point on the way to one that is further away than `FleeRadius`.
Vector3 CalculateDesiredPosition(const Vector3& position, const Vector3& target);
} // namespace NavigationUtils
