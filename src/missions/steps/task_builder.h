// Turns the nodes of a quest into the tasks of its tree.
#pragma once

#include "engine/container/named_services.h"
#include "engine/interface.h"
#include "engine/tree/tree_builder.h"

class GraphNode;
class QuestEntity;
class QuestInfoNode;

struct IQuestNodeTaskBuilder : Interface {
    using Interfaces = TypeList<IQuestNodeTaskBuilder>;
    /// The exact class of the nodes that it handles.
    virtual const std::type_info& NodeType() const = 0;
    virtual void Fill(TreeBuilder& tree, QuestEntity& quest, GraphNode& node) = 0;
};

struct IQuestTaskBuildersLibrary : Interface {
    /// Throws if the class has no task builder.
    virtual IQuestNodeTaskBuilder& Get(const std::type_info& nodeType) const = 0;

    void Fill(TreeBuilder& tree, QuestEntity& quest, GraphNode& node) const {
        Get(typeid(node)).Fill(tree, quest, node);
    }
};

struct IQuestBehaviourTreeFactory : Interface {
    virtual std::shared_ptr<BehaviourTree> Create(QuestEntity& quest, QuestInfoNode& questInfo) = 0;
};

namespace task_builder_detail {

/// Only steps have a body. `FillStep` adds their actions before and after it.
template <class Node>
constexpr bool IsBody = requires {
    &Node::FillBody;
};
/// An action that is done at once.
template <class Node>
constexpr bool IsInstant = requires {
    &Node::Run;
};

template <class Node>
consteval auto FunctionOf() {
    if constexpr (IsBody<Node>) return &Node::FillBody;
    else if constexpr (IsInstant<Node>) return &Node::Run;
    else return &Node::Fill;
}
template <class Node>
struct BaseOf {
    using Type = IQuestNodeTaskBuilder;
};
template <class Node>
requires IsBody<Node>
struct BaseOf<Node> {
    using Type = typename Node::ATaskBuilder;
};

template <class Owner, class... Service>
std::tuple<Service...> ServicesOf(void (Owner::*)(TreeBuilder&, QuestEntity&, Service...));
template <class Owner, class Result, class... Service>
std::tuple<Service...> ServicesOf(Result (Owner::*)(QuestEntity&, Service...));

template <class Node, class Services = decltype(ServicesOf(FunctionOf<Node>()))>
class WithServices;
template <class Node, class... Service>
class WithServices<Node, std::tuple<Service...>> : public BaseOf<Node>::Type {
public:
    explicit WithServices(Service... services) : services_(services...) {}

    const std::type_info& NodeType() const final { return typeid(Node); }
    void Fill(TreeBuilder& tree, QuestEntity& quest, GraphNode& node) final {
        auto& typed = static_cast<Node&>(node);
        if constexpr (IsBody<Node>) this->FillStep(tree, quest, typed, [&] { Call(typed, tree, quest); });
        else if constexpr (!IsInstant<Node>) Call(typed, tree, quest);
        else if constexpr (std::is_void_v<decltype(Call(typed, quest))>)
            tree.Once(typed.TaskName(), [this, &typed, &quest] { Call(typed, quest); });
        else tree.Condition(typed.TaskName(), [this, &typed, &quest] { return Call(typed, quest); });
    }

private:
    decltype(auto) Call(Node& node, auto&... first) {
        return std::apply([&](auto&... services) { return (node.*FunctionOf<Node>())(first..., services...); },
                          services_);
    }

    std::tuple<Service...> services_;
};

} // namespace task_builder_detail

/// Has the services that the function of a node needs, and calls that function.
template <class Node>
class TaskBuilder final : public task_builder_detail::WithServices<Node> {
public:
    using task_builder_detail::WithServices<Node>::WithServices;
};

/// Put this after each class of node. It lets graphs contain the node, and quests run it.
#define REGISTER_QUEST_NODE(Class)                                                                                     \
    REGISTER_NODE(Class)                                                                                               \
    REGISTER_SERVICE(TaskBuilder<Class>)
