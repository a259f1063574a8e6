// Makes behaviour trees.
#pragma once

#include "engine/streams/subscription.h"
#include "engine/tree/behaviour_tree.h"

/// A parent takes the tasks that follow it until `End`. Parents that are still open at the end are closed.
///
///     auto tree = TreeBuilder("Guard")
///         .Selector()
///             .Sequence().Condition("sees player", …).Do("attack", …).End()
///             .Wait("idle", 3)
///         .Build();
class TreeBuilder {
public:
    explicit TreeBuilder(std::string name) : tree_(new BehaviourTree(std::move(name))) {}

    /// Sets the source of random numbers, from 0 to 1.
    TreeBuilder& Random(std::function<float()> random) {
        tree_->random_ = std::move(random);
        return *this;
    }

    /// Runs its tasks in order while they succeed. The next turn continues with the task that was running.
    TreeBuilder& Sequence(std::string name = "sequence");
    /// Runs its tasks in order until the first success.
    TreeBuilder& Selector(std::string name = "selector");
    /// Like `Selector`, but in a new random order after each start.
    TreeBuilder& RandomSelector(std::string name = "selector random");
    // These take one task, and change its result.
    TreeBuilder& Inverter(std::string name = "inverter");
    TreeBuilder& ReturnSuccess(std::string name = "return success");
    TreeBuilder& ReturnFailure(std::string name = "return failure");
    TreeBuilder& Decorator(std::string name, std::function<ETaskStatus(TreeTask& child)> update);
    TreeBuilder& End();

    TreeBuilder& Do(std::string name, std::function<ETaskStatus()> update) {
        return Do(std::move(name), nullptr, std::move(update));
    }
    TreeBuilder& Do(std::string name, std::function<void()> start, std::function<ETaskStatus()> update,
                    std::function<void()> exit = nullptr);
    /// Succeeds at once if the condition holds, otherwise fails.
    TreeBuilder& Condition(std::string name, std::function<bool()> holds);
    TreeBuilder& Until(std::string name, std::function<bool()> holds);
    /// Runs the action and succeeds at once.
    TreeBuilder& Once(std::string name, std::function<void()> action);
    /// Waits until `done` is called. Subscribes only while it waits. After `done`, always succeeds at once.
    TreeBuilder& Listen(std::string name, std::function<Subscription(std::function<void()> done)> listen);
    TreeBuilder& Chance(std::string name, int chance, int outOf);
    /// Succeeds after this many seconds, counting only the turns in which the task runs.
    TreeBuilder& Wait(std::string name, float seconds);

    /// Adds any other task. A parent takes the tasks that follow.
    TreeBuilder& Add(std::string name, std::unique_ptr<TreeTask> task);

    std::unique_ptr<BehaviourTree> Build();

private:
    std::unique_ptr<BehaviourTree> tree_;
    std::vector<TreeParent*> open_;
};
