/*
 * Answers rays, sweeps and overlap tests on the Bullet world. The public queries normalize or
 * build their input, call `Follow` for the layers, and then ask `World`, whose callbacks turn
 * Bullet's fractions and local normals into `SweepHit`s in metres and world space. `Filter`
 * decides what counts, `Swept` discards solids that are clearly out of the way, and `ComesFirst`
 * orders hits. The lists `near` and `hits` belong to the world and are reused, so a later query
 * overwrites them.
 */
#include "engine/physics/world.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

namespace {

btTransform At(const Vector3& position, const Quaternion& rotation = {}) {
    return btTransform(ToBullet(rotation), ToBullet(position));
}

/// Bullet counts distances below this as a touch.
constexpr float Tolerance = 2e-3f;

/// A moving shape.
struct Swept {
    const btConvexShape& shape; // must be the same on both sides of its middle
    const btTransform& from;
    btVector3 way{0, 0, 0};

    /// Whether the shape stays `gap` metres away from the solid's box, so that Bullet does not have to test it.
    bool Misses(const Solid& solid, float gap) const {
        // Projects both things onto the three axes of the solid's box and looks for an axis on
        // which they stay apart during the whole move. Other axes are not tried, so false means
        // only that Bullet has to look closer. A box shape uses its own turned box, which fits
        // better than the upright bounds used for the rest.
        btTransform box = btTransform::getIdentity();
        btVector3 half;
        if (solid.shape->getShapeType() == BOX_SHAPE_PROXYTYPE) {
            box = solid.body->getWorldTransform();
            half = static_cast<const btBoxShape&>(*solid.shape).getHalfExtentsWithMargin();
        } else {
            const btBroadphaseProxy& bounds = *solid.body->getBroadphaseHandle();
            box.setOrigin((bounds.m_aabbMin + bounds.m_aabbMax) / 2);
            half = (bounds.m_aabbMax - bounds.m_aabbMin) / 2;
        }
        const btVector3 off = from.getOrigin() - box.getOrigin();
        for (int i = 0; i < 3; i++) {
            // Multiplying by the basis from the right turns the axis into the shape's own space,
            // where Bullet can find its farthest point. One lookup serves both directions because
            // the shape is symmetric.
            const btVector3 side = box.getBasis().getColumn(i), own = side * from.getBasis();
            // For example, a sphere of radius 0.5 and a box of half size 1 give a reach of 1.5
            // plus `gap`. A move from 5 to 2 along this axis misses, but one from 5 to 1 does not.
            // A negative `gap` demands that the two overlap by that much.
            float start = side.dot(off), end = start + side.dot(way);
            float reach = half[i] + own.dot(shape.localGetSupportingVertex(own)) + gap;
            if (std::min(start, end) > reach || std::max(start, end) < -reach) return true;
        }
        return false;
    }
};

/// Whether the shape reaches deep into a solid. Finding out how deep takes ten times as long.
bool IsDeepIn(const Solid& solid, const btConvexShape& shape, const btTransform& at) {
    // The cast below is valid only for convex shapes, so meshes are left to the full contact test.
    // The solver ignores collision margins, so a sphere counts as its centre alone. False
    // therefore does not rule out a shallower touch.
    if (!solid.shape->isConvex()) return false;
    const btTransform& other = solid.body->getWorldTransform();
    btGjkEpaSolver2::sResults found;
    btGjkEpaSolver2::Distance(&shape, at, static_cast<const btConvexShape*>(solid.shape.get()), other,
                              at.getOrigin() - other.getOrigin(), found);
    return found.status == btGjkEpaSolver2::sResults::Penetrating;
}

// Keeps the first hit of a ray. `best.solid` is null until something was hit. Back faces of
// triangles are filtered out, so a ray that starts behind a face passes through it.
struct RayCallback final : btCollisionWorld::RayResultCallback {
    Accept accept;
    float length;
    SweepHit best;

