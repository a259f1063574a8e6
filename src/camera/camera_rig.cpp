#include "camera/camera_rig.h"

#include "engine/engine.h"
#include "engine/physics/collider.h"

REGISTER_COMPONENT(VirtualCamera)
REGISTER_COMPONENT(CameraBrain)

/// Keeps a gap if a wall stops the camera. A sphere that touches a wall at its start could pass through it, or be
/// stopped by the next piece of the same wall.
static float ShortOfWall(float reach, float wanted) {
    constexpr float Gap = 0.1f;
    return reach < wanted - 0.001f ? std::max(reach - Gap, 0.f) : reach;
}

void VirtualCamera::Apply(Camera& camera) {
    camera.fieldOfView = fieldOfView;
    camera.farDistance = farDistance;
    if (!follow) return camera.GetTransform().Place(GetTransform().Position(), GetTransform().Rotation());

    Quaternion rotation = follow->Rotation() * Quaternion::Euler(nodding, 0, 0);
    Vector3 position = follow->Position();
    constexpr float LongestStep = 2; // metres; longer ones are jumps to another place
    if (height_ && damping > 0 && std::abs(position.y - *height_) < LongestStep)
        position.y = Lerp(position.y, *height_, std::exp(-GetEngine().clock.DeltaTime() / damping));
    height_ = position.y;
    Vector3 behind = rotation * Vector3{0, 0, offset.z - leaning};
    Vector3 above = Above(position);
    position = Lerp(above, position, Stooping(above, position, behind));
    Vector3 side = Aside(position, rotation * Vector3{offset.x + stepping, 0, 0}, behind);
    float back = Reach(position + side, behind), cornered = Cornered(position, side, behind, back);
    Vector3 over = OverHead(position, rotation * Vector3{0, offset.y, 0}, side.Magnitude() * (1 - cornered));
    position += side * (1 - cornered) + over;
    if (cornered > 0 || over != Vector3()) back = Reach(position, behind);
    back = std::min(back, Clear(position, behind));
    // Once nothing is in the way, the camera quickly leaves the character's neck. It moves more slowly after that, as
    // there may be another wall a step further.
    constexpr float Neck = 1.3f, // metres
        Leaving = 6, Return = 2; // metres per second: closer than `Neck`, and farther away
    if (back_ && damping > 0)
        back = std::min(back, *back_ + (*back_ < Neck ? Leaving : Return) * GetEngine().clock.DeltaTime());
    back_ = back;
    camera.fieldOfView += Wide(back);
    position += behind.Normalized() * back;
    if (lookAt && lookAt != follow) rotation = Quaternion::LookRotation(lookAt->Position() - position);
    camera.GetTransform().Place(position, rotation);
}

Vector3 VirtualCamera::Above(const Vector3& head) const {
    Vector3 up = follow->Rotation() * Vector3{0, offset.y, 0};
    return head + up.Normalized() * ShortOfWall(Reach(head, up), up.Magnitude());
}

Vector3 VirtualCamera::OverHead(const Vector3& from, const Vector3& up, float aside) const {
    constexpr float Most = 0.3f; // part of `up`
    if (radius <= 0 || offset.x == 0) return {};
    float part = (1 - stooping_.value_or(0)) * (1 - aside / std::abs(offset.x));
    if (part < 0.01f) return {};
    Vector3 way = up * (Most * part);
    return way.Normalized() * ShortOfWall(Reach(from, way), way.Magnitude());
}

float VirtualCamera::Stooping(const Vector3& above, const Vector3& head, const Vector3& behind) {
    constexpr float Gap = 0.2f, Narrow = 1.5f, // metres
        Seconds = 0.2f;                        // to go down all the way
    if (radius <= 0) return 0;
    float wanted = Reach(above, behind) < Narrow && Reach(head, behind) > Narrow + Gap ? 1 : 0,
          before = damping > 0 ? stooping_.value_or(wanted) : wanted;
    stooping_ = MoveTowards(before, wanted, GetEngine().clock.DeltaTime() / Seconds);
    return *stooping_;
}

