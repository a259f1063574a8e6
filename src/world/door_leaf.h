// Doors open away from the player, and nobody is caught behind them.
#pragma once

#include "engine/scene/component.h"
#include "engine/scene/transform.h"
#include "engine/tween/tween.h"

class AudioSource;
class Collider;
class GameContext;
class ISoundBase;
class ISoundFxHelper;

/// What turns about a hinge at its left edge, to either side. Part of the view of a door.
class DoorLeaf {
public:
    static constexpr float ROTATION_TIME = 0.8f; // seconds

    explicit DoorLeaf(Component* door) : game_(door), sounds_(door), sound_(door) {}

    /// It is closed as it hangs at first. One whose wood lies before its hinge says how thick it is: then it leaves the
    /// way free on either side. A second leaf turns the other way.
    void Hang(Transform& leaf, AudioSource* heardFrom, Transform* second = nullptr, float thickness = 0);
    /// At once, and without a sound.
    void Is(float yaw);
    /// Away from the player, if there is room.
    void Open();
    void Close();
    /// Whoever comes behind the open leaf, between it and the wall, pushes it through to the other side. Each frame.
    /// Where there is no room for it he walks through it: while it is open it stops nobody.
    void GiveWay();
    /// That step, or one that leads him clear of the post if he walks at it: he looks past his own shoulder through the
    /// open door.
    Vector3 LeadThrough(const Vector3& step) const;

private:
    void Turn(float yaw, bool isOpened);
    void Place(float yaw);
    /// From the hinge of the closed leaf, which lies along x.
    std::optional<Vector3> Player() const;
    void StopsPeople(bool stops);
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
class IDoorway {
public:
    virtual ~IDoorway() = default;
    virtual const DoorLeaf& Leaf() const = 0;
};
