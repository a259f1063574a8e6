#pragma once

#include "building/placement_aim.h"
#include "engine/container/service.h"
#include "engine/math/math.h"
#include "engine/scene/ref.h"
#include "model/records/constructions_map.h"
#include "model/records/keys.h"
#include "model/signals/service_proxy.h"

class BuildingTriggerView;
class Collider;
class GameContext;
class GameEntity;
struct IConstructionsBase;
struct IConstructionsService;
struct IFurnitureFactory;
struct IObjectLocalizer;
struct IRayCastProvider;
class Model;
class SceneObject;
class SignalContext;
class Transform;
struct ConstructionSettingVo;
struct Material;

/// The translucent copy that shows where a construction would stand.
struct IConstructionPreviewService : Interface {
    virtual bool IsValidPlacement() const = 0;
    /// A text for the player. Empty if the thing can stand there.
    virtual std::string_view WhyNot() const = 0;
    /// Whether the player looks at the piece that they have just placed. This is not an error.
    virtual bool IsDone() const = 0;
    /// Whether the player has looked elsewhere since placing the last piece.
    virtual bool HasLookedOn() const = 0;
    /// Null if nothing can be built there.
    virtual GameEntity* ContainerEntity() const = 0;
    virtual ConstructionPlace Place() const = 0;
    virtual Quaternion Rotation() const = 0;
    /// Call this in every frame. When the type changes, the copy starts with the given rotation.
    virtual void Show(EObjectType type, const Quaternion& objectRotation,
                      std::optional<Uid> ignoreAttachedObjectUid) = 0;
    /// Sets whether the floor is a roof. Roofs go onto walls without a roof, other floors to the player's own storey,
    /// unless they look up.
    virtual void IsRoof(bool isRoof) = 0;
    /// If the player lacks material, the copy looks as if the place were blocked.
    virtual void LacksMaterial(bool lacks) = 0;
    virtual void RotateLeft() = 0;
    virtual void RotateRight() = 0;
    /// Marks the place as taken. A second piece has to wait until the place has been checked again.
    virtual void Occupy() = 0;
    virtual void Hide() = 0;
};

class PreviewObject {
public:
    explicit PreviewObject(SceneObject& object);

    Transform* GetTransform() const;
    const Collider* InTheWay() const;
    bool HasPlayer() const;
    bool IsOnRails() const;
    bool IsDoor() const { return isDoor_; }
    /// Whether the collider marks the space that this construction needs.
    bool IsRoom(const Collider& collider) const;
    /// Starts to record the objects that overlap it.
    void Initialize();
    void Dispose();
    void SetMaterial(const Material& material);
    void Show(bool show);
    /// Shows the copy higher than the construction will stand.
    void Lift(float height);

private:
    Ref<SceneObject> object_;
    Ref<BuildingTriggerView> trigger_;
    std::vector<Ref<Model>> models_;
    float lifted_ = 0;
    bool isCounting_ = false, isDoor_ = false;
};

struct IConstructionPreviewFactory : Interface {
    /// Always returns the same copy for a type.
    virtual PreviewObject& Create(EObjectType type) = 0;
};

class ConstructionPreviewService final : public Implements<IConstructionPreviewService> {
public:
    bool IsValidPlacement() const override { return preview_ && state_ == EState::CanStand; }
    std::string_view WhyNot() const override;
    bool IsDone() const override { return state_ == EState::Done; }
    bool HasLookedOn() const override;
    GameEntity* ContainerEntity() const override;
    ConstructionPlace Place() const override { return place_; }
    Quaternion Rotation() const override { return rotation_; }
    void Show(EObjectType type, const Quaternion& objectRotation, std::optional<Uid> ignoreAttachedObjectUid) override;
    void IsRoof(bool isRoof) override { piece_.isRoof = isRoof; }
    void LacksMaterial(bool lacks) override { lacksMaterial_ = lacks; }
    void RotateLeft() override { Rotate(false); }
    void RotateRight() override { Rotate(true); }
    void Occupy() override;
    void Hide() override;

private:
    enum class EState {
        CanStand,
        Blocked,
        Done, // the player looks at the piece that they have just placed
    };

