// Where a scene object is.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"

class RectTransform;

/// Is told that a transform has moved, by itself or with a parent: once, until somebody looks at its `World()` again.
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

    /// In the world.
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

    /// From its own space to the world and back.
    const Matrix34& World() const;
    Vector3 TransformPoint(const Vector3& p) const { return World().Point(p); }
    Vector3 InverseTransformPoint(const Vector3& p) const { return World().Inverse().Point(p); }
    Vector3 TransformDirection(const Vector3& d) const { return Rotation() * d; }
    Vector3 InverseTransformDirection(const Vector3& d) const { return Rotation().Inverse() * d; }

    ::Transform* Parent() const;
    /// Keeps its place in the world, or its place in the parent's space.
    void Parent(::Transform* parent, bool worldPositionStays = true);

    /// What keeps it in its place on a canvas; none elsewhere.
    RectTransform* Rectangle() const { return rectangle_; }

    /// Another number whenever it has moved since the last look at `World()`, whoever moved it or a parent. Who is put
    /// where he stands has not moved.
    uint32_t Version() const { return version_; }
    /// Who follows many needs to look only at those that have moved. It also hears when the object is on another layer.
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
