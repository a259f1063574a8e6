/*
 * Answers questions about the walkable mesh, and keeps the mesh and its agents up to date in the
 * navigation phase of each frame. The queries move their starting point to the nearest polygon, do
 * their work on the mesh and then put the results on the ground. Components report changes, which
 * `Impl` collects as touched parts. `Update` takes over a pending build, looks for changes and
 * begins the next build, in that order, because a new build has to wait until `building` is free.
 * After that it moves the agents.
 */
#include "engine/navigation/navigation.h"

#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/navigation/nav_mesh.h"
#include "engine/physics/collider.h"

REGISTER_COMPONENT(NavMeshSurface)
REGISTER_COMPONENT(NavMeshObstacle)

float NavMeshPath::Length() const {
    float length = 0;
    for (size_t i = 1; i < corners.size(); i++) length += Distance(corners[i - 1], corners[i]);
    return length;
}

// `subscription_` is the last member, so it is gone before `impl_` is destroyed, which its
// callback uses.
Navigation::Navigation(Engine& engine)
    : engine_(engine), impl_(std::make_unique<Impl>(engine)),
      subscription_(engine.loop.On(EPhase::Navigation, [this] { Update(); })) {}

Navigation::~Navigation() = default;

// "Zone3" gives 3. "Zones" has no number and "Zone26" is out of range, so both give −1.
int Navigation::AreaByName(std::string_view name) {
    if (name == "Walkable") return 0;
    auto zone = name.starts_with("Zone") ? ParseInt(name.substr(4)) : std::nullopt;
    return zone && *zone >= 1 && *zone <= 25 ? static_cast<int>(*zone) : -1;
}

bool Navigation::SamplePosition(const Vector3& point, NavMeshHit& hit, float distance, int areas) {
    NavPoint found;
    if (!impl_->Nearest(point, distance, areas, found)) return false;
    // Putting the point on the ground can move it, so the distance is measured again, and a point
    // now too far away is refused.
    Vector3 position = impl_->OnGround(found.position);
    float away = Distance(position, point);
    if (away > distance) return false;
    hit = {position, away};
    return true;
}

bool Navigation::FindClosestEdge(const Vector3& point, NavMeshHit& hit, int areas) {
    NavPoint found;
    if (!impl_->Nearest(point, 1, areas, found)) return false;
    dtQueryFilter filter = impl_->Filter(areas);
    Vector3 edge, normal;
    float distance = 0;
    impl_->query->findDistanceToWall(found.polygon, &found.position.x, 1000, &filter, &distance, &edge.x, &normal.x);
    // Detour gives back the search radius if there is no wall within it, so 1000 means that no
    // edge was found.
    if (distance >= 1000) return false;
    hit = {impl_->OnGround(edge), distance};
    return true;
}

bool Navigation::CalculatePath(const Vector3& from, const Vector3& to, NavMeshPath& path, int areas) {
    // Clears results of an earlier call, so a failure leaves an invalid path without corners.
    path = {};
    NavPoint start;
    std::vector<dtPolyRef> polygons;
    Vector3 end;
    if (!impl_->Nearest(from, 1, areas, start)) return false;
    path.status = impl_->FindPath(start, to, areas, polygons, end);
    if (path.status == NavMeshPathStatus::Invalid) return false;
    // `Corners` gets 64 places to fill and returns how many it used; the second call drops the
    // rest.
    path.corners.resize(64);
    path.corners.resize(impl_->Corners(start.position, end, polygons, path.corners));
    for (Vector3& corner : path.corners) corner = impl_->OnGround(corner);
    return true;
}

bool Navigation::IsBuilding() const { return impl_->HasWork() || (!impl_->surfaces.empty() && !impl_->mesh); }

void Navigation::Finish() {
    impl_->Look(true);
    while (impl_->HasWork()) {
        if (impl_->building.valid()) impl_->TakeOver();
        if (!impl_->touched.empty()) impl_->Begin(impl_->touched.size());
    }
}

void Navigation::Add(Component& thing) { impl_->Add(thing); }
void Navigation::Remove(const Component& thing) { impl_->Remove(thing); }
void Navigation::Changed(const Component& thing) { impl_->Changed(thing); }

