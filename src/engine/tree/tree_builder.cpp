/*
 * Supplies the built-in tasks and joins tasks into a tree in the order of the calls. The methods
 * that create a task all pass it to Add, which names it, links it to the tree and puts it below
 * the innermost open parent, or makes it the root if no parent is open. A task that is itself a
 * parent then stays on the stack of open parents until End removes it. Build closes the rest and
 * hands the tree over. Mistakes in the structure throw std::logic_error with the tree's name.
 */
#include "engine/tree/tree_builder.h"

#include "engine/data/text.h"

// --- built-in tasks ---

namespace {

/// Goes on to the next child while children end with `next`.
template <ETaskStatus next>
class Row : public TreeParent {
protected:
    // The index moves only past children that ended with `next`, and outlasts the turn. If "a"
    // succeeds and "b" continues in a sequence, the index stays at 1 and the next turn goes
    // straight to "b". Without children the result is `next`: success for a sequence, failure for
    // a selector.
    ETaskStatus OnUpdate() override {
        for (; ChildIndex() < Children().size(); ChildIndex(ChildIndex() + 1)) {
            ETaskStatus status = Children()[ChildIndex()]->Tick();
            if (status != next) return status;
        }
        return next;
    }
};
using SequenceTask = Row<ETaskStatus::Success>;
using SelectorTask = Row<ETaskStatus::Failure>;

class RandomSelectorTask final : public SelectorTask {
protected:
    // Shuffles the children themselves, starting from the order of the last run. This happens only
    // at a start, because a new order in the middle of a run would make the kept index point to
    // another child.
    void OnStart() override {
        SelectorTask::OnStart();
        for (size_t left = Children().size(); left > 1; left--) {
            auto drawn = static_cast<size_t>(Tree().Random() * static_cast<float>(left));
            // Random may return exactly 1. With 3 children left that draws 3, which is limited to
            // 2, the last valid index.
            std::swap(Children()[left - 1], Children()[std::min(drawn, left - 1)]);
        }
    }
};

class DecoratorTask : public TreeParent {
public:
    using Update = std::function<ETaskStatus(TreeTask&)>;
    explicit DecoratorTask(Update update) : update_(std::move(update)) {}

protected:
    // Add refuses a second child because of this limit, and End refuses a parent with room for one
    // that has none. OnUpdate therefore finds exactly one child.
    size_t Room() const override { return 1; }
    ETaskStatus OnUpdate() override { return update_(*Children().front()); }

private:
    Update update_;
};

/// Replaces the result of its child: one value for success, one for failure.
template <ETaskStatus succeeded, ETaskStatus failed>
struct Ending final : DecoratorTask {
    Ending()
        : DecoratorTask([](TreeTask& child) {
              ETaskStatus status = child.Tick();
              // Continue passes unchanged, or the parent would take a child that is still busy for
              // a finished one.
              return status == ETaskStatus::Continue ? status : status == ETaskStatus::Success ? succeeded : failed;
          }) {}
};
using InverterTask = Ending<ETaskStatus::Failure, ETaskStatus::Success>;
using ReturnSuccessTask = Ending<ETaskStatus::Success, ETaskStatus::Success>;
using ReturnFailureTask = Ending<ETaskStatus::Failure, ETaskStatus::Failure>;

// Calls functions as its hooks. `start` and `exit` may be empty, but `update` is called without a
// check and must be set.
struct ActionTask final : TreeTask {
    std::function<void()> start, exit;
    std::function<ETaskStatus()> update;

protected:
    void OnStart() override {
        if (start) start();
    }
    ETaskStatus OnUpdate() override { return update(); }
    void OnExit() override {
        if (exit) exit();
    }
};

struct ListenTask final : TreeTask {
    std::function<Subscription(std::function<void()>)> listen;

protected:
    void OnStart() override {
        // The flag is never cleared, so later starts do not subscribe again. If `listen` calls
        // back at once, the update that follows this start already succeeds.
        if (!done_) subscription_ = listen([this] { done_ = true; });
    }
    ETaskStatus OnUpdate() override { return done_ ? ETaskStatus::Success : ETaskStatus::Continue; }
    // Also reached when the task is stopped or left out of a turn, so no subscription goes on
    // while the task is not running.
    void OnExit() override { subscription_.End(); }

private:
    bool done_ = false;
    Subscription subscription_;
};

struct ChanceTask final : TreeTask {
    int chance = 1, outOf = 100;

protected:
    // Draws anew in each turn and finishes at once. A chance of 30 out of 100 succeeds with 0.25,
    // since 0.25 <= 0.3.
    ETaskStatus OnUpdate() override {
        return Tree().Random() <= static_cast<float>(chance) / static_cast<float>(outOf) ? ETaskStatus::Success
                                                                                         : ETaskStatus::Failure;
    }
};

struct WaitTask final : TreeTask {
    float seconds = 1;

protected:
    void OnStart() override { waited_ = 0; }
    ETaskStatus OnUpdate() override {
        // The time of the current turn is added before the comparison, so the first turn counts
        // too: a wait of 3 with turns of 1 second succeeds in the third turn, and a wait of 0 in
        // the first.
        waited_ += Tree().Seconds();
        return waited_ < seconds ? ETaskStatus::Continue : ETaskStatus::Success;
    }

private:
    float waited_ = 0;
};

} // namespace

