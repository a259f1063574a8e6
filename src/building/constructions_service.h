// Everything that the player builds is on the grids of construction containers.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "model/records/constructions_map.h"
#include "model/records/keys.h"

class ActionContext;
class ContainerContext;
class GameContext;
class GameEntity;
struct IChestsBase;
struct IConstructionsBase;
struct IObjectBase;
struct IObjectsSettingBase;
struct IStationsSettingBase;
struct ConstructionSettingVo;

struct FindContainerResult {
    GameEntity* ContainerEntity = nullptr;
    ConstructionPlace LocalPlace;
    std::string_view WhyNot;              // a text for the player if nothing can stand there
    const GameEntity* Occupant = nullptr; // the construction in the cell, if that is the reason
};

/// Returns the location. For constructions on the train, returns the player, as the train travels with them.
Uid OwnerOfWhatStandsOn(const GameEntity& container, const GameContext& game);
/// Whether the player has built on the ground at that point, or within half a metre of it. Saved constructions count
/// even before they have a view.
bool IsBuiltOn(GameContext& game, const Vector3& place);
/// Whether a construction keeps enemies from appearing there. Traps do not keep them away.
bool IsBarred(GameContext& game, const IConstructionsBase& constructions, const Vector3& place);

struct IConstructionsService : Interface {
    /// Returns the container that the player is in, or null.
    virtual GameEntity* GetClosestContainer() const = 0;
    virtual bool IsFloor(const GameEntity& entity) const = 0;
    /// `result` receives the container and the cell, and the reason if nothing can stand there. `selfObjectUid` is a
    /// construction that is being moved: its own cell counts as free.
    virtual bool CanBuild(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                          int rotationPlace, FindContainerResult& result, std::optional<Uid> selfObjectUid) const = 0;
    /// Returns false if another construction would fall. One wall of a closed room can always be moved, so that nobody
    /// is locked in.
    virtual bool CanMove(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                         const Quaternion& rotation) const = 0;
    /// Whether another construction or the ground supports this one.
    virtual bool StaysUp(const GameEntity& constructionEntity) const = 0;
    /// Removes the construction from the grid. Everything that has no other support falls.
    virtual void ConstructionDestroyed(GameEntity& constructionEntity) = 0;
};

struct IAttachedContainerService;

class ConstructionsService final : public Implements<IConstructionsService> {
public:
    GameEntity* GetClosestContainer() const override;
    bool IsFloor(const GameEntity& entity) const override;
    bool CanBuild(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                  int rotationPlace, FindContainerResult& result, std::optional<Uid> selfObjectUid) const override;
    bool CanMove(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                 const Quaternion& rotation) const override;
    bool StaysUp(const GameEntity& constructionEntity) const override;
    void ConstructionDestroyed(GameEntity& constructionEntity) override;

private:
    const ConstructionSettingVo& SettingOf(const GameEntity& construction) const;
    /// Returns the container that has this cell, and the cell's place in it. None outside all containers.
    std::optional<FindContainerResult> Find(GameEntity& container, const ConstructionPlace& place) const;
    GameEntity* Occupant(GameEntity& container, const ConstructionPlace& place) const;
    bool HasSupportObject(GameEntity& container, const ConstructionSettingVo& setting, const ConstructionPlace& place,
                          int rotationPlace, std::optional<Uid> ignored) const;
    bool StaysUp(GameEntity& container, const GameEntity& construction, std::optional<Uid> without = {}) const;

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    IConstructionsBase& constructions_ = Need();
    IAttachedContainerService& attached_ = Need();
};

/// Finds the cell in a neighbouring container for a place outside `fromContainerEntity`.
struct IAttachedContainerService : Interface {
    virtual std::optional<FindContainerResult> Find(const GameEntity& fromContainerEntity,
                                                    const ConstructionPlace& placePosition) = 0;
};

class AttachedContainerService final : public Implements<IAttachedContainerService> {
public:
    std::optional<FindContainerResult> Find(const GameEntity& fromContainerEntity,
                                            const ConstructionPlace& placePosition) override;

private:
    GameContext& game_ = Need();
};

struct IFurnitureFactory : Interface {
    /// Throws if the type cannot be built.
    virtual GameEntity& Create(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                               const Quaternion& rotation) = 0;
    /// Builds a saved construction again. If a table lacks its type, the construction stays in the save unchanged.
    virtual void Restore(GameEntity& containerEntity, GameEntity& construction) = 0;
};

/// Creates constructions of one sort. The first constructor that can build the object does so.
struct IConstructor : Interface {
    virtual bool CanConstruct(ObjectGroupType groupType, EObjectType objectType) const = 0;
    /// Completes an entity that has a type, place, rotation and health.
    virtual void Complete(GameEntity& containerEntity, GameEntity& construction) = 0;
};

class FurnitureFactory final : public Implements<IFurnitureFactory> {
public:
    FurnitureFactory(GameContext& game, IObjectsSettingBase& objects, IConstructionsBase& constructions,
                     std::vector<IConstructor*> constructors)
        : game_(game), objects_(objects), constructions_(constructions), constructors_(std::move(constructors)) {}
    GameEntity& Create(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                       const Quaternion& rotation) override;
    void Restore(GameEntity& containerEntity, GameEntity& construction) override;

private:
    IConstructor& ConstructorOf(EObjectType objectType) const;

    GameContext& game_;
    IObjectsSettingBase& objects_;
    IConstructionsBase& constructions_;
    std::vector<IConstructor*> constructors_;
};

class AConstructor : public IConstructor {
public:
    void Complete(GameEntity& containerEntity, GameEntity& construction) final;

protected:
    virtual void InternalConstruct(GameEntity& /*construction*/) {}

private:
    GameContext& game_ = Need();
    IConstructionsBase& constructions_ = Need();
    IObjectBase& templates_ = Need();
};

class ChestConstructor final : public AConstructor {
public:
    using Interfaces = TypeList<IConstructor>;
    bool CanConstruct(ObjectGroupType groupType, EObjectType objectType) const override;

protected:
    void InternalConstruct(GameEntity& construction) override;

private:
    ContainerContext& container_ = Need();
    IChestsBase& chests_ = Need();
};

class InteractableConstructor final : public AConstructor {
public:
    using Interfaces = TypeList<IConstructor>;
    bool CanConstruct(ObjectGroupType groupType, EObjectType objectType) const override;

protected:
    void InternalConstruct(GameEntity& construction) override;

private:
    IStationsSettingBase& stations_ = Need();
};

class StructureConstructor final : public AConstructor {
public:
    using Interfaces = TypeList<IConstructor>;
    bool CanConstruct(ObjectGroupType groupType, EObjectType objectType) const override;
};
