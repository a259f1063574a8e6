/*
 * Walks each agent as a point on a chain of navigation mesh polygons, and then puts its object
 * there. Attach finds the polygon near the object, FindPath extends it to a chain that leads
 * towards the destination, Walk and Push move the point, and Show copies it to the transform.
 * Queries such as CanReach and RemainingDistance call Refresh first, through IsOnNavMesh or
 * HasPath, because the mesh can change between calls. The corridor exists only while the component
 * is enabled, and its first polygon is the one on which the agent stands.
 */
#include "engine/navigation/nav_mesh_agent.h"

#include "engine/engine.h"
#include "engine/navigation/nav_mesh.h"

REGISTER_COMPONENT(NavMeshAgent)

static float Flat(const Vector3& way) { return std::hypot(way.x, way.z); }

/// The agent's position, and the polygons from there to the end of its path.
struct NavMeshAgent::Corridor {
    Navigation::Impl& mesh;
    // Must not be empty while the agent is on the mesh, because the methods use front() without a
    // check.
    std::vector<dtPolyRef> polygons;
    Vector3 position, end;
    // The mesh's change counter as the agent last saw it. Refresh compares the two.
    uint32_t changes = 0;
    bool complete = false, strayed = true; // `strayed`: the agent was pushed off its path, or has none
    Vector3 walked;                        // in this frame
    bool shown = false;                    // whether the object is at `position`

    explicit Corridor(Navigation::Impl& mesh) : mesh(mesh) {}

    /// Moves to `place`, which must be within `metres` of the agent. Removes the polygons that are now behind the
    /// agent. Where several polygons of the path meet, the agent enters the last of them.
    void Follow(const Vector3& place, float metres) {
        constexpr float same = 1e-4f; // metres; a place that is so close to a polygon is on it
        constexpr float seam = 0.03f; // metres; the largest gap between two tiles
        size_t on = 0;
        bool isOn = false;
        for (size_t i = 0; i < polygons.size(); i++) {
            Vector3 inside;
            mesh.query->closestPointOnPoly(polygons[i], &place.x, &inside.x, nullptr);
            float off = std::hypot(inside.x - place.x, inside.z - place.z);
            // The polygons are in path order, so the search ends at the first one that this step
            // cannot reach.
            if (off > metres + seam) break;
            bool isStoreyAbove = std::abs(inside.y - position.y) > metres + 1;
            // Until a polygon contains the place, one within the seam will do; after that, only an
            // exact match counts. With gaps of 0, 0.02 and 0.00005 m, the first and the third are
            // accepted, and the third wins. The height check leaves out polygons on another
            // storey, above or below the agent.
            if (off > (isOn ? same : seam) || isStoreyAbove) continue;
            on = i;
            isOn |= off <= same;
        }
        polygons.erase(polygons.begin(), polygons.begin() + static_cast<ptrdiff_t>(on));
        // Takes the height from the polygon too. If no polygon matched, the agent ends at the
        // closest point of its old first polygon.
        mesh.query->closestPointOnPoly(polygons.front(), &place.x, &position.x, nullptr);
    }

    /// Replaces a detour through the polygons by a straight line, if nothing is in between.
    void Straighten(const Vector3& to, int areas) {
        dtQueryFilter filter = mesh.Filter(areas);
        Vector3 wall;
        float free = 0;
        std::array<dtPolyRef, 32> passed;
        int count = 0;
        mesh.query->raycast(polygons.front(), &position.x, &to.x, &filter, &free, &wall.x, passed.data(), &count,
                            static_cast<int>(passed.size()));
        // The ray hit a wall before it reached the target, so the detour is needed.
        if (free < 1) return;
        auto straight = std::span(passed).first(static_cast<size_t>(count));
        // Index 0 is left out, because there would be nothing to replace before it. With the path
        // A B C D E and the ray A X D, the search stops at D, and the path becomes A X D E.
        for (size_t i = polygons.size(); i-- > 1;) { // finds the last polygon that is on both paths
            auto meet = std::ranges::find(straight, polygons[i]);
            if (meet == straight.end()) continue;
            polygons.erase(polygons.begin(), polygons.begin() + static_cast<ptrdiff_t>(i));
            polygons.insert(polygons.begin(), straight.begin(), meet);
            return;
        }
    }