// --- building ---

TreeBuilder& TreeBuilder::Add(std::string name, std::unique_ptr<TreeTask> task) {
    // The name is set first because the errors below use it.
    task->name_ = std::move(name);
    task->tree_ = tree_.get();
    // Must be taken before `task` is moved from. The object itself stays where it is, so the
    // pointer remains valid on the stack.
    auto* parent = dynamic_cast<TreeParent*>(task.get());
    // If the root is a task without children, the stack stays empty, and any further task ends up
    // here as a second root.
    if (open_.empty()) {
        if (tree_->root_)
            throw std::logic_error(Format("[{0}] \"{1}\" would be a second root", tree_->name_, task->name_));
        tree_->root_ = std::move(task);
    } else {
        TreeParent& above = *open_.back();
        if (above.children_.size() == above.Room())
            throw std::logic_error(
                Format("[{0}] \"{1}\" has no room for \"{2}\"", tree_->name_, above.name_, task->name_));
        above.children_.push_back(std::move(task));
    }
    if (parent) open_.push_back(parent);
    return *this;
}

TreeBuilder& TreeBuilder::End() {
    if (open_.empty()) throw std::logic_error(Format("[{0}] End was called without an open parent", tree_->name_));
    // Only parents with room for exactly one task must have it. An empty sequence or selector may
    // be closed.
    if (open_.back()->Room() == 1 && open_.back()->children_.empty())
        throw std::logic_error(Format("[{0}] \"{1}\" needs a task", tree_->name_, open_.back()->name_));
    open_.pop_back();
    return *this;
}

// Closes open parents through End, so that its check applies to them as well. The tree moves to
// the caller, which leaves the builder without one: this is the last call on a builder.
std::unique_ptr<BehaviourTree> TreeBuilder::Build() {
    if (!tree_->root_) throw std::logic_error(Format("[{0}] The tree is empty", tree_->name_));
    while (!open_.empty()) End();
    return std::move(tree_);
}

TreeBuilder& TreeBuilder::Sequence(std::string name) { return Add(std::move(name), std::make_unique<SequenceTask>()); }
TreeBuilder& TreeBuilder::Selector(std::string name) { return Add(std::move(name), std::make_unique<SelectorTask>()); }
TreeBuilder& TreeBuilder::RandomSelector(std::string name) {
    return Add(std::move(name), std::make_unique<RandomSelectorTask>());
}
TreeBuilder& TreeBuilder::Inverter(std::string name) { return Add(std::move(name), std::make_unique<InverterTask>()); }
TreeBuilder& TreeBuilder::ReturnSuccess(std::string name) {
    return Add(std::move(name), std::make_unique<ReturnSuccessTask>());
}
TreeBuilder& TreeBuilder::ReturnFailure(std::string name) {
    return Add(std::move(name), std::make_unique<ReturnFailureTask>());
}

TreeBuilder& TreeBuilder::Decorator(std::string name, std::function<ETaskStatus(TreeTask& child)> update) {
    return Add(std::move(name), std::make_unique<DecoratorTask>(std::move(update)));
}

TreeBuilder& TreeBuilder::Do(std::string name, std::function<void()> start, std::function<ETaskStatus()> update,
                             std::function<void()> exit) {
    auto task = std::make_unique<ActionTask>();
    task->start = std::move(start);
    task->update = std::move(update);
    task->exit = std::move(exit);
    return Add(std::move(name), std::move(task));
}

TreeBuilder& TreeBuilder::Condition(std::string name, std::function<bool()> holds) {
    return Do(std::move(name),
              [holds = std::move(holds)] { return holds() ? ETaskStatus::Success : ETaskStatus::Failure; });
}

// Differs from Condition in that it continues where that fails, so a sequence stays here and asks
// again in its next turn.
TreeBuilder& TreeBuilder::Until(std::string name, std::function<bool()> holds) {
    return Do(std::move(name),
              [holds = std::move(holds)] { return holds() ? ETaskStatus::Success : ETaskStatus::Continue; });
}

TreeBuilder& TreeBuilder::Once(std::string name, std::function<void()> action) {
    // The comma operator runs the action first and then yields Success.
    return Do(std::move(name), [action = std::move(action)] { return action(), ETaskStatus::Success; });
}

TreeBuilder& TreeBuilder::Listen(std::string name, std::function<Subscription(std::function<void()> done)> listen) {
    auto task = std::make_unique<ListenTask>();
    task->listen = std::move(listen);
    return Add(std::move(name), std::move(task));
}

TreeBuilder& TreeBuilder::Chance(std::string name, int chance, int outOf) {
    auto task = std::make_unique<ChanceTask>();
    task->chance = chance;
    task->outOf = outOf;
    return Add(std::move(name), std::move(task));
}

TreeBuilder& TreeBuilder::Wait(std::string name, float seconds) {
    auto task = std::make_unique<WaitTask>();
    task->seconds = seconds;
    return Add(std::move(name), std::move(task));
}
