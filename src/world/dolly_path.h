// The track of a location, and the carts that stand on it.
#pragma once

#include "engine/scene/scene_object.h"
#include "model/records/position_units.h"

/// A line through points, in the object's own space. It is straight between two points, but a cart on it turns as if
/// along a curve. Native positions count the points: 1.5 is half way between the second and the third.
class DollyPath final : public Component {
public:
    struct Waypoint {
        Vector3 position, tangent;
        float roll = 0; // degrees
        FIELDS(Waypoint, position, tangent, roll)
    };

    const std::vector<Waypoint>& Waypoints() const { return waypoints_; }
    void Waypoints(std::vector<Waypoint> waypoints);

    int MaxPos() const { return waypoints_.size() < 2 ? 0 : static_cast<int>(waypoints_.size()) - (looped_ ? 0 : 1); }
    float PathLength() const;

    /// Keeps a position on the path: it wraps around on a looped path, and stops at the ends of any other.
    float StandardizePos(float pos) const;
    float StandardizeUnit(float pos, PositionUnits units) const;
    float ToNativePathUnits(float pos, PositionUnits units) const;
    float FromPathNativeUnits(float pos, PositionUnits units) const;

    // These take native positions and return places in the world.
    Vector3 EvaluatePosition(float pos) const;
    Vector3 EvaluateTangent(float pos) const;
    Quaternion EvaluateOrientation(float pos) const;
    Vector3 EvaluatePositionAtUnit(float pos, PositionUnits units) const {
        return EvaluatePosition(ToNativePathUnits(pos, units));
    }
    Quaternion EvaluateOrientationAtUnit(float pos, PositionUnits units) const {
        return EvaluateOrientation(ToNativePathUnits(pos, units));
    }

    DERIVED_FIELDS(DollyPath, Component, looped_, resolution_, waypoints_)

protected:
    void OnRead() override { posToDistance_.clear(); }

private:
    /// The two points on either side of a position, and how far it is from the first.
    struct Between {
        const Waypoint *a, *b;
        float t;
    };
    Between Find(float pos) const;
    /// Fills the tables below, unless they are filled already.
    void Sample() const;
    float StandardizeDistance(float distance) const;

    std::vector<Waypoint> waypoints_;
    bool looped_ = false;
    int resolution_ = 20;                                      // samples between two points
    mutable std::vector<float> posToDistance_, distanceToPos_; // in equal steps
};

/// A carriage that follows a cart.
class DollyCartTail final : public Component {
public:
    PositionUnits positionUnits = PositionUnits::Normalized;
    float distance = 0; // behind the cart
    DERIVED_FIELDS(DollyCartTail, Component, positionUnits, distance)
};

class DollyCart final : public Component {
public:
    /// If the path is null, deactivates the cart and its tails.
    void Path(Ref<DollyPath> path);
    float Position() const { return position_; }
    void Position(float position);
    /// Does nothing if the cart has this tail already.
    void AddTail(DollyCartTail& tail);

    DERIVED_FIELDS(DollyCart, Component, positionUnits_, path_, position_)

protected:
    void OnLinked() override { Position(position_); }

private:
    void Place();

    PositionUnits positionUnits_ = PositionUnits::Normalized;
    Ref<DollyPath> path_;
    float position_ = 0;
    std::vector<Ref<DollyCartTail>> tails_;
};

/// Marks a place on a path, such as where the train stands in a location.
class DollyCartPoint final : public Component {
public:
    float Position() const { return position_; }
    PositionUnits PositionUnit() const { return positionUnits_; }
    DERIVED_FIELDS(DollyCartPoint, Component, positionUnits_, (path_, Near()), position_)

private:
    PositionUnits positionUnits_ = PositionUnits::Normalized;
    Ref<DollyPath> path_;
    float position_ = 0;
};
