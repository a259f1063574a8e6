// The words in which designers write what enemies do. A word is one class, which adds its task to a tree, and is called
// like it: has_keep_target in the files, "has keep target" in the tree.
//
//     class HasKeepTargetConditionBuilder final : public AInstantTaskBuilder {
//     public:
//         bool Run(GameEntity& enemy) override { return enemy.hasAiKeepTargetTimer(); }
//     };
//     REGISTER_AI_TASK(HasKeepTargetConditionBuilder)
//
// What the file must say of it stands behind: REGISTER_AI_TASK(WaitTimeActionBuilder, "maxWaitTime", "minWaitTime")
#pragma once

#include "engine/container/named_services.h"
#include "engine/tree/tree_builder.h"

class GameEntity;

/// What the file says about a task, by name. Lives longer than any tree.
using TaskValues = std::map<std::string, std::string>;
/// An error if there is no such number.
float FloatOf(const TaskValues& values, const std::string& name);
int IntOf(const TaskValues& values, const std::string& name);

/// One serves all enemies, so what it knows of an enemy stands in the task and in the enemy's components.
class ITaskBuilder {
public:
    using Interfaces = TypeList<ITaskBuilder>;
    virtual ~ITaskBuilder() = default;
    virtual std::string_view Name() const = 0;
    virtual void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues& values) = 0;
    /// After the tasks below it.
    virtual void End(TreeBuilder& tree) = 0;
};

class ATaskBuilder : public ITaskBuilder {
public:
    std::string_view Name() const final;
    void End(TreeBuilder&) override {}
};

/// Its `Fill` opens a task that takes others.
class ATaskParentBuilder : public ATaskBuilder {
public:
    void End(TreeBuilder& tree) final { tree.End(); }
};

/// A question or a deed that is over within the turn.
class AInstantTaskBuilder : public ATaskBuilder {
public:
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues&) final {
        tree.Condition(std::string(Name()), [this, &enemy] { return Run(enemy); });
    }
    /// Whether it holds, or was done.
    virtual bool Run(GameEntity& enemy) = 0;
};

/// What is known of a word without anybody who says it.
struct TaskWord {
    bool hasChildren = false;
    std::vector<std::string_view> values; // in the order of the alphabet

    static const TaskWord* Find(std::string_view name);
    static bool Register(std::type_index builder, TypeId type, TaskWord word);
};

#define REGISTER_AI_TASK(Builder, ...)                                                                                 \
    REGISTER_SERVICE(Builder)                                                                                          \
    [[maybe_unused]] static const bool isTaskWord##Builder = TaskWord::Register(                                       \
        typeid(Builder), IdOf<Builder>, {std::is_base_of_v<ATaskParentBuilder, Builder>, {__VA_ARGS__}});

class IAiTaskBuildersLibrary {
public:
    virtual ~IAiTaskBuildersLibrary() = default;
    /// An error for a word that nobody knows.
    virtual ITaskBuilder& Get(std::string_view name) = 0;
};