    RayCallback(Accept accept, float length) : accept(accept), length(length) {
        best.distance = length;
        m_flags = btTriangleRaycastCallback::kF_FilterBackfaces;
    }
    // Replaces Bullet's own test of groups and masks, so `accept` alone decides.
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        return accept(Solid::Of(*static_cast<btCollisionObject*>(proxy->m_clientObject)));
    }
    btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool normalInWorldSpace) override {
        const Solid& solid = Solid::Of(*result.m_collisionObject);
        float distance = result.m_hitFraction * length;
        if (!best.solid || ComesFirst(distance, solid, best.distance, *best.solid)) {
            btVector3 normal = result.m_hitNormalLocal;
            if (!normalInWorldSpace) normal = solid.body->getWorldTransform().getBasis() * normal;
            best = {&solid, distance, {}, FromBullet(normal)};
            // Bullet drops whatever lies beyond this fraction. The small allowance lets it still
            // report solids at practically the same distance, so that `ComesFirst` chooses between
            // them and not the order in which Bullet visits them. A hit at 2 m on a ray of 8 m
            // leaves (2 + `SameDistance`) / 8.
            m_closestHitFraction = std::min(1.f, (distance + SameDistance) / length);
        }
        return m_closestHitFraction;
    }
};

// Passes each hit to `visit`, which returns how many metres are still of interest. This lets one
// callback serve both a search for the nearest hit, which narrows as it goes, and a search for
// everything, which returns the full length each time. `length` must be above zero, as it is a
// divisor.
struct SweepCallback : btCollisionWorld::ConvexResultCallback {
    float length;
    Call<float(const SweepHit&)> visit;

    SweepCallback(float length, Call<float(const SweepHit&)> visit) : length(length), visit(visit) {}
    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool normalInWorldSpace) override {
        const Solid& solid = Solid::Of(*result.m_hitCollisionObject);
        btVector3 normal = result.m_hitNormalLocal;
        if (!normalInWorldSpace) normal = solid.body->getWorldTransform().getBasis() * normal;
        float further =
            visit({&solid, result.m_hitFraction * length, FromBullet(result.m_hitPointLocal), FromBullet(normal)});
        return m_closestHitFraction = std::min(1.f, further / length);
    }
};

// Adds the filtering for a sweep through the whole world. `swept` holds references to the shape
// and its start, so both must outlive the query. The cheap box test runs before Bullet's exact
// one.
struct FilteredSweepCallback final : SweepCallback {
    Swept swept;
    Accept accept;

    FilteredSweepCallback(const Swept& swept, float length, Accept accept, Call<float(const SweepHit&)> visit)
        : SweepCallback(length, visit), swept(swept), accept(accept) {}
    bool needsCollision(btBroadphaseProxy* proxy) const override {
        const Solid& solid = Solid::Of(*static_cast<btCollisionObject*>(proxy->m_clientObject));
        return accept(solid) && !swept.Misses(solid, Tolerance);
    }
};

// Reports contacts between `own` and another solid, with a distance of zero or below: -0.02 means
// 2 cm deep.
struct TouchCallback final : btCollisionWorld::ContactResultCallback {
    const btCollisionObject& own;
    Call<void(const SweepHit&)> visit;

    TouchCallback(const btCollisionObject& own, Call<void(const SweepHit&)> visit) : own(own), visit(visit) {}
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper* first, int, int,
                             const btCollisionObjectWrapper* second, int, int) override {
        // Bullet also reports points that are close but still apart.
        if (point.getDistance() > 0) return 0;
        // Bullet may pass the pair in either order, and its normal points from the second object
        // to the first. Flipping it when `own` is second makes it point out of the other solid,
        // the direction in which `own` has to move to get free. The point is likewise taken from
        // the other solid's surface.
        bool isFirst = first->getCollisionObject() == &own;
        const Solid& other = Solid::Of(*(isFirst ? second : first)->getCollisionObject());
        visit({&other, point.getDistance(),
               FromBullet(isFirst ? point.getPositionWorldOnB() : point.getPositionWorldOnA()),
               FromBullet(point.m_normalWorldOnB) * (isFirst ? 1.f : -1.f)});
        return 0;
    }
};

struct NearCallback final : btBroadphaseAabbCallback {
    Accept accept;
    std::vector<Solid*>& found;

    NearCallback(Accept accept, std::vector<Solid*>& found) : accept(accept), found(found) {}
    bool process(const btBroadphaseProxy* proxy) override {
        Solid& solid = Solid::Of(*static_cast<btCollisionObject*>(proxy->m_clientObject));
        if (accept(solid)) found.push_back(&solid);
        return true;
    }
};

