// Doors open away from the player, and nobody gets stuck behind them.
#pragma once

#include "engine/interface.h"
#include "engine/scene/component.h"
#include "engine/scene/transform.h"
#include "engine/tween/tween.h"

class AudioSource;
class Collider;
class GameContext;
struct ISoundBase;
struct ISoundFxHelper;

/// The part of a door that turns on a hinge at its left edge, to either side.
class DoorLeaf {
public:
    static constexpr float ROTATION_TIME = 0.8f; // seconds

    explicit DoorLeaf(Component* door) : game_(door), sounds_(door), sound_(door) {}

    /// The leaf must be closed at the first call. `second` is the other leaf of a double door. If the leaf is in front
    /// of the hinge, set its `thickness`: the leaf then moves aside when it opens, so that the doorway stays clear.
    void Hang(Transform& leaf, AudioSource* heardFrom, Transform* second = nullptr, float thickness = 0);
    /// Turns the leaf at once, without a sound.
    void SetYaw(float yaw);
    /// Opens away from the player, if there is room.
    void Open();
    void Close();
    /// Call this in every frame. If the player stands between the open leaf and the wall, the leaf swings to the other
    /// side. If there is no room for that, the player can walk through the open leaf.
    void GiveWay();
    /// Returns `step`, or a step past the door post if the player would hit it. The camera is beside the character, so
    /// it can see through the open door while the character walks at the post.
    Vector3 LeadThrough(const Vector3& step) const;

private:
    void Turn(float yaw, bool isOpened);
    void Place(float yaw);
    /// The player's position, measured from the hinge of the closed leaf, which lies along x.
    std::optional<Vector3> Player() const;
    void SetSolid(bool isSolid);
    bool HasRoom(float yaw) const;
    bool IsPartOfIt(const Collider& collider) const;

    Ref<Transform> leaf_, second_;
    Vector3 hinge_;
    Quaternion closed_, secondClosed_;
    float thickness_ = 0, yaw_ = 0, goal_ = 0;
    Tween turning_;
    Needed<GameContext> game_;
    Needed<ISoundBase> sounds_;
    Needed<ISoundFxHelper> sound_;
};

/// The view of a door.
struct IDoorway : Interface {
    virtual const DoorLeaf& Leaf() const = 0;
};
