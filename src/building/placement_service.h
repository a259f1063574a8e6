// Placing and moving what the player builds.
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
class IConstructionsBase;
class IConstructionsService;
class IFurnitureFactory;
class IObjectLocalizer;
class IRayCastProvider;
class Model;
class SceneObject;
class SignalContext;
class Transform;
struct ConstructionSettingVo;
struct Material;

/// The translucent copy that shows where a thing would stand.
class IConstructionPreviewService {
public:
    virtual ~IConstructionPreviewService() = default;
    virtual bool IsValidPlacement() const = 0;
    /// In the player's words. Empty if it can stand there.
    virtual std::string_view WhyNot() const = 0;
    /// What the player looks at is the piece that he has just put up: no fault of his.
    virtual bool IsDone() const = 0;
    /// Whether he looks elsewhere than as he put up the last piece. If not, the copy may have gone on by itself.
    virtual bool HasLookedOn() const = 0;
    /// Null where nothing can be built.
    virtual GameEntity* ContainerEntity() const = 0;
    virtual ConstructionPlace Place() const = 0;
    virtual Quaternion Rotation() const = 0;
    /// Each frame. A kind that was not shown before starts from the given rotation.
    virtual void Show(EObjectType type, const Quaternion& objectRotation,
                      std::optional<Uid> ignoreAttachedObjectUid) = 0;
    /// A roof finds the walls that wait for it. Any other floor lies at the player's feet until he looks up.
    virtual void IsRoof(bool isRoof) = 0;
    /// What the player lacks the material for is shown like what cannot stand there.
    virtual void LacksMaterial(bool lacks) = 0;
    virtual void RotateLeft() = 0;
    virtual void RotateRight() = 0;
    /// Something stands there now. A second piece waits until the place has been judged anew.
    virtual void Occupy() = 0;
    virtual void Hide() = 0;
};

/// The copy itself.
class PreviewObject {
public:
    explicit PreviewObject(SceneObject& object);

    Transform* GetTransform() const;
    /// None if there is room.
    const Collider* InTheWay() const;
    bool HasPlayer() const;
    bool IsOnRails() const;
    bool IsDoor() const { return isDoor_; }
    /// Whether that is the room that it needs.
    bool IsRoom(const Collider& collider) const;
    /// Begins to count what it touches.
    void Initialize();
    void Dispose();
    void SetMaterial(const Material& material);
    void Show(bool show);
    /// Shows it higher than it stands.
    void Lift(float height);

private:
    Ref<SceneObject> object_;
    Ref<BuildingTriggerView> trigger_;
    std::vector<Ref<Model>> models_;
    float lifted_ = 0;
    bool isCounting_ = false, isDoor_ = false;
};

class IConstructionPreviewFactory {
public:
    virtual ~IConstructionPreviewFactory() = default;
    /// The same one for a kind each time.
    virtual PreviewObject& Create(EObjectType type) = 0;
};

class ConstructionPreviewService final : public Implements<IConstructionPreviewService> {
public:
    bool IsValidPlacement() const override { return preview_ && whyNot_.empty(); }
    std::string_view WhyNot() const override { return whyNot_; }
    bool IsDone() const override;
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
    void Rotate(bool toRight);
    /// From his eyes, wherever the camera has to stand.
    std::optional<Ray> OwnLook() const;
    /// Through the middle of the picture.
    std::optional<Ray> Look() const;
    Vector3 EyesOn(const Transform& grid) const;
    /// Who looks at a deck or over it from beside it builds there; else he means what he stands on.
    GameEntity* LookedAt(const Ray& look) const;
    /// Where his look ends, on the container's grid.
    Vector3 Aim(const GameEntity& container, const Ray& look) const;
    /// Nobody builds through a wall, or below the floor that he looks at.
    Vector3 EndOfLook(const Transform& grid, const Ray& look, const Vector3& aim) const;
    /// The farthest place on the way there that is free for it: who looks over an edge means the edge.
    Vector3 OnItsWay(GameEntity& container, const Vector3& from, const Vector3& aim,
                     std::optional<Uid> ignoreAttachedObjectUid) const;
    /// The borders of tiles near that place that have a wall, or can have one.
    std::vector<ConstructionPlace> BordersAround(GameEntity& container, const Vector3& place,
                                                 std::optional<Uid> ignoreAttachedObjectUid) const;
    /// The border of a floor at which he looks, whether a wall stands there or not: where his look meets the floor, or
    /// else the first one that it crosses. None if there is no floor.
    std::optional<Vector3> OnBorder(GameEntity& container, const Ray& look, float height,
                                    std::optional<Uid> ignoreAttachedObjectUid) const;
    /// The same, if a wall or a door stands there: where none can be built up there, he looks at its upper half.
    std::optional<Vector3> OnBuilt(GameEntity& container, const Ray& look, float height,
                                   std::optional<Uid> ignoreAttachedObjectUid) const;
    bool IsOverRoom(const GameEntity& container, const ConstructionPlace& roof) const;
    /// A wall stands on at least three of its four borders.
    static bool IsRoom(const GameEntity& container, const ConstructionPlace& roof);
    /// Where a roof is missing: over the room in which he looks up, over the one that he looks at, or over the next
    /// one.
    Vector3 OnWalls(GameEntity& container, const Ray& look, const Vector3& aim,
                    std::optional<Uid> ignoreAttachedObjectUid) const;
    /// Where it stands at that point of the container's grid; says why it cannot.
    Vector3 Fit(GameEntity& container, const Vector3& point, std::optional<Uid> ignoreAttachedObjectUid);
    /// Why it cannot stand there although the grid has room for it. Empty if it can.
    std::string WhatStopsIt(const GameEntity& container) const;
    /// What nobody gets past who goes through a door there.
    const Collider* BeforeDoor(const Transform& grid) const;
    /// Furniture would stand before a door that is there.
    bool BlocksDoor() const;
    /// "The chest"; "Something" if it has no name.
    std::string NameOf(const GameEntity* thing) const;
    /// As the words say.
    void Paint();
    /// How high it must be lifted to be seen above what is there, such as a platform.
    float Covered(const Vector3& place, float eyes) const;

    GameContext& game_ = Need();
    IConstructionsBase& constructions_ = Need();
    IConstructionsService& service_ = Need();
    IConstructionPreviewFactory& previews_ = Need();
    IRayCastProvider* rays_ = Need();
    IObjectLocalizer* texts_ = Need();

    std::string whyNot_;
    Uid container_;
    ConstructionPlace place_;
    std::optional<ConstructionPlace> built_; // here, and he has not looked away yet
    std::optional<Ray> look_;                // as he put it up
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

class IPlacementService {
public:
    virtual ~IPlacementService() = default;
    /// `None` while no new thing is being placed.
    virtual EObjectType PlacementObject() const = 0;
    /// The one that is being moved.
    virtual std::optional<Uid> ChangePlaceObjectUid() const = 0;
    virtual bool CanPlace() const = 0;
    virtual void BeginPlacementItem(EObjectType objectType) = 0;
    /// Hides it until it stands in its new place.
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

/// Tells others what is placed.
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