/// Finds the first thing that a shape hits.
struct Nearest {
    float distance; // how far to look
    SweepHit hit;

    /// Skips faces of a mesh that are touched at the start.
    float operator()(const SweepHit& found) {
        bool touched = found.solid->IsMesh() && found.distance == 0;
        if (!touched && (!hit.solid || ComesFirst(found.distance, *found.solid, hit.distance, *hit.solid))) hit = found;
        // While nothing is kept, the full distance stays open, so a skipped face does not hide
        // what lies behind it. Afterwards only hits up to about the same distance matter.
        return hit.solid ? hit.distance + SameDistance : distance;
    }
};

/// What a query can hit.
struct Filter {
    uint32_t layers;
    Triggers triggers;
    bool operator()(const Solid& solid) const {
        // A collider can be marked as destroyed while its solid is still in the world, so this is
        // tested as well.
        return Layers::Has(layers, solid.collider.GetObject().Layer()) && !solid.collider.IsDestroyed() &&
               (triggers == Triggers::Collide || !solid.collider.IsTrigger());
    }
};

// Needs a hit with a solid, so callers test for that first. The result points to the collider and
// its object and does not own them.
RaycastHit HitOf(const SweepHit& hit) {
    return {hit.point, hit.normal, hit.distance, &hit.solid->collider, &hit.solid->collider.GetObject()};
}

} // namespace

// `direction` must have length 1, as `distance` is in metres. `hit` keeps its old content if
// nothing is found. The callback leaves the point empty, so it is worked out here from the
// distance.
bool Physics::World::Ray(const Vector3& origin, const Vector3& direction, float distance, Accept accept,
                         SweepHit& hit) const {
    RayCallback callback(accept, distance);
    bullet->rayTest(ToBullet(origin), ToBullet(origin + direction * distance), callback);
    if (!callback.best.solid) return false;
    hit = callback.best;
    hit.point = origin + direction * hit.distance;
    return true;
}

// Lets Bullet search the whole world, which suits a single cast. The overload below takes solids
// that were gathered before, so a caller with several sweeps in one place searches only once. Both
// leave `hit` alone on a miss.
bool Physics::World::Sweep(const btConvexShape& shape, const btTransform& from, const Vector3& direction,
                           float distance, Accept accept, SweepHit& hit) {
    Nearest nearest{distance, {}};
    const btVector3 way = ToBullet(direction * distance);
    FilteredSweepCallback callback({shape, from, way}, distance, accept, nearest);
    bullet->convexSweepTest(&shape, from, btTransform(from.getBasis(), from.getOrigin() + way), callback);
    if (nearest.hit.solid) hit = nearest.hit;
    return nearest.hit.solid;
}

bool Physics::World::Sweep(const btConvexShape& shape, const btTransform& from, const Vector3& direction,
                           float distance, const std::vector<Solid*>& near, SweepHit& hit) {
    Nearest nearest{distance, {}};
    SweepAll(shape, from, direction, distance, near, nearest);
    if (nearest.hit.solid) hit = nearest.hit;
    return nearest.hit.solid;
}

// Applies no filter, so `near` must hold only accepted solids. They share one callback, so the
// limit that a hit sets also holds for the solids after it.
void Physics::World::SweepAll(const btConvexShape& shape, const btTransform& from, const Vector3& direction,
                              float distance, const std::vector<Solid*>& near, Call<float(const SweepHit&)> visit) {
    const btVector3 way = ToBullet(direction * distance);
    const btTransform to(from.getBasis(), from.getOrigin() + way);
    const Swept swept{shape, from, way};
    SweepCallback callback(distance, visit);
    for (Solid* solid : near)
        if (!swept.Misses(*solid, Tolerance))
            btCollisionWorld::objectQuerySingle(&shape, from, to, solid->body.get(), solid->shape.get(),
                                                solid->body->getWorldTransform(), callback, 0);
}