void Navigation::Update() {
    // If frames wait for the mesh, a build is taken over in the next update, ready or not. The
    // frame in which the mesh changes then does not depend on the speed of the other thread.
    if (impl_->building.valid() && (impl_->waits || impl_->IsBuilt())) impl_->TakeOver();
    impl_->Look();
    // Despite its name this is a number of touched parts, like `touched.size()` below. It keeps
    // builds small when a frame has to wait for them.
    constexpr size_t fewMilliseconds = 8;
    if (!impl_->building.valid() && !impl_->touched.empty())
        impl_->Begin(impl_->waits ? fewMilliseconds : impl_->touched.size());
    float seconds = engine_.clock.DeltaTime();
    auto& agents = impl_->agents;
    for (NavMeshAgent* agent : agents) agent->Walk(seconds);
    // `b` starts after `a`, so each pair makes room once.
    for (size_t a = 0; a < agents.size(); a++)
        for (size_t b = a + 1; agents[a]->onMesh_ && b < agents.size(); b++)
            if (agents[b]->onMesh_) agents[a]->MakeRoom(*agents[b]);
    // First finds the ground for all agents, then moves them. Otherwise physics would update after each move.
    std::vector<std::pair<NavMeshAgent*, Vector3>> moved;
    for (NavMeshAgent* agent : agents)
        if (agent->onMesh_ && agent->HasMoved()) moved.emplace_back(agent, agent->Ground());
    for (auto& [agent, ground] : moved) agent->Show(ground, seconds);
}

// --- components that shape the mesh ---

Bounds NavMeshSurface::Bounds() const {
    constexpr float everywhere = 1e5f;
    if (size_ == Vector3{}) return {{}, Vector3::One() * everywhere};
    // Half of each side, so a size of 8, 4, 8 gives 4, 2, 4. The rotation of the object does not
    // turn the box.
    Vector3 extents{std::abs(size_.x) / 2, std::abs(size_.y) / 2, std::abs(size_.z) / 2};
    return {GetTransform().TransformPoint(center_), extents};
}

void NavMeshSurface::Build() {
    if (IsActive()) GetEngine().navigation.impl_->TouchSurface(Bounds());
}

void NavMeshSurface::KeepNobodyWaiting(Navigation& navigation) { navigation.impl_->waits = false; }

void NavMeshSurface::OnLinked() {
    // Builds the mesh of a location that has just been loaded. If frames do not wait for the mesh, agents stand on the
    // ground until then.
    Navigation& navigation = GetEngine().navigation;
    if (IsActive() && size_ == Vector3{} && navigation.impl_->waits) navigation.Finish();
}

void NavMeshSurface::OnEnabled() {
    GetEngine().navigation.impl_->surfaces.push_back(this);
    Build();
}

void NavMeshSurface::OnDisabled() {
    Navigation::Impl& mesh = *GetEngine().navigation.impl_;
    std::erase(mesh.surfaces, this);
    // Does not use `Build`, which does nothing for a surface that is not active.
    mesh.TouchSurface(Bounds());
}

void NavMeshObstacle::Size(const Vector3& size) {
    size_ = size;
    GetEngine().navigation.Changed(*this);
}

void NavMeshObstacle::Center(const Vector3& center) {
    center_ = center;
    GetEngine().navigation.Changed(*this);
}

// Without a size, the first collider that is a box gives the shape, and `center_` is ignored. If
// there is none, a unit cube round `center_` is used.
Matrix34 NavMeshObstacle::Box() const {
    if (size_ == Vector3{})
        for (Collider* collider : GetObject().GetAllInChildren<Collider>())
            if (auto box = collider->AsBox()) return *box;
    return GetTransform().World() * Matrix34::Trs(center_, {}, size_ == Vector3{} ? Vector3::One() : size_);
}

void NavMeshObstacle::OnEnabled() {
    GetEngine().navigation.Add(*this);
    // Removes the colliders of the obstacle from the scenery.
    for (Collider* collider : GetObject().GetAllInChildren<Collider>()) GetEngine().navigation.Changed(*collider);
}

void NavMeshObstacle::OnDisabled() { GetEngine().navigation.Remove(*this); }
