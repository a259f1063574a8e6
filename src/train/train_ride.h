// What the player sees of a trip.
#pragma once

#include "engine/math/math.h"
#include "engine/scene/component.h"
#include "model/records/keys.h"

class Model;

/// The player's train with all that stands on it, seen from beside the track. It stands; the land passes by.
class TrainRide final : public Component, public IFrameHook {
public:
    /// As its carts look now, the locomotive first, and with its driver in the cab, wherever he stood. The land is what
    /// lies before the place where it goes.
    void Show(const std::vector<const Transform*>& carts, const Transform& driver, ELocationType to);
    /// Along the train, by so many pixels.
    void MoveEye(float drag);
    void Frame() override;
    DERIVED_FIELDS(TrainRide, Component, (train, Required()), (land, Required()), (eye, Required()), ways, cab, speed,
                   from, to, firstCart, lastCart)

private:
    /// What is seen on the way to a place. Whatever no way names is seen on all of them.
    struct Way {
        ELocationType to{};
        std::vector<std::string> things; // names of objects on and below `land`, and beside it
        FIELDS(Way, to, things)
    };
    void ShowLand(ELocationType place);
    void Copy(const Model& model, const Transform& whole, const Vector3& at);

    Ref<SceneObject> train, land;
    Ref<Transform> eye;
    std::vector<Way> ways;
    Vector3 cab;                       // where the driver stands
    float speed = 0;                   // metres a second
    float from = 0, to = 0;            // what passes comes up there and goes there, metres along z
    float firstCart = 0, lastCart = 0; // what the eye may stand beside, there too
};
