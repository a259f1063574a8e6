// Icons on the screen that stand for things in the world. Each belongs to one game entity.
#pragma once

#include "engine/scene/cached_component.h"
#include "engine/scene/scene_object.h"
#include "model/uid.h"

class MarkerContext;
class MarkerEntity;
struct MarkerInfo;

namespace MarkerExtensions {

/// Always on the screen, until somebody says otherwise.
MarkerEntity& CreateMarker(MarkerContext& context, const MarkerInfo& info, Uid owner);

} // namespace MarkerExtensions

namespace MarkerEntityExtensions {

/// What the description leaves out, the marker loses.
void UpdateComponents(MarkerEntity& marker, const MarkerInfo& info);
Vector3 GetOffset(const MarkerEntity& marker);

} // namespace MarkerEntityExtensions

/// Beside a view that wants its markers at another height.
class MarkerOffsetComponent final : public CachedComponent {
public:
    Vector3 offset;
    DERIVED_FIELDS(MarkerOffsetComponent, CachedComponent, offset)
};
