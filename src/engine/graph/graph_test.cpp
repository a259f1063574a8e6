/*
 * Checks what a graph makes of its file. Four small node classes with plain fields, ports and
 * values are registered by name, so that the JSON of the tests can create them. The tests read
 * such JSON, then follow connections, fetch values or compare the text of the error.
 */
#include "engine/graph/graph.h"

#include <gtest/gtest.h>

namespace {

class Town final : public GraphNode {
public:
    int size = 1;
    InPort input;
    OutPort output;
    InPort guests;
    FIELDS(Town, size, input, output, guests)
};
REGISTER_NODE(Town)

class Number final : public GraphNode {
public:
    int value = 0;
    OutPort output;
    // Answers for its port directly, without an `OutValue`. The result holds an int, so a reader
    // that asks for another type gets its fallback.
    std::any Value(const Port&) const override { return value; }
    FIELDS(Number, value, output)
};
REGISTER_NODE(Number)

class Order final : public GraphNode {
public:
    InValue<int> amount;
    OutValue<std::string> goods;
    InPort input;
    FIELDS(Order, amount, goods, input)
};
REGISTER_NODE(Order)

class Label final : public GraphNode {
public:
    InValue<std::string> text;
    FIELDS(Label, text)
};
REGISTER_NODE(Label)

std::string ErrorOf(std::string_view text, Graph::Cycles cycles = Graph::Cycles::Error) {
    // An empty result means that the graph was read without a `DataError`; an exception of another
    // type would leave this function.
    try {
        Graph().Read(Json::Parse(text), "map.json", cycles);
        return "";
    } catch (const DataError& e) {
        return e.what();
    }
}

TEST(Graph, ConnectionsCanBeFollowedFromBothEnds) {
    Graph graph;
    graph.Read(Json::Parse(R"({
        "a": {"Town": {"output": ["c", "b"], "guests": {"Number": {"value": 7}}}},
        "b": {"Town": {"size": 2}},
        "c": {"Town": {"size": 3, "input": "a"}},
        "d": {"Town": {"output": "a.guests"}}
    })"),
               "map.json");
    auto& a = dynamic_cast<Town&>(*graph.Find("a"));
    auto& c = dynamic_cast<Town&>(*graph.Find("c"));
    // "a" names "c", and "c" names "a" as its input. This is one connection written at both ends,
    // so the count is 2, not 3.
    ASSERT_EQ(a.output.All<Town>().size(), 2u);
    // The file lists "c" before "b", so the first town has size 3.
    EXPECT_EQ(a.output.First<Town>()->size, 3);
    EXPECT_EQ(c.input.First<Town>(), &a);
    // The number is written in place and thus comes before "d", which connects itself to this port
    // from its own side.
    EXPECT_EQ(a.guests.Value(1), 7);
    // Nothing is connected here, so the fallback comes back.
    EXPECT_EQ(a.input.Value(1), 1);
    EXPECT_EQ(a.guests.All<Town>().size(), 1u);
    EXPECT_FALSE(c.output.First<Town>());
}

TEST(Graph, ValuesComeFromTheFileOrFromOtherNodes) {
    Graph graph;
    graph.Read(Json::Parse(R"({
        "small": {"Order": {"amount": 2, "goods": "coal"}},
        "large": {"Order": {"amount": {"Number": {"value": 40}}, "goods": "iron"}},
        "sign": {"Label": {"text": "closed"}},
        "plate": {"Label": {"text": {"from": "large.goods"}}}
    })"),
               "orders.json");
    auto amountOf = [&](std::string_view order) { return dynamic_cast<Order&>(*graph.Find(order)).amount.Get(); };
    auto textOf = [&](std::string_view label) { return dynamic_cast<Label&>(*graph.Find(label)).text.Get(); };
    EXPECT_EQ(amountOf("small"), 2);
    EXPECT_EQ(amountOf("large"), 40);
    EXPECT_EQ(textOf("sign"), "closed");
    EXPECT_EQ(textOf("plate"), "iron");
}

TEST(Graph, ErrorsSayWhatIsWrongInAGraph) {
    EXPECT_EQ(ErrorOf(R"({"a": {"Twon": {}}})"),
              R"(map.json:1: a: there is no node class "Twon"; did you mean "Town"?)");
    EXPECT_EQ(ErrorOf(R"({"a": {"Town": {"output": "b"}}})"), R"(map.json:1: a.output: there is no node "b")");
    // With cycles allowed, the same text has to be read without an error.
    std::string_view circle = R"({"a": {"Town": {"output": "b"}}, "b": {"Town": {"output": "a"}}})";
    EXPECT_EQ(ErrorOf(circle), "map.json: a leads back to itself");
    EXPECT_EQ(ErrorOf(circle, Graph::Cycles::Allowed), "");
}

} // namespace
