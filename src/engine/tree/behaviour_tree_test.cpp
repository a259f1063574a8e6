/*
 * Checks when tasks start, update and exit, and what a turn returns, on trees made by the builder.
 * The fixture's tasks take their answers from a map and write their hooks into a shared string, so
 * a test sets answers, runs one turn and compares the string. Answers are looked up at each update
 * and may change between turns. Tests of the built-in tasks use fixed time steps and fixed random
 * numbers to get exact results.
 */
#include "engine/tree/tree_builder.h"

#include <gtest/gtest.h>

namespace {

using enum ETaskStatus;

/// Starts from the first child in every turn. The first one that does not fail decides.
struct SelectorRepeater final : TreeParent {
    ETaskStatus OnUpdate() override {
        for (size_t i = 0; i < Children().size(); i++) {
            // Stops a child that comes before the one that decided last, so that its turn begins
            // with a start. This does nothing if the child has already ended.
            if (i < ChildIndex()) Children()[i]->Reset();
            ETaskStatus status = Children()[i]->Tick();
            if (status == Failure) continue;
            ChildIndex(i);
            return status;
        }
        return Failure;
    }
};

struct BehaviourTreeTest : testing::Test {
    std::map<std::string, ETaskStatus> answers; // results of the tasks, by name; `Continue` by default
    std::string trace;

    /// A task that records its hooks: "+a" started, "a" updated, "-a" left.
    void Task(TreeBuilder& builder, const std::string& name) {
        // Keeps an answer that the test has already set for this name.
        answers.emplace(name, Continue);
        builder.Do(
            name, [this, name] { trace += "+" + name + " "; },
            [this, name] {
                trace += name + " ";
                return answers[name];
            },
            [this, name] { trace += "-" + name + " "; });
    }
    // Runs one turn and returns only the hooks of that turn, because the trace is cleared first.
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
    auto tree = builder.Build(); // without `End` for the sequence
    answers["a"] = Success;
    EXPECT_EQ(TraceOf(*tree, Continue), "+a a -a +b b ");
    EXPECT_EQ(TraceOf(*tree, Continue), "b ");
    answers["b"] = answers["c"] = Success;
    EXPECT_EQ(TraceOf(*tree, Success), "b -b +c c -c ");
    EXPECT_EQ(TraceOf(*tree, Success), "+a a -a +b b -b +c c -c "); // everything starts again
    // The sequence stops at "b", so "c" gets no turn. The second, equal trace shows that a failure
    // also sends the sequence back to "a".
    answers["b"] = Failure;
    EXPECT_EQ(TraceOf(*tree, Failure), "+a a -a +b b -b ");
    EXPECT_EQ(TraceOf(*tree, Failure), "+a a -a +b b -b ");
}

// The selector asks "alarm" first in every turn, so the sequence behind it can be left out while
// "rest" is still waiting.
TEST_F(BehaviourTreeTest, ATaskSkippedInATurnStartsAgain) {
    TreeBuilder builder("Enemy");
    builder.Add("selector repeater", std::make_unique<SelectorRepeater>());
    Task(builder, "alarm");
    builder.Sequence();
    Task(builder, "walk");
    Task(builder, "rest");
    auto tree = builder.Build();

    answers["alarm"] = Failure;
    answers["walk"] = Success;
    EXPECT_EQ(TraceOf(*tree, Continue), "+alarm alarm -alarm +walk walk -walk +rest rest ");
    answers["alarm"] = Continue;
    // "alarm" decides at index 0, and the sequence gets no turn. The tree then finds the old turn
    // numbers of "rest" and the sequence and ends both; only "rest" writes to the trace.
    EXPECT_EQ(TraceOf(*tree, Continue), "+alarm alarm -rest ");
    answers["alarm"] = Failure; // the sequence starts with its first child again
    EXPECT_EQ(TraceOf(*tree, Continue), "alarm -alarm +walk walk -walk +rest rest ");
    answers["alarm"] = Success; // ends the root, and so the waiting task "rest"
    // Here "-rest" comes from the tree's reset after the root's success, not from the search for
    // tasks that were left out.
    EXPECT_EQ(TraceOf(*tree, Success), "+alarm alarm -alarm -rest ");
}

// "a" has already ended by itself, so the first reset ends "b" and the sequence. The second finds
// an empty list and calls no hook.
TEST_F(BehaviourTreeTest, AResetEndsTheRunningTaskExactlyOnce) {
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
        const char* name;
        // A pointer to the builder method, so that one loop can test all three decorators.
        TreeBuilder& (TreeBuilder::*open)(std::string name);
        ETaskStatus success, failure;
    };
    for (auto& c : {Case{"inverter", &TreeBuilder::Inverter, Failure, Success},
                    {"return success", &TreeBuilder::ReturnSuccess, Success, Success},
                    {"return failure", &TreeBuilder::ReturnFailure, Failure, Failure}}) {
        SCOPED_TRACE(c.name);
        TreeBuilder builder("T");
        (builder.*c.open)(c.name);
        Task(builder, "a");
        auto tree = builder.Build();
        // The same tree serves for all three answers, since success and failure end the root and
        // the next turn starts it again.
        for (auto [answer, expected] : {std::pair{Success, c.success}, {Failure, c.failure}, {Continue, Continue}}) {
            answers["a"] = answer;
            EXPECT_EQ(tree->Tick(0.1f), expected);
        }
    }
}

