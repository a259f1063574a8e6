/*
 * Turns positions on a path of waypoints into places in the world, and sets carts and their tails
 * there. A position may be native, a distance or a share of the length; the last two are
 * translated through two tables that are measured on first use and dropped when the waypoints
 * change. `PathLength()` fills the tables, so a conversion calls it before it reads them. A cart
 * stores its position in its own units and converts it to a native one each time it places itself.
 */
#include "world/dolly_path.h"

REGISTER_COMPONENT(DollyPath)
REGISTER_COMPONENT(DollyCart)
REGISTER_COMPONENT(DollyCartTail)
REGISTER_COMPONENT(DollyCartPoint)

namespace {

/// Interpolates in a table whose entries are one step apart.
float LookUp(const std::vector<float>& table, float index) {
    // The table must have an entry and the index must not be negative. In {0, 10, 40} the index
    // 1.5 gives 25, and 2 or more gives 40.
    auto at = static_cast<size_t>(index);
    return at + 1 >= table.size() ? table.back() : Lerp(table[at], table[at + 1], index - static_cast<float>(at));
}

} // namespace

void DollyPath::Waypoints(std::vector<Waypoint> waypoints) {
    waypoints_ = std::move(waypoints);
    // Clearing this table is enough, since `Sample()` looks at it alone and then writes both.
    posToDistance_.clear(); // measured again when needed
}

void DollyPath::Sample() const {
    if (!posToDistance_.empty()) return;
    // Three points of an open path at resolution 20 make 40 steps and 41 entries. A single point
    // makes no steps, which leaves {0} in both tables and a length of 0.
    int steps = std::max(1, resolution_) * MaxPos();
    float step = 1.f / static_cast<float>(std::max(1, resolution_));
    posToDistance_ = {0};
    Vector3 last = EvaluatePosition(0);
    for (int i = 1; i <= steps; i++) {
        Vector3 next = EvaluatePosition(static_cast<float>(i) * step);
        posToDistance_.push_back(posToDistance_.back() + Distance(last, next));
        last = next;
    }
    distanceToPos_ = {0};
    // The second table is the first one inverted: native positions at equal distances. Distances
    // only grow, so `j` never has to go back. With legs of 10 and 30 and 40 steps, entry 20 stands
    // for the distance 20, a third into the second leg, and holds about 1.333.
    size_t j = 1;
    for (int i = 1; i <= steps; i++) {
        float distance = posToDistance_.back() * static_cast<float>(i) / static_cast<float>(steps);
        while (posToDistance_[j] < distance && j + 1 < posToDistance_.size()) j++;
        float from = posToDistance_[j - 1], length = posToDistance_[j] - from;
        // Points in the same place give a piece without length, which must not be divided by.
        distanceToPos_.push_back(step * (static_cast<float>(j - 1) + (length > 0 ? (distance - from) / length : 0)));
    }
}

float DollyPath::PathLength() const {
    Sample();
    return posToDistance_.back();
}

float DollyPath::StandardizePos(float pos) const {
    auto max = static_cast<float>(MaxPos());
    // With fewer than two points there is no range to wrap or clamp to.
    if (max == 0) return 0;
    // With three points, a loop turns -0.5 into 2.5, while an open path turns 2.5 into 2.
    return looped_ ? Repeat(pos, max) : std::clamp(pos, 0.f, max);
}

float DollyPath::StandardizeDistance(float distance) const {
    float length = PathLength();
    if (length < 1e-5f) return 0;
    return looped_ ? Repeat(distance, length) : std::clamp(distance, 0.f, length);
}

float DollyPath::StandardizeUnit(float pos, PositionUnits units) const {
    if (units == PositionUnits::PathUnits) return StandardizePos(pos);
    if (units == PositionUnits::Distance) return StandardizeDistance(pos);
    float length = PathLength();
    // A share takes the way through distances and back, so 1.25 becomes 0.25 on a loop and 1 on an
    // open path.
    return length < 1e-4f ? 0 : StandardizeDistance(pos * length) / length;
}

float DollyPath::ToNativePathUnits(float pos, PositionUnits units) const {
    if (units == PositionUnits::PathUnits) return pos;
    float length = PathLength();
    if (length < 1e-4f) return 0;
    float distance = StandardizeDistance(units == PositionUnits::Normalized ? pos * length : pos);
    // The share of the length picks the entry. At 25 of 40 with 41 entries this is entry 25, which
    // holds 1.5.
    return LookUp(distanceToPos_, distance / length * static_cast<float>(distanceToPos_.size() - 1));
}

