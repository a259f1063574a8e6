#include "world/lying.h"

#include "engine/engine.h"

constexpr float Length = 0.9f, Width = 0.35f; // metres from the middle of the body to head or feet, and to an elbow

void Lying::Update(Transform& body, bool lies) {
    constexpr float Seconds = 0.7f, // to lie down or to get up
        Speed = 1.5f;               // metres per second, out of a wall
    const Transform& place = *body.Parent();
    float seconds = body.GetEngine().clock.DeltaTime();
    float before = std::exchange(part_, MoveTowards(part_, lies, seconds / Seconds));
    if (part_ == 0 && before == 0) return;
    if (part_ == before && felt_ == place.Version() && along_ == room_) return;
    if (felt_ != place.Version()) Feel(place);
    along_ = MoveTowards(along_, room_, Speed * seconds);
    body.LocalPosition((Vector3::Up() * height_ + turn_ * Vector3{0, 0, along_}) * part_);
    body.LocalRotation(Slerp({}, turn_, part_));
}

void Lying::Feel(const Transform& place) {
    auto height = [&](float x, float z) {
        constexpr float Most = 0.7f; // metres; ground further up or down does not count
        static const uint32_t ground = Layers::Mask({"Default", "Ground", "Floor", "Train"});
        RaycastHit hit;
        bool isThere = place.GetEngine().physics.Raycast(place.TransformPoint({x, Most, z}), -Vector3::Up(), hit,
                                                         2 * Most, ground, Triggers::Ignore);
        return isThere ? Most - hit.distance : 0;
    };
    float ahead = (height(0, Length) - height(0, -Length)) / (2 * Length),
          aside = (height(Width, 0) - height(-Width, 0)) / (2 * Width);
    turn_ = Quaternion::LookRotation({0, ahead, 1}, {-aside, 1, -ahead});
    height_ = -1;
    for (float part : {-1.f, -0.5f, 0.f, 0.5f, 1.f}) // on stairs the body lies on the edges
        height_ = std::max(height_, height(0, part * Length) - ahead * part * Length);
    room_ = Beyond(place, -1) - Beyond(place, 1);
    felt_ = place.Version();
}

float Lying::Beyond(const Transform& place, float side) const {
    constexpr float Back = 0.3f, Hand = 0.15f; // metres: height of the back; reach of the hands beyond the head
    static const uint32_t walls = Layers::Mask({"Default", "Interactable", "Train"});
    RaycastHit hit;
    Vector3 way = place.Rotation() * turn_ * Vector3{0, 0, side};
    bool isThere = place.GetEngine().physics.Raycast(place.TransformPoint({0, height_ + Back, 0}), way, hit,
                                                     Length + Hand, walls, Triggers::Ignore);
    return isThere ? Length + Hand - hit.distance : 0;
}
