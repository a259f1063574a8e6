// Tweens of what scene objects are most often changed by. Their target is the component.
#pragma once

#include "engine/scene/transform.h"
#include "engine/tween/tween.h"

/// `Name(component, to, seconds)` for every component with this property, read by `Property()`, written by
/// `Property(value)`.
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
COMPONENT_TWEEN(RotateTo, Rotation) // the short way
COMPONENT_TWEEN(LocalRotateTo, LocalRotation)
COMPONENT_TWEEN(ScaleTo, LocalScale)
COMPONENT_TWEEN(SizeTo, SizeDelta)
COMPONENT_TWEEN(ColorTo, Color)
COMPONENT_TWEEN(FontSizeTo, FontSize)
COMPONENT_TWEEN(TextTo, Value) // sign by sign
COMPONENT_TWEEN(FadeTo, Alpha)
/// What has no alpha of its own fades by its colour.
template <std::derived_from<Component> C>
requires requires(C& c) { c.Color(c.Color()); }
Tween FadeTo(C& component, float alpha, float seconds) {
    return ComponentTween(
        component, [&component] { return component.Color().a; },
        [&component](float value) { component.Color(component.Color().WithAlpha(value)); }, alpha, seconds);
}

/// One axis; others may move the rest.
Tween LocalMoveYTo(Transform& transform, float y, float seconds);
Tween ScaleYTo(Transform& transform, float y, float seconds);

/// Swings by so much and back, `vibrato` times a second; with an elasticity of 0 never beyond its own scale.
Tween PunchScale(Transform& transform, const Vector3& by, float seconds, int vibrato = 10, float elasticity = 1);
/// Fades out, and ends where it began. Each swing leads back, off by up to `randomness` degrees.
Tween ShakePosition(Transform& transform, float seconds, float strength, int vibrato = 10, float randomness = 90);
Tween ShakeRotation(Transform& transform, float seconds, float degrees, int vibrato = 10, float randomness = 90);
