// Curves that speed a change up and slow it down. They convert the part of the time, 0 to 1, to the part of the way.
#pragma once

using EaseFunction = float (*)(float);

namespace Ease {

inline float Linear(float t) { return t; }
inline float InCubic(float t) { return t * t * t; }
/// Moves back a little first.
inline float InBack(float t, float overshoot) { return t * t * ((overshoot + 1) * t - overshoot); }
inline float InBack(float t) { return InBack(t, 1.70158f); }
/// Goes too far, then settles. To change the overshoot: `[](float t) { return Ease::OutBack(t, 0.5f); }`.
inline float OutBack(float t, float overshoot) { return 1 - InBack(1 - t, overshoot); }
inline float OutBack(float t) { return OutBack(t, 1.70158f); }

} // namespace Ease
