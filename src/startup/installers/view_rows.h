// Helpers for installers that bind views and windows by name.
#pragma once

#include "engine/container/named_services.h"

class SceneObject;

/// Binds a controller and its view like `BindUiView`. The view is a copy of the template "ui/<View>". Returns the
/// controller's binding.
NamedBinder BindView(Container& container, std::string_view controller, std::string_view view, SceneObject& parent);
/// "Move" binds `MoveViewController` with `MoveView`.
void BindViews(Container& container, std::initializer_list<std::string_view> names, SceneObject& parent);
/// Binds the views and controllers that use `REGISTER_UI`.
void BindRegisteredViews(Container& container, SceneObject& parent);
void BindRegisteredWindows(Container& container);
/// Throws if any code opens or closes a window that does not exist.
void ExpectWindowsAskedFor();
