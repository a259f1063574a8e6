// Graphs of typed nodes from files: missions, and the map of the railway.
//
//     { "nodes": {
//         "start": { "QuestInfoNode": { "index": 0, "output": "first" } },
//         "first": { "StartStepNode": { "children": { "ReachPointStepNode": { "index": 1 } }, "output": "end" } },
//         "end":   { "CompleteQuestNode": {} } } }
//
// Ports are fields of their node. In a file, a port contains the names of other nodes, or whole nodes. An output is
// connected to the port "input" of the other node, and an input to its "output". To choose another port, write
// "node.port".
#pragma once

#include "engine/data/fields.h"

#include <any>

class GraphNode;

struct Port {
    struct Connection {
        GraphNode* node;
        Port* port;
    };
    enum class Way { In, Out };

    explicit Port(Way way = Way::In) : way(way) {}

    Way way;
    GraphNode* owner = nullptr;
    std::string_view name;
    std::vector<Connection> connections;     // in the order of the file; nodes that are written in place come first
    std::any (*give)(const Port&) = nullptr; // returns the port's own value; null if it has none

    bool IsConnected() const { return !connections.empty(); }
    template <class T>
    T* First() const {
        for (auto& connection : connections)
            if (auto* node = dynamic_cast<T*>(connection.node)) return node;
        return nullptr;
    }
    template <class T>
    std::vector<T*> All() const {
        std::vector<T*> all;
        for (auto& connection : connections)
            if (auto* node = dynamic_cast<T*>(connection.node)) all.push_back(node);
        return all;
    }
    /// Returns the value of the first connected port. Returns `fallback` if there is none, or if the type is different.
    template <class T>
    T Value(T fallback) const;
};
struct InPort : Port {};
struct OutPort : Port {
    OutPort() : Port(Way::Out) {}
};

/// A value from the file, or from another node:
/// `"amount": 3`, `"amount": { "Sum": {…} }`, `"amount": { "from": "order.amount" }`.
template <class T>
struct InValue : InPort {
    T value{};
    T Get() const { return Value(value); }
};
/// A value that other nodes can read with an `InValue`.
template <class T>
struct OutValue : OutPort {
    T value{};
    OutValue() {
        give = [](const Port& port) -> std::any { return static_cast<const OutValue&>(port).value; };
    }
};

class GraphNode {
public:
    GraphNode() = default;
    GraphNode(const GraphNode&) = delete;
    GraphNode& operator=(const GraphNode&) = delete;
    virtual ~GraphNode() = default;

    /// Returns the value that other nodes read from this port.
    virtual std::any Value(const Port& port) const { return port.give ? port.give(port) : std::any(); }

    const std::string& Name() const { return name_; }
    /// Returns the name of the class, such as "StartStepNode".
    std::string_view Kind() const;
    /// In order of declaration.
    const std::vector<Port*>& Ports() const { return ports_; }

private:
    friend class Graph;
    std::string name_;
    std::vector<Port*> ports_;
};

template <class T>
T Port::Value(T fallback) const {
    if (connections.empty()) return fallback;
    std::any value = connections.front().node->Value(*connections.front().port);
    T* typed = std::any_cast<T>(&value);
    return typed ? *typed : fallback;
}

struct NodeType {
    std::string_view name;
    const std::type_info* type;
    std::unique_ptr<GraphNode> (*make)();
    const FieldTable& (*fields)();

    static const NodeType* Find(std::string_view name);
    static const NodeType* Find(const std::type_info& type);
    static int Register(NodeType type);
};

#define REGISTER_NODE(Class)                                                                                           \
    [[maybe_unused]] static const int registeredNode##Class = NodeType::Register(                                      \
        {#Class, &typeid(Class), []() -> std::unique_ptr<GraphNode> { return std::make_unique<Class>(); },             \
         []() -> const FieldTable& { return Class::Fields<Class>(); }});

class Graph {
public:
    enum class Cycles { Error, Allowed };

    /// Reads the member "nodes" of a graph's file. Throws `DataError` for an unknown class, a connection that leads
    /// nowhere, or a cycle where none is allowed.
    void Read(const Json& nodes, std::string_view file, Cycles cycles = Cycles::Error);

    const std::vector<std::unique_ptr<GraphNode>>& Nodes() const { return nodes_; }
    GraphNode* Find(std::string_view name) const;
    template <class T>
    T* First() const {
        for (auto& node : nodes_)
            if (auto* found = dynamic_cast<T*>(node.get())) return found;
        return nullptr;
    }

private:
    template <class T>
    friend struct CustomField;
    struct Reading;
    GraphNode& ReadNode(const Json& json, const std::string& name, JsonReader& reader);
    static void ReadPort(const Json& json, Port& port, JsonReader& reader);
    void Connect(Port& from, const Json& target, JsonReader& reader);
    void CheckCycles(std::string_view file) const;

    std::vector<std::unique_ptr<GraphNode>> nodes_;
};

Json NamesOfTargets(const Port& port);

template <std::derived_from<Port> P>
struct CustomField<P> {
    static constexpr std::string_view Name = "port";
    static void Read(const Json& json, P& port, JsonReader& reader) { Graph::ReadPort(json, port, reader); }
    static Json Write(const P& port) { return NamesOfTargets(port); }
};

template <std::derived_from<Port> P>
requires requires(P port) { port.value; }
struct CustomField<P> {
    using T = decltype(P::value);
    static constexpr std::string_view Name = "port";
    static void Read(const Json& json, P& port, JsonReader& reader) {
        const Json* from = json.Find("from");
        if (json.IsObject()) Graph::ReadPort(from ? *from : json, port, reader);
        else reader.Read(json, port.value);
    }
    static Json Write(const P& port) { return ToJson(port.value); }
};
