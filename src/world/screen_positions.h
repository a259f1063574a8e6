// The positions of things in the world on the screen.
#pragma once

#include "engine/container/service.h"
#include "engine/math/geometry.h"
#include "model/records/keys.h"

struct ILinkable;
class RectTransform;

struct ScreenPositionResult {
    Vector2 Value; // in the marker layer's own space
    bool IsTargetFront = true;
};

struct IMarkerService : Interface {
    /// If the target is outside the visible area, returns a point at the edge of that area.
    virtual ScreenPositionResult GetMarkerScreenPositionClampByEllipse(const Vector3& worldPosition) = 0;
    virtual ScreenPositionResult GetMarkerScreenPositionWithoutClamp(const Vector3& worldPosition) = 0;
    virtual bool MarkerInFocus(const Vector3& markerPosition) = 0;
};

/// The layer that markers are drawn on.
struct IMarkerView : Interface {
    virtual ::RectTransform& LayerRect() const = 0;
    virtual Vector2 CenterPosition() const = 0;
    virtual Ellipse VisibilityEllipse() const = 0;
    virtual Ellipse HideOutEllipse() const = 0;
    /// Areas of the screen with text, which markers must avoid.
    virtual const std::vector<Rect>& Texts() = 0;
};

struct IMarkerViewController : Interface {
    /// Throws if the type is unknown.
    virtual ILinkable& CreateMarker(EMarkerType type) = 0;
};

struct IPlayerCameraHolder;

class MarkerService final : public Implements<IMarkerService> {
public:
    MarkerService(IPlayerCameraHolder& camera, IMarkerView& view) : camera_(camera), view_(view) {}

    ScreenPositionResult GetMarkerScreenPositionClampByEllipse(const Vector3& worldPosition) override;
    ScreenPositionResult GetMarkerScreenPositionWithoutClamp(const Vector3& worldPosition) override;
    bool MarkerInFocus(const Vector3& markerPosition) override {
        return view_.VisibilityEllipse().Contains({markerPosition.x, markerPosition.y});
    }

private:
    struct Projected {
        Vector2 point;
        Vector3 way; // unit vector: right, up and forward of the camera
    };
    /// None if there is no camera or no layer.
    std::optional<Projected> Project(const Vector3& worldPosition) const;

    IPlayerCameraHolder& camera_;
    IMarkerView& view_;
};