    /// Moves along the surface, and stops at its edges.
    void Push(const Vector3& displacement, int areas) {
        dtQueryFilter filter = mesh.Filter(areas);
        const Vector3 to = position + displacement;
        Vector3 place;
        std::array<dtPolyRef, 32> passed;
        int count = 0;
        mesh.query->moveAlongSurface(polygons.front(), &position.x, &to.x, &filter, &place.x, passed.data(), &count,
                                     static_cast<int>(passed.size()));
        // Nothing was visited, so the agent stays where it is.
        if (!count) return;
        dtPolyRef polygon = passed[static_cast<size_t>(count) - 1];
        // Detour does not fit the height of the moved point to the surface, so it is taken from
        // the last polygon visited.
        mesh.query->closestPointOnPoly(polygon, &place.x, &position.x, nullptr);
        auto on = std::ranges::find(polygons, polygon);
        // A push within the path only drops the polygons before the new one. A push off the path
        // leaves a single polygon, and the next Refresh searches again if there is still a
        // destination to walk to.
        strayed |= on == polygons.end();
        if (on == polygons.end()) polygons = {polygon};
        else polygons.erase(polygons.begin(), on);
    }
};

NavMeshAgent::NavMeshAgent() = default;
NavMeshAgent::~NavMeshAgent() = default;

void NavMeshAgent::OnEnabled() {
    Navigation::Impl& mesh = *GetEngine().navigation.impl_;
    corridor_ = std::make_unique<Corridor>(mesh);
    mesh.agents.push_back(this);
    Attach();
}

void NavMeshAgent::OnDisabled() {
    // Must come before the reset, because the list of agents is reached through the corridor.
    std::erase(corridor_->mesh.agents, this);
    corridor_.reset();
    onMesh_ = hasPath_ = false;
}

// Does not refresh, so after a change of the mesh this is the status from before it.
NavMeshPathStatus NavMeshAgent::PathStatus() const {
    if (!hasPath_) return NavMeshPathStatus::Invalid;
    return corridor_->complete ? NavMeshPathStatus::Complete : NavMeshPathStatus::Partial;
}

bool NavMeshAgent::Attach() {
    // Stored even if no mesh is found, as it tells Walk whether other code has moved the object
    // since.
    shown_ = GetTransform().Position();
    NavPoint point;
    onMesh_ = corridor_ && corridor_->mesh.Beside(shown_, areaMask_, point);
    if (!onMesh_) return hasPath_ = false;
    corridor_->changes = corridor_->mesh.changes;
    corridor_->polygons = {point.polygon};
    corridor_->position = point.position;
    corridor_->shown = false;
    // The chain is now a single polygon, so an earlier path is no longer valid, and Destination
    // must not take its shortcut.
    corridor_->strayed = true;
    if (hasPath_) FindPath();
    return true;
}

void NavMeshAgent::FindPath() {
    Corridor& corridor = *corridor_;
    std::vector<dtPolyRef> polygons;
    auto status = corridor.mesh.FindPath({corridor.polygons.front(), corridor.position}, destination_, areaMask_,
                                         polygons, corridor.end);
    hasPath_ = status != NavMeshPathStatus::Invalid;
    corridor.complete = status == NavMeshPathStatus::Complete;
    corridor.strayed = !hasPath_;
    // If the search failed, the old polygons stay, so that the agent still has one to stand on.
    if (hasPath_) corridor.polygons = std::move(polygons);
}

void NavMeshAgent::Refresh() {
    if (!corridor_ || !onMesh_) return;
    Corridor& corridor = *corridor_;
    bool& isLost = corridor.strayed;
    // Stores the new counter while comparing the old one, so the checks below run once per change.
    if (std::exchange(corridor.changes, corridor.mesh.changes) != corridor.mesh.changes) {
        if (!corridor.mesh.mesh) {
            onMesh_ = hasPath_ = false;
            return;
        }
        dtQueryFilter filter = corridor.mesh.Filter(areaMask_);
        auto isThere = [&](dtPolyRef polygon) { return corridor.mesh.query->isValidPolyRef(polygon, &filter); };
        // The ground under the agent was rebuilt or is no longer allowed. Attach starts again from
        // the object's position and also renews the path.
        if (!isThere(corridor.polygons.front())) {
            Attach();
            return;
        }
        // An incomplete path is searched again after each change, because the change may have
        // opened the rest of the way.
        isLost |= !corridor.complete || !std::ranges::all_of(corridor.polygons, isThere);
    }
    if (hasPath_ && isLost) FindPath();
}

