/*
 * Reads the travel map from the content tables and checks it against the rest of the content. The
 * graph comes in through the `CustomField` specialization, after which `MapGraph` only hands out
 * its nodes. `Check` walks them once: each location is looked up in the scene, settings, enemy and
 * icon tables and among the markers of the map template, and connections must alternate between
 * locations and legs.
 */
#include "train/map_graph.h"

#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "train/resource_links.h"
#include "world/presentation.h"

REGISTER_NODE(LocationNode)
REGISTER_NODE(TravelNode)

namespace {

// A type of its own, so that the `CustomField` below applies to this graph and not to every
// `Graph`.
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
    static Json Write(const Railway&) { return {}; } // tables are never written
};

/// Returns the locations that have a marker on the travel map.
static std::set<std::string, std::less<>> Markers(TableCheck& check) {
    std::set<std::string, std::less<>> places;
    // A `std::function`, because the lambda has to call itself by name.
    std::function<void(const Json&)> look = [&](const Json& value) {
        if (value.IsList())
            for (const Json& element : value.Items()) look(element);
        if (!value.IsObject()) return;
        // The search does not go into a marker, so a marker nested in another one is not found.
        for (auto& [name, member] : value.Entries())
            if (name == "WorldMapMarker") places.insert(member["locationType"].AsText());
            else look(member);
    };
    auto& links = check.Table<IResourceLinksDatabase>();
    look(*check.Files().Load("templates/" + links.GetLink(ResourceLinks::WORLD_MAP)));
    return places;
}

static void CheckPlace(ELocationType place, const std::set<std::string, std::less<>>& markers, TableCheck& check) {
    const std::string* scene = check.Table<ILocationSceneBase>().GetSceneName(place);
    // `scene` is tested first, so a location without a scene name is reported and not
    // dereferenced.
    check.Expect(scene && check.Files().Has("scenes/" + *scene), "{0} has no scene", place);
    check.Expect(check.Table<ILocationSettingsBase>().TryGetSettings(place), "{0} has no row in LocationSettingsBase",
                 place);
    check.Expect(check.Table<ILocationSpawnEnemyBase>().Get(place), "{0} has no row in LocationSpawnEnemyBase", place);
    check.Expect(!!check.Table<ILocationIconsBase>().GetSprite(place), "{0} has no row in LocationIconsBase", place);
    check.Expect(markers.contains(NameOf(place)), "{0} has no WorldMapMarker on the travel map", place);
}

void MapGraph::Check(TableCheck& check) const {
    const auto markers = Markers(check);
    std::set<ELocationType> locations;
    for (auto& node : Nodes()) {
        auto* location = dynamic_cast<const LocationNode*>(node.get());
        if (location) {
            check.Expect(locations.insert(location->locationType).second, "{0} is on the map twice",
                         location->locationType);
            CheckPlace(location->locationType, markers, check);
        }
        size_t ends = 0;
        for (const Port* port : node->Ports())
            for (auto& connection : port->connections) {
                // Counts over all ports together. A leg with one connection on `input` and one on
                // `output` gets 2; a loose end leaves 1 and is reported.
                ends++;
                // Holds if exactly one of the two nodes is a location. Between two locations it
                // compares false with true, between two legs true with false, and both are
                // reported.
                check.Expect(!dynamic_cast<LocationNode*>(connection.node) == !!location,
                             "{0} leads to {1}: a leg belongs between two locations", node->Name(),
                             connection.node->Name());
            }
        check.Expect(location ? ends > 0 : ends == 2, "{0} has the wrong number of connections", node->Name());
    }
}

REGISTER_TABLE(IMapGraph, MapGraph)
