#include "train/map_graph.h"
#include "train/travel_service.h"

#include "engine/log/log.h"

namespace {

/// Returns the nodes at the other ends of all connections. Trains can go both ways, whichever way a connection points.
std::vector<GraphNode*> Neighbours(const GraphNode& node) {
    std::vector<GraphNode*> neighbours;
    for (Port* port : node.Ports())
        for (auto& connection : port->connections) neighbours.push_back(connection.node);
    return neighbours;
}

} // namespace

TravelNodeService::TravelNodeService(IMapGraph& map) {
    for (auto& node : map.Nodes())
        if (auto* location = dynamic_cast<LocationNode*>(node.get()))
            locations_.emplace(location->locationType, location);
}

std::optional<TravelInfo> TravelNodeService::GetTravelInfo(ELocationType from, ELocationType to) {
    if (last_ && last_->FromLocation == from && last_->ToLocation == to) return last_;
    last_.reset();
    for (ELocationType end : {from, to})
        if (!locations_.contains(end)) Log::Error("[TravelNodeService] No node for {0}", end);
    if (!locations_.contains(from) || !locations_.contains(to)) return last_;

    // Tries all paths, as the map is small. If two paths cost the same, the one with fewer stops wins.
    using Path = std::vector<GraphNode*>;
    const GraphNode* destination = locations_[to];
    std::deque<std::pair<const GraphNode*, Path>> paths{{locations_[from], {}}};
    int best = std::numeric_limits<int>::max();
    for (; !paths.empty(); paths.pop_front()) {
        auto& [end, path] = paths.front();
        for (GraphNode* next : Neighbours(*end)) {
            if (std::ranges::find(path, next) != path.end()) continue;
            Path longer = path;
            longer.push_back(next);
            if (next != destination) {
                paths.emplace_back(next, std::move(longer));
                continue;
            }
            int cost = 0, seconds = 0;
            for (GraphNode* node : longer)
                if (auto* leg = dynamic_cast<TravelNode*>(node)) {
                    cost += leg->cost;
                    seconds += leg->travelTimeS;
                }
            if (cost >= best) continue;
            best = cost;
            last_ = TravelInfo{from, to, cost, static_cast<float>(seconds)};
        }
    }
    return last_;
}
