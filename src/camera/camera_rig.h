// Virtual cameras, which have no picture, and the brain that moves a real camera to one of them.
#pragma once

#include "engine/scene/camera.h"

class Collider;

/// Follows an object at an offset, and turns with it. Walls and the ground push the camera closer, along its line of
/// sight, so that it looks at nearly the same point.
class VirtualCamera final : public Component {
public:
    Ref<Transform> follow;
    Ref<Transform> lookAt; // kept in the middle of the picture, unless it is `follow`
    Vector3 offset;        // metres to the right, up and forward
    float fieldOfView = 60, farDistance = 500;
    float radius = 0;   // distance to keep from walls; 0: the camera goes through them
    float damping = 0;  // seconds of delay when `follow` goes up or down a step
    float clearing = 0; // metres around the lines of sight in which things fade
    float widening = 0; // extra degrees of view where walls leave little room
    int priority = 0;   // the enabled camera with the highest priority is used
    float leaning = 0;  // extra distance behind the player, in metres
    float nodding = 0;  // extra angle down, in degrees
    float stepping = 0; // extra distance to the right, in metres
    /// The position of an enemy that attacks the player. The player fades, so that the enemy can be seen.
    std::optional<Vector3> attacker;

    /// Moves the real camera to the current position of this one, and sets its view.
    void Apply(Camera& camera);
    /// How far behind `follow` the camera is, in metres. Less than in `offset` if a wall is in the way.
    float Back() const { return back_.value_or(-offset.z); }

    DERIVED_FIELDS(VirtualCamera, Component, offset, fieldOfView, farDistance, radius, damping, clearing, widening,
                   priority)

protected:
    void OnEnabled() override {
        switches_++;
        // Starts at its new place, without a smooth movement from the old one.
        height_ = back_ = clear_ = side_ = stooping_ = cornered_ = wide_ = {};
    }
    void OnDisabled() override { switches_++; }

private:
    friend class CameraBrain;
    static inline uint64_t switches_ = 0; // how often any virtual camera was switched on or off
    /// Returns how far the camera can go before a wall stops it.
    float Reach(const Vector3& from, const Vector3& way) const;
    /// Returns how far back the camera can go before something beside it fills the picture. The farther back the camera
    /// is, the more room it needs.
    float Clear(const Vector3& from, const Vector3& way);
    /// Returns the point above the head at the camera's height, or lower if a roof is in the way.
    Vector3 Above(const Vector3& head) const;
    /// Returns how much higher the camera goes when it cannot look past a shoulder, so that the character's head does
    /// not hide the target.
    Vector3 OverHead(const Vector3& from, const Vector3& up, float aside) const;
    /// Returns how far the camera goes down to look through a door: 0 not at all, 1 down to the head.
    float Stooping(const Vector3& above, const Vector3& head, const Vector3& behind);
    /// Returns the way to the side, to look past the character. It is shorter if there is a wall beside the character
    /// or beside the camera, as after a corner.
    Vector3 Aside(const Vector3& from, const Vector3& way, const Vector3& behind);
    /// Returns how far the camera has moved from the side to right behind the character, 0 to 1. It moves all the way
    /// if a corner blocks its place at the side, and part of the way if there is little room. `back`: how far it could
    /// go back at the side.
    float Cornered(const Vector3& from, const Vector3& side, const Vector3& behind, float back);
    /// Returns the extra degrees of view at this distance.
    float Wide(float back);

    std::optional<float> height_;   // of `follow`, after damping
    std::optional<float> back_;     // metres behind `follow`
    std::optional<float> clear_;    // metres that the camera can go back and still have room beside it
    std::optional<float> side_;     // metres to the side
    std::optional<float> stooping_; // part of the way from the camera's own height to that of `follow`
    std::optional<float> cornered_; // part of the way from the side to right behind
    std::optional<float> wide_;     // degrees
};

/// Whether cameras stay out of the collider. Things that are thin or no higher than a person, such as posts, tables and
/// fences, do not stop cameras.
bool StopsCameras(const Collider& collider);

/// Put this on the object of a camera. It moves the camera only when `ManualUpdate` is called.
class CameraBrain final : public Component {
public:
    /// Moves the camera to the virtual camera with the highest priority, if there is one, and copies its view. The
    /// camera moves smoothly if the next virtual camera follows the same object, or if a wall comes in between.
    void ManualUpdate();
    VirtualCamera* Live();

    DERIVED_FIELDS(CameraBrain, Component, )

private:
    void Glide(Camera& camera, const Vector3& from);

    Ref<VirtualCamera> live_, last_; // the current virtual camera, and that of the last update
    uint64_t seen_ = 0;              // the value of `VirtualCamera::switches_` at the last search
    Vector3 way_;                    // from the camera back to its position before a jump
    float left_ = 0;                 // the part of `way_` that is left, from 1 to 0
    Vector3 place_;                  // position of the camera, as seen from the object that it follows
};
