// What the player sees of a trip.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/component.h"
#include "model/records/keys.h"

class Model;

/// A copy of the player's train and everything on it, seen from beside the track. Only the land moves.
class TrainRide final : public Component, public IFrameHook {
public:
    /// Copies the train as it looks now, and puts the driver in the cab. The first of `carts` is the locomotive. Shows
    /// the land on the way to `to`.
    void Show(const std::vector<const Transform*>& carts, const Transform& driver, ELocationType to);
    /// Moves the camera along the train. `drag` is in pixels.
    void MoveEye(float drag);
    void Frame() override;
    DERIVED_FIELDS(TrainRide, Component, (train, Required()), (land, Required()), (eye, Required()), ways, cab, speed,
                   from, to, firstCart, lastCart)

private:
    /// The objects that are shown on the way to one location. Objects that are in no such list are always shown.
    struct Way {
        ELocationType to{};
        std::vector<std::string> things; // names of objects in `land` or beside it
        FIELDS(Way, to, things)
    };
    void ShowLand(ELocationType place);
    void Copy(const Model& model, const Transform& whole, const Vector3& at);

    Ref<SceneObject> train, land;
    Ref<Transform> eye;
    std::vector<Way> ways;
    Vector3 cab;                       // where the driver stands
    float speed = 0;                   // metres per second
    float from = 0, to = 0;            // where land appears and disappears, in metres along z
    float firstCart = 0, lastCart = 0; // how far the camera can move, in metres along z
};