    void Rotate(bool toRight);
    /// The line of sight from the player's eyes, wherever the camera is.
    std::optional<Ray> OwnLook() const;
    /// The line of sight through the middle of the screen.
    std::optional<Ray> Look() const;
    /// Returns where the construction would stand for that point of the container's grid, and sets the reason if it
    /// cannot.
    Vector3 Fit(GameEntity& container, const Vector3& point);
    /// Sets the state. The reason is empty if the piece can stand there.
    void Judge(std::string whyNot);
    /// Returns why the construction cannot stand there although the grid has room. Empty if it can.
    std::string WhatStopsIt(const GameEntity& container) const;
    /// Returns something that would block a door there, or null.
    const Collider* ThingAtDoor(const Transform& grid) const;
    /// Whether the furniture would block an existing door.
    bool BlocksDoor() const;
    /// Returns "The chest", or "Something" if the thing has no name.
    std::string NameOf(const GameEntity* thing) const;
    /// Shows whether the construction can stand there.
    void Paint();
    /// Returns how high the copy must be lifted to be visible above things such as a platform.
    float Covered(const Vector3& place, float eyes) const;

    GameContext& game_ = Need();
    IConstructionsBase& constructions_ = Need();
    IConstructionsService& service_ = Need();
    IConstructionPreviewFactory& previews_ = Need();
    IRayCastProvider* rays_ = Need();
    IObjectLocalizer* texts_ = Need();

    PieceInHand piece_;
    PlacementAim aim_{piece_};
    EState state_ = EState::CanStand;
    std::string whyNot_; // a text for the player, if it is blocked
    Uid container_;
    ConstructionPlace place_;
    std::optional<Ray> look_; // the line of sight when the last piece was placed
    Quaternion rotation_;
    PreviewObject* preview_ = nullptr;
    bool lacksMaterial_ = false;
};

struct DoPlacementResponse {
    EObjectType ObjectType{};
    int PlaceX = 0, PlaceY = 0, PlaceZ = 0;
    bool Success = false;

    static DoPlacementResponse Fail() { return {}; }
    FIELDS(DoPlacementResponse, ObjectType, PlaceX, PlaceY, PlaceZ, Success)
};

struct IPlacementService : Interface {
    /// `None` while no new construction is being placed.
    virtual EObjectType PlacementObject() const = 0;
    /// The construction that is being moved.
    virtual std::optional<Uid> ChangePlaceObjectUid() const = 0;
    virtual bool CanPlace() const = 0;
    virtual void BeginPlacementItem(EObjectType objectType) = 0;
    /// Hides the construction until it stands in its new place.
    virtual void BeginPlacementItemById(Uid changePlaceObjectUid) = 0;
    virtual DoPlacementResponse DoPlacement() = 0;
    virtual void EndPlacement() = 0;
};

class PlacementService final : public Implements<IPlacementService> {
public:
    EObjectType PlacementObject() const override { return placementObject_; }
    std::optional<Uid> ChangePlaceObjectUid() const override { return changePlaceObjectUid_; }
    bool CanPlace() const override { return preview_.IsValidPlacement(); }
    void BeginPlacementItem(EObjectType objectType) override;
    void BeginPlacementItemById(Uid changePlaceObjectUid) override;
    DoPlacementResponse DoPlacement() override;
    void EndPlacement() override;

private:
    DoPlacementResponse DoPlaceNewObject();
    DoPlacementResponse DoChangePlaceOldObject(Uid uid);
    DoPlacementResponse Placed(EObjectType type);

    GameContext& game_ = Need();
    SignalContext& signal_ = Need();
    IConstructionPreviewService& preview_ = Need();
    IFurnitureFactory& furniture_ = Need();
    EObjectType placementObject_{};
    std::optional<Uid> changePlaceObjectUid_;
};

/// Tells listeners about each call.
class PlacementServiceProxy final : public ServiceProxy<IPlacementService> {
public:
    using ServiceProxy::ServiceProxy;

    EObjectType PlacementObject() const override { return service_.PlacementObject(); }
    std::optional<Uid> ChangePlaceObjectUid() const override { return service_.ChangePlaceObjectUid(); }
    bool CanPlace() const override { return service_.CanPlace(); }
    void BeginPlacementItem(EObjectType objectType) override;
    void BeginPlacementItemById(Uid changePlaceObjectUid) override;
    DoPlacementResponse DoPlacement() override;
    void EndPlacement() override;
};
