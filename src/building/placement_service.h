// Placing and moving constructions.
#pragma once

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
    /// Whether the player looks at the piece that they have just placed, which is no mistake.
    virtual bool IsDone() const = 0;
    /// Whether the player has looked elsewhere since placing the last piece. If not, the copy may have moved by itself.
    virtual bool HasLookedOn() const = 0;
    /// Null if nothing can be built there.
    virtual GameEntity* ContainerEntity() const = 0;
    virtual ConstructionPlace Place() const = 0;
    virtual Quaternion Rotation() const = 0;
    /// Call this in every frame. When the type changes, the copy starts with the given rotation.
    virtual void Show(EObjectType type, const Quaternion& objectRotation,
                      std::optional<Uid> ignoreAttachedObjectUid) = 0;
    /// A roof goes to walls without one. Any other floor goes to the player's own storey, unless they look up.
    virtual void IsRoof(bool isRoof) = 0;
    /// If the player lacks material, the copy looks as if the place were blocked.
    virtual void LacksMaterial(bool lacks) = 0;
    virtual void RotateLeft() = 0;
    virtual void RotateRight() = 0;
    /// Marks the place as taken. A second piece has to wait until the place has been checked again.
    virtual void Occupy() = 0;
    virtual void Hide() = 0;
};

/// The translucent copy.
class PreviewObject {
public:
    explicit PreviewObject(SceneObject& object);

    Transform* GetTransform() const;
    /// Null if there is room.
    const Collider* InTheWay() const;
    bool HasPlayer() const;
    bool IsOnRails() const;
    bool IsDoor() const { return isDoor_; }
    /// Whether the collider marks the space that this construction needs.
    bool IsRoom(const Collider& collider) const;
    /// Starts to track what it touches.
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
    /// Returns the same copy each time for a type.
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
    void IsRoof(bool isRoof) override { isRoof_ = isRoof; }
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
    Vector3 EyesOn(const Transform& grid) const;
    /// Players who look at a deck from beside it, or over it, build there. Otherwise they build on the container that
    /// they stand on.
    GameEntity* LookedAt(const Ray& look) const;
    /// Where the line of sight ends on the container's grid.
    Vector3 Aim(const GameEntity& container, const Ray& look) const;
    /// Stops the line of sight at walls, and at a floor above the aim.
    Vector3 EndOfLook(const Transform& grid, const Ray& look, const Vector3& aim) const;
    /// Returns the farthest free place on the way there, so that players who look past an edge build on the edge.
    Vector3 OnItsWay(GameEntity& container, const Vector3& from, const Vector3& aim,
                     std::optional<Uid> ignoreAttachedObjectUid) const;
    /// Returns the borders of tiles near that place that have a wall, or can have one.
    std::vector<ConstructionPlace> BordersAround(GameEntity& container, const Vector3& place,
                                                 std::optional<Uid> ignoreAttachedObjectUid) const;
    /// Returns the border of a floor at which the player looks, with or without a wall. That is the border where the
    /// line of sight meets the floor, or else the first one that it crosses. None if there is no floor.
    std::optional<Vector3> OnBorder(GameEntity& container, const Ray& look, float height,
                                    std::optional<Uid> ignoreAttachedObjectUid) const;
    /// The same, but only for a border with a wall or door. Used if no wall can be built a storey higher: the player is
    /// then looking at the upper half of this one.
    std::optional<Vector3> OnBuilt(GameEntity& container, const Ray& look, float height,
                                   std::optional<Uid> ignoreAttachedObjectUid) const;
    bool IsOverRoom(const GameEntity& container, const ConstructionPlace& roof) const;
    /// Whether there are walls on at least three of its four borders.
    static bool IsRoom(const GameEntity& container, const ConstructionPlace& roof);
    /// Returns where a roof is missing: over the room in which the player looks up, over the one that they look at, or
    /// over the nearest one.
    Vector3 OnWalls(GameEntity& container, const Ray& look, const Vector3& aim,
                    std::optional<Uid> ignoreAttachedObjectUid) const;
    /// Returns where the construction would stand for that point of the container's grid, and sets the reason if it
    /// cannot.
    Vector3 Fit(GameEntity& container, const Vector3& point, std::optional<Uid> ignoreAttachedObjectUid);
    /// Sets the state. The reason is empty if the piece can stand there.
    void Judge(std::string whyNot);
    /// Returns why it cannot stand there although the grid has room. Empty if it can.
    std::string WhatStopsIt(const GameEntity& container) const;
    /// Returns something that would block a door there, or null.
    const Collider* BeforeDoor(const Transform& grid) const;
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

    EState state_ = EState::CanStand;
    std::string whyNot_; // a text for the player, if it is blocked
    Uid container_;
    ConstructionPlace place_;
    std::optional<ConstructionPlace> built_; // was built here, and the player has not looked away yet
    std::optional<Ray> look_;                // when the last piece was placed
    Quaternion rotation_;
    EObjectType type_{};
    PreviewObject* preview_ = nullptr;
    const ConstructionSettingVo* setting_ = nullptr;
    int rotationPlace_ = 0;
    bool isRoof_ = false, lacksMaterial_ = false;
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
