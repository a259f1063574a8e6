// The details of each type of interaction, for the use button.
#pragma once

#include "model/records/interact_info.h"
#include "model/records/object_type.h"

class GameContext;
class GameEntity;

/// Returns what the use button would use now. Empty if it offers nothing.
Uid OfferedThing(GameContext& game);

struct IObjectTypeInteractParameters {
    virtual ~IObjectTypeInteractParameters() = default;
    virtual EObjectType GetObjectType() const = 0;
};

/// Equal to parameters of the same class with equal fields.
template <class T>
struct InteractParametersOf : IInteractParameters {
    bool Equals(const IInteractParameters& other) const final {
        auto same = dynamic_cast<const T*>(&other);
        return same && static_cast<const T&>(*this).Key() == same->Key();
    }
};

template <class T>
struct ObjectInteractParameters : InteractParametersOf<T>, IObjectTypeInteractParameters {
    ObjectInteractParameters(Uid uid, EObjectType type) : ObjectUid(uid), ObjectType(type) {}
    Uid ObjectUid;
    EObjectType ObjectType;

    Uid GetInteractedObjectUid() const override { return ObjectUid; }
    EObjectType GetObjectType() const override { return ObjectType; }
    auto Key() const { return std::tuple(ObjectUid, ObjectType); }
};

struct ChestInteractParameters final : ObjectInteractParameters<ChestInteractParameters> {
    using ObjectInteractParameters::ObjectInteractParameters;
};
struct LootInteractParameters final : ObjectInteractParameters<LootInteractParameters> {
    using ObjectInteractParameters::ObjectInteractParameters;
};
/// A place to build on.
struct PlacementInteractParameters final : ObjectInteractParameters<PlacementInteractParameters> {
    using ObjectInteractParameters::ObjectInteractParameters;
};
/// Something that was built and can be moved.
struct PlaceObjectInteractParameters final : ObjectInteractParameters<PlaceObjectInteractParameters> {
    using ObjectInteractParameters::ObjectInteractParameters;
};
struct StationInteractParameters final : ObjectInteractParameters<StationInteractParameters> {
    using ObjectInteractParameters::ObjectInteractParameters;
};

struct DoorInteractParameters final : InteractParametersOf<DoorInteractParameters>, IObjectTypeInteractParameters {
    DoorInteractParameters(Uid door, bool locked, bool opened) : DoorUid(door), Locked(locked), Opened(opened) {}
    Uid DoorUid;
    bool Locked, Opened;

    Uid GetInteractedObjectUid() const override { return DoorUid; }
    EObjectType GetObjectType() const override { return EObjectType::Door; }
    auto Key() const { return std::tuple(DoorUid, Locked, Opened); }
};

struct DropContainerInteractParameters final : InteractParametersOf<DropContainerInteractParameters> {
    DropContainerInteractParameters(Uid object, bool isBeingInspected, bool isInspected, bool isEmpty)
        : ObjectUid(object), IsBeingInspected(isBeingInspected), IsInspected(isInspected), IsEmpty(isEmpty) {}
    Uid ObjectUid;
    bool IsBeingInspected, IsInspected, IsEmpty;

    Uid GetInteractedObjectUid() const override { return ObjectUid; }
    auto Key() const { return std::tuple(ObjectUid, IsBeingInspected, IsInspected, IsEmpty); }
};

struct ResourceInteractParameters final : InteractParametersOf<ResourceInteractParameters>,
                                          IObjectTypeInteractParameters {
    ResourceInteractParameters(Uid resource, EObjectType type, EObjectType tool, float remainToolDurability)
        : ResourceUid(resource), ResourceObjectType(type), ToolTypeRequired(tool),
          RemainToolDurabilityCoeff(remainToolDurability) {}
    Uid ResourceUid;
    EObjectType ResourceObjectType, ToolTypeRequired;
    float RemainToolDurabilityCoeff; // 1 is new

    Uid GetInteractedObjectUid() const override { return ResourceUid; }
    EObjectType GetObjectType() const override { return ResourceObjectType; }
    auto Key() const {
        return std::tuple(ResourceUid, ResourceObjectType, ToolTypeRequired, RemainToolDurabilityCoeff);
    }
};

/// Returns the item in the player's hands if it is the tool for what they look at, or else null.
GameEntity* ToolForFocus(GameContext& game);

struct TargetInteractParameters final : InteractParametersOf<TargetInteractParameters> {
    explicit TargetInteractParameters(Uid target) : TargetUid(target) {}
    Uid TargetUid;

    Uid GetInteractedObjectUid() const override { return TargetUid; }
    Uid Key() const { return TargetUid; }
};

struct UsableInteractParameters final : InteractParametersOf<UsableInteractParameters> {
    explicit UsableInteractParameters(Uid object, bool used = false, std::string name = {}, std::string deed = {})
        : ObjectUid(object), Used(used), Name(std::move(name)), Deed(std::move(deed)) {}
    Uid ObjectUid;
    bool Used;              // in use right now, such as the lever of a moving train
    std::string Name, Deed; // empty if the object has none of its own

    Uid GetInteractedObjectUid() const override { return ObjectUid; }
    auto Key() const { return std::tuple(ObjectUid, Used, Deed); }
};

/// For the weapon in hand; no object is involved.
struct WeaponInteractParameters final : InteractParametersOf<WeaponInteractParameters> {
    WeaponInteractParameters(float reload, EObjectType weapon, float remainDurability, EWeaponAttackType attackType)
        : ReloadCoeff(reload), WeaponType(weapon), RemainWeaponDurabilityCoeff(remainDurability),
          WeaponAttackType(attackType) {}
    float ReloadCoeff; // 1 right after a shot
    EObjectType WeaponType;
    float RemainWeaponDurabilityCoeff;
    EWeaponAttackType WeaponAttackType;

    Uid GetInteractedObjectUid() const override { return Uid::Empty(); }
    auto Key() const { return std::tuple(ReloadCoeff, WeaponType, RemainWeaponDurabilityCoeff); }
};
