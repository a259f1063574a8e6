// What commands make appear and come back.
#include "crafting/station_setup.h"
#include "crafting/station_view.h"
#include "enemies/enemy_settings.h"
#include "engine/math/random.h"
#include "items/loot.h"
#include "model/action.h"
#include "model/components/enemy_spawn_point.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/systems/command_system.h"
#include "model/systems/match_mode_service.h"
#include "places/location_settings.h"
#include "player/player_services.h"
#include "train/carriage_chests.h"
#include "train/train_views.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/tutorial_service.h"

namespace {

/// What was harvested stands there again.
class RespawnResourceSystem final : public ACommandSystem<ActionMatcher::RespawnResource> {
public:
    RespawnResourceSystem(ActionContext& action, GameContext& game, ILocationViewHolder& location, ILocationSettingsBase& settings, IRandomProvider& random)
        : ACommandSystem(action), game_(game), location_(location), settings_(settings), random_(random) {}

protected:
    // Renews the harvested entity instead of creating another, so its uid stays valid. Without the
    // entity or a current location nothing changes, because the durability range depends on both
    // the location type and the object type.
    void CarryOut(ActionEntity& command) override {
        GameEntity* resource = game_.GetEntityWithUid(command.respawnResource().Uid);
        auto location = location_.Value();
        if (!resource || !location) return;
        const LocationResourceVo& settings = settings_.GetResourceSettings(location->LocationType(), resource->objectType().Value);
        // The upper bound of the integer range is exclusive, hence the + 1: limits of 3 and 5 give
        // Range(3, 6), which can return 3, 4 or 5.
        resource->ReplaceDurability(static_cast<float>(random_.Range(settings.minDurability, settings.maxDurability + 1)));
        // The place is the one it started with, whatever its position is by now. Only the turn
        // around the vertical axis is new.
        resource->ReplacePosition(resource->initialPosition().Value);
        resource->ReplaceRotation(Quaternion::Euler(0, random_.Range(0.f, 360.f), 0));
        resource->isCanBeInteracted(true);
        // Cleared last, so whoever reacts to the flag finds durability, position and rotation
        // already renewed. In TreeView, for example, OnInvisibleRemoved stops a fall that is still
        // running and counts the tree as standing again.
        resource->isInvisible(false);
    }

private:
    GameContext& game_;
    ILocationViewHolder& location_;
    ILocationSettingsBase& settings_;
    IRandomProvider& random_;
};

// Turns one command into at most one enemy. The spawner entity holds both the possible points and
// the number of enemies it may still release.
class SpawnEnemySystem final : public ACommandSystem<ActionMatcher::SpawnEnemy> {
public:
    SpawnEnemySystem(ActionContext& action, GameContext& game, IRandomProvider& random) : ACommandSystem(action), game_(game), random_(random) {}

protected:
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.spawnEnemy().OasisUid;
        GameEntity* spawner = game_.GetEntityWithUid(uid);
        // A spawner without the count component is treated like one whose count has reached 0: the
        // command has no effect.
        if (!spawner || !spawner->hasEnemyCount() || spawner->enemyCount().Value == 0 || !spawner->hasSpawnEnemyPoints()) return;
        auto& points = spawner->spawnEnemyPoints().Value;
        if (points.empty()) return;
        // The exclusive upper bound makes the size a fitting limit: four points give an index from
        // 0 to 3. An empty list has no valid index and has already been turned away. The point
        // decides the kind of enemy as well as the place.
        const EnemySpawnPoint& point = points[random_.Range(0, static_cast<int>(points.size()))];
        // The owner links the enemy to the spawner it came from.
        GameExtensions::CreateAi(game_, point.EnemyType, point.Position).AddOwner(uid);
        // Only a spawn that took place is counted, so a command refused above costs nothing. A
        // count of 3 becomes 2, and after the spawn that makes it 0 the check above stops further
        // ones.
        spawner->ReplaceEnemyCount(spawner->enemyCount().Value - 1);
    }

private:
    GameContext& game_;
    IRandomProvider& random_;
};

/// What a dead enemy leaves lies within its body.
class SetEnemyAsDropContainerSystem final : public ACommandSystem<ActionMatcher::SetEnemyAsDropContainer> {
public:
    SetEnemyAsDropContainerSystem(ActionContext& action, GameContext& game, IAiContainersBase& settings, IDropContainerFactory& containers)
        : ACommandSystem(action), game_(game), settings_(settings), containers_(containers) {}

protected:
    // The type that selects the contents comes from the command, not from the enemy entity. A type
    // without settings leaves nothing behind. The enemy must still have its position and rotation,
    // since both are read without asking.
    void CarryOut(ActionEntity& command) override {
        auto [uid, type] = command.setEnemyAsDropContainer();
        GameEntity* enemy = game_.GetEntityWithUid(uid);
        const SimpleDropContainerVo* leaves = settings_.Get(type);
        if (!enemy || !leaves) return;
        GameEntity& container = containers_.CreateSimple(enemy->position().Value, enemy->rotation().Value, *leaves);
        // The owner ties the container to the enemy. It stays invisible because the body is what
        // the player sees.
        container.ReplaceOwner(uid);
        container.isInvisible(true);
    }

private:
    GameContext& game_;
    IAiContainersBase& settings_;
    IDropContainerFactory& containers_;
};

