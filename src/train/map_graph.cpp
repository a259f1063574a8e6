#include "train/map_graph.h"

#include "model/tables/tables.h"

REGISTER_NODE(LocationNode)
REGISTER_NODE(TravelNode)

namespace {

struct Railway : Graph {};

class MapGraph final : public IMapGraph {
    Railway nodes;

public:
    const std::vector<std::unique_ptr<GraphNode>>& Nodes() const override { return nodes.Nodes(); }

    void Check(TableCheck& check) const;

    FIELDS(MapGraph, (nodes, Required()))
};

} // namespace

template <>
struct CustomField<Railway> {
    static constexpr std::string_view Name = "graph";
    static void Read(const Json& json, Railway& railway, JsonReader&) {
        railway.Read(json, "MapGraph", Graph::Cycles::Allowed);
    }
    static Json Write(const Railway&) { return {}; } // tables are not written
};

void MapGraph::Check(TableCheck& check) const {
    std::set<ELocationType> locations;
    for (auto& node : Nodes()) {
        auto* location = dynamic_cast<const LocationNode*>(node.get());
        if (location)
            check.Expect(locations.insert(location->locationType).second, "{0} stands on the map twice",
                         location->locationType);
        size_t ends = 0;
        for (const Port* port : node->Ports())
            for (auto& connection : port->connections) {
                ends++;
                check.Expect(!dynamic_cast<LocationNode*>(connection.node) == !!location, "{0} and {1} are of one kind",
                             node->Name(), connection.node->Name());
            }
        check.Expect(location ? ends > 0 : ends == 2, "{0} leads nowhere", node->Name());
    }
}

REGISTER_TABLE(IMapGraph, MapGraph)
