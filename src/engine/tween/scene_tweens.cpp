/*
 * Builds tweens for transforms and starts them in the engine's shared Tweens, with the transform
 * as the target. The moves along one axis pass a getter and a setter. The punch and the shakes
 * pass a `begin` function, which records the starting value and returns the step that turns a part
 * of the time, 0 to 1, into a new value.
 */
#include "engine/tween/scene_tweens.h"

#include "engine/engine.h"

#include <random>

Tweens& TweensOf(const Component& component) { return component.GetEngine().tweens; }
Sequence SequenceOf(const Component& component) { return TweensOf(component).Sequence(component); }

Tween LocalMoveYTo(Transform& transform, float y, float seconds) {
    return ComponentTween(
        transform, [&transform] { return transform.LocalPosition().y; },
        [&transform](float value) {
            // Reads the position again at each step, so that changes to x and z by others are
            // kept.
            Vector3 position = transform.LocalPosition();
            transform.LocalPosition({position.x, value, position.z});
        },
        y, seconds);
}

Tween ScaleYTo(Transform& transform, float y, float seconds) {
    return ComponentTween(
        transform, [&transform] { return transform.LocalScale().y; },
        [&transform](float value) {
            Vector3 scale = transform.LocalScale();
            transform.LocalScale({scale.x, value, scale.z});
        },
        y, seconds);
}

Tween PunchScale(Transform& transform, const Vector3& by, float seconds, int vibrato, float elasticity) {
    // Counts half waves, at least one: a vibrato of 10 for 0.5 seconds gives 5.
    float swings = std::max(1.f, std::round(static_cast<float>(vibrato) * seconds));
    auto begin = [=, &transform]() -> Tweens::Step {
        return [=, &transform, start = transform.LocalScale()](float part) {
            // The sine gives the direction and `1 - part` the fading. With 5 swings, part 0.1
            // gives 0.9 of `by`, and part 0.3 gives -0.7, which is then multiplied by the
            // elasticity.
            float swing = part == 1 ? 0 : std::sin(part * Pi * swings) * (1 - part);
            transform.LocalScale(start + by * (swing < 0 ? swing * elasticity : swing));
        };
    };
    return TweensOf(transform).Start(transform, seconds, begin);
}

namespace {

/// Returns the position after each swing of a shake. It is zero at the start and at the end.
std::vector<Vector3> Swings(const Transform& transform, float seconds, float strength, int vibrato, float randomness) {
    // The seed depends only on the object's id and the frame, so the same object gets the same
    // random numbers within one frame.
    std::minstd_rand generator(
        static_cast<unsigned>(transform.InstanceId() * 7919 + transform.GetEngine().clock.FrameCount()));
    auto random = [&] { return std::uniform_real_distribution<float>(-1, 1)(generator); };
    // The last component is at least 0.1, so the vector to normalize never has zero length.
    auto direction = [&] { return Vector3{random(), random(), random() + 1.1f}.Normalized(); };

    // At least 2, so that one swing lies between the two zeros at the ends.
    int count = std::max(2, RoundToInt(static_cast<float>(vibrato) * seconds));
    std::vector<Vector3> swings(count + 1);
    Vector3 to = direction();
    for (int i = 1; i < count; i++) {
        // The length falls evenly: strength 10 with a count of 5 gives 8, 6, 4 and 2, and the last
        // entry stays 0.
        swings[i] = to * (strength * (1 - static_cast<float>(i) / static_cast<float>(count)));
        to = Quaternion::AngleAxis(random() * randomness, direction()) * -to;
    }
    return swings;
}

Vector3 At(const std::vector<Vector3>& swings, float part) {
    float at = Clamp01(part) * static_cast<float>(swings.size() - 1);
    // Leaves room for the entry after it, even at part 1. With 6 entries, part 0.5 gives 2.5,
    // halfway between entries 2 and 3.
    size_t last = std::min(static_cast<size_t>(at), swings.size() - 2);
    return Lerp(swings[last], swings[last + 1], at - static_cast<float>(last));
}

} // namespace

Tween ShakePosition(Transform& transform, float seconds, float strength, int vibrato, float randomness) {
    auto begin = [=, &transform]() -> Tweens::Step {
        return [&transform, start = transform.LocalPosition(),
                swings = Swings(transform, seconds, strength, vibrato, randomness)](float part) {
            // Writes the whole position, measured from the start, so other changes to it during
            // the shake are overwritten.
            transform.LocalPosition(part == 1 ? start : start + At(swings, part));
        };
    };
    return TweensOf(transform).Start(transform, seconds, begin);
}

Tween ShakeRotation(Transform& transform, float seconds, float degrees, int vibrato, float randomness) {
    auto begin = [=, &transform]() -> Tweens::Step {
        return [&transform, start = transform.LocalRotation(),
                swings = Swings(transform, seconds, degrees, vibrato, randomness)](float part) {
            // The swing is used as Euler angles and turns the starting rotation about its own
            // axes. The last step sets exactly the starting rotation.
            transform.LocalRotation(part == 1 ? start : start * Quaternion::Euler(At(swings, part)));
        };
    };
    return TweensOf(transform).Start(transform, seconds, begin);
}
