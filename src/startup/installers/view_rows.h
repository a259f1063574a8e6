// Pieces of UI that installers call by their names.
#pragma once

#include "engine/container/named_services.h"

class SceneObject;

/// A controller and its view, as `BindUiView` does it: the view is a copy of the template "ui/<View>". Returns the
/// controller's row.
NamedBinder BindView(Container& container, std::string_view controller, std::string_view view, SceneObject& parent);
/// "Move" is `MoveViewController` with `MoveView`.
void BindViews(Container& container, std::initializer_list<std::string_view> names, SceneObject& parent);
/// All of `REGISTER_UI`.
void BindRegisteredViews(Container& container, SceneObject& parent);
void BindRegisteredWindows(Container& container);
/// Throws if somebody opens or closes one that is not there.
void ExpectWindowsAskedFor();
