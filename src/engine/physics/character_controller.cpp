#include "engine/physics/character_controller.h"

#include "engine/engine.h"
#include "engine/physics/world.h"

REGISTER_COMPONENT(CharacterController)

namespace {

/// Metres. Sweeps use a capsule that is smaller by this, because a sweep that starts at a touch is not reliable.
constexpr float Gap = 0.01f;

/// The sine of the smallest angle to a surface at which the character keeps the whole gap.
constexpr float LeastSlant = 0.1f;

/// Metres. With longer steps, the character would meet the next stair before it stands on this one.
constexpr float LongestStep = 0.15f;

} // namespace

/// One move of one capsule.
struct CharacterController::Mover {
    Physics::World& world;
    const CharacterController& character;
    btCapsuleShape whole, inner;
    float height;
    int layer;
    float walkable; // the lowest `normal.y` of a floor
    Vector3 position;
    CollisionFlags flags = CollisionFlags::None;
    bool passesEnemies = false;   // while an enemy pushes the character
    std::optional<::Bounds> seen; // the box that `Near` has searched

    Mover(Physics::World& world, const CharacterController& character, float radius, float height)
        : world(world), character(character), whole(radius, std::max(0.f, height - 2 * radius)),
          inner(radius - Gap, std::max(0.f, height - 2 * radius)), height(height), layer(character.GetObject().Layer()),
          walkable(std::cos((character.slopeLimit + 0.1f) * Deg2Rad)),
          position(character.GetTransform().TransformPoint(character.Center())) {}

    bool Blocks(const Solid& solid) const {
        const Collider& other = solid.collider;
        return !other.IsTrigger() && !other.IsDestroyed() && solid.owner != &character.GetObject() &&
               Physics::LayersMeet(layer, other.GetObject().Layer()) && !(passesEnemies && IsEnemy(solid));
    }
    static bool IsEnemy(const Solid& solid) {
        static const uint32_t enemies = Layers::Mask({"Ai"});
        return Layers::Has(enemies, solid.layer);
    }

    /// Returns everything that may be in the way. The first search is wider, so that it is enough for most moves.
    const std::vector<Solid*>& Near(const Vector3& way) {
        const float margin = seen ? Gap : Gap / LeastSlant + 2 * Gap, radius = whole.getRadius() + margin;
        const Vector3 half{radius, std::max(height / 2 + margin, radius), radius};
        ::Bounds needed{position, half};
        needed.Encapsulate(::Bounds{position + way, half});
        if (!seen) seen = needed;
        else if (seen->Contains(needed.Min()) && seen->Contains(needed.Max())) return world.near;
        else seen->Encapsulate(needed);
        return world.Near(*seen, [this](const Solid& solid) { return Blocks(solid); });
    }

    /// Moves the capsule out of anything that it is stuck in, such as a door that swung into it. Enemies push it only
    /// as far as it could walk, so never through a wall.
    void PushOut() {
        for (int i = 0; i < 4; i++) {
            SweepHit deepest, enemy;
            auto look = [&](const SweepHit& touch) {
                SweepHit& known = IsEnemy(*touch.solid) ? enemy : deepest;
                if (touch.distance < known.distance) known = touch;
            };
            world.Touching(whole, At(position), Near({}), look, Gap / 10);
            if (deepest.distance <= -Gap / 10) position += deepest.normal * -deepest.distance;
            else if (enemy.distance <= -Gap / 10) OutOf(enemy);
            else return;
        }
    }
    /// Moves the capsule out of an enemy. Other enemies do not stop it, as a crowd could then hold the character.
    void OutOf(const SweepHit& enemy) {
        passesEnemies = true;
        seen.reset();
        Sideways(enemy.normal * -enemy.distance, false, 0);
        passesEnemies = false;
        seen.reset();
    }

    /// Moves until something is in the way. `hit` is that obstacle and its distance. Returns the distance moved. Looks
    /// farther ahead for slopes: a character that came too close to one would fall through it.
    float Advance(const Vector3& direction, float distance, SweepHit& hit) {
        hit = {};
        float room = distance, reach = distance + Gap / LeastSlant;
        if (world.Sweep(inner, At(position), direction, reach, Near(direction * reach), hit)) {
            float slant = std::max(-direction.Dot(hit.normal), LeastSlant);
            bool isNear = hit.distance < distance + Gap || hit.normal.y >= walkable;
            if (isNear) room = std::clamp(hit.distance - Gap / slant, 0.f, distance);
            if (room == distance) hit = {};
        }
        position += direction * room;
        return room;
    }

    void Up(float distance) {
        SweepHit hit;
        Advance(Vector3::Up(), distance, hit);
        if (hit.solid) flags |= CollisionFlags::Above;
    }

    void Sideways(Vector3 way, bool maySteps, float reach) {
        const Vector3 wanted = way;
        for (int slide = 0; slide < 4; slide++) {
            float length = way.Magnitude();
            if (length < 1e-5f) return;
            SweepHit hit;
            float left = length - Advance(way / length, length, hit);
            if (!hit.solid) return;
            way = way * (left / length);
            if (hit.normal.y >= walkable) { // walks uphill as fast as on level ground
                way = ProjectOnPlane(way, hit.normal).Normalized() * left;
                continue;
            }
            if (maySteps && Climb(way, character.stepOffset, way.Magnitude() / 10)) return;
            if (reach > 0 && PullUp(way, reach)) return;
            flags |= CollisionFlags::Sides;
            way = ProjectOnPlane(way, hit.normal.Flat().Normalized());
            if (way.Dot(wanted) <= 0) return; // in a corner
        }
    }

