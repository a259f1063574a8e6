// Virtual cameras, which have no picture, and the brain that moves a real camera to one of them.
#pragma once

#include "engine/scene/camera.h"

class Collider;

/// Keeps an offset from the object that it follows, and turns with it. Walls and the ground push it closer, along its
/// line of sight, so that it looks at nearly the same point.
class VirtualCamera final : public Component {
public:
    Ref<Transform> follow;
    Ref<Transform> lookAt; // kept in the middle of the picture, unless it is `follow`
    Vector3 offset;        // right, up, forward
    float fieldOfView = 60, farDistance = 500;
    float radius = 0;   // distance to keep from walls; 0: it goes through them
    float damping = 0;  // seconds by which it is late when `follow` goes up or down a step
    float clearing = 0; // how far around its lines of sight, to `follow` and ahead, things fade
    float widening = 0; // degrees by which it sees more where walls leave it no room
    int priority = 0;   // the highest one that is switched on is used
    float leaning = 0;  // extra distance behind the player, in metres
    float nodding = 0;  // extra angle down, in degrees
    float stepping = 0; // extra distance to the side, in metres
    /// The position of an enemy that attacks the player. The player fades, so that the enemy can be seen.
    std::optional<Vector3> attacker;

    /// Gives the camera this one's current position and view.
    void Apply(Camera& camera);

    DERIVED_FIELDS(VirtualCamera, Component, offset, fieldOfView, farDistance, radius, damping, clearing, widening,
                   priority)

protected:
    void OnEnabled() override {
        switches_++;
        height_ = back_ = clear_ = side_ = stooping_ = cornered_ = wide_ = {}; // forgets where it was before
    }
    void OnDisabled() override { switches_++; }

private:
    friend class CameraBrain;
    static inline uint64_t switches_ = 0; // counts switches of all virtual cameras
    /// How far it can go before a wall stops it.
    float Reach(const Vector3& from, const Vector3& way) const;
    /// How far back it can go before something beside it fills the picture. The farther back it is, the more room it
    /// needs.
    float Clear(const Vector3& from, const Vector3& way);
    /// The point at its own height above the head, or lower if a roof is in the way.
    Vector3 Above(const Vector3& head) const;
    /// How much higher it goes when it cannot look past a shoulder, so that the character's head does not hide the
    /// target.
    Vector3 OverHead(const Vector3& from, const Vector3& up, float aside) const;
    /// The part of its height that it gives up, so that it can look through below the top of a door.
    float Stooping(const Vector3& above, const Vector3& head, const Vector3& behind);
    /// How far it looks past the object that it follows. This is less if a wall leaves no room, either beside the
    /// object or beside the camera, as when the character has just passed a corner.
    float Aside(const Vector3& from, const Vector3& way, const Vector3& behind);
    /// How far it has moved from its place at the side to right behind the object that it follows, 0 to 1. It moves all
    /// the way if the corner of a wall blocks that place or leaves no room there, and some of the way if there is
    /// little room at all. `back`: how far it could go behind that place.
    float Cornered(const Vector3& from, const Vector3& side, const Vector3& behind, float back);
    /// How many degrees more it sees at this distance.
    float Wide(float back);

    std::optional<float> height_;   // of `follow`, after damping
    std::optional<float> back_;     // metres behind `follow`
    std::optional<float> clear_;    // metres back that leave room beside it
    std::optional<float> side_;     // metres to the side, in the direction of `offset`
    std::optional<float> stooping_; // part of the way from its own height to that of `follow`
    std::optional<float> cornered_; // part of the way from the side to right behind
    std::optional<float> wide_;     // degrees
};

/// Whether the camera stays out of it. Things that are thin or no higher than a person, such as posts, tables and
/// fences, can only hide the view.
bool StopsCameras(const Collider& collider);

/// Belongs to a camera, and moves it only when `ManualUpdate` is called.
class CameraBrain final : public Component {
public:
    /// Takes over position and lens of the virtual camera with the highest priority. Without one, the camera stays. The
    /// camera moves smoothly if the next virtual camera follows the same object, or if a wall comes in between.
    void ManualUpdate();
    VirtualCamera* Live();

    DERIVED_FIELDS(CameraBrain, Component, )

private:
    void GoOver(Camera& camera, const Vector3& from);

    Ref<VirtualCamera> live_, last_; // the one that is used, and the one that was used before
    uint64_t seen_ = 0;              // switches that it has already seen
    Vector3 way_;                    // back to where it was before the jump
    float left_ = 0;                 // part of that way that is left
    Vector3 place_;                  // position of the camera, as seen from the object that it follows
};