float DollyPath::FromPathNativeUnits(float pos, PositionUnits units) const {
    if (units == PositionUnits::PathUnits) return pos;
    float length = PathLength();
    if (length < 1e-4f) return 0;
    float distance = LookUp(posToDistance_, StandardizePos(pos) * static_cast<float>(std::max(1, resolution_)));
    return units == PositionUnits::Normalized ? distance / length : distance;
}

// There must be at least one waypoint, because the indices are taken modulo their count; callers
// deal with an empty path first.
DollyPath::Between DollyPath::Find(float pos) const {
    pos = StandardizePos(pos);
    size_t count = waypoints_.size();
    float nearest = std::nearbyint(pos);
    // Rounding may leave a position just beside a point. On a loop of three, 2.99999 becomes 3 and
    // wraps to the first. Returning the same point twice tells callers that there is no second one
    // to blend with.
    if (std::abs(pos - nearest) < 1e-4f) { // exactly on a point
        const Waypoint& point = waypoints_[static_cast<size_t>(nearest) % count];
        return {&point, &point, 0};
    }
    auto index = static_cast<size_t>(pos);
    return {&waypoints_[index % count], &waypoints_[(index + 1) % count], pos - std::floor(pos)};
}

Vector3 DollyPath::EvaluatePosition(float pos) const {
    if (waypoints_.empty()) return GetTransform().Position();
    auto [a, b, t] = Find(pos);
    return GetTransform().TransformPoint(Lerp(a->position, b->position, t));
}

Vector3 DollyPath::EvaluateTangent(float pos) const {
    if (waypoints_.empty()) return GetTransform().Forward();
    auto [a, b, t] = Find(pos);
    if (a == b) return GetTransform().TransformDirection(a->tangent);
    // The direction is the derivative of a cubic Bezier curve whose inner control points lie one
    // tangent away from the waypoints.
    Vector3 p0 = a->position, p1 = p0 + a->tangent, p3 = b->position, p2 = p3 - b->tangent;
    float u = 1 - t;
    return GetTransform().TransformDirection((p1 - p0) * (3 * u * u) + (p2 - p1) * (6 * u * t) +
                                             (p3 - p2) * (3 * t * t));
}

Quaternion DollyPath::EvaluateOrientation(float pos) const {
    Quaternion own = GetTransform().Rotation();
    if (waypoints_.empty()) return own;
    Vector3 forward = EvaluateTangent(pos);
    // Without tangents there may be no direction to look in, so the object's own rotation stands
    // in.
    if (forward.SqrMagnitude() < 1e-8f) return own;
    auto [a, b, t] = Find(pos);
    // On the closing piece of a loop, full turns are taken off the rolls. From 720 at the last
    // point to 0 at the first, the cart would otherwise spin twice.
    bool wraps = b == &waypoints_.front() && a != b;
    float roll = wraps ? Lerp(std::fmod(a->roll, 360.f), std::fmod(b->roll, 360.f), t) : Lerp(a->roll, b->roll, t);
    // The roll is multiplied on the right, so it turns about the direction of travel and not about
    // a world axis.
    return Quaternion::LookRotation(forward, own * Vector3::Up()) * Quaternion::AngleAxis(roll, Vector3::Forward());
}

// This only switches the objects on or off; they move at the next `Position()` or `AddTail()`.
void DollyCart::Path(Ref<DollyPath> path) {
    path_ = std::move(path);
    for (auto& tail : tails_)
        if (tail) tail->GetObject().SetActive(path_ != nullptr);
    GetObject().SetActive(path_ != nullptr);
}

void DollyCart::Position(float position) {
    if (!path_) {
        // Without a path there is no range to keep to, so the value is stored as given.
        position_ = position;
        return;
    }
    position_ = path_->StandardizeUnit(position, positionUnits_);
    Place();
}

void DollyCart::AddTail(DollyCartTail& tail) {
    if (std::ranges::find(tails_, &tail) != tails_.end()) return;
    tails_.emplace_back(tail);
    tail.GetObject().SetActive(path_ != nullptr);
    Place();
}

void DollyCart::Place() {
    if (!path_) return;
    auto place = [this](Transform& transform, float position) {
        float native = path_->ToNativePathUnits(position, positionUnits_);
        transform.Place(path_->EvaluatePosition(native), path_->EvaluateOrientation(native));
    };
    // The difference may be negative: 0.1 - 0.2 puts a tail at the start of an open path, but at
    // 0.9 of a loop.
    for (auto& tail : tails_)
        if (tail) place(tail->GetTransform(), position_ - path_->StandardizeUnit(tail->distance, tail->positionUnits));
    place(GetTransform(), position_);
}
