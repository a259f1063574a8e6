// What a location brings forth while the player is there: resources that grow back, and enemies that keep arriving.
#include "enemies/ai_respawn_service.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/math/random.h"
#include "model/action.h"
#include "model/environment.h"
#include "model/game_ecs_systems.h"
#include "model/systems/location_initialize_system.h"
#include "places/location_settings.h"
#include "places/marked_places.h"
#include "places/world_objects.h"
#include "player/player_settings.h"
#include "world/location_parts.h"
#include "world/scene_views.h"
#include "world/tutorial_service.h"

namespace {

// --- resources ---

/// Saved ones are there already.
class ConfigureResourceOnLocationSystem final : public ALocationInitializeSystem {
public:
    ConfigureResourceOnLocationSystem(EnvironmentContext& environment, GameContext& game, ActionContext& action, ILocationViewHolder& location,
                                      ILocationResourcePlacesHolder& places, ILocationSettingsBase& settings, IObjectService& objects)
        : ALocationInitializeSystem(environment), game_(game), action_(action), location_(location), places_(places), settings_(settings),
          objects_(objects) {}

protected:
    void InitializeLocation() override {
        auto places = places_.Value();
        if (!places || game_.isGameLoaded()) return;
        for (LocationResourcePlace* place : Present(places->LocationResourcePlaces())) {
            Vector3 position = place->GetTransform().Position();
            GameEntity* resource = objects_.SpawnLoot(place->ObjectType, position);
            // A place whose object cannot be spawned stays empty; the others are still filled.
            if (!resource) continue;
            // PlayerResourceInFocusSystem looks only at resources with this component. Without it,
            // a resource would not be flagged as in focus there and could grow back in plain view.
            resource->AddInitialPosition(position);
            resource->AddRespawnTime(settings_.GetResourceSettings(location_.Value()->LocationType(), place->ObjectType).respawnTime);
            resource->AddOwner(location_.Value()->LocationUid());
            // The first appearance goes through the same action as a later regrowth in
            // RespawnOnPendingSystem.
            action_.CreateEntity().AddRespawnResource(resource->uid().Value);
        }
    }

private:
    GameContext& game_;
    ActionContext& action_;
    ILocationViewHolder& location_;
    ILocationResourcePlacesHolder& places_;
    ILocationSettingsBase& settings_;
    IObjectService& objects_;
};

// Ends a resource's wait. The removal of the countdown is the signal: the resource is then flagged
// as pending, and RespawnOnPendingSystem brings it back once it is out of focus.
class CountdownRespawnResourcesSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    explicit CountdownRespawnResourcesSystem(GameContext& game) : AReactiveSystemWithPool(game) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::Countdown().Removed(); }
    // Entities that are not resources can lose a countdown too, and a resource may have got a new
    // one or been destroyed since the removal. None of these is flagged.
    bool Filter(const GameEntity& entity) const override { return !entity.hasCountdown() && entity.isResource() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> entities) override {
        for (GameEntity* entity : entities) entity->isPendingRespawn(true);
    }
};

/// Near the player, or ahead of them.
class PlayerResourceInFocusSystem final : public IExecuteSystem {
public:
    PlayerResourceInFocusSystem(GameContext& game, IGameSettingsBase& settings)
        : game_(game), distance_(settings.PlayerSettings().NearbyDistance),
          resources_(game.GetGroup(GameMatcher::AllOf(GameMatcher::Resource(), GameMatcher::InitialPosition()).NoneOf(GameMatcher::Destroyed()))) {}

    void Execute() override {
        GameEntity* player = game_.playerEntity();
        // Without a player the flags keep their last values.
        if (!player) return;
        Vector3 position = player->position().Value, ahead = player->lookDirection().Value;
        for (GameEntity* resource : resources_) {
            // Measured to the resource's initial position, not to where it is now.
            Vector3 way = resource->initialPosition().Value - position;
            // Being near counts in all directions, being ahead counts at any distance. With a
            // distance of 10 and a player at the origin who looks along +z, a resource at z = 50
            // is in focus (positive product) and so is one at z = -5 (25 <= 100), but one at z =
            // -50 is not.
            resource->isInFocus(way.SqrMagnitude() <= distance_ * distance_ || ahead.Dot(way) > 0);
        }
    }

private:
    GameContext& game_;
    float distance_;
    Group<GameEntity> resources_;
};

