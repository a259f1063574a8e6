// Makes the entity of any kind of object, as the objects table describes it.
#pragma once

#include "engine/container/service.h"
#include "model/uid.h"
#include "persistence/tables/keys.h"

class GameEntity;

class IGameObjectFactory {
public:
    virtual ~IGameObjectFactory() = default;
    virtual GameEntity& Create(EObjectType type) = 0;
    virtual GameEntity& Create(EObjectType type, Uid uid) = 0;
    /// As if the table had put it into that group.
    virtual GameEntity& Create(EObjectType type, ObjectGroupType expectedGroupType) = 0;
    /// Something to harvest, whatever its group.
    virtual GameEntity& CreateResource(EObjectType type) = 0;
    virtual GameEntity& CreateResource(EObjectType type, Uid uid) = 0;
};
/// Its name among those who place things in the world.
using IWorldObjectFactory = IGameObjectFactory;
