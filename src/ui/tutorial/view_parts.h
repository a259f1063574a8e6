// Finds what the tutorial speaks of on the screen, without knowing the views.
#pragma once

#include "engine/scene/scenes.h"

class IUiFilter;

/// "InteractView.ButtonJump" is the object behind that field of the view, whether it is shown or not; "InteractView"
/// the view itself. None if there is no such view in the match.
SceneObject* FindViewPart(const Scenes& scenes, std::string_view path);

/// The numbers of an object and of all below it, as the touch filter wants them.
std::vector<int64_t> IdsOf(const SceneObject& object);

/// A pause is always to be had. At a desk the player also walks on: a key that is explained darkens nothing.
void AllowAtAnyTime(const Scenes& scenes, IUiFilter& filter);

/// What cannot be touched is not offered: the button for what lies before the player is there again when this ends.
std::function<void()> HideUseButton(const Scenes& scenes);
