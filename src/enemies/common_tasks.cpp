// The words for order and chance.
#include "enemies/ai_task_builder.h"
#include "enemies/tree_nodes.h"
#include "engine/container/named_services.h"

namespace {

/// A word that opens a task of its own name.
template <auto open>
class Opening : public ATaskParentBuilder {
public:
    void Fill(TreeBuilder& tree, GameEntity&, const TaskValues&) final { std::invoke(open, tree, std::string(Name())); }
};

struct SequenceBuilder final : Opening<&TreeBuilder::Sequence> {
    std::string_view Name() const override { return "sequence"; }
};
REGISTER_SERVICE(SequenceBuilder)

struct SelectorBuilder final : Opening<&TreeBuilder::Selector> {
    std::string_view Name() const override { return "selector"; }
};
REGISTER_SERVICE(SelectorBuilder)

struct SelectorRandomBuilder final : Opening<&TreeBuilder::RandomSelector> {
    std::string_view Name() const override { return "selector random"; }
};
REGISTER_SERVICE(SelectorRandomBuilder)

struct RepeaterBuilder final : Opening<&BehaviourTreeBuilderExtensions::Repeater> {
    std::string_view Name() const override { return "repeater"; }
};
REGISTER_SERVICE(RepeaterBuilder)

struct SelectorRepeaterBuilder final : Opening<&BehaviourTreeBuilderExtensions::SelectorRepeater> {
    std::string_view Name() const override { return "selector repeater"; }
};
REGISTER_SERVICE(SelectorRepeaterBuilder)

struct InverterBuilder final : Opening<&TreeBuilder::Inverter> {
    std::string_view Name() const override { return "inverter"; }
};
REGISTER_SERVICE(InverterBuilder)

struct ReturnSuccessBuilder final : Opening<&TreeBuilder::ReturnSuccess> {
    std::string_view Name() const override { return "return success"; }
};
REGISTER_SERVICE(ReturnSuccessBuilder)

struct ReturnFailureBuilder final : Opening<&TreeBuilder::ReturnFailure> {
    std::string_view Name() const override { return "return failure"; }
};
REGISTER_SERVICE(ReturnFailureBuilder)

struct SuccessWithChanceActionBuilder final : ATaskBuilder {
    std::string_view Name() const override { return "success with chance"; }
    void Fill(TreeBuilder& tree, GameEntity&, const TaskValues& values) override {
        tree.Chance(std::string(Name()), IntOf(values, "chance"), IntOf(values, "outOf"));
    }
};
REGISTER_SERVICE(SuccessWithChanceActionBuilder)

} // namespace