// Compares bounding boxes only, so a solid in the list may still be clear of the place. The list
// is valid until the next call of either overload; copy it to keep or sort it.
const std::vector<Solid*>& Physics::World::Near(const Bounds& place, Accept accept) {
    near.clear();
    NearCallback callback(accept, near);
    bullet->getBroadphase()->aabbTest(ToBullet(place.Min()), ToBullet(place.Max()), callback);
    return near;
}

const std::vector<Solid*>& Physics::World::Near(const btConvexShape& shape, const btTransform& at, Accept accept) {
    btVector3 low, high;
    shape.getAabb(at, low, high);
    return Near(Bounds::FromMinMax(FromBullet(low), FromBullet(high)), accept);
}

// Visits the contacts of a shape that stands still. `depth` is how far it must reach into a
// solid's box before Bullet tests the pair; a negative one admits solids that are just outside.
// The temporary object is never added to the world, so other queries cannot hit it.
void Physics::World::Touching(btConvexShape& shape, const btTransform& at, std::span<Solid* const> near,
                              Call<void(const SweepHit&)> visit, float depth) {
    btCollisionObject object;
    object.setCollisionShape(&shape);
    object.setWorldTransform(at);
    TouchCallback callback(object, visit);
    const Swept still{shape, at};
    for (Solid* solid : near)
        if (!still.Misses(*solid, -depth)) bullet->contactPairTest(&object, solid->body.get(), callback);
}

// Fills the shared list through `Near`, so a list obtained earlier is overwritten.
void Physics::World::Touching(btConvexShape& shape, const btTransform& at, Accept accept,
                              Call<void(const SweepHit&)> visit) {
    Touching(shape, at, Near(shape, at, accept), visit, -Tolerance);
}

bool Physics::Raycast(const Vector3& origin, const Vector3& direction, RaycastHit& hit, float distance, uint32_t layers,
                      Triggers triggers) {
    Vector3 way = direction.Normalized();
    distance = std::min(distance, Far);
    // A zero direction has no way to go, and a distance of zero would divide by zero in the
    // callback.
    if (way == Vector3{} || distance <= 0) return false;
    Follow(layers);
    Filter filter{layers, triggers};
    SweepHit found;
    if (!world_->Ray(origin, way, distance, filter, found)) return false;
    hit = HitOf(found);
    return true;
}

bool Physics::Cast(btConvexShape& shape, const Vector3& origin, const Quaternion& rotation, const Vector3& direction,
                   RaycastHit& hit, float distance, uint32_t layers, Triggers triggers) {
    Vector3 way = direction.Normalized();
    distance = std::min(distance, Far);
    if (way == Vector3{} || distance <= 0) return false;
    Follow(layers);
    Filter filter{layers, triggers};
    // Solids that the shape touches at the start are left out, so a cast from inside a box finds
    // what lies beyond it. A mesh is not left out as a whole, because the shape may stand on one
    // part and hit another; `Nearest` skips just the faces touched at the start.
    std::vector<const Solid*> touched;
    world_->Touching(shape, At(origin, rotation), filter, [&](const SweepHit& touch) {
        if (!touch.solid->IsMesh()) touched.push_back(touch.solid);
    });
    auto accept = [&](const Solid& solid) {
        return filter(solid) && std::ranges::find(touched, &solid) == touched.end();
    };
    SweepHit found;
    if (!world_->Sweep(shape, At(origin, rotation), way, distance, accept, found)) return false;
    hit = HitOf(found);
    return true;
}

bool Physics::SphereCast(const Vector3& origin, float radius, const Vector3& direction, RaycastHit& hit, float distance,
                         uint32_t layers, Triggers triggers) {
    btSphereShape sphere(radius);
    return Cast(sphere, origin, {}, direction, hit, distance, layers, triggers);
}

bool Physics::BoxCast(const Vector3& center, const Vector3& halfExtents, const Vector3& direction, RaycastHit& hit,
                      const Quaternion& orientation, float distance, uint32_t layers, Triggers triggers) {
    btBoxShape box(ToBullet(halfExtents));
    return Cast(box, center, orientation, direction, hit, distance, layers, triggers);
}

