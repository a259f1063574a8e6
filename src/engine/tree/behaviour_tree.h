// Trees of tasks that decide, turn by turn, what an enemy does, for example. tree_builder.h makes them.
#pragma once

#include "engine/data/enums.h"

#include <cstdint>
#include <functional>
#include <limits>
#include <memory>

class BehaviourTree;

ENUM(ETaskStatus, Success, Failure, Continue)

/// A task that takes one turn or many.
class TreeTask {
public:
    TreeTask() = default;
    TreeTask(const TreeTask&) = delete;
    TreeTask& operator=(const TreeTask&) = delete;
    virtual ~TreeTask() = default;

    const std::string& Name() const { return name_; }

    /// Gives the task a turn. Called by its parent.
    ETaskStatus Tick();
    /// Stops the task and everything below it. The next turn starts it again.
    virtual void Reset() { End(); }

protected:
    virtual void OnInitialize() {} // once, before the first start
    virtual void OnStart() {}
    virtual ETaskStatus OnUpdate() = 0;
    /// Called once for each start: when the task has succeeded or failed, was stopped, or was left out of a turn.
    virtual void OnExit() {}

    BehaviourTree& Tree() const { return *tree_; }

private:
    friend class BehaviourTree;
    friend class TreeBuilder;
    void End();

    BehaviourTree* tree_ = nullptr;
    std::string name_;
    int64_t turn_ = 0; // the last turn in which the task ran
    bool initialized_ = false, started_ = false;
};

/// A task that gives turns to other tasks.
class TreeParent : public TreeTask {
public:
    void Reset() override;

protected:
    void OnStart() override { childIndex_ = 0; }
    /// Returns the largest possible number of children.
    virtual size_t Room() const { return std::numeric_limits<size_t>::max(); }

    std::vector<std::unique_ptr<TreeTask>>& Children() { return children_; }
    /// The index of the current child. It is kept from turn to turn, and is 0 after a start.
    size_t ChildIndex() const { return childIndex_; }
    void ChildIndex(size_t index) { childIndex_ = index; }

private:
    friend class TreeBuilder;
    std::vector<std::unique_ptr<TreeTask>> children_;
    size_t childIndex_ = 0;
};

class BehaviourTree {
public:
    const std::string& Name() const { return name_; }

    /// Runs one turn, which counts as this many seconds. When the root has succeeded or failed, the next turn starts
    /// again from the beginning.
    ETaskStatus Tick(float seconds);
    /// Stops all tasks that are running.
    void Reset();
    /// The names of all tasks that are running, parents before children.
    std::vector<std::string> UnderWay() const;

    // For the tasks of this tree.
    float Seconds() const { return seconds_; }
    float Random() const; // 0 to 1

private:
    friend class TreeTask;
    friend class TreeBuilder;
    explicit BehaviourTree(std::string name) : name_(std::move(name)) {}

    std::string name_;
    std::unique_ptr<TreeTask> root_;
    std::vector<TreeTask*> started_; // started, but not ended; parents before children
    int64_t turn_ = 0;
    float seconds_ = 0;
    std::function<float()> random_;
};