    /// Climbs to a place where the capsule is safe from falling. Steps back first, as the wall may lean over it.
    bool PullUp(const Vector3& way, float reach) {
        constexpr float Back = 0.1f;
        const Vector3 start = position, ahead = way.Normalized();
        const float length = whole.getRadius() + Gap;
        SweepHit hit;
        float back = Advance(-ahead, Back, hit);
        if (Climb(ahead * (length + back), reach, length * 0.9f + back)) return true;
        position = start;
        return false;
    }

    /// Climbs a step of up to `stepHeight`, past anything on it. Does nothing if that leads no farther than `least`.
    bool Climb(const Vector3& way, float stepHeight, float least) {
        const Vector3 start = position;
        SweepHit hit;
        float up = Advance(Vector3::Up(), stepHeight, hit), forward = 0;
        Vector3 left = way;
        for (int slide = 0; slide < 2; slide++) {
            float length = left.Magnitude();
            if (length < 1e-5f) break;
            float moved = Advance(left / length, length, hit);
            forward += moved;
            if (!hit.solid) break;
            left = ProjectOnPlane(left * (1 - moved / length), hit.normal.Flat().Normalized());
        }
        if (forward > least) {
            Advance(-Vector3::Up(), up, hit);
            if (hit.solid && hit.point.y - (start.y - height / 2) < stepHeight + Gap && IsFloor(hit)) return true;
        }
        position = start;
        return false;
    }

    void Down(float distance, float snap) {
        const Vector3 start = position;
        bool landed = Drop(distance + snap);
        if (!landed && snap > 0) {
            position = start;
            landed = Drop(distance);
        }
        if (landed) flags |= CollisionFlags::Below;
    }

    /// Goes down to a floor, and slides off surfaces that are too steep. Returns whether the capsule stands, which it
    /// also does when it is wedged in a ditch.
    bool Drop(float distance) {
        const float start = position.y;
        SweepHit hit;
        Vector3 way{0, -distance, 0};
        for (int slide = 0; slide < 4; slide++) {
            float length = way.Magnitude();
            if (length < 1e-5f) break;
            float left = length - Advance(way / length, length, hit);
            if (!hit.solid) return false;
            if (IsFloor(hit)) return true;
            way = ProjectOnPlane(way * (left / length), hit.normal);
        }
        return hit.solid && start - position.y < Gap / 10;
    }

    /// Whether the capsule can stand there. If its round end rests on an edge, the face behind the edge decides.
    bool IsFloor(const SweepHit& hit) const {
        if (hit.normal.y >= walkable) return true;
        if (hit.normal.y < 0.2f) return false;
        Vector3 inwards = -hit.normal.Flat().Normalized();
        SweepHit face;
        return world.Ray(
                   hit.point + inwards * Gap + Vector3::Up() * 0.05f, -Vector3::Up(), 0.1f,
                   [&](const Solid& solid) { return &solid == hit.solid; }, face) &&
               face.normal.y >= walkable;
    }

    static btTransform At(const Vector3& position) {
        return btTransform(btQuaternion::getIdentity(), ToBullet(position));
    }
};

CollisionFlags CharacterController::Move(const Vector3& displacement, float reach) {
    if (!IsActive()) return CollisionFlags::None;
    Physics& physics = GetEngine().physics;
    physics.Follow(Physics::LayersThatMeet(GetObject().Layer()));
    Vector3 scale = GetTransform().LossyScale();
    Mover mover(*physics.world_, *this, Radius() * std::max(scale.x, scale.z), Height() * scale.y);
    const Vector3 start = mover.position;
    mover.Near(displacement - Vector3::Up() * (displacement.y < 0 ? stepOffset + 2 * Gap : 0));
    mover.PushOut();
    bool rises = displacement.y > 0;
    if (rises) mover.Up(displacement.y);
    const Vector3 way{displacement.x, 0, displacement.z};
    const float steps = std::clamp(std::ceil(way.Magnitude() / LongestStep), 1.f, 100.f);
    for (int step = 0; step < steps; step++) {
        if (step > 0) mover.PushOut(); // several steps along a slope would bring the character too close to it
        mover.Sideways(way / steps, isGrounded_ && !rises, reach);
    }
    // Goes down further than `displacement`, to stay on the ground on stairs.
    if (displacement.y < 0) mover.Down(-displacement.y, isGrounded_ ? stepOffset : 0);
    isGrounded_ = Has(mover.flags, CollisionFlags::Below);
    if (mover.position != start) GetTransform().Position(GetTransform().Position() + mover.position - start);
    return mover.flags;
}

void CharacterController::OnEnabled() {
    GetEngine().physics.AddBody(GetObject());
    Collider::OnEnabled();
}

void CharacterController::OnDisabled() {
    Collider::OnDisabled();
    GetEngine().physics.RemoveBody(GetObject());
    isGrounded_ = false;
}