float VirtualCamera::Cornered(const Vector3& from, const Vector3& side, const Vector3& behind, float back) {
    constexpr float Gap = 0.2f, Narrow = 1.5f, // metres
        Close = 0.6f,                          // part of the way to the middle if there is no room at all
        Seconds = 0.3f;                        // to go all the way
    if (radius <= 0) return 0;
    Vector3 way = side + behind.Normalized() * back;
    bool isCornered = Reach(from, way) < way.Magnitude() - Gap || (back < Narrow && Reach(from, behind) > Narrow + Gap);
    float wanted = isCornered ? 1 : Close * Clamp01(1 - back / Narrow),
          before = damping > 0 ? cornered_.value_or(wanted) : wanted;
    cornered_ = MoveTowards(before, wanted, GetEngine().clock.DeltaTime() / Seconds);
    return *cornered_;
}

float VirtualCamera::Wide(float back) {
    constexpr float Close = 0.8f, Roomy = 2.2f, // metres: the view is widest at `Close`, and normal from `Roomy` on
        Seconds = 0.5f;                         // to widen all the way
    if (widening <= 0) return 0;
    float wanted = widening * Clamp01(InverseLerp(Roomy, Close, back)),
          before = damping > 0 ? wide_.value_or(wanted) : wanted;
    wide_ = damping > 0 ? MoveTowards(before, wanted, widening * GetEngine().clock.DeltaTime() / Seconds) : wanted;
    return *wide_;
}

Vector3 VirtualCamera::Aside(const Vector3& from, const Vector3& way, const Vector3& behind) {
    constexpr float Return = 1.5f; // metres per second, once the wall has ended
    Vector3 place = from + behind.Normalized() * Reach(from, behind);
    float side = ShortOfWall(std::min(Reach(from, way), Reach(place, way)), way.Magnitude());
    if (side_ && damping > 0) side = std::min(side, *side_ + Return * GetEngine().clock.DeltaTime());
    side_ = side;
    return way.Normalized() * side;
}

/// The size of the collider, whatever its rotation.
static Vector3 SizeOf(const Collider& collider) {
    std::optional<Matrix34> box = collider.AsBox();
    if (!box) return collider.Bounds().Size();
    return {box->Direction({1, 0, 0}).Magnitude(), box->Direction({0, 1, 0}).Magnitude(),
            box->Direction({0, 0, 1}).Magnitude()};
}

bool StopsCameras(const Collider& collider) {
    static const uint32_t solid = Layers::Mask({"Default", "Ground", "Floor", "Train"}),
                          usable = Layers::Mask({"Interactable"});
    if (collider.IsTrigger()) return false;
    int layer = collider.GetObject().Layer();
    if (!Layers::Has(solid | usable, layer)) return false;
    Vector3 size = SizeOf(collider);
    float length = std::max(size.x, size.z), width = std::min(size.x, size.z);
    if (Layers::Has(usable, layer)) { // doors and walls that were built; trees, boulders and chests fade instead
        bool isPanel = size.y > 0.8f && width < 0.15f && length > 0.9f; // also the panels beside and above a door
        return isPanel || (length > 1 && size.y > 1.8f);
    }
    static const int plain = Layers::ByName("Default");
    if (layer != plain || length <= 1) return length > 1;
    bool isHigh = size.y > 2.1f, isPartOfWall = width > 0.15f && width < 0.25f; // such as a lintel or a gable
    // The roofs of porches are thinner than this.
    bool isRoof = size.y > 0.1f && size.y < 0.4f && (width > 2 || (width > 1.2f && length > 4));
    bool isPlatform = size.y > 0.4f && (width > 3 || length > 10); // or a wagon
    return isHigh || isPartOfWall || isRoof || isPlatform;
}

float VirtualCamera::Reach(const Vector3& from, const Vector3& way) const {
    static const uint32_t walls = Layers::Mask({"Default", "Ground", "Floor", "Train", "Interactable"});
    float distance = way.Magnitude();
    if (radius <= 0 || distance <= 0) return distance;
    std::array<RaycastHit, 16> hits;
    constexpr float Line = 0.01f; // also finds what the sphere touches at its start, such as a roof at head height
    for (float thick : {radius, Line}) {
        int count = GetEngine().physics.SphereCastAll(from, thick, way, hits, distance, walls, Triggers::Ignore);
        bool isTouched = false;
        for (const RaycastHit& hit : std::span(hits).first(static_cast<size_t>(count))) {
            if (!StopsCameras(*hit.collider)) continue;
            isTouched |= hit.distance == 0;
            if (hit.distance == 0) continue;
            distance = std::min(distance, std::max(hit.distance + thick - radius, 0.f));
            break; // the others are farther away
        }
        if (!isTouched) break;
    }
    return distance;
}

