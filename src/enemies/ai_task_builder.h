// The words with which designers describe what enemies do. Each word is a class that adds its task to a tree. This
// class is the word `has_keep_target` in the files, and "has keep target" in the tree:
//
//     class HasKeepTargetConditionBuilder final : public AInstantTaskBuilder {
//     public:
//         bool Run(GameEntity& enemy) override { return enemy.hasAiKeepTargetTimer(); }
//     };
//     REGISTER_AI_TASK(HasKeepTargetConditionBuilder)
//
// List the values that the file must contain too: REGISTER_AI_TASK(WaitTimeActionBuilder, "maxWaitTime", "minWaitTime")
#pragma once

#include "engine/container/named_services.h"
#include "engine/interface.h"
#include "engine/tree/tree_builder.h"

class GameEntity;

/// The values of a task in the file, by name. They outlive every tree.
using TaskValues = std::map<std::string, std::string>;
/// Throws if there is no such number.
float FloatOf(const TaskValues& values, const std::string& name);
int IntOf(const TaskValues& values, const std::string& name);

/// One builder serves all enemies. Keep the state of a single enemy in the task or in the enemy's components.
struct ITaskBuilder : Interface {
    using Interfaces = TypeList<ITaskBuilder>;
    virtual std::string_view Name() const = 0;
    virtual void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues& values) = 0;
    /// Called after the tasks below this one have been added.
    virtual void End(TreeBuilder& tree) = 0;
};

class ATaskBuilder : public ITaskBuilder {
public:
    std::string_view Name() const final;
    void End(TreeBuilder&) override {}
};

/// The base class for words whose tasks have child tasks.
class ATaskParentBuilder : public ATaskBuilder {
public:
    void End(TreeBuilder& tree) final { tree.End(); }
};

/// A condition, or an action that is done at once.
class AInstantTaskBuilder : public ATaskBuilder {
public:
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues&) final {
        tree.Condition(std::string(Name()), [this, &enemy] { return Run(enemy); });
    }
    /// Whether the condition holds, or the action was done.
    virtual bool Run(GameEntity& enemy) = 0;
};

/// The description of a word, such as `has_target`. It is available without the word's builder.
struct TaskWord {
    bool hasChildren = false;
    std::vector<std::string_view> values; // in alphabetical order

    static const TaskWord* Find(std::string_view name);
    static bool Register(std::type_index builder, TypeId type, TaskWord word);
};

#define REGISTER_AI_TASK(Builder, ...)                                                                                 \
    REGISTER_SERVICE(Builder)                                                                                          \
    [[maybe_unused]] static const bool isTaskWord##Builder = TaskWord::Register(                                       \
        typeid(Builder), IdOf<Builder>, {std::is_base_of_v<ATaskParentBuilder, Builder>, {__VA_ARGS__}});

struct IAiTaskBuildersLibrary : Interface {
    /// Throws if there is no such word.
    virtual ITaskBuilder& Get(std::string_view name) = 0;
};
