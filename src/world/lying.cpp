#include "world/lying.h"

#include "engine/engine.h"

void Lying::Update(Transform& body, bool lies) {
    constexpr float Seconds = 0.7f;
    const Transform& place = *body.Parent();
    float before = std::exchange(part_, MoveTowards(part_, lies, body.GetEngine().clock.DeltaTime() / Seconds));
    if (part_ == 0 && before == 0) return;
    if (part_ == before && felt_ == place.Version()) return;
    if (felt_ != place.Version()) Feel(place);
    body.LocalPosition({0, height_ * part_, 0});
    body.LocalRotation(Slerp({}, turn_, part_));
}

void Lying::Feel(const Transform& place) {
    constexpr float Length = 0.9f, Width = 0.35f; // metres from its middle to head or feet, and to an elbow
    auto height = [&](float x, float z) {
        constexpr float Most = 0.7f; // what is further up or down, as behind an edge, is not below it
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
    for (float part : {-1.f, -0.5f, 0.f, 0.5f, 1.f}) // on stairs the edges carry it
        height_ = std::max(height_, height(0, part * Length) - ahead * part * Length);
    felt_ = place.Version();
}