// Revives through the service first and announces it afterwards, so those who answer the signal,
// such as SignalReviveSystem, which opens the game HUD, come after the service has done its work.
class ReviveSystem final : public ACommandSystem<ActionMatcher::Revive> {
public:
    ReviveSystem(ActionContext& action, SignalContext& signals, IGameReviveService& service) : ACommandSystem(action), signals_(signals), service_(service) {}

protected:
    void CarryOut(ActionEntity&) override {
        service_.Revive();
        signals_.CreateEntity().AddSignalRevive(true);
    }

private:
    SignalContext& signals_;
    IGameReviveService& service_;
};

// --- what stands in the carriage is there once the player has been taught, and never in the wave mode ---

template <auto* Command>
class AInitCarriageSystem : public ACommandSystem<Command> {
protected:
    AInitCarriageSystem(ActionContext& action, GameContext& game, ITutorialService& tutorial, IMatchModeService& matchMode)
        : ACommandSystem<Command>(action), game_(game), tutorial_(tutorial), matchMode_(matchMode) {}

    // The shared path for chests and stations. The caller passes the getter that picks the list of
    // views from the carriage, and a function that receives this list and the uid of the player as
    // owner. It does nothing until both the carriage view and the player exist.
    template <class TView>
    void Init(const std::vector<Ref<TView>>& (ICarriageView::*of)() const, auto init) {
        GameEntity *carriage = game_.carriageEntity(), *player = game_.playerEntity();
        // The linked view may be of another kind; the cast then gives null and the command ends
        // below.
        auto* view = carriage && carriage->hasLink() ? dynamic_cast<ICarriageView*>(carriage->link().View.Get()) : nullptr;
        if (!view || !player) return;
        auto& views = (view->*of)();
        bool isThere = tutorial_.IsTutorialCompleted() && matchMode_.CurrentMode() == EMatchMode::Regular;
        // Runs for both outcomes, so views that were active are also switched off when the
        // condition no longer holds. The function that fills them is called only afterwards, and
        // only if they are shown.
        for (auto& one : views) one->GetObject().SetActive(isThere);
        if (isThere) init(views, player->uid().Value);
    }

private:
    GameContext& game_;
    ITutorialService& tutorial_;
    IMatchModeService& matchMode_;
};

// Gives the chests of the carriage to the player by way of Init.
class InitCarriageChestsSystem final : public AInitCarriageSystem<ActionMatcher::InitCarriageChests> {
public:
    InitCarriageChestsSystem(ActionContext& action, GameContext& game, ITutorialService& tutorial, IMatchModeService& matchMode, IGameChestInitService& chests)
        : AInitCarriageSystem(action, game, tutorial, matchMode), chests_(chests) {}

protected:
    void CarryOut(ActionEntity&) override {
        // Init calls the lambda before it returns, so capturing by reference is enough.
        Init(&ICarriageView::ChestViews, [&](auto& views, Uid owner) { chests_.InitChests(views, owner); });
    }

private:
    IGameChestInitService& chests_;
};

// The same for the stations: only the getter and the service differ.
class InitCarriageStationsSystem final : public AInitCarriageSystem<ActionMatcher::InitCarriageStations> {
public:
    InitCarriageStationsSystem(ActionContext& action, GameContext& game, ITutorialService& tutorial, IMatchModeService& matchMode,
                               IGameStationInitService& stations)
        : AInitCarriageSystem(action, game, tutorial, matchMode), stations_(stations) {}

protected:
    void CarryOut(ActionEntity&) override {
        Init(&ICarriageView::StationViews, [&](auto& views, Uid owner) { stations_.InitStations(views, owner); });
    }

private:
    IGameStationInitService& stations_;
};

} // namespace

REGISTER_GAME_SYSTEM(RespawnResourceSystem)
REGISTER_GAME_SYSTEM(SpawnEnemySystem)
REGISTER_GAME_SYSTEM(SetEnemyAsDropContainerSystem)
REGISTER_GAME_SYSTEM(ReviveSystem)
REGISTER_GAME_SYSTEM(InitCarriageChestsSystem)
REGISTER_GAME_SYSTEM(InitCarriageStationsSystem)
