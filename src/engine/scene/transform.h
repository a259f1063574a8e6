// The position, rotation and scale of a scene object.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"

class RectTransform;

/// Called when a transform has moved, by itself or with a parent. The next call comes only after a call of `World()`.
class MoveListener {
public:
    virtual void OnMoved() = 0;

protected:
    ~MoveListener() = default;

private:
    friend class Transform;
    MoveListener* next_ = nullptr;
};

class Transform final : public Component {
public:
    Vector3 LocalPosition() const { return position_; }
    void LocalPosition(const Vector3& position);
    Quaternion LocalRotation() const { return rotation_; }
    void LocalRotation(const Quaternion& rotation);
    Vector3 LocalScale() const { return scale_; }
    void LocalScale(const Vector3& scale);
    Vector3 LocalEulerAngles() const { return rotation_.EulerAngles(); }
    void LocalEulerAngles(const Vector3& degrees) { LocalRotation(Quaternion::Euler(degrees)); }

    /// The position in the world.
    Vector3 Position() const { return World().Position(); }
    void Position(const Vector3& position);
    Quaternion Rotation() const;
    void Rotation(const Quaternion& rotation);
    Vector3 LossyScale() const;
    Vector3 EulerAngles() const { return Rotation().EulerAngles(); }
    void EulerAngles(const Vector3& degrees) { Rotation(Quaternion::Euler(degrees)); }
    void Place(const Vector3& position, const Quaternion& rotation);

    Vector3 Right() const { return Rotation() * Vector3::Right(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    void LookAt(const Vector3& point) { Rotation(Quaternion::LookRotation(point - Position())); }

    /// Returns the matrix from local to world coordinates.
    const Matrix34& World() const;
    Vector3 TransformPoint(const Vector3& p) const { return World().Point(p); }
    Vector3 InverseTransformPoint(const Vector3& p) const { return World().Inverse().Point(p); }
    Vector3 TransformDirection(const Vector3& d) const { return Rotation() * d; }
    Vector3 InverseTransformDirection(const Vector3& d) const { return Rotation().Inverse() * d; }

    ::Transform* Parent() const;
    /// Sets the parent. Keeps the position in the world or, if `worldPositionStays` is false, relative to the parent.
    void Parent(::Transform* parent, bool worldPositionStays = true);

    /// Returns the rectangle on a canvas, or null if the object is not on a canvas.
    RectTransform* Rectangle() const { return rectangle_; }

    /// Changes whenever the transform has moved since the last call of `World()`, by itself or with a parent. Setting
    /// the same position again does not count.
    uint32_t Version() const { return version_; }
    /// For code that follows many transforms and wants to check only those that have moved. The listener is also called
    /// when the object changes its layer.
    void Listen(MoveListener& listener);
    void Forget(MoveListener& listener);

private:
    friend class SceneObject;
    friend class Scenes;
    friend class ::RectTransform;
    void Moved();
    void Tell() const;

    Vector3 position_, scale_ = Vector3::One();
    Quaternion rotation_;
    mutable Matrix34 world_;
    mutable bool stale_ = false;
    uint32_t version_ = 0;
    MoveListener* listeners_ = nullptr;
    RectTransform* rectangle_ = nullptr;
};

extern template const TypeInfo& TypeOf<Ref<Transform>>();
