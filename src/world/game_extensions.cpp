/*
 * Builds the entities of the world and answers small questions about them. The creators rest on a
 * few private helpers: one makes an entity with a fresh uid, and the others add an owner, or a
 * prefab with the request for a view. Each creator returns a reference to the new entity, which
 * the caller may fill in further. Ties between entities are stored as uids, and the queries at the
 * end turn them back into entities by a lookup in the context.
 */
#include "world/game_extensions.h"

#include "engine/data/text.h"
#include "engine/display/picture.h"
#include "model/components/constructions_map.h"
#include "model/components/marker_info.h"
#include "model/container.h"
#include "model/game.h"
#include "model/records/crosshair_state.h"
#include "model/records/object_type.h"
#include "model/systems/uid_generator.h"
#include "world/linkable.h"

namespace {

// Each creator below starts here, directly or through another helper, so an entity has its uid
// before anything else is added to it.
GameEntity& New(GameContext& game) {
    GameEntity& entity = game.CreateEntity();
    entity.AddUid(UidGenerator::Next());
    return entity;
}

/// Creates an entity that belongs to a location.
GameEntity& NewIn(GameContext& game, Uid location) {
    GameEntity& entity = New(game);
    entity.AddOwner(location);
    return entity;
}

/// Creates an entity that gets the template of that name as its view.
GameEntity& NewWithView(GameContext& game, std::string prefab) {
    GameEntity& entity = New(game);
    entity.AddPrefab(std::move(prefab));
    entity.isInstantiate(true);
    return entity;
}

} // namespace

// --- the player and others ---

GameEntity& GameExtensions::CreateAi(GameContext& game, EEnemyType enemyType, const Vector3& position) {
    GameEntity& enemy = New(game);
    enemy.AddPosition(position);
    enemy.AddRotation({});
    enemy.AddLookDirection(Vector3::Forward());
    enemy.AddEnemyType(enemyType);
    enemy.isAi(true);
    return enemy;
}

GameEntity& GameExtensions::CreateFollower(GameContext& game, const Vector3& position) {
    GameEntity& follower = NewWithView(game, "Minion");
    follower.AddSpeed(1);
    follower.AddPosition(position);
    follower.isFollower(true);
    return follower;
}

GameEntity& GameExtensions::CreateCamera(GameContext& game) {
    GameEntity& camera = NewWithView(game, "Camera");
    camera.AddPosition({});
    camera.AddRotation({});
    camera.isCamera(true);
    return camera;
}

GameEntity& GameExtensions::CreateVirtualCamera(GameContext& game) {
    GameEntity& camera = NewWithView(game, "VirtualCamera");
    camera.AddPosition({});
    camera.AddRotation({});
    return camera;
}

GameEntity& GameExtensions::CreateCrosshair(GameContext& game) {
    GameEntity& crosshair = New(game);
    crosshair.isCrosshair(true);
    crosshair.AddCrosshairState(ECrosshairState::Idle);
    crosshair.AddPosition({});
    return crosshair;
}

// --- things in a location ---

GameEntity& GameExtensions::CreateDropContainerForLink(GameContext& game, EDropContainerType containerType) {
    GameEntity& container = New(game);
    container.AddObjectType(EObjectType::DropContainer);
    container.AddContainerType(containerType);
    container.isDropContainer(true);
    container.isCanBeInteracted(true);
    return container;
}

GameEntity& GameExtensions::CreateDropContainer(GameContext& game, const Vector3& position, const Quaternion& rotation,
                                                EDropContainerType containerType) {
    GameEntity& container = CreateDropContainerForLink(game, containerType);
    container.AddPosition(position);
    container.AddRotation(rotation);
    // The shared part above does not ask for a view, so without this flag the container would stay
    // a bare entity. No prefab is named here; the entity carries only its object and container
    // types.
    container.isInstantiate(true);
    return container;
}

GameEntity& GameExtensions::CreateChest(GameContext& game, EObjectType type) {
    GameEntity& chest = New(game);
    chest.AddObjectType(type);
    chest.isChest(true);
    chest.isCanBeInteracted(true);
    return chest;
}