void NavMeshAgent::AreaMask(int areas) {
    areaMask_ = areas;
    // The polygon under the agent may not be allowed by the new mask.
    if (corridor_) Attach();
}

bool NavMeshAgent::IsOnNavMesh() {
    Refresh();
    return onMesh_;
}

bool NavMeshAgent::HasPath() {
    Refresh();
    return hasPath_;
}

bool NavMeshAgent::Destination(const Vector3& target) {
    if (!IsOnNavMesh()) return false;
    // Keeps the path: enemies call this in every frame with the same target, even after they have arrived.
    if (target == destination_ && !corridor_->strayed) return hasPath_ = true;
    // After arrival hasPath_ is false but the corridor has not strayed, so the shortcut above
    // switches the old path on again and Walk ends it once more. After a failed search the
    // corridor counts as strayed, so the same target is searched again.
    destination_ = target;
    FindPath();
    return hasPath_;
}

float NavMeshAgent::RemainingDistance() {
    if (!HasPath()) return 0;
    std::array<Vector3, 64> corners;
    size_t count = corridor_->mesh.Corners(corridor_->position, corridor_->end, corridor_->polygons, corners);
    float length = 0;
    for (size_t i = 1; i < count; i++) length += Distance(corners[i - 1], corners[i]);
    return length;
}

Vector3 NavMeshAgent::PathEndPosition() {
    return HasPath() ? corridor_->mesh.OnGround(corridor_->end) : GetTransform().Position();
}

bool NavMeshAgent::CalculatePath(const Vector3& target, NavMeshPath& path) {
    path = {};
    return IsOnNavMesh() && GetEngine().navigation.CalculatePath(GetTransform().Position(), target, path, areaMask_);
}

bool NavMeshAgent::CanReach(const Vector3& target) {
    if (!IsOnNavMesh()) return false;
    // Compares the islands of two polygons instead of searching. IsOnNavMesh has refreshed the
    // agent by now, so its first polygon belongs to the current mesh.
    auto& goal = corridor_->mesh.GoalAt(target, areaMask_);
    auto& islands = corridor_->mesh.IslandsOf(areaMask_);
    return goal.isThere && islands.at(corridor_->polygons.front()) == islands.at(goal.place->polygon);
}

bool NavMeshAgent::SampleReachable(const Vector3& point, NavMeshHit& hit, float distance) {
    NavPoint found;
    if (!IsOnNavMesh() ||
        !corridor_->mesh.NearestReachable(corridor_->polygons.front(), point, distance, areaMask_, found))
        return false;
    Vector3 position = corridor_->mesh.OnGround(found.position);
    // Measured again, because the point on the ground can be farther away than the one found on
    // the mesh.
    float away = Distance(position, point);
    if (away > distance) return false;
    hit = {position, away};
    return true;
}

bool NavMeshAgent::Warp(const Vector3& position) {
    GetTransform().Position(position);
    if (!Attach()) return false;
    // With 0 seconds the object is placed but not turned.
    Show(Ground(), 0);
    return true;
}

void NavMeshAgent::Move(const Vector3& displacement) {
    if (!IsOnNavMesh()) return;
    corridor_->Push(displacement, areaMask_);
    Show(Ground(), 0);
}

// --- every frame ---

