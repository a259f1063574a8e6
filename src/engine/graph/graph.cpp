/*
 * Builds a graph of nodes from JSON, using a list of node classes that `Register` fills. `Read`
 * works in two passes: it first makes all nodes and collects the connections that are given by
 * name, then resolves those names. Nodes that are written inside a port are made and connected at
 * once. Each connection is stored at both of its ports, and `CheckCycles` can then follow the
 * outputs to find loops.
 */
#include "engine/graph/graph.h"

#include "engine/data/text.h"

namespace {

std::vector<NodeType>& Types() {
    // Made on the first call, so classes can register while static objects are still being set up,
    // in whatever order. `Find` returns pointers into this list, and a later `Register` can make
    // them invalid.
    static std::vector<NodeType> types;
    return types;
}

} // namespace

Json NamesOfTargets(const Port& port) {
    Json::List names;
    for (auto& connection : port.connections) names.push_back(connection.node->Name());
    return names;
}

const NodeType* NodeType::Find(std::string_view name) {
    for (auto& type : Types())
        if (type.name == name) return &type;
    return nullptr;
}

const NodeType* NodeType::Find(const std::type_info& type) {
    for (auto& known : Types())
        if (*known.type == type) return &known;
    return nullptr;
}

std::string_view GraphNode::Kind() const {
    // `typeid` of the object gives its actual class, not `GraphNode`. A class that was not
    // registered has an empty kind.
    auto* type = NodeType::Find(typeid(*this));
    return type ? type->name : "";
}

int NodeType::Register(NodeType type) {
    // Files choose a class by this name, so it must be unique.
    if (Find(type.name)) throw std::logic_error(Format("Two node classes are called {0}", type.name));
    Types().push_back(type);
    return static_cast<int>(Types().size());
}

/// Connections that wait until all nodes have been read.
struct Graph::Reading {
    struct Waiting {
        Port* port;
        // Points into the JSON that was given to `Graph::Read`, which must live until the
        // connections are made.
        const Json* target;
    };
    Graph& graph;
    std::vector<Waiting> waiting;
};

void Graph::Read(const Json& nodes, std::string_view file, Cycles cycles) {
    JsonReader reader(file);
    Reading reading{*this, {}};
    reader.context = &reading;
    if (!nodes.IsObject()) reader.Fail(nodes, "the nodes of a graph are written { \"name\": { \"Class\": { … } } }");
    for (auto& [name, json] : nodes.Entries()) ReadNode(json, name, reader);
    // Only now do all nodes exist, so a port can name a node that comes later in the file.
    for (auto& [port, target] : reading.waiting) Connect(*port, *target, reader);
    if (cycles == Cycles::Error) CheckCycles(file);
}

GraphNode& Graph::ReadNode(const Json& json, const std::string& name, JsonReader& reader) {
    JsonReader::Place place(reader, name);
    if (json.Entries().size() != 1) reader.Fail(json, "a node is written { \"Class\": { its fields } }");
    auto& [className, fields] = json.Entries().front();
    const NodeType* type = NodeType::Find(className);
    if (!type) {
        std::vector<std::string_view> names;
        for (auto& known : Types()) names.push_back(known.name);
        reader.Fail(json, Format("there is no node class \"{0}\"{1}", className, DidYouMean(className, names)));
    }
    // The list holds pointers, so this reference stays valid when nodes inside the ports make the
    // list grow.
    GraphNode& node = *nodes_.emplace_back(type->make());
    node.name_ = name;
    // Gives the start of the whole object, even if `GraphNode` is not its first base. The fields
    // are found from there.
    void* address = dynamic_cast<void*>(&node);
    // Ports need their owner and name before the members are read below, because `ReadPort` uses
    // both.
    for (const Field& field : type->fields().fields) {
        if (field.type().name != "port") continue;
        Port* port = static_cast<Port*>(field.In(address));
        port->owner = &node;
        port->name = field.name;
        node.ports_.push_back(port);
    }
    for (auto& [member, value] : fields.Entries()) reader.ReadMember(member, value, address, type->fields());
    return node;
}