// The index is stored as given: two stations of one location may get the same one without an error
// here. The same holds for doors and blockages.
GameEntity& GameExtensions::CreateStation(GameContext& game, int index, EStationType type, Uid location) {
    GameEntity& station = NewIn(game, location);
    station.AddIndex(index);
    station.AddStation(type);
    return station;
}

GameEntity& GameExtensions::CreateNote(GameContext& game, Uid location) {
    GameEntity& note = NewIn(game, location);
    note.AddObjectType(EObjectType::Note);
    note.isCanBeInteracted(true);
    note.isNote(true);
    return note;
}

GameEntity& GameExtensions::CreateDoor(GameContext& game, int index, Uid location) {
    GameEntity& door = NewIn(game, location);
    door.AddIndex(index);
    door.AddObjectType(EObjectType::Door);
    // The caller has no say in the door type here; another one has to be set on the returned
    // entity.
    door.AddDoor(EDoorType::Default);
    return door;
}

GameEntity& GameExtensions::CreateLadder(GameContext& game, Uid location) {
    GameEntity& ladder = NewIn(game, location);
    ladder.isLadder(true);
    return ladder;
}

GameEntity& GameExtensions::CreateBlockage(GameContext& game, int index, Uid location) {
    GameEntity& blockage = NewIn(game, location);
    blockage.AddIndex(index);
    blockage.isBlockage(true);
    return blockage;
}

// Its uid is what the creators above take as the location, so a location has to be made before the
// things it owns.
GameEntity& GameExtensions::CreateLocation(GameContext& game) {
    GameEntity& location = New(game);
    location.isLocation(true);
    return location;
}

GameEntity& GameExtensions::CreateNoiseSource(GameContext& game, const Vector3& position, ENoiseType noiseType,
                                              EObjectType objectType) {
    GameEntity& source = New(game);
    source.AddPosition(position);
    source.AddNoiseSource(noiseType);
    source.AddObjectType(objectType);
    source.isInstantiate(true);
    source.isUsable(true);
    return source;
}

GameEntity& GameExtensions::CreateEmptyMarker(GameContext& game, const Vector3& point, const MarkerInfo& markerInfo,
                                              Uid location) {
    GameEntity& marker = New(game);
    marker.isEmptyMarker(true);
    marker.AddPosition(point);
    marker.AddMarked(markerInfo);
    marker.AddOwner(location);
    return marker;
}

// --- the train, the sky, the ground ---

GameEntity& GameExtensions::CreateConstructionContainer(GameContext& game, const Vector3& position, bool isOnGround) {
    GameEntity& container = NewWithView(game, "FurnitureContainer");
    container.AddPosition(position);
    container.AddRotation({});
    container.AddConstructionsMap({});
    container.isConstructionContainer(true);
    container.isOnGround(isOnGround);
    return container;
}

GameEntity& GameExtensions::CreateNavMeshBaker(GameContext& game, int areaMask) {
    GameEntity& baker = NewWithView(game, "NavMeshBaker");
    baker.AddRotation({});
    baker.AddNavMeshAreaMask(areaMask);
    baker.isNavMeshBaker(true);
    return baker;
}

GameEntity& GameExtensions::CreateLocomotive(GameContext& game) {
    GameEntity& locomotive = NewWithView(game, "Locomotive");
    locomotive.AddSpeed(7);
    locomotive.isLocomotive(true);
    return locomotive;
}

// The carriage is a construction container like the furniture one, but it has an owner, the
// locomotive, and gets no position here.
GameEntity& GameExtensions::CreateCarriage(GameContext& game, Uid locomotive) {
    GameEntity& carriage = NewWithView(game, "Carriage");
    carriage.AddOwner(locomotive);
    carriage.isCarriage(true);
    carriage.AddConstructionsMap({}); // the player can build on the deck
    carriage.isConstructionContainer(true);
    return carriage;
}

GameEntity& GameExtensions::CreateEnvironment(GameContext& game, std::string prefab, const Vector3& position,
                                              const Quaternion& rotation) {
    GameEntity& environment = NewWithView(game, std::move(prefab));
    environment.AddPosition(position);
    environment.AddRotation(rotation);
    environment.isEnvironment(true);
    return environment;
}

