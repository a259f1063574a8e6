// The stations and chests of the train, and the stations that the player has built.
#include "crafting/station_setup.h"
#include "engine/ecs/reactive_system.h"
#include "model/action.h"
#include "model/craft_station.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"
#include "model/systems/match_mode_service.h"
#include "train/carriage_chests.h"
#include "train/train_views.h"
#include "world/scene_link.h"
#include "world/tutorial_service.h"

namespace {

// Asks for the train's stations and chests to be set up once the carriage is linked. The work is
// done by the two command systems at the end, which receive it as action entities.
struct ConfigureInteractableObjectsOnCarriageSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Carriage().Added().If(GameMatcher::Link()); }
    void Execute(std::span<GameEntity* const> entities) override {
        // The carriage is not passed along, as `Init` looks it up in the game context. Only the
        // number of entities matters here.
        for (size_t i = 0; i < entities.size(); i++) {
            action_.CreateEntity().isInitCarriageStations(true);
            action_.CreateEntity().isInitCarriageChests(true);
        }
    }

    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureInteractableObjectsOnCarriageSystem)

/// Sets up the entity that crafts for a station.
struct CraftStationsInitializeSystem final : AEachReactiveSystem<GameEntity> {
    // Without the furniture flag a station is ignored here.
    Trigger GetTrigger() const override { return GameMatcher::Station().Added().If(GameMatcher::Furniture()); }
    void ExecuteOne(GameEntity& station) override {
        // A station and its crafting entity share one `Uid`, which is how they find each other. An
        // outcome slot is the sign that the crafting entity has been set up.
        const CraftStationEntity* crafting = craftStation_.GetEntityWithUid(station.uid());
        if (crafting && crafting->hasOutcomeSlot()) return; // loaded from a save, so it is ready
        // A new station gets its view later in this frame. Replacing the component calls this again in the next frame.
        if (station.isInstantiate() && !station.hasLink()) station.ReplaceStation(station.station().Type);
        else stations_.CreateOrInit(station);
    }

    CraftStationContext& craftStation_ = Need();
    IStationCraftInitService& stations_ = Need();
};
REGISTER_GAME_SYSTEM(CraftStationsInitializeSystem)

/// Sets up a saved station when its view has set the object type, which saves do not store.
struct ConfigureCraftStationsOnCarriageSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::ObjectType().Added(); }
    // Other entities, such as chests, get an object type too, so stations are picked out here. The
    // `Uid` is needed for the lookup below.
    bool Filter(const GameEntity& entity) const override {
        return entity.hasStation() && entity.hasUid() && !entity.isDestroyed();
    }
    void ExecuteOne(GameEntity& station) override {
        CraftStationEntity* crafting = craftStation_.GetEntityWithUid(station.uid());
        // Without a crafting entity the station is not a saved one, and
        // `CraftStationsInitializeSystem` deals with it. A crafting entity that already has its
        // type is left alone.
        if (crafting && !crafting->hasObjectType()) stations_.CreateOrInit(*crafting, station);
    }

    CraftStationContext& craftStation_ = Need();
    IStationCraftInitService& stations_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureCraftStationsOnCarriageSystem)

struct ConfigureChestsOnCarriageSystem final : AEachReactiveSystem<GameEntity> {
    // Waits for the object type because `CreateOrInit` chooses the container settings by it.
    Trigger GetTrigger() const override { return GameMatcher::ObjectType().Added().If(GameMatcher::Chest()); }
    void ExecuteOne(GameEntity& chest) override { chests_.CreateOrInit(chest); }

    IChestContainerInitService& chests_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureChestsOnCarriageSystem)

template <auto* Command>
class AInitCarriageSystem : public ACommandSystem<Command> {
protected:
    // Shows or hides the views that `of` selects on the carriage, and passes them to `init` with
    // the player's `Uid` only if they are shown.
    template <class TView>
    void Init(const std::vector<Ref<TView>>& (ICarriageView::*of)() const, auto init) {
        GameEntity *carriage = game_.carriageEntity(), *player = game_.playerEntity();
        auto* view = ViewOf<ICarriageView>(carriage);
        // Without a carriage view or a player the request ends here, and the views keep the state
        // they had.
        if (!view || !player) return;
        auto& views = (view->*of)();
        // Both conditions are needed: in wave mode, or before the tutorial is completed, the views
        // are hidden and no entities are made for them.
        bool isThere = tutorialService_.IsTutorialCompleted() && matchMode_.CurrentMode() == EMatchMode::Regular;
        // This runs in both cases, so a repeated command also brings hidden views back once the
        // conditions are met.
        for (auto& one : views) one->GetObject().SetActive(isThere);
        if (isThere) init(views, player->uid());
    }

private:
    GameContext& game_ = Need();
    ITutorialService& tutorialService_ = Need();
    IMatchModeService& matchMode_ = Need();
};

// The player becomes the owner of the chests. Together with the index of each view, this is what
// later leads a chest to its saved container.
struct InitCarriageChestsSystem final : AInitCarriageSystem<ActionMatcher::InitCarriageChests> {
    void CarryOut(ActionEntity&) override {
        Init(&ICarriageView::ChestViews, [&](auto& views, Uid owner) { chests_.InitChests(views, owner); });
    }

    IGameChestInitService& chests_ = Need();
};
REGISTER_GAME_SYSTEM(InitCarriageChestsSystem)

struct InitCarriageStationsSystem final : AInitCarriageSystem<ActionMatcher::InitCarriageStations> {
    // Follows the same path as the chests, with the station views and the station service.
    void CarryOut(ActionEntity&) override {
        Init(&ICarriageView::StationViews, [&](auto& views, Uid owner) { stations_.InitStations(views, owner); });
    }

    IGameStationInitService& stations_ = Need();
};
REGISTER_GAME_SYSTEM(InitCarriageStationsSystem)

} // namespace
