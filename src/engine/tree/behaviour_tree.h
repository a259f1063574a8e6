// Trees of tasks that decide, turn by turn, what somebody does. tree_builder.h makes them.
#pragma once

#include "engine/data/fields.h"

class BehaviourTree;

ENUM(ETaskStatus, Success, Failure, Continue)

/// Something to do, over one turn or many.
class TreeTask {
public:
    TreeTask() = default;
    TreeTask(const TreeTask&) = delete;
    TreeTask& operator=(const TreeTask&) = delete;
    virtual ~TreeTask() = default;

    const std::string& Name() const { return name_; }

    /// Its parent gives it a turn.
    ETaskStatus Tick();
    /// Breaks it off, with all below it. The next turn starts it afresh.
    virtual void Reset() { End(); }

    FIELDS(TreeTask, )

protected:
    virtual void OnInitialize() {} // once, before the first start
    virtual void OnStart() {}
    virtual ETaskStatus OnUpdate() = 0;
    /// Once for each start: when it has succeeded or failed, is broken off, or was left out of a turn.
    virtual void OnExit() {}

    BehaviourTree& Tree() const { return *tree_; }

private:
    friend class BehaviourTree;
    friend class TreeBuilder;
    void End();

    BehaviourTree* tree_ = nullptr;
    std::string name_;
    int64_t turn_ = 0; // the last one that it got
    bool initialized_ = false, started_ = false;
};

/// A task that gives turns to others.
class TreeParent : public TreeTask {
public:
    void Reset() override;

protected:
    void OnStart() override { childIndex_ = 0; }
    /// How many tasks it takes.
    virtual size_t Room() const { return std::numeric_limits<size_t>::max(); }

    std::vector<std::unique_ptr<TreeTask>>& Children() { return children_; }
    /// Which child it has reached: remembered from turn to turn, 0 after a start.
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

    /// One turn, which stands for so many seconds. When the root has succeeded or failed, all starts afresh next time.
    ETaskStatus Tick(float seconds);
    /// Breaks off all that is under way.
    void Reset();
    /// The names of what is under way, parents before children.
    std::vector<std::string> UnderWay() const;

    // For its tasks.
    float Seconds() const { return seconds_; }
    float Random() const; // 0 to 1
    /// Whose tree it is.
    template <class T>
    T& Owner() const {
        if (!ownerType_ || *ownerType_ != typeid(T))
            throw std::logic_error("The tree " + name_ + " has no owner of type " + typeid(T).name());
        return *static_cast<T*>(owner_);
    }

private:
    friend class TreeTask;
    friend class TreeBuilder;
    explicit BehaviourTree(std::string name) : name_(std::move(name)) {}

    std::string name_;
    std::unique_ptr<TreeTask> root_;
    std::vector<TreeTask*> started_; // and not ended; parents before children
    int64_t turn_ = 0;
    float seconds_ = 0;
    std::function<float()> random_;
    void* owner_ = nullptr;
    const std::type_info* ownerType_ = nullptr;
};
