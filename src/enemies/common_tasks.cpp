// The words that decide which tasks run, and in which order.
#include "enemies/ai_task_builder.h"
#include "enemies/tree_nodes.h"
#include "engine/container/named_services.h"

namespace {

/// The base class for words that only call a function of `TreeBuilder`, such as `Sequence`.
template <auto open>
class Opening : public ATaskParentBuilder {
public:
    // `std::invoke` accepts both member functions of `TreeBuilder` and functions that take the
    // tree as their first argument, such as `Repeater`. The node is named after the word, so
    // `SequenceBuilder` opens "sequence".
    void Fill(TreeBuilder& tree, GameEntity&, const TaskValues&) final { std::invoke(open, tree, std::string(Name())); }
};

struct SequenceBuilder final : Opening<&TreeBuilder::Sequence> {};
REGISTER_AI_TASK(SequenceBuilder)

struct SelectorBuilder final : Opening<&TreeBuilder::Selector> {};
REGISTER_AI_TASK(SelectorBuilder)

struct SelectorRandomBuilder final : Opening<&TreeBuilder::RandomSelector> {};
// The word follows the class and not the function: data must say "selector random", although the
// function is `RandomSelector`.
REGISTER_AI_TASK(SelectorRandomBuilder)

struct RepeaterBuilder final : Opening<&BehaviourTreeBuilderExtensions::Repeater> {};
REGISTER_AI_TASK(RepeaterBuilder)

struct SelectorRepeaterBuilder final : Opening<&BehaviourTreeBuilderExtensions::SelectorRepeater> {};
REGISTER_AI_TASK(SelectorRepeaterBuilder)

struct InverterBuilder final : Opening<&TreeBuilder::Inverter> {};
REGISTER_AI_TASK(InverterBuilder)

struct ReturnSuccessBuilder final : Opening<&TreeBuilder::ReturnSuccess> {};
REGISTER_AI_TASK(ReturnSuccessBuilder)

struct ReturnFailureBuilder final : Opening<&TreeBuilder::ReturnFailure> {};
REGISTER_AI_TASK(ReturnFailureBuilder)

struct SuccessWithChanceActionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity&, const TaskValues& values) override {
        // Both numbers are required: IntOf throws if either is missing or is not a number, so the
        // tree is not built.
        tree.Chance(std::string(Name()), IntOf(values, "chance"), IntOf(values, "outOf"));
    }
};
// These are the names that Fill reads, so change them together.
REGISTER_AI_TASK(SuccessWithChanceActionBuilder, "chance", "outOf")

} // namespace