/// Nothing grows before the player's eyes.
class RespawnOnPendingSystem final : public IExecuteSystem {
public:
    // A resource in focus drops out of this group but keeps its pending flag, so it comes back
    // after the player has moved or turned away. One that is still being destroyed waits in the
    // same way.
    RespawnOnPendingSystem(GameContext& game, ActionContext& action)
        : action_(action), pending_(game.GetGroup(GameMatcher::AllOf(GameMatcher::PendingRespawn())
                                                      .NoneOf(GameMatcher::ResourceDestroying(), GameMatcher::InFocus(), GameMatcher::Destroyed()))) {}

    void Execute() override {
        for (GameEntity* resource : pending_.GetEntities()) {
            // Without this the resource would stay in the group and cause a new action in every
            // frame.
            resource->isPendingRespawn(false);
            action_.CreateEntity().AddRespawnResource(resource->uid().Value);
        }
    }

private:
    ActionContext& action_;
    Group<GameEntity> pending_;
};

// --- enemies ---

class ConfigureEnemyOnLocationSystem final : public ALocationInitializeSystem {
public:
    ConfigureEnemyOnLocationSystem(EnvironmentContext& environment, IAiRespawnService& enemies) : ALocationInitializeSystem(environment), enemies_(enemies) {}

protected:
    void InitializeLocation() override { enemies_.RespawnEnemies(); }

private:
    IAiRespawnService& enemies_;
};

/// One after another, up to so many at a time, until the location has no more.
class LocationSpawnEnemySystem final : public IExecuteSystem {
public:
    LocationSpawnEnemySystem(GameContext& game, ActionContext& action, ITimeProvider& time, ILocationViewHolder& view, ILocationSpawnEnemyBase& settings,
                             IRandomProvider& random, ITutorialService& tutorial)
        : game_(game), action_(action), time_(time), view_(view), settings_(settings), random_(random), tutorial_(tutorial) {}

    void Execute() override {
        if (!tutorial_.IsTutorialCompleted()) return; // it has enemies of its own
        auto view = view_.Value();
        GameEntity* location = view ? game_.GetEntityWithUid(view->LocationUid()) : nullptr;
        // A count of 0, or none at all, means no arrivals. The count is only read here, not
        // lowered.
        if (!location || !location->hasEnemyCount() || location->enemyCount().Value == 0) return;
        const LocationSpawnEnemyVo* settings = settings_.Get(view->LocationType());
        // While the location is full the wait stands still: the time left is kept and runs on once
        // there is room again.
        if (!settings || CountLiving(location->uid().Value) >= settings->maxSpawnedEnemy) return;

        // Example with delays of 5 to 10 seconds: in the first frame there is no wait yet, so
        // nobody is sent and, say, 7 is drawn. Each frame then takes off its own length. When
        // nothing is left, one enemy is requested and the next wait is drawn at once.
        float wait = location->hasWaitTime() ? location->waitTime().Value - time_.DeltaTime() : 0;
        if (location->hasWaitTime() && wait <= 0) action_.CreateEntity().AddSpawnEnemy(location->uid().Value);
        location->ReplaceWaitTime(wait > 0 ? wait : random_.Range(settings->minSpawnDelay, settings->maxSpawnDelay));
    }

private:
    int CountLiving(Uid location) const {
        int living = 0;
        // Adds 1 for an entity that meets all three conditions. The dead take up no room, even
        // while their entities still exist.
        for (GameEntity* entity : game_.GetEntitiesWithOwner(location)) living += entity->isAi() && !entity->isDead() && !entity->isDestroyed();
        return living;
    }

    GameContext& game_;
    ActionContext& action_;
    ITimeProvider& time_;
    ILocationViewHolder& view_;
    ILocationSpawnEnemyBase& settings_;
    IRandomProvider& random_;
    ITutorialService& tutorial_;
};

} // namespace

REGISTER_GAME_SYSTEM(ConfigureResourceOnLocationSystem)
REGISTER_GAME_SYSTEM(CountdownRespawnResourcesSystem)
REGISTER_GAME_SYSTEM(PlayerResourceInFocusSystem)
REGISTER_GAME_SYSTEM(RespawnOnPendingSystem)
REGISTER_GAME_SYSTEM(ConfigureEnemyOnLocationSystem)
REGISTER_GAME_SYSTEM(LocationSpawnEnemySystem)
