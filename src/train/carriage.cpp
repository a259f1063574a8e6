// The stations and chests of the train, and stations that the player built.
#include "crafting/station_setup.h"
#include "engine/ecs/reactive_system.h"
#include "model/action.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "train/carriage_chests.h"

namespace {

class ConfigureInteractableObjectsOnCarriageSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    ConfigureInteractableObjectsOnCarriageSystem(GameContext& game, ActionContext& action) : AReactiveSystemWithPool(game), action_(action) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::Carriage().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.isCarriage() && entity.hasLink() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> entities) override {
        for (size_t i = 0; i < entities.size(); i++) {
            action_.CreateEntity().isInitCarriageStations(true);
            action_.CreateEntity().isInitCarriageChests(true);
        }
    }

private:
    ActionContext& action_;
};

/// Behind each station stands the entity that crafts.
class CraftStationsInitializeSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    CraftStationsInitializeSystem(GameContext& game, CraftStationContext& craftStations, IStationCraftInitService& stations)
        : AReactiveSystemWithPool(game), craftStations_(craftStations), stations_(stations) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::Station().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.hasStation() && entity.isFurniture() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> entities) override {
        for (GameEntity* station : entities) {
            const CraftStationEntity* crafting = craftStations_.GetEntityWithUid(station->uid().Value);
            if (crafting && crafting->hasOutcomeSlot()) continue; // it was saved, and is set up
            // The view of what was built comes later in the frame: look again in the next one.
            if (station->isInstantiate() && !station->hasLink()) station->ReplaceStation(station->station().Type);
            else stations_.CreateOrInit(*station);
        }
    }

private:
    CraftStationContext& craftStations_;
    IStationCraftInitService& stations_;
};

/// A save does not say what kind of object a station is; its view does.
class ConfigureCraftStationsOnCarriageSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    ConfigureCraftStationsOnCarriageSystem(GameContext& game, CraftStationContext& craftStations, IStationCraftInitService& stations)
        : AReactiveSystemWithPool(game), craftStations_(craftStations), stations_(stations) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::ObjectType().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.hasStation() && entity.hasUid() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> entities) override {
        for (GameEntity* station : entities) {
            CraftStationEntity* crafting = craftStations_.GetEntityWithUid(station->uid().Value);
            if (crafting && !crafting->hasObjectType()) stations_.CreateOrInit(*crafting, *station);
        }
    }

private:
    CraftStationContext& craftStations_;
    IStationCraftInitService& stations_;
};

class ConfigureChestsOnCarriageSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    ConfigureChestsOnCarriageSystem(GameContext& game, IChestContainerInitService& chests) : AReactiveSystemWithPool(game), chests_(chests) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::ObjectType().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.isChest() && entity.hasObjectType() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> entities) override {
        for (GameEntity* chest : entities) chests_.CreateOrInit(*chest);
    }

private:
    IChestContainerInitService& chests_;
};

} // namespace

REGISTER_GAME_SYSTEM(ConfigureInteractableObjectsOnCarriageSystem)
REGISTER_GAME_SYSTEM(CraftStationsInitializeSystem)
REGISTER_GAME_SYSTEM(ConfigureCraftStationsOnCarriageSystem)
REGISTER_GAME_SYSTEM(ConfigureChestsOnCarriageSystem)
