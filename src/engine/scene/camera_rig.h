// Eyes without a picture, and what makes a camera look through one of them.
#pragma once

#include "engine/scene/camera.h"

class Collider;

/// Stands at an offset from what it follows and turns with it. Walls and ground push it nearer, along its line of
/// sight, so that it hardly looks at another point because of them.
class VirtualCamera final : public Component {
public:
    Ref<Transform> follow;
    Ref<Transform> lookAt; // another thing than `follow` is kept in the middle of the picture
    Vector3 offset;        // right, up, forward
    float fieldOfView = 60, farDistance = 500;
    float radius = 0;   // how far it keeps from walls; 0: looks through them
    float damping = 0;  // seconds by which it is late when what it follows goes up or down a step
    float clearing = 0; // how far round its lines of sight to what it follows, and ahead, things fade
    float widening = 0; // degrees by which it sees more where walls leave it no room
    int priority = 0;   // of several that are switched on the highest is taken
    float leaning = 0;  // metres by which it leans back for now
    float nodding = 0;  // degrees by which it looks further down for now
    float stepping = 0; // metres by which it stands further aside for now
    /// Where somebody stands who is at whom it follows, and is to be seen through him.
    std::optional<Vector3> attacker;

    /// Where it is and what it sees now.
    void Apply(Camera& camera);

    DERIVED_FIELDS(VirtualCamera, Component, offset, fieldOfView, farDistance, radius, damping, clearing, widening,
                   priority)

protected:
    void OnEnabled() override {
        switches_++;
        height_ = back_ = clear_ = side_ = stooping_ = cornered_ = wide_ = {}; // of where it was before
    }
    void OnDisabled() override { switches_++; }

private:
    friend class CameraBrain;
    static inline uint64_t switches_ = 0; // of all of them
    /// How far it can go before a wall stands in its way.
    float Reach(const Vector3& from, const Vector3& way) const;
    /// How far it can go before what stands beside it fills the picture: the farther back, the more room it wants.
    float Clear(const Vector3& from, const Vector3& way);
    /// Its own height there, unless a roof is in the way.
    Vector3 Above(const Vector3& head) const;
    /// By how much it stands higher the less it looks past a shoulder, so that nobody's own head is where he aims.
    Vector3 OverHead(const Vector3& from, const Vector3& up, float aside) const;
    /// Which part of its height it gives up, so that it looks through below the top of a door.
    float Stooping(const Vector3& above, const Vector3& head, const Vector3& behind);
    /// How far it looks past what it follows: less where a wall leaves no room, be it beside that or beside itself, as
    /// behind a corner that he has passed.
    float Aside(const Vector3& from, const Vector3& way, const Vector3& behind);
    /// Which part of the way from its place aside to right behind whom it follows it has gone: all of it where the
    /// corner of a wall stands before that place or leaves no room there, and some where there is little room at all.
    /// `back`: how far it could go behind that place.
    float Cornered(const Vector3& from, const Vector3& side, const Vector3& behind, float back);
    /// Degrees by which it sees more, as close as it is.
    float Wide(float back);

    std::optional<float> height_;   // of what it follows, as it has come to it
    std::optional<float> back_;     // metres behind it
    std::optional<float> clear_;    // metres that leave room beside it
    std::optional<float> side_;     // metres on the side that the offset names
    std::optional<float> stooping_; // part of the way from its own height to that of what it follows
    std::optional<float> cornered_; // part of the way from the side to behind it
    std::optional<float> wide_;     // degrees
};

/// Whether a camera keeps away from it. What is thin or no higher than a man, as a post, a table or a fence, is in its
/// way at most.
bool StopsCameras(const Collider& collider);

/// Sits beside a camera. Nothing moves it but whoever steps it.
class CameraBrain final : public Component {
public:
    /// Takes over place and lens of the virtual camera that counts. Without one the camera stays. Between two eyes on
    /// the same person it goes and does not jump, nor when a wall comes between.
    void ManualUpdate();
    VirtualCamera* Live();

    DERIVED_FIELDS(CameraBrain, Component, )

private:
    void GoOver(Camera& camera, const Vector3& from);

    Ref<VirtualCamera> live_, last_; // the one that counts, and the one that it has looked through
    uint64_t seen_ = 0;              // switches that it knows of
    Vector3 way_;                    // back to where it was before it would have jumped
    float left_ = 0;                 // part of that way
    Vector3 place_;                  // where the eye was, as seen from whom it follows
};
