// Where things of the world are on the screen.
#pragma once

#include "engine/container/service.h"
#include "foundation/utils/geometry.h"
#include "persistence/tables/keys.h"

class ILinkable;
class RectTransform;

struct ScreenPositionResult {
    Vector2 Value; // in the marker layer's own space
    bool IsTargetFront = true;
};

class IMarkerService {
public:
    virtual ~IMarkerService() = default;
    /// On the edge of the visible part if it is outside.
    virtual ScreenPositionResult GetMarkerScreenPositionClampByEllipse(const Vector3& worldPosition) = 0;
    virtual ScreenPositionResult GetMarkerScreenPositionWithoutClamp(const Vector3& worldPosition) = 0;
    virtual bool MarkerInFocus(const Vector3& markerPosition) = 0;
};

/// The layer that markers lie on.
class IMarkerView {
public:
    virtual ~IMarkerView() = default;
    virtual ::RectTransform& LayerRect() const = 0;
    virtual Vector2 CenterPosition() const = 0;
    virtual Ellipse VisibilityEllipse() const = 0;
    virtual Ellipse HideOutEllipse() const = 0;
};

class IMarkerViewController {
public:
    virtual ~IMarkerViewController() = default;
    /// Throws for an unknown kind.
    virtual ILinkable& CreateMarker(EMarkerType type) = 0;
};
