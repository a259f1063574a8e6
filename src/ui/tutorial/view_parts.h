// Finds parts of views by name, so that the tutorial does not depend on the view classes.
#pragma once

#include "engine/scene/scenes.h"

struct IUiFilter;

/// "InteractView.ButtonJump" returns the object behind that field, even if it is hidden. "InteractView" returns the
/// view's own object. Null if there is no such view.
SceneObject* FindViewPart(const Scenes& scenes, std::string_view path);

/// The instance IDs of an object and of everything below it, as the touch filter needs them.
std::vector<int64_t> IdsOf(const SceneObject& object);

/// Allows what no lesson may block: the pause button, and for players with a keyboard also moving.
void AllowAtAnyTime(const Scenes& scenes, IUiFilter& filter);

/// Hides the button that uses the object in focus, because it cannot be touched now. The returned function shows it
/// again.
std::function<void()> HideUseButton(const Scenes& scenes);
