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

/// In world coordinates.
inline Vector3 GetRectCenterPosition(const RectTransform& rectTransform) {
    Vector2 center = rectTransform.Rect().Center();
    return rectTransform.GetTransform().TransformPoint({center.x, center.y, 0});
}

inline Tween DoText(Text& text, std::string endValue, float duration) {
    return TextTo(text, std::move(endValue), duration);
}
/// Animates the largest font size. A text may be smaller to fit into its rectangle.
inline Tween DOFontSizeMax(Text& text, float endValue, float duration) { return FontSizeTo(text, endValue, duration); }
