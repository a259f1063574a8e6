/*
 * Builds the entity of an object in two layers. OfGroup sets the uid, the type and the flags of
 * the group, and Build adds durability and quality from the tables. Create passes through both
 * layers; CreateResource uses OfGroup alone, so its entities have no durability or quality even if
 * the type has settings for them.
 */
#include "items/game_object_factory.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "items/object_settings.h"
#include "items/upkeep_settings.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/systems/uid_generator.h"

GameEntity& GameObjectFactory::Create(EObjectType type) { return Create(type, UidGenerator::Next()); }

GameEntity& GameObjectFactory::Create(EObjectType type, Uid uid) {
    return Build(type, objects_.GetObject(type).objectGroup, uid);
}

GameEntity& GameObjectFactory::Create(EObjectType type, ObjectGroupType expectedGroupType) {
    return Build(type, expectedGroupType, UidGenerator::Next());
}

GameEntity& GameObjectFactory::CreateResource(EObjectType type) { return CreateResource(type, UidGenerator::Next()); }

GameEntity& GameObjectFactory::CreateResource(EObjectType type, Uid uid) {
    return OfGroup(type, ObjectGroupType::Resource, uid);
}

// The durability comes from the type's own row, even when the caller chose another group.
GameEntity& GameObjectFactory::Build(EObjectType type, ObjectGroupType group, Uid uid) {
    const ObjectSettingVo& settings = objects_.GetObject(type);
    GameEntity& object = OfGroup(type, group, uid);
    // A durability of 0 adds neither component, so readers must check that they are present. With
    // 100, the object starts at 100 of 100.
    if (settings.durability > 0) {
        object.AddDurability(static_cast<float>(settings.durability));
        object.AddMaxDurability(static_cast<float>(settings.durability));
    }
    if (improvements_.HasImprovementSettings(type)) object.AddQuality(0);
    return object;
}

GameEntity& GameObjectFactory::OfGroup(EObjectType type, ObjectGroupType group, Uid uid) {
    // Relies on Item being the first and Tool the last group of the enum. It comes before
    // CreateEntity, so that a bad group leaves no half-built entity behind.
    if (group < ObjectGroupType::Item || group > ObjectGroupType::Tool)
        throw std::out_of_range(Format("[GameObjectFactory] {0} is of no known group", type));
    EStationType station =
        group == ObjectGroupType::Station ? stations_.GetStationSetting(type).stationType : EStationType::None;

    GameEntity& object = game_.CreateEntity();
    object.AddUid(uid);
    // Containers share one type, so the type that the caller gave is not kept on the entity.
    object.AddObjectType(group == ObjectGroupType::Container ? EObjectType::DropContainer : type);
    switch (group) {
    case ObjectGroupType::Item: break;
    case ObjectGroupType::Resource: object.isResource(true); break;
    case ObjectGroupType::Consumable: object.isLoot(true); break;
    case ObjectGroupType::Structure: object.isFurniture(true); break;
    case ObjectGroupType::Container:
        object.isDropContainer(true);
        object.AddOwner(Uid::Empty());
        break;
    case ObjectGroupType::Station:
        // A station is furniture too, so whoever asks for furniture finds stations as well as
        // structures.
        object.isFurniture(true);
        object.AddStation(station);
        break;
    case ObjectGroupType::Tool: object.isTool(true); break;
    }
    return object;
}

REGISTER_MATCH_SERVICE(GameObjectFactory)