void Graph::ReadPort(const Json& json, Port& port, JsonReader& reader) {
    auto* reading = static_cast<Reading*>(reader.context);
    if (!reading) reader.Fail(json, "a port can only be read as part of a graph");
    auto connect = [&](const Json& target) {
        if (target.IsObject()) { // a node that is written in place
            // The name comes from the port and the connections made so far. For node "a" with
            // "output": ["x", { … }], the inner node is called "a.output[0]", as "x" is still
            // waiting and does not count.
            GraphNode& node = reading->graph.ReadNode(
                target, port.owner->Name() + "." + std::string(port.name) + Format("[{0}]", port.connections.size()),
                reader);
            std::string_view usual = port.way == Port::Way::Out ? "input" : "output";
            auto& ports = node.ports_;
            auto end = std::ranges::find_if(ports, [&](Port* p) { return p->name == usual; });
            if (end == ports.end()) reader.Fail(target, Format("this node has no port \"{0}\"", usual));
            port.connections.push_back({&node, *end});
            (*end)->connections.push_back({port.owner, &port});
        } else {
            reading->waiting.push_back({&port, &target});
        }
    };
    if (json.IsList())
        for (const Json& target : json.Items()) connect(target);
    else connect(json);
}

void Graph::Connect(Port& port, const Json& target, JsonReader& reader) {
    JsonReader::Place owner(reader, port.owner->Name()), place(reader, port.name);
    const std::string& text = target.AsText();
    GraphNode* node = Find(text);
    std::string_view portName = port.way == Port::Way::Out ? "input" : "output";
    // The whole text is tried as a node first, since names can contain dots. Otherwise the last
    // dot splits off the port: "a.output[0].done" means port "done" of node "a.output[0]". Without
    // a port name, an output goes to "input" and an input to "output".
    if (size_t dot = text.rfind('.'); !node && dot != std::string::npos) {
        node = Find(text.substr(0, dot));
        portName = std::string_view(text).substr(dot + 1);
    }
    if (!node) reader.Fail(target, Format("there is no node {0}", target.Dump()));
    auto end = std::ranges::find_if(node->ports_, [&](Port* p) { return p->name == portName; });
    if (end == node->ports_.end()) reader.Fail(target, Format("{0} has no port \"{1}\"", node->Name(), portName));
    if ((*end)->way == port.way)
        reader.Fail(target,
                    Format("{0}.{1} has the same direction; connect outputs with inputs", node->Name(), portName));
    // Comparing the port is enough, as each port belongs to one node.
    auto same = [&](const Port::Connection& c) { return c.port == *end; };
    if (std::ranges::any_of(port.connections, same)) return; // the file has this connection at both nodes
    port.connections.push_back({node, *end});
    (*end)->connections.push_back({port.owner, &port});
}

GraphNode* Graph::Find(std::string_view name) const {
    for (auto& node : nodes_)
        if (node->name_ == name) return node.get();
    return nullptr;
}

// Walks depth first along the outputs. With a to b and b back to a, both are marked 1 when the
// walk meets a again, and it throws.
void Graph::CheckCycles(std::string_view file) const {
    std::map<const GraphNode*, int> state; // 1: on the current path, 2: checked
    std::function<void(const GraphNode&)> walk = [&](const GraphNode& node) {
        int& mark = state[&node];
        if (mark == 1) throw DataError(Format("{0}: {1} leads back to itself", file, node.Name()));
        // Reached by another path before, and no loop was found behind it. Two paths that meet in
        // one node are no cycle.
        if (mark == 2) return;
        mark = 1;
        // Inputs hold the same connections from the other end; following them too would make every
        // connection look like a loop.
        for (Port* port : node.ports_)
            if (port->way == Port::Way::Out)
                for (auto& connection : port->connections) walk(*connection.node);
        state[&node] = 2;
    };
    for (auto& node : nodes_) walk(*node);
}