// Unlike `Cast`, reports what the sphere touches at the start, and accepts a distance of 0 for
// that purpose. Returns how many entries of `hits` were filled.
int Physics::SphereCastAll(const Vector3& origin, float radius, const Vector3& direction, std::span<RaycastHit> hits,
                           float distance, uint32_t layers, Triggers triggers) {
    Vector3 way = direction.Normalized();
    distance = std::min(distance, Far);
    if (way == Vector3{} || distance < 0) return 0;
    Follow(layers);
    btSphereShape sphere(radius);
    Filter filter{layers, triggers};
    std::vector<SweepHit>& all = world_->hits;
    all.clear();
    // Keeps one entry for each solid, the closest, as a mesh can report many faces. Returning the
    // full distance stops the sweep from narrowing, which would lose solids farther away.
    auto add = [&](const SweepHit& hit) {
        auto known = std::ranges::find_if(all, [&](auto& other) { return other.solid == hit.solid; });
        if (known == all.end()) all.push_back(hit);
        else if (hit.distance < known->distance) *known = hit;
        return distance;
    };
    // One box around both ends of the way serves the touch test and the sweep, so the world is
    // searched once.
    Bounds place{origin, Vector3::One() * radius};
    place.Encapsulate(Bounds{origin + way * distance, place.extents});
    auto& near = world_->Near(place, filter);
    // A touch has no useful point or normal for a cast, so it gets the origin, distance 0 and a
    // normal against the movement. Being added first, it cannot be replaced by a sweep hit on the
    // same solid.
    auto addTouched = [&](const SweepHit& touch) { add({touch.solid, 0, origin, -way}); };
    world_->Touching(sphere, At(origin), near, addTouched, -Tolerance);
    if (distance > 0) world_->SweepAll(sphere, At(origin), way, distance, near, add);
    // Sorting comes before the cut, so a short `hits` gets the nearest: with five solids and room
    // for three, the two farthest are dropped.
    std::ranges::sort(all, [](auto& a, auto& b) { return ComesFirst(a.distance, *a.solid, b.distance, *b.solid); });
    size_t count = std::min(all.size(), hits.size());
    for (size_t i = 0; i < count; i++) hits[i] = HitOf(all[i]);
    return static_cast<int>(count);
}

int Physics::Overlap(btConvexShape& shape, const Vector3& center, const Quaternion& rotation,
                     std::span<Collider*> found, uint32_t layers, Triggers triggers) {
    Follow(layers);
    Filter filter{layers, triggers};
    const btTransform at = At(center, rotation);
    // A copy, because the world's own list cannot be sorted through the constant reference.
    std::vector<Solid*> near = world_->Near(shape, at, filter);
    auto distance = [&](const Solid& solid) {
        return solid.body->getWorldTransform().getOrigin().distance(at.getOrigin());
    };
    // Orders by the distance between centres, so that a `found` that is too short receives the
    // closest solids.
    std::ranges::sort(near, [&](auto* a, auto* b) { return ComesFirst(distance(*a), *a, distance(*b), *b); });
    size_t count = 0;
    for (Solid* solid : near) { // stops when `found` is full, as each test takes long
        if (count == found.size()) break;
        if (Swept{shape, at}.Misses(*solid, Tolerance)) continue;
        // The quick test settles deep overlaps. Shallow touches and meshes need the contact test,
        // which calls `touch` only for a real contact.
        bool isTouched = IsDeepIn(*solid, shape, at);
        auto touch = [&](auto&) { isTouched = true; };
        if (!isTouched) world_->Touching(shape, at, std::span(&solid, 1), touch, -Tolerance);
        if (isTouched) found[count++] = &solid->collider;
    }
    return static_cast<int>(count);
}

int Physics::OverlapSphere(const Vector3& center, float radius, std::span<Collider*> found, uint32_t layers,
                           Triggers triggers) {
    // For a sphere, Bullet's margin is the whole radius, so the quick test in `Overlap` succeeds
    // only if the centre lies in the solid.
    btSphereShape sphere(radius);
    return Overlap(sphere, center, {}, found, layers, triggers);
}

int Physics::OverlapBox(const Vector3& center, const Vector3& halfExtents, std::span<Collider*> found,
                        const Quaternion& orientation, uint32_t layers, Triggers triggers) {
    // Bullet keeps the margin of a box inside the given half extents, so the box is not enlarged.
    btBoxShape box(ToBullet(halfExtents));
    return Overlap(box, center, orientation, found, layers, triggers);
}