void NavMeshAgent::Walk(float seconds) {
    // The object was moved by other code, or a mesh was added.
    if ((!onMesh_ || GetTransform().Position() != shown_) && !Attach()) return;
    if (!HasPath() || speed <= 0) return;
    Corridor& corridor = *corridor_;
    std::array<Vector3, 8> corners; // a long step can go around several
    size_t count = corridor.mesh.Corners(corridor.position, corridor.end, corridor.polygons, corners);
    // The path has a bend. Tries to go straight to the corner after it, which can remove the bend.
    if (count > 2) {
        corridor.Straighten(corners[2], areaMask_);
        count = corridor.mesh.Corners(corridor.position, corridor.end, corridor.polygons, corners);
    }
    // If the array is full, the path may go on behind the last corner, so that corner must not
    // count as the end.
    const bool isWhole = count < corners.size();
    // Begins with the gap between the end of the path and the destination, which is there if the
    // path is incomplete or the target is off the mesh.
    float left = Flat(destination_ - corridor.end);
    for (size_t i = 1; i < count; i++) left += Flat(corners[i] - corners[i - 1]);
    const Vector3 start = corridor.position;
    Vector3 place = start;
    float way = speed * seconds;
    // Spends the step leg by leg. With 0.07 m to go and a corner 0.05 m ahead, the agent reaches
    // the corner and uses the other 0.02 m on the next leg.
    for (size_t next = 1; way > 0; next++) {
        Vector3 ahead = next < count ? corners[next] - place : Vector3();
        float distance = Flat(ahead), straight = Flat(destination_ - place);
        constexpr float bend = 0.1f; // metres; smaller bends come from the corners of tiles, not from obstacles
        bool isLast = isWhole && next + 1 >= count, isAhead = isLast || (isWhole && left < straight + bend);
        // The stopping distance is measured in a straight line, so it counts only if the rest of
        // the path is about as short. With 2 m straight and 2.05 m to walk the agent may stop;
        // with 6 m to walk there is an obstacle in between, and it goes on.
        if ((isLast && distance <= 0.01f) || (isAhead && straight <= stoppingDistance)) {
            hasPath_ = false;
            break;
        }
        // Only reached if the array was full. The next frame continues from here.
        if (next >= count) break;
        if (distance > 0) place += ahead * (std::min(way, distance) / distance);
        way -= distance;
        left -= distance;
    }
    corridor.Follow(place, speed * seconds);
    // MakeRoom uses this to see whether two agents walk towards each other, and Show to turn the
    // object.
    corridor.walked = corridor.position - start;
}

void NavMeshAgent::MakeRoom(NavMeshAgent& other) {
    Vector3 apart = corridor_->position - other.corridor_->position;
    float wanted = radius + other.radius;
    // A quick test that rejects most pairs, and those on different storeys, before the square
    // root.
    if (std::abs(apart.y) > Walker::Height || std::abs(apart.x) >= wanted || std::abs(apart.z) >= wanted) return;
    apart.y = 0;
    float distance = apart.Magnitude();
    if (distance >= wanted) return;
    // Two agents at the same place have no direction between them, so one is chosen. With radii of
    // 0.4 m and a distance of 0.6 m, the push is 0.2 m long.
    Vector3 push = (distance > 1e-4f ? apart / distance : Vector3::Right()) * (wanted - distance);
    // Agents that meet keep to the same side, and the smaller one makes way. Otherwise they would block each other for
    // ever.
    float share = 0.5f;
    if (corridor_->walked.Dot(other.corridor_->walked) < 0) {
        // Adds a sideways part of the same length. The other agent gets the opposite push, so each
        // gives way to the same side as seen from itself.
        push += {push.z, 0, -push.x};
        if (radius != other.radius) share = radius < other.radius;
    }
    if (share > 0) corridor_->Push(push * share, areaMask_);
    // The factor is negative, so the other agent goes the opposite way: with a share of 0.5, both
    // move by half of the push.
    if (share < 1) other.corridor_->Push(push * (share - 1), other.areaMask_);
}

Vector3 NavMeshAgent::Ground() const { return corridor_->mesh.OnGround(corridor_->position); }

bool NavMeshAgent::HasMoved() const {
    Vector3 position = corridor_->position;
    // Heights are not compared, because shown_ has the height of the ground and the corridor that
    // of the polygon.
    return !corridor_->shown || position.x != shown_.x || position.z != shown_.z;
}

void NavMeshAgent::Show(const Vector3& ground, float seconds) {
    GetTransform().Position(ground);
    // Read back from the transform, because Walk compares it with the transform's value exactly.
    shown_ = GetTransform().Position();
    corridor_->shown = true;
    Vector3 walked = std::exchange(corridor_->walked, {});
    walked.y = 0;
    // Without a step there is no direction to turn to. The turn is limited: 120 degrees per second
    // over 0.02 seconds allows 2.4 degrees.
    if (walked.SqrMagnitude() > 1e-10f)
        GetTransform().Rotation(
            RotateTowards(GetTransform().Rotation(), Quaternion::LookRotation(walked), angularSpeed * seconds));
}
