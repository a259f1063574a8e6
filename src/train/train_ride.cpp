/*
 * Builds a still copy of the train from the models in the scene and lets the land slide past it.
 * `Show` picks the land, throws away the earlier copy and sorts the active models into driver,
 * carts and the rest, which is left out. Afterwards `Frame` moves the land and `MoveEye` the
 * camera.
 */
#include "train/train_ride.h"

#include "engine/engine.h"
#include "engine/physics/collider.h"
#include "engine/render/model.h"

REGISTER_COMPONENT(TrainRide)

static bool IsPartOf(const Model& model, const Transform& whole) {
    for (const SceneObject* object = &model.GetObject(); object; object = object->Parent())
        if (object == &whole.GetObject()) return true;
    return false;
}

static bool StandsOnDeck(const Model& model, const Transform& cart) {
    const SceneObject* deck = cart.GetObject().Find("Deck");
    if (!deck) return false;
    auto& boards = *deck->Get<BoxCollider>();
    // Measured from the middle of the box. With a size of 4 by 1 by 10, a model counts if x is
    // within 2, z within 5 and y above 0.5, with no upper limit.
    Vector3 place = cart.InverseTransformPoint(model.GetTransform().Position()) - boards.Center(),
            half = boards.Size() / 2;
    return std::abs(place.x) < half.x && std::abs(place.z) < half.z && place.y > half.y;
}

void TrainRide::Show(const std::vector<const Transform*>& carts, const Transform& driver, ELocationType to) {
    ShowLand(to);
    // Loops over a copy of the list, because destroying children may change the original.
    for (SceneObject* old : std::vector(train->Children())) old->Destroy();
    for (Model* model : GetEngine().scenes.FindAll<Model>()) {
        if (!model->IsActive()) continue; // leaves out hidden parts, such as a railing where a wall is
        // Tested before the carts, since a driver who stands on a deck would otherwise be copied
        // there too.
        if (IsPartOf(*model, driver)) {
            Copy(*model, driver, cab);
            continue;
        }
        for (const Transform* cart : carts)
            if (IsPartOf(*model, *cart) || StandsOnDeck(*model, *cart)) {
                // A cart 12 m from the locomotive is placed at z = -12, the locomotive itself at
                // 0.
                float behind = Distance(cart->Position(), carts.front()->Position()); // the copy has no bends
                Copy(*model, *cart, {0, 0, -behind});
                // A model that matches two carts is copied only once.
                break;
            }
    }
    GetObject().SetActive(true);
}

void TrainRide::ShowLand(ELocationType place) {
    auto has = [](const Way& way, const SceneObject& thing) {
        return std::ranges::find(way.things, thing.Name()) != way.things.end();
    };
    // If no way leads to `place`, everything that is named in some list is hidden.
    auto way = std::ranges::find(ways, place, &Way::to);
    for (const SceneObject* whole : {&GetObject(), &*land})
        for (SceneObject* thing : whole->Children())
            if (std::ranges::any_of(ways, [&](const Way& any) { return has(any, *thing); }))
                thing->SetActive(way != ways.end() && has(*way, *thing));
}

void TrainRide::Copy(const Model& model, const Transform& whole, const Vector3& at) {
    SceneObject& copy = GetEngine().scenes.Create(model.GetObject().Name(), train.Get());
    const Transform& place = model.GetTransform();
    copy.GetTransform().LocalPosition(whole.InverseTransformPoint(place.Position()) + at);
    copy.GetTransform().LocalRotation(whole.Rotation().Inverse() * place.Rotation());
    // The copy hangs directly under `train`, without the parents of the model, so it needs their
    // scale included.
    copy.GetTransform().LocalScale(place.LossyScale());
    copy.Add<Model>().LookLike(model);
}

void TrainRide::MoveEye(float drag) {
    constexpr float PerPixel = 0.04f; // metres
    Vector3 place = eye->LocalPosition();
    // Needs `lastCart` <= `firstCart`. A drag of 100 pixels moves the eye 4 m.
    place.z = std::clamp(place.z + drag * PerPixel, lastCart, firstCart);
    eye->LocalPosition(place);
}

void TrainRide::Frame() {
    // Unscaled time keeps the land moving when game time is slowed or stopped.
    float way = speed * GetEngine().clock.UnscaledDeltaTime();
    for (SceneObject* thing : land->Children()) {
        Vector3 place = thing->GetTransform().LocalPosition();
        place.z -= way;
        // Adds the whole stretch and keeps the overshoot, so gaps between things stay the same.
        // With `from` 100 and `to` -100, -100.5 becomes 99.5.
        if (place.z < to) place.z += from - to;
        thing->GetTransform().LocalPosition(place);
    }
}
