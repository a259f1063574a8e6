// What the player builds stands on the grids of construction containers.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "model/records/constructions_map.h"
#include "model/records/keys.h"

class ActionContext;
class ContainerContext;
class GameContext;
class GameEntity;
class IChestsBase;
class IConstructionsBase;
class IObjectBase;
class IObjectsSettingBase;
class IStationsSettingBase;
struct ConstructionSettingVo;

struct FindContainerResult {
    GameEntity* ContainerEntity = nullptr;
    ConstructionPlace LocalPlace;
    std::string_view WhyNot;              // in the player's words, if nothing can stand there
    const GameEntity* Occupant = nullptr; // if all that can be said is that it stands there
};

/// The location's, or on the train the player's, with whom it goes.
Uid OwnerOfWhatStandsOn(const GameEntity& container, const GameContext& game);
/// Whether the player built on the ground there, or close beside it. What was saved counts before it is seen.
bool IsBuiltOn(GameContext& game, const Vector3& place);
/// The same for enemies, whom traps do not keep away.
bool IsBarred(GameContext& game, const IConstructionsBase& constructions, const Vector3& place);

class IConstructionsService {
public:
    virtual ~IConstructionsService() = default;
    /// The one in which the player is; null if there is none.
    virtual GameEntity* GetClosestContainer() const = 0;
    virtual bool IsFloor(const GameEntity& entity) const = 0;
    /// `result` says whose cell it would take. Of a construction that is being moved its own cell counts as free.
    virtual bool CanBuild(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                          int rotationPlace, FindContainerResult& result, std::optional<Uid> selfObjectUid) const = 0;
    /// Not while something rests on nothing else. One wall of a closed room can always be moved: nobody is locked in.
    virtual bool CanMove(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                         const Quaternion& rotation) const = 0;
    /// Whether something carries it, or the ground.
    virtual bool StaysUp(const GameEntity& constructionEntity) const = 0;
    /// Takes it off the grid; what stood on nothing else falls.
    virtual void ConstructionDestroyed(GameEntity& constructionEntity) = 0;
};

class IAttachedContainerService;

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
    /// Whose cell it is; none beyond all borders.
    std::optional<FindContainerResult> Find(GameEntity& container, const ConstructionPlace& place) const;
    /// What stands there; null if nothing.
    GameEntity* Occupant(GameEntity& container, const ConstructionPlace& place) const;
    /// Another one than `ignored`.
    bool HasSupportObject(GameEntity& container, const ConstructionSettingVo& setting, const ConstructionPlace& place,
                          int rotationPlace, std::optional<Uid> ignored) const;
    bool StaysUp(GameEntity& container, const GameEntity& construction, std::optional<Uid> without = {}) const;

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    IConstructionsBase& constructions_ = Need();
    IAttachedContainerService& attached_ = Need();
};

/// Finds the cell of another container that a cell beyond the border of this one means.
class IAttachedContainerService {
public:
    virtual ~IAttachedContainerService() = default;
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

class IFurnitureFactory {
public:
    virtual ~IFurnitureFactory() = default;
    /// Throws for a kind that cannot be built.
    virtual GameEntity& Create(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place,
                               const Quaternion& rotation) = 0;
    /// Puts up again what a save brought back. What a table does not know stays as it was, and in the save.
    virtual void Restore(GameEntity& containerEntity, GameEntity& construction) = 0;
};

/// Makes constructions of one sort. The first one that can is asked.
class IConstructor {
public:
    virtual ~IConstructor() = default;
    virtual bool CanConstruct(ObjectGroupType groupType, EObjectType objectType) const = 0;
    /// Makes one of an entity that has its kind, place, rotation and health.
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