static float DistanceToBox(const Matrix34& box, const Matrix34& inverse, const Vector3& point) {
    Vector3 inside = inverse.Point(point);
    Vector3 nearest{std::clamp(inside.x, -0.5f, 0.5f), std::clamp(inside.y, -0.5f, 0.5f),
                    std::clamp(inside.z, -0.5f, 0.5f)};
    return box.Direction(inside - nearest).Magnitude();
}

float VirtualCamera::Clear(const Vector3& from, const Vector3& way) {
    static const uint32_t walls = Layers::Mask({"Default", "Train", "Interactable"});
    constexpr float Wider = 0.3f,      // metres of room that the camera needs on each side, for each metre back
        Nearest = 2.2f, Touch = 0.01f; // metres
    constexpr float Approach = 1.2f, Return = 0.5f; // metres per second
    float length = way.Magnitude(), reach = length;
    if (radius <= 0 || length <= Nearest) return length;
    std::array<Collider*, 64> near;
    float middle = (Nearest + length) / 2;
    int count = GetEngine().physics.OverlapSphere(from + way * (middle / length), length - middle + Wider * length,
                                                  near, walls, Triggers::Ignore);
    for (const Collider* collider : std::span(near).first(static_cast<size_t>(count))) {
        std::optional<Matrix34> box = StopsCameras(*collider) ? collider->AsBox() : std::nullopt;
        if (!box) continue;
        Matrix34 inverse = box->Inverse();
        float back = Nearest, gap;
        do {
            gap = DistanceToBox(*box, inverse, from + way * (back / length)) - Wider * back;
            back += std::max(gap, 0.f) / (1 + Wider); // a safe step, as no point of the box is closer
        } while (gap > Touch && back < reach);
        reach = std::min(reach, back);
    }
    float speed = clear_ && reach > *clear_ ? Return : Approach; // slowly, as no wall is in the way
    clear_ = clear_ && damping > 0 ? MoveTowards(*clear_, reach, speed * GetEngine().clock.DeltaTime()) : reach;
    return *clear_;
}

VirtualCamera* CameraBrain::Live() {
    if (seen_ == VirtualCamera::switches_) return live_.Get();
    seen_ = VirtualCamera::switches_;
    live_ = nullptr;
    for (VirtualCamera* camera : GetEngine().scenes.FindAll<VirtualCamera>())
        if (camera->IsActive() && (!live_ || camera->priority > live_->priority)) live_ = camera;
    return live_.Get();
}

void CameraBrain::ManualUpdate() {
    Camera* camera = GetObject().Get<Camera>();
    VirtualCamera* live = Live();
    if (!camera || !live) return;
    Vector3 from = camera->GetTransform().Position();
    live->Apply(*camera);
    if (live->damping > 0) Glide(*camera, from);
    last_ = live;
}

void CameraBrain::Glide(Camera& camera, const Vector3& from) {
    constexpr float Seconds = 0.2f, // duration of a smooth movement
        Jump = 0.3f,                // metres: shorter movements need no smoothing
        Farthest = 4;               // metres: if the way is longer, the camera jumps
    Vector3 position = camera.GetTransform().Position();
    Vector3 place = live_->follow ? live_->follow->InverseTransformPoint(position) : position;
    bool isSamePerson = last_ && last_->follow == live_->follow && Distance(position, from) < Farthest;
    if (!isSamePerson) left_ = 0;
    else if (last_ != live_ || Distance(place, place_) > Jump) {
        way_ = from - position;
        left_ = 1;
    }
    place_ = place;
    left_ = MoveTowards(left_, 0, GetEngine().clock.DeltaTime() / Seconds);
    camera.GetTransform().Position(position + way_ * (left_ * left_));
}
