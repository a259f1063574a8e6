#include "engine/tree/tree_builder.h"

#include <gtest/gtest.h>

namespace {

using enum ETaskStatus;

/// Starts from the first child in every turn. The first one that does not fail decides.
struct SelectorRepeater final : TreeParent {
    ETaskStatus OnUpdate() override {
        for (size_t i = 0; i < Children().size(); i++) {
            if (i < ChildIndex()) Children()[i]->Reset();
            ETaskStatus status = Children()[i]->Tick();
            if (status == Failure) continue;
            ChildIndex(i);
            return status;
        }
        return Failure;
    }
};
REGISTER_TREE_TASK(SelectorRepeater, "selector repeater")

struct Guard {
    std::string said;
};

class SayTask final : public TreeTask {
public:
    std::string text;
    int times = 1;
    FIELDS(SayTask, (text, Required()), times)

protected:
    ETaskStatus OnUpdate() override {
        for (int i = 0; i < times; i++) Tree().Owner<Guard>().said += text;
        return Success;
    }
};
REGISTER_TREE_TASK(SayTask, "say")

struct BehaviourTreeTest : testing::Test {
    std::map<std::string, ETaskStatus> answers; // results of the tasks, by name; `Continue` by default
    std::string trace;

    /// A task that records its hooks: "+a" started, "a" updated, "-a" left.
    void Task(TreeBuilder& builder, const std::string& name) {
        answers.emplace(name, Continue);
        builder.Do(
            name, [this, name] { trace += "+" + name + " "; },
            [this, name] {
                trace += name + " ";
                return answers[name];
            },
            [this, name] { trace += "-" + name + " "; });
    }
    std::string TraceOf(BehaviourTree& tree, ETaskStatus expected) {
        trace.clear();
        EXPECT_EQ(tree.Tick(0.1f), expected) << trace;
        return trace;
    }
};

TEST_F(BehaviourTreeTest, ASequenceContinuesAtTheChildItReached) {
    TreeBuilder builder("Quest");
    builder.Sequence();
    for (auto name : {"a", "b", "c"}) Task(builder, name);
    auto tree = builder.Build(); // the sequence is still open
    answers["a"] = Success;
    EXPECT_EQ(TraceOf(*tree, Continue), "+a a -a +b b ");
    EXPECT_EQ(TraceOf(*tree, Continue), "b ");
    answers["b"] = answers["c"] = Success;
    EXPECT_EQ(TraceOf(*tree, Success), "b -b +c c -c ");
    EXPECT_EQ(TraceOf(*tree, Success), "+a a -a +b b -b +c c -c "); // everything starts again
    answers["b"] = Failure;
    EXPECT_EQ(TraceOf(*tree, Failure), "+a a -a +b b -b ");
    EXPECT_EQ(TraceOf(*tree, Failure), "+a a -a +b b -b ");
}

TEST_F(BehaviourTreeTest, ATaskSkippedInATurnStartsAgain) {
    TreeBuilder builder("Enemy");
    builder.Task("selector repeater");
    Task(builder, "alarm");
    builder.Sequence();
    Task(builder, "walk");
    Task(builder, "rest");
    auto tree = builder.Build();

    answers["alarm"] = Failure;
    answers["walk"] = Success;
    EXPECT_EQ(TraceOf(*tree, Continue), "+alarm alarm -alarm +walk walk -walk +rest rest ");
    answers["alarm"] = Continue;
    EXPECT_EQ(TraceOf(*tree, Continue), "+alarm alarm -rest ");
    answers["alarm"] = Failure; // the sequence starts with its first child again
    EXPECT_EQ(TraceOf(*tree, Continue), "alarm -alarm +walk walk -walk +rest rest ");
    answers["alarm"] = Success; // ends the root, and so the task that waits
    EXPECT_EQ(TraceOf(*tree, Success), "+alarm alarm -alarm -rest ");
}

TEST_F(BehaviourTreeTest, ResetLeavesTheRunningTaskOnce) {
    TreeBuilder builder("Quest");
    builder.Sequence();
    Task(builder, "a");
    Task(builder, "b");
    auto tree = builder.Build();
    answers["a"] = Success;
    tree->Tick(0.1f);
    trace.clear();
    tree->Reset();
    tree->Reset();
    EXPECT_EQ(trace, "-b ");
    EXPECT_EQ(TraceOf(*tree, Continue), "+a a -a +b b ");
}

TEST_F(BehaviourTreeTest, DecoratorsChangeOnlyFinishedResults) {
    struct Case {
        const char* data;
        ETaskStatus success, failure;
    };
    for (auto& c : {Case{"inverter", Failure, Success},
                    {"return success", Success, Success},
                    {"return failure", Failure, Failure}}) {
        SCOPED_TRACE(c.data);
        TreeBuilder builder("T");
        builder.Task(c.data);
        Task(builder, "a");
        auto tree = builder.Build();
        for (auto [answer, expected] : {std::pair{Success, c.success}, {Failure, c.failure}, {Continue, Continue}}) {
            answers["a"] = answer;
            EXPECT_EQ(tree->Tick(0.1f), expected);
        }
    }
}

TEST_F(BehaviourTreeTest, AWaitCountsOnlyItsOwnTurns) {
    bool wait = true;
    auto tree =
        TreeBuilder("T").Selector().Inverter().Condition("wait", [&] { return wait; }).End().Wait("w", 0.5f).Build();
    EXPECT_EQ(tree->Tick(0.25f), Continue);
    EXPECT_EQ(tree->Tick(0.25f), Success);
    EXPECT_EQ(tree->Tick(0.25f), Continue); // starts again
}

TEST_F(BehaviourTreeTest, ARandomSelectorTakesAnotherOrderAtEachStart) {
    TreeBuilder builder("T");
    builder.Random([] { return 0.f; }).RandomSelector();
    for (std::string name : {"a", "b", "c"}) {
        Task(builder, name);
        answers[name] = Failure;
    }
    auto tree = builder.Build();
    EXPECT_EQ(TraceOf(*tree, Failure), "+b b -b +c c -c +a a -a ");
    answers["a"] = Continue;
    EXPECT_EQ(TraceOf(*tree, Continue), "+c c -c +a a ");
    EXPECT_EQ(TraceOf(*tree, Continue), "a "); // keeps its order while it runs
}

TEST_F(BehaviourTreeTest, DataBuildsTreesOfNamedTasks) {
    Guard guard;
    auto build = [&](std::string_view data) {
        return TreeBuilder("Guard")
            .Owner(guard)
            .Random([] { return 0.5f; })
            .Read(Json::Parse(data, "guard.json"), "guard.json")
            .Build();
    };
    auto tree = build(R"({ "selector repeater": [
        { "sequence": [
            { "say": { "text": "a", "times": 2 } },
            { "inverter": [ "success with chance" ] },
            { "success with chance": { "chance": 1, "outOf": 2 } },
            { "wait": [ { "say": { "text": "b" } } ] } // below a task that is no parent
        ] } ] })");
    EXPECT_EQ(tree->Tick(0.5f), Continue);
    EXPECT_EQ(guard.said, "aa");
    EXPECT_EQ(tree->Tick(0.5f), Success);
    EXPECT_EQ(guard.said, "aab");

    struct Case {
        std::string_view data, error;
    };
    for (auto& c :
         {Case{R"({"sequence": [ {"sya": {}} ]})", R"(guard.json:1: there is no task "sya"; did you mean "say"?)"},
          {R"("say")", R"(guard.json:1: say: needs "text")"},
          {R"({"say": {"text": "a", "time": 2}})",
           R"(guard.json:1: say: SayTask has no field "time"; did you mean "times"?)"},
          {R"({"wait": 3})",
           R"(guard.json:1: a task is written "name", { "name": { its fields } } or { "name": [ tasks ] })"},
          {R"({"inverter": ["wait", "wait"]})", R"([Guard] "inverter" has no room for "wait")"},
          {R"({"inverter": []})", R"([Guard] "inverter" needs a task)"}}) {
        try {
            build(c.data);
            ADD_FAILURE() << c.data;
        } catch (const std::exception& e) {
            EXPECT_EQ(std::string(e.what()), c.error);
        }
    }
}

TEST_F(BehaviourTreeTest, WaitsForAConditionAndASignal) {
    bool holds = false;
    int listening = 0, done = 0;
    std::function<void()> call;
    auto tree = TreeBuilder("wait")
                    .Sequence()
                    .Until("holds", [&] { return holds; })
                    .Listen("is heard",
                            [&](auto heard) {
                                call = heard;
                                listening++;
                                return Subscription([&] { listening--; });
                            })
                    .Once("count", [&] { done++; })
                    .Build();
    EXPECT_EQ(tree->Tick(0.1f), Continue);
    EXPECT_EQ(listening, 0);
    holds = true;
    EXPECT_EQ(tree->Tick(0.1f), Continue);
    EXPECT_EQ(listening, 1);
    call();
    EXPECT_EQ(tree->Tick(0.1f), Success);
    EXPECT_EQ(listening, 0);
    EXPECT_EQ(tree->Tick(0.1f), Success); // an event that has come stays known
    EXPECT_EQ(done, 2);
}

} // namespace
