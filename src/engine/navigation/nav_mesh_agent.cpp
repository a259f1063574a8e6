#include "engine/navigation/nav_mesh_agent.h"

#include "engine/engine.h"
#include "engine/navigation/nav_mesh.h"

#include <DetourPathCorridor.h>

REGISTER_COMPONENT(NavMeshAgent)

struct NavMeshAgent::Corridor {
    Navigation::Impl& mesh;
    dtPathCorridor path; // from the polygon under the agent to the end of its way
    uint32_t changes = 0;
    bool complete = false;
    Vector3 walked;     // in this frame
    bool shown = false; // its object is where it is

    explicit Corridor(Navigation::Impl& mesh) : mesh(mesh) { path.init(256); }
    Vector3 Position() const { return {path.getPos()[0], path.getPos()[1], path.getPos()[2]}; }
    Vector3 End() const { return {path.getTarget()[0], path.getTarget()[1], path.getTarget()[2]}; }
    void MoveTo(const Vector3& position, int areas) {
        dtQueryFilter filter = mesh.Filter(areas);
        path.movePosition(&position.x, mesh.query, &filter);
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
    std::erase(corridor_->mesh.agents, this);
    corridor_.reset();
    onMesh_ = hasPath_ = false;
}

NavMeshPathStatus NavMeshAgent::PathStatus() const {
    if (!hasPath_) return NavMeshPathStatus::Invalid;
    return corridor_->complete ? NavMeshPathStatus::Complete : NavMeshPathStatus::Partial;
}

bool NavMeshAgent::Attach() {
    shown_ = GetTransform().Position();
    NavPoint point;
    onMesh_ = corridor_ && corridor_->mesh.Beside(shown_, areaMask_, point);
    if (!onMesh_) return hasPath_ = false;
    corridor_->changes = corridor_->mesh.changes;
    corridor_->path.reset(point.polygon, &point.position.x);
    corridor_->shown = false;
    if (hasPath_) FindPath();
    return true;
}

void NavMeshAgent::FindPath() {
    Corridor& corridor = *corridor_;
    std::vector<dtPolyRef> polygons;
    Vector3 end;
    auto status = corridor.mesh.FindPath({corridor.path.getFirstPoly(), corridor.Position()}, destination_, areaMask_,
                                         polygons, end);
    hasPath_ = status != NavMeshPathStatus::Invalid;
    corridor.complete = status == NavMeshPathStatus::Complete;
    if (hasPath_) corridor.path.setCorridor(&end.x, polygons.data(), static_cast<int>(polygons.size()));
}

void NavMeshAgent::Refresh() {
    if (!corridor_ || !onMesh_ || corridor_->changes == corridor_->mesh.changes) return;
    corridor_->changes = corridor_->mesh.changes;
    if (!corridor_->mesh.mesh) {
        onMesh_ = hasPath_ = false;
        return;
    }
    dtQueryFilter filter = corridor_->mesh.Filter(areaMask_);
    if (!corridor_->mesh.query->isValidPolyRef(corridor_->path.getFirstPoly(), &filter)) Attach();
    else if (hasPath_ && (!corridor_->complete || !corridor_->path.isValid(256, corridor_->mesh.query, &filter)))
        FindPath();
}

void NavMeshAgent::AreaMask(int areas) {
    areaMask_ = areas;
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
    if (hasPath_ && target == destination_) return true;
    destination_ = target;
    FindPath();
    return hasPath_;
}

float NavMeshAgent::RemainingDistance() {
    if (!HasPath()) return 0;
    const dtPathCorridor& path = corridor_->path;
    std::array<Vector3, 64> corners;
    size_t count = corridor_->mesh.Corners(corridor_->Position(), corridor_->End(),
                                           {path.getPath(), static_cast<size_t>(path.getPathCount())}, corners);
    float length = 0;
    for (size_t i = 1; i < count; i++) length += Distance(corners[i - 1], corners[i]);
    return length;
}

Vector3 NavMeshAgent::PathEndPosition() {
    return HasPath() ? corridor_->mesh.OnGround(corridor_->End()) : GetTransform().Position();
}

bool NavMeshAgent::CalculatePath(const Vector3& target, NavMeshPath& path) {
    path = {};
    return IsOnNavMesh() && GetEngine().navigation.CalculatePath(GetTransform().Position(), target, path, areaMask_);
}

bool NavMeshAgent::CanReach(const Vector3& target) {
    NavPoint end;
    if (!IsOnNavMesh() || !corridor_->mesh.Nearest(target, 2, areaMask_, end)) return false;
    auto& islands = corridor_->mesh.IslandsOf(areaMask_);
    return islands.at(corridor_->path.getFirstPoly()) == islands.at(end.polygon) &&
           corridor_->mesh.Arrives(end.position, target);
}

bool NavMeshAgent::SampleReachable(const Vector3& point, NavMeshHit& hit, float distance) {
    NavPoint found;
    if (!IsOnNavMesh() ||
        !corridor_->mesh.NearestReachable(corridor_->path.getFirstPoly(), point, distance, areaMask_, found))
        return false;
    Vector3 position = corridor_->mesh.OnGround(found.position);
    float away = Distance(position, point);
    if (away > distance) return false;
    hit = {position, away};
    return true;
}

bool NavMeshAgent::Warp(const Vector3& position) {
    GetTransform().Position(position);
    if (!Attach()) return false;
    Show(Ground(), 0);
    return true;
}

void NavMeshAgent::Move(const Vector3& displacement) {
    if (!IsOnNavMesh()) return;
    corridor_->MoveTo(corridor_->Position() + displacement, areaMask_);
    Show(Ground(), 0);
}

// --- every frame ---

void NavMeshAgent::Walk(float seconds) {
    // Somebody has put it elsewhere, or a mesh has come.
    if ((!onMesh_ || GetTransform().Position() != shown_) && !Attach()) return;
    if (!HasPath() || speed <= 0) return;
    Corridor& corridor = *corridor_;
    dtQueryFilter filter = corridor.mesh.Filter(areaMask_);
    const Vector3 start = corridor.Position();
    float way = speed * seconds;
    for (int corner = 0; corner < 8 && way > 0; corner++) {
        std::array<Vector3, 3> corners;
        unsigned char flags[3];
        dtPolyRef polygons[3];
        int count = corridor.path.findCorners(&corners[0].x, flags, polygons, 3, corridor.mesh.query, &filter);
        Vector3 ahead = count ? corners[0] - corridor.Position() : Vector3();
        ahead.y = 0;
        float distance = ahead.Magnitude();
        bool last = count == 0 || (flags[0] & DT_STRAIGHTPATH_END);
        Vector3 left = destination_ - corridor.Position();
        if (last && (distance <= 0.01f || std::hypot(left.x, left.z) <= stoppingDistance)) {
            hasPath_ = false;
            break;
        }
        float step = std::min(way, distance);
        way -= step;
        if (step < 1e-5f) break;
        corridor.path.optimizePathVisibility(&corners[0].x, 5, corridor.mesh.query, &filter);
        // Past a tile's corner the way may lead round it and back, which only shows close by.
        constexpr float near = 0.15f;
        if (!last && distance < near) corridor.path.optimizePathTopology(corridor.mesh.query, &filter);
        const Vector3 before = corridor.Position(), next = before + ahead * (step / distance);
        corridor.MoveTo(next, areaMask_);
        // Exactly along the border of two tiles nothing moves, but beside it.
        const Vector3 aside = Vector3{ahead.z, 0, -ahead.x} * (0.02f / distance);
        for (float side : {1.f, -1.f})
            if (Distance(corridor.Position(), before) < 1e-4f) corridor.MoveTo(next + aside * side, areaMask_);
    }
    corridor.walked = corridor.Position() - start;
}

void NavMeshAgent::MakeRoom(NavMeshAgent& other) {
    Vector3 apart = corridor_->Position() - other.corridor_->Position();
    float wanted = radius + other.radius;
    if (std::abs(apart.y) > Walker::Height || std::abs(apart.x) >= wanted || std::abs(apart.z) >= wanted) return;
    apart.y = 0;
    float distance = apart.Magnitude();
    if (distance >= wanted) return;
    Vector3 push = (distance > 1e-4f ? apart / distance : Vector3::Right()) * ((wanted - distance) / 2);
    corridor_->MoveTo(corridor_->Position() + push, areaMask_);
    other.corridor_->MoveTo(other.corridor_->Position() - push, other.areaMask_);
}

Vector3 NavMeshAgent::Ground() const { return corridor_->mesh.OnGround(corridor_->Position()); }

bool NavMeshAgent::HasMoved() const {
    Vector3 position = corridor_->Position();
    return !corridor_->shown || position.x != shown_.x || position.z != shown_.z;
}

void NavMeshAgent::Show(const Vector3& ground, float seconds) {
    GetTransform().Position(ground);
    shown_ = GetTransform().Position();
    corridor_->shown = true;
    Vector3 walked = std::exchange(corridor_->walked, {});
    walked.y = 0;
    if (walked.SqrMagnitude() > 1e-10f)
        GetTransform().Rotation(
            RotateTowards(GetTransform().Rotation(), Quaternion::LookRotation(walked), angularSpeed * seconds));
}
