// Tweens for the usual properties of scene objects. The component is the target.
#pragma once

#include "engine/scene/transform.h"
#include "engine/tween/tween.h"

/// Defines `Name(component, to, seconds)` for every component with this property, which is read by `Property()` and
/// written by `Property(value)`.
#define COMPONENT_TWEEN(Name, Property)                                                                                \
    template <std::derived_from<Component> C>                                                                          \
    requires requires(C & c) { c.Property(c.Property()); }                                                             \
    Tween Name(C& component, std::decay_t<decltype(component.Property())> to, float seconds) {                         \
        return ComponentTween(                                                                                         \
            component, [&component] { return component.Property(); },                                                  \
            [&component](const auto& value) { component.Property(value); }, std::move(to), seconds);                   \
    }

Tweens& TweensOf(const Component& component);
Sequence SequenceOf(const Component& component);

template <class Get, class Set, class T>
Tween ComponentTween(Component& component, Get get, Set set, T to, float seconds) {
    return TweensOf(component).To(component, get, set, std::move(to), seconds);
}

COMPONENT_TWEEN(MoveTo, Position)
COMPONENT_TWEEN(LocalMoveTo, LocalPosition)
COMPONENT_TWEEN(AnchoredMoveTo, AnchoredPosition)
COMPONENT_TWEEN(RotateTo, Rotation) // the shorter way around
COMPONENT_TWEEN(LocalRotateTo, LocalRotation)
COMPONENT_TWEEN(ScaleTo, LocalScale)
COMPONENT_TWEEN(SizeTo, SizeDelta)
COMPONENT_TWEEN(ColorTo, Color)
COMPONENT_TWEEN(FontSizeTo, FontSize)
COMPONENT_TWEEN(TextTo, Value) // character by character
COMPONENT_TWEEN(FadeTo, Alpha)
/// A component without an alpha fades by its colour.
template <std::derived_from<Component> C>
requires requires(C& c) { c.Color(c.Color()); }
Tween FadeTo(C& component, float alpha, float seconds) {
    return ComponentTween(
        component, [&component] { return component.Color().a; },
        [&component](float value) { component.Color(component.Color().WithAlpha(value)); }, alpha, seconds);
}

/// Moves along one axis, so that another tween can use the others.
Tween LocalMoveYTo(Transform& transform, float y, float seconds);
Tween ScaleYTo(Transform& transform, float y, float seconds);

/// Swings the scale by this much and back, `vibrato` times per second. `elasticity` is how far it swings to the other
/// side: 0 not at all, 1 equally far.
Tween PunchScale(Transform& transform, const Vector3& by, float seconds, int vibrato = 10, float elasticity = 1);
/// The shaking gets weaker, and ends where it began. Each swing goes back, turned by up to `randomness` degrees.
Tween ShakePosition(Transform& transform, float seconds, float strength, int vibrato = 10, float randomness = 90);
Tween ShakeRotation(Transform& transform, float seconds, float degrees, int vibrato = 10, float randomness = 90);
