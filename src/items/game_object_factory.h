// Creates the entity for any type of object, as described in the objects table.
#pragma once

#include "engine/container/service.h"
#include "model/records/keys.h"
#include "model/uid.h"

class GameEntity;

struct IGameObjectFactory : Interface {
    virtual GameEntity& Create(EObjectType type) = 0;
    virtual GameEntity& Create(EObjectType type, Uid uid) = 0;
    /// Treats the type as if the table had put it into that group.
    virtual GameEntity& Create(EObjectType type, ObjectGroupType expectedGroupType) = 0;
    /// Creates something to harvest, whatever its group.
    virtual GameEntity& CreateResource(EObjectType type) = 0;
    virtual GameEntity& CreateResource(EObjectType type, Uid uid) = 0;
};
/// The name that code uses when it places objects in the world.
using IWorldObjectFactory = IGameObjectFactory;

class GameContext;
struct IImprovementBase;
struct IObjectsSettingBase;
struct IStationsSettingBase;

class GameObjectFactory final : public Implements<IGameObjectFactory> {
public:
    GameEntity& Create(EObjectType type) override;
    GameEntity& Create(EObjectType type, Uid uid) override;
    GameEntity& Create(EObjectType type, ObjectGroupType expectedGroupType) override;
    GameEntity& CreateResource(EObjectType type) override;
    GameEntity& CreateResource(EObjectType type, Uid uid) override;

private:
    GameEntity& Build(EObjectType type, ObjectGroupType group, Uid uid);
    GameEntity& OfGroup(EObjectType type, ObjectGroupType group, Uid uid);

    GameContext& game_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IStationsSettingBase& stations_ = Need();
    IImprovementBase& improvements_ = Need();
};
