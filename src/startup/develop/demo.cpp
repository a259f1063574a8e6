// The parts of the scene "Demo": a character walks through a door that opens by itself.

#include "engine/canvas/controls.h"
#include "engine/canvas/graphics.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/physics/character_controller.h"
#include "engine/tween/scene_tweens.h"

namespace {

// Walks along the corners of a navigation path in fixed steps. An incomplete path is walked to its
// end and then calculated anew from there, while a complete one is walked just once.
struct DemoWalker final : Component, IFixedHook {
    Ref<Transform> target;
    float speed = 2;

    void Fixed() override {
        // There are no corners before the first step, so this also leads to the first calculation.
        if (next_ >= path_.corners.size() &&
            path_.status != NavMeshPathStatus::Complete) { // again, as a closed door may have opened
            // Starts again at the first corner, since the old index says nothing about the new
            // path.
            next_ = 0;
            GetEngine().navigation.CalculatePath(GetTransform().Position(), target->Position(), path_);
        }
        Vector3 way;
        while (next_ < path_.corners.size()) {
            way = path_.corners[next_] - GetTransform().Position();
            // Height is left out, or a corner above or below the character's own position might
            // never count as reached.
            way.y = 0;
            // A corner within 0.1 counts as reached. The loop can pass several of them in one
            // step, so no step is lost on corners that lie close together.
            if (way.Magnitude() > 0.1f) break;
            next_++;
        }
        // Normalizing makes the speed the same at any distance from the corner. After the last
        // corner, the character stands still.
        Vector3 step = next_ < path_.corners.size() ? way.Normalized() * speed : Vector3();
        // The constant pull of 2 downwards applies even when there is nowhere to walk, and keeps
        // the character on the ground.
        GetObject().Get<CharacterController>()->Move((step - Vector3::Up() * 2) * Clock::FixedDeltaTime());
    }

    DERIVED_FIELDS(DemoWalker, Component, target, speed)

    NavMeshPath path_;
    size_t next_ = 0;
};
REGISTER_COMPONENT(DemoWalker)

struct DemoDoor final : Component {
    // The angle is in degrees. `seconds` is how long the turn takes and `after` is the wait before
    // it begins.
    float angle = 90, seconds = 1, after = 1;
    DERIVED_FIELDS(DemoDoor, Component, angle, seconds, after)

    void OnStarted() override { LocalRotateTo(GetTransform(), Quaternion::Euler(0, angle, 0), seconds).Delay(after); }
};
REGISTER_COMPONENT(DemoDoor)

struct DemoCounter final : Component {
    Ref<Button> button;
    Ref<Text> text;
    DERIVED_FIELDS(DemoCounter, Component, (button, Near()), (text, Near()))

    void OnStarted() override {
        // The counter is raised before it is shown, so the first press reads "Pressed 1".
        press_ = button->onClick.Add([this] { text->Value(Format("Pressed {0}", ++count_)); });
    }

    int count_ = 0;
    Subscription press_;
};
REGISTER_COMPONENT(DemoCounter)

} // namespace
