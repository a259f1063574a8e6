// Makes behaviour trees, in code or from data.
#pragma once

#include "engine/streams/subscription.h"
#include "engine/tree/behaviour_tree.h"

/// Parents are opened and take what follows, until `End`; what is still open at the end is closed.
///
///     auto tree = TreeBuilder("Guard")
///         .Selector()
///             .Sequence().Condition("sees player", …).Do("attack", …).End()
///             .Wait("idle", 3)
///         .Build();
class TreeBuilder {
public:
    explicit TreeBuilder(std::string name) : tree_(new BehaviourTree(std::move(name))) {}

    /// What `BehaviourTree::Owner` gives to the tasks. It must outlive the tree.
    template <class T>
    TreeBuilder& Owner(T& owner) {
        tree_->owner_ = &owner;
        tree_->ownerType_ = &typeid(T);
        return *this;
    }
    /// A source of numbers from 0 to 1, for all that is left to chance.
    TreeBuilder& Random(std::function<float()> random) {
        tree_->random_ = std::move(random);
        return *this;
    }

    /// Goes on while its tasks succeed, and comes back to the one it reached.
    TreeBuilder& Sequence(std::string name = "sequence");
    /// Goes on while its tasks fail.
    TreeBuilder& Selector(std::string name = "selector");
    /// In another order after each start.
    TreeBuilder& RandomSelector(std::string name = "selector random");
    // These take one task, and change what it says when it has ended.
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
    /// Succeeds or fails at once.
    TreeBuilder& Condition(std::string name, std::function<bool()> holds);
    /// Waits until it holds.
    TreeBuilder& Until(std::string name, std::function<bool()> holds);
    /// Succeeds at once.
    TreeBuilder& Once(std::string name, std::function<void()> action);
    /// Waits for a call of `done`, and listens only meanwhile. When it has come, the task stays done for the tree's
    /// life.
    TreeBuilder& Listen(std::string name, std::function<Subscription(std::function<void()> done)> listen);
    TreeBuilder& Chance(std::string name, int chance, int outOf);
    /// Counts only the turns that it gets.
    TreeBuilder& Wait(std::string name, float seconds);

    /// Any other task. A parent is opened.
    TreeBuilder& Add(std::string name, std::unique_ptr<TreeTask> task);
    /// A task of a registered class by its name there, with its fields. A parent is opened.
    TreeBuilder& Task(std::string_view type, const Json& fields = {}, std::string_view file = "tree");
    /// A task with all below it: `"has target"`, `{ "wait": { "seconds": 3 } }`, `{ "sequence": [ …, … ] }`.
    /// What a file puts below a task that is no parent comes after it.
    TreeBuilder& Read(const Json& task, std::string_view file = "tree");

    std::unique_ptr<BehaviourTree> Build();

private:
    std::unique_ptr<BehaviourTree> tree_;
    std::vector<TreeParent*> open_;
};

/// A task class that data can name: `REGISTER_TREE_TASK(WaitTask, "wait")`. Its fields are its parameters.
struct TreeTaskType {
    std::string_view name;
    std::unique_ptr<TreeTask> (*make)();
    const TypeInfo& (*type)();

    static int Register(TreeTaskType type);
};

#define REGISTER_TREE_TASK(Class, taskName)                                                                            \
    [[maybe_unused]] static const int registeredTask##Class = TreeTaskType::Register(                                  \
        {taskName, []() -> std::unique_ptr<TreeTask> { return std::make_unique<Class>(); }, &TypeOf<Class>});
