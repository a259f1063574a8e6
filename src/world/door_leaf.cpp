/*
 * Swings one or two door leaves about their hinges and keeps the player from getting caught on
 * them. `Hang()` records the closed pose, which every later angle and measurement refers to, so it
 * must come before the other calls. `goal_` is the angle a leaf is heading for and `yaw_` the one
 * it has now; 0 means closed. Opening, giving way and leading the player all work in the frame of
 * the closed leaf, with x along the doorway and z through it.
 */
#include "world/door_leaf.h"

#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/tween/scene_tweens.h"
#include "model/game.h"
#include "world/sound_fx_helper.h"
#include "world/sound_settings.h"

namespace {

constexpr float Width = 1.1f;

/// Returns 1 if the leaf opens towards positive z, and -1 if it opens towards negative z.
float SideOf(float yaw) { return yaw < 0 ? 1.f : -1.f; }

} // namespace

void DoorLeaf::Hang(Transform& leaf, AudioSource* heardFrom, Transform* second, float thickness) {
    // A later call still changes where the sound comes from, but must not get further: a leaf that
    // is open by then would have its open pose recorded as the closed one.
    sound_->SetAudioSource(heardFrom);
    if (leaf_) return;
    leaf_ = leaf;
    hinge_ = leaf.LocalPosition();
    closed_ = leaf.LocalRotation();
    thickness_ = thickness;
    if (!second) return;
    second_ = *second;
    secondClosed_ = second->LocalRotation();
}

void DoorLeaf::SetYaw(float yaw) {
    // A turn still under way would go on moving the leaf away from this angle.
    turning_.Kill();
    goal_ = yaw;
    Place(yaw);
    SetSolid(yaw == 0);
}

void DoorLeaf::SetSolid(bool isSolid) {
    // The colliders of an open leaf become triggers, so it no longer blocks anyone.
    for (Transform* leaf : {leaf_.Get(), second_.Get()})
        if (leaf)
            for (Collider* wood : leaf->GetObject().GetAllInChildren<Collider>(true)) wood->IsTrigger(!isSolid);
}

void DoorLeaf::Place(float yaw) {
    yaw_ = yaw;
    // Only positive angles move the leaf aside: by half its thickness at 30 degrees, all of it at
    // 90, and nothing at -90.
    float aside = std::max(std::sin(yaw * Deg2Rad), 0.f) * thickness_;
    leaf_->LocalPosition(hinge_ - closed_ * Vector3{aside, 0, 0});
    leaf_->LocalRotation(closed_ * Quaternion::Euler(0, yaw, 0));
    // The second leaf hangs on the opposite side, so it needs the opposite angle to open the same
    // way.
    if (second_) second_->LocalRotation(secondClosed_ * Quaternion::Euler(0, -yaw, 0));
}

void DoorLeaf::Turn(float yaw, bool isOpened) {
    turning_.Kill();
    // The goal is set before the leaf moves, so `Open()` does nothing while it is already opening.
    goal_ = yaw;
    SetSolid(!isOpened);
    // The tween reads `yaw_`, so a door reversed half way turns on from where it is.
    turning_ = ComponentTween(
        *leaf_, [this] { return yaw_; }, [this](float value) { Place(value); }, yaw, ROTATION_TIME);
    sound_->Play(sounds_->GetRandomClip(isOpened ? ESoundFxType::DoorOpen : ESoundFxType::DoorClose), 1);
}

void DoorLeaf::Open() {
    if (goal_ != 0) return; // the leaf is open already
    auto player = Player();
    float away = player && player->z > 0 ? 90 : -90;
    // The leaf opens towards the player only if that side has room and the far side has none. If
    // both are blocked, it still opens away.
    Turn(HasRoom(away) || !HasRoom(-away) ? away : -away, true);
}

void DoorLeaf::Close() { Turn(0, false); }

void DoorLeaf::GiveWay() {
    constexpr float Touch = 0.5f; // metres from the hinge, within which the player touches the leaf
    if (goal_ == 0 || turning_.IsRunning()) return;
    auto player = Player();
    // Negative x is past the hinge, beside the doorway, where an open leaf leaves a gap to the
    // wall.
    if (!player || player->x > 0 || player->x < -Touch || std::abs(player->y) > 1) return;
    // Positive on the side where the leaf stands: at -90 degrees that is positive z.
    float depth = player->z * SideOf(goal_);
    if (depth > 0 && depth < Width && HasRoom(-goal_)) Turn(-goal_, true);
}

Vector3 DoorLeaf::LeadThrough(const Vector3& step) const {
    constexpr float Body = 0.4f,     // metres to keep from the posts
        Beside = 0.9f,               // metres from the doorway to the side, within which the player is led
        Before = 0.8f;               // metres in front of the doorway
    constexpr float Straight = 0.6f; // least part of a step that leads towards the doorway
    auto player = Player();
    if (!player || std::abs(player->y) > 1 || std::abs(player->z) > Before) return step;
    const Transform* wall = leaf_->Parent();
    Quaternion turn = wall ? wall->Rotation() * closed_ : closed_;
    Vector3 walk = turn.Inverse() * step;
    float length = walk.Magnitude(), opening = second_ ? 2 * Width : Width;
    // A single leaf leaves x from 0.4 to 0.7. At 0.2 the player has to go 0.2 aside; at -0.6 it
    // would be 1, too far to be led.
    float aside = std::clamp(player->x, Body, opening - Body) - player->x;
    bool goesThrough = player->z * walk.z < 0 && std::abs(walk.z) > length * Straight && std::abs(aside) < Beside;
    // The sideways part of the step is replaced, by no more than the step's length, so the player
    // is not thrown across.
    return goesThrough && aside != 0 ? turn * Vector3{std::clamp(aside, -length, length), walk.y, walk.z} : step;
}

std::optional<Vector3> DoorLeaf::Player() const {
    const GameEntity* player = game_ ? game_->playerEntity() : nullptr;
    if (!player || !player->hasPosition()) return {};
    const Transform* wall = leaf_->Parent();
    // The hinge is stored in the space of the leaf's parent, so the player's position is brought
    // there first.
    Vector3 place = wall ? wall->InverseTransformPoint(player->position()) : player->position();
    return closed_.Inverse() * (place - hinge_);
}

bool DoorLeaf::HasRoom(float yaw) const {
    static const uint32_t things = Layers::Mask({"Default", "Interactable", "Train"});
    constexpr Vector3 Half{0.45f, 0.6f, 0.4f}; // the space for an open leaf, above anything on the floor
    const Transform* wall = leaf_->Parent();
    Vector3 middle = hinge_ + closed_ * Vector3{Width / 2, 1.1f, SideOf(yaw) * 0.65f};
    std::array<Collider*, 16> found;
    int count =
        leaf_->GetEngine().physics.OverlapBox(wall ? wall->TransformPoint(middle) : middle, Half, found,
                                              wall ? wall->Rotation() * closed_ : closed_, things, Triggers::Ignore);
    // A closed leaf is solid and may be found by its own search, so its parts do not count as
    // obstacles.
    return std::ranges::all_of(std::span(found).first(static_cast<size_t>(count)),
                               [this](const Collider* thing) { return IsPartOfIt(*thing); });
}

bool DoorLeaf::IsPartOfIt(const Collider& collider) const {
    // Colliders may sit on children of a leaf, hence the walk up the parents. `part` is not null
    // inside the loop, so a missing second leaf matches nothing.
    for (const Transform* part = &collider.GetTransform(); part; part = part->Parent())
        if (part == leaf_.Get() || part == second_.Get()) return true;
    return false;
}
