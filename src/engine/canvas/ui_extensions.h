// Shortcuts for elements of a canvas.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/tween/scene_tweens.h"

inline void SetAlpha(Graphic& graphic, float alpha) { graphic.Color(graphic.Color().WithAlpha(alpha)); }

/// Uses the corner of the rectangle as the anchored position.
inline void SetPositionAndSizeToRect(RectTransform& rectTransform, const Rect& rect) {
    rectTransform.AnchoredPosition({rect.x, rect.y});
    rectTransform.SizeDelta({rect.width, rect.height});
}

/// The centre in the world.
inline Vector3 GetRectCenterPosition(const RectTransform& rectTransform) {
    Vector2 center = rectTransform.Rect().Center();
    return rectTransform.GetTransform().TransformPoint({center.x, center.y, 0});
}

inline Tween DoText(Text& text, std::string endValue, float duration) {
    return TextTo(text, std::move(endValue), duration);
}
/// Animates the size that a text shrinks from if it does not fit.
inline Tween DOFontSizeMax(Text& text, float endValue, float duration) { return FontSizeTo(text, endValue, duration); }