GameEntity& GameExtensions::CreateSun(GameContext& game) {
    GameEntity& sun = NewWithView(game, "Sun");
    sun.AddPosition({});
    sun.isSun(true);
    return sun;
}

// --- queries ---

Vector3 GameEntityExtensions::GetPosition(const GameEntity& entity) {
    // Sources are tried in order: the transform, the stored position, the linked view. An entity
    // with a stored position of (1, 0, 0) and a transform at (5, 0, 0) yields (5, 0, 0).
    if (entity.hasTransform() && entity.transform()) return entity.transform()->Position();
    if (entity.hasPosition()) return entity.position();
    // The last resort serves an entity that is linked to a view but was given no position. A null
    // view, or a view without a transform, falls through to the exception.
    if (entity.hasLink() && entity.link().View)
        if (const Transform* place = entity.link().View->LinkTransform()) return place->Position();
    // The uid is read only if present, so that an entity without one still gets this message.
    throw std::invalid_argument(
        Format("Cannot get position for entity {0}", entity.hasUid() ? entity.uid() : Uid::Empty()));
}

// Only lifts the ban: the nearby and interacting flags that DisableInteractable cleared stay off
// until something sets them again.
void GameEntityExtensions::EnableInteractable(GameEntity& entity) { entity.isIgnoreInteracting(false); }

// Clears two more flags, since the ban alone would leave the entity marked as near the player or
// in use.
void GameEntityExtensions::DisableInteractable(GameEntity& entity) {
    entity.isIgnoreInteracting(true);
    entity.isNearbyPlayer(false);
    entity.isInteracting(false);
}

Tween GameTweenExtensions::DoSpeed(Tweens& tweens, const Object& target, GameEntity& entity, float endValue,
                                   float duration) {
    // The entity may be destroyed while the tween runs.
    auto held = std::make_shared<Held<GameEntity>>(entity);
    // Both lambdas share one hold on the entity through the shared pointer. If the speed component
    // is gone, the getter yields 0 and the setter does nothing, so a late step neither reads a
    // missing value nor gives the entity a speed again.
    return tweens.To(
        target, [held] { return (*held)->hasSpeed() ? (*held)->speed() : 0; },
        [held](float speed) {
            if ((*held)->hasSpeed()) (*held)->ReplaceSpeed(speed);
        },
        endValue, duration);
}

// Known things are listed by object name on the location entity, so two things with the same name
// in one location count as one, and a renamed object is unknown again. Without a location, or
// before it has a list, the answer is no.
bool IsKnownHere(const GameContext& game, const Component& thing) {
    const GameEntity* place = game.locationEntity();
    return place && place->hasKnownThings() && std::ranges::count(place->knownThings(), thing.GetObject().Name());
}

bool Lies(const GameEntity& player) { return player.isPlayerKnocked() || player.isPlayerDead(); }

// The entity is looked up afresh on each call, as the component stores only a uid. For a carriage
// this finds its locomotive, for a door its location.
GameEntity* OwnerOf(const GameContext& game, const GameEntity& thing) {
    return thing.hasOwner() ? game.GetEntityWithUid(thing.owner().Uid) : nullptr;
}

// A container's owner is looked up among the game entities, not among the containers.
GameEntity* OwnerOf(const GameContext& game, const ContainerEntity& container) {
    return container.hasOwner() ? game.GetEntityWithUid(container.owner().Uid) : nullptr;
}

// Parent and owner are separate components, and neither is used in place of the other.
GameEntity* ParentOf(const GameContext& game, const GameEntity& thing) {
    return thing.hasParent() ? game.GetEntityWithUid(thing.parent().Uid) : nullptr;
}

GameEntity* ThingInHands(GameContext& game) {
    GameEntity* player = game.playerEntity();
    // A missing player also ends in null, so callers need no check of their own before the call.
    return player && player->hasItemInHands() ? game.GetEntityWithUid(player->itemInHands().ItemUid) : nullptr;
}
