// Markers: icons on the screen for things in the world. Each belongs to one game entity.
#pragma once

#include "engine/scene/cached_component.h"
#include "engine/scene/scene_object.h"
#include "model/uid.h"

class MarkerContext;
class MarkerEntity;
struct MarkerInfo;

namespace MarkerExtensions {

/// Creates a marker that is always on the screen. To change that, set its `VisibilityType`.
MarkerEntity& CreateMarker(MarkerContext& context, const MarkerInfo& info, Uid owner);

} // namespace MarkerExtensions

namespace MarkerEntityExtensions {

/// Also removes the components that `info` leaves out.
void UpdateComponents(MarkerEntity& marker, const MarkerInfo& info);
Vector3 GetOffset(const MarkerEntity& marker);

} // namespace MarkerEntityExtensions

/// Put it beside a view to move that view's markers.
class MarkerOffsetComponent final : public CachedComponent {
public:
    Vector3 offset;
    DERIVED_FIELDS(MarkerOffsetComponent, CachedComponent, offset)
};