// The inverter turns the condition's success into a failure, which leads the selector on to the
// wait. That gets 0.25 in the first turn and reaches 0.5 in the second, which is enough because
// the limit itself counts as done. The third turn begins at 0 again.
TEST_F(BehaviourTreeTest, AWaitCountsOnlyTurnsInWhichItRuns) {
    bool wait = true;
    auto tree =
        TreeBuilder("T").Selector().Inverter().Condition("wait", [&] { return wait; }).End().Wait("w", 0.5f).Build();
    EXPECT_EQ(tree->Tick(0.25f), Continue);
    EXPECT_EQ(tree->Tick(0.25f), Success);
    EXPECT_EQ(tree->Tick(0.25f), Continue); // starts again
}

// A random number of 0 swaps the last open place with the first. From a, b, c this gives c, b, a
// and then b, c, a. The next start shuffles that order further, to a, c, b and then c, a, b.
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

TEST_F(BehaviourTreeTest, AChanceIsComparedWithARandomNumber) {
    // With 0.5 drawn, 1 of 100 fails (0.5 > 0.01), while 1 of 2 succeeds because equal counts as
    // success.
    for (auto [chance, outOf, expected] : {std::tuple{1, 100, Failure}, {1, 2, Success}, {99, 100, Success}}) {
        auto tree = TreeBuilder("T").Random([] { return 0.5f; }).Chance("chance", chance, outOf).Build();
        EXPECT_EQ(tree->Tick(0.1f), expected) << chance << " out of " << outOf;
    }
}

TEST_F(BehaviourTreeTest, ADecoratorTakesExactlyOneTask) {
    // Opens an inverter, lets `build` go on from there, and returns the error's text, or an empty
    // text if nothing was thrown.
    auto errorOf = [](auto build) -> std::string {
        TreeBuilder builder("Guard");
        try {
            build(builder.Inverter());
        } catch (const std::logic_error& e) {
            return e.what();
        }
        return "";
    };
    EXPECT_EQ(errorOf([](TreeBuilder& tree) { tree.Wait("a", 1).Wait("b", 1); }),
              R"([Guard] "inverter" has no room for "b")");
    // Build closes the open inverter through End, which is where the missing task is noticed.
    EXPECT_EQ(errorOf([](TreeBuilder& tree) { tree.Build(); }), R"([Guard] "inverter" needs a task)");
}

TEST_F(BehaviourTreeTest, ATreeWaitsForAConditionAndASignal) {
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
    // The listener has not started yet, as the sequence is still held up by "holds".
    EXPECT_EQ(listening, 0);
    holds = true;
    EXPECT_EQ(tree->Tick(0.1f), Continue);
    EXPECT_EQ(listening, 1);
    call();
    EXPECT_EQ(tree->Tick(0.1f), Success);
    EXPECT_EQ(listening, 0);
    // Cleared so that a new subscription would show, as it would set `call` again.
    call = nullptr;
    EXPECT_EQ(tree->Tick(0.1f), Success); // succeeds at once after the event
    EXPECT_FALSE(call) << "subscribed again";
    EXPECT_EQ(done, 2);
}

} // namespace
