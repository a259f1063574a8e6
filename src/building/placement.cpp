// Building, from the choice of a piece until it stands.
#include "building/construction_settings.h"
#include "building/constructions_service.h"
#include "building/placement_service.h"
#include "engine/audio/sound_player.h"
#include "engine/ecs/reactive_system.h"
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "items/container_item_factory.h"
#include "items/container_service.h"
#include "items/transaction_service.h"
#include "model/action.h"
#include "model/components/constructions_map.h"
#include "model/components/craft_request.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/records/blueprint_receipts.h"
#include "model/records/container_sources.h"
#include "model/records/object_type.h"
#include "model/signal.h"
#include "model/signals/crafts.h"
#include "model/signals/items.h"
#include "model/systems/command_system.h"
#include "model/systems/game_modes.h"
#include "model/systems/linked_entity_repository.h"
#include "model/systems/player_actions.h"
#include "world/game_extensions.h"
#include "world/scene_views.h"

// Runs building as a mode that lasts as long as the input context has a PlacementMode component.
// When it is added, the placement service is told which piece to begin, the game mode changes and
// the window opens; when it is removed, all this is undone. Code that wants to stop building
// therefore only removes the component. In between, the preview is shown from the piece that the
// service holds, and commands put that piece down. Once a construction has both a place and a
// parent, its cell is marked in the map of its container and its owner is set.
struct PlacementWindow;

namespace {

// PreEditPlacement, in which the player still picks what to move, does not count as building.
// Entering it therefore ends a placement that is under way.
bool IsBuilding(const GameContext& game) {
    return IsIn(game, {GameMode::Placement, GameMode::EditPlacement, GameMode::PreviewPlacement});
}

using M = SignalMatcher;

/// Places one piece, which may have to be crafted first. When there is nothing left to place, building ends.
struct DoPlacementSystem final : ACommandSystem<ActionMatcher::DoPlacement> {
    // A command may be carried out well after it was created, for example once a craft is done, so
    // the mode is checked here. EditPlacement is left out because a moved construction must not
    // use up an item.
    bool Filter(const ActionEntity& command) const override {
        return ACommandSystem::Filter(command) && IsIn(game_, {GameMode::Placement});
    }
    // Looks for a finished piece first, then tries to craft one, and leaves the mode only if
    // neither is possible. A command without a type comes from no craft, so it does not search the
    // inbox.
    void CarryOut(ActionEntity& command) override {
        EObjectType type = placement_.PlacementObject();
        std::optional<EObjectType> crafted = command.doPlacement().ObjectType; // to be placed at once
        if (type == EObjectType::None || !placement_.CanPlace()) return;
        if (crafted && *crafted != type) return; // the player is building something else by now
        ContainerItemEntity* item = items_.GetFirstItemFromInventoryOrChests(type);
        if (!item && crafted) // a new piece goes to the inbox if there is no room elsewhere
            item = containers_.GetFirstItemByTypeFromContainer(type, container_.inboxEntity()->uid());
        if (item && item->isBlueprintSlot()) {
            // The new command names the type, so it searches the inbox too, and it lapses if the
            // player has chosen another piece or left the mode by then.
            action_.CreateEntity().AddDoPlacement(type); // tries again, as the piece is still in its craft slot
        } else if (item) {
            // The item is removed only after the piece stands, so a failed attempt costs nothing.
            // It is taken from the container where it was found, which may be a chest or the
            // inbox.
            if (placement_.DoPlacement().Success)
                containerAction_.CreateEntity().AddRemoveItemFromContainer(item->uid(), 1, item->inContainer().Uid,
                                                                           ItemFromContainerSource::Placement);
        } else if (receipts_.CanStationCraftItem(type)) {
            Craft(type);
        } else if (input_.hasPlacementMode()) {
            input_.RemovePlacementMode();
        }
    }

    // Takes one of two ways: the piece is made on the spot, or a craft is requested whose callback
    // creates a new placement command. Without a blueprint station neither happens, and the mode
    // stays on.
    void Craft(EObjectType type) {
        CraftStationEntity* blueprints = craftStation_.blueprintEntity();
        if (!blueprints) return;
        const BlueprintReceipt* receipt = receipts_.GetReceipt(type);
        // Making in place puts down exactly one piece and stores none. A receipt that yields 4
        // would lose 3 of them, so it goes through the station, as does one whose ingredients are
        // not all there.
        if (receipt && receipt->outcome.Count == 1 && transactions_.HasItemsForTransaction(receipt->income))
            return MakeInPlace(type, *receipt);
        // Captures the context itself and not this system, so only the context has to outlive the
        // callback.
        auto place = [&action = action_, type] { action.CreateEntity().AddDoPlacement(type); };
        craftStationAction_.CreateEntity().AddCraft(CraftRequest::Blueprint(blueprints->uid(), type, place));
    }

    /// A piece that is placed at once is never carried, so it needs no room and is not announced.
    void MakeInPlace(EObjectType type, const BlueprintReceipt& receipt) {
        // Placing comes before paying. If the order were reversed, a placement that fails would
        // still take the ingredients.
        if (!placement_.DoPlacement().Success) return;
        containers_.RemoveItemsFromPlayer(receipt.income, ItemFromContainerSource::Craft);
        // No craft request is created on this way, so the action and the response that tell others
        // about the craft are sent from here.
        PlayerActionExtensions::CreateCraftItem(playerAction_, type);
        bus_.Fire(CraftResponse::Made({}, EStationType::Blueprint, type, 1, 0));
    }

    ActionContext& action_ = Need();
    PlayerActionContext& playerAction_ = Need();
    IContainerService& containers_ = Need();
    ITransactionService& transactions_ = Need();
    GameContext& game_ = Need();
    InputContext& input_ = Need();
    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    CraftStationContext& craftStation_ = Need();
    CraftStationActionContext& craftStationAction_ = Need();
    IPlacementService& placement_ = Need();
    IContainerItemService& items_ = Need();
    IBlueprintReceiptService& receipts_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(DoPlacementSystem)

/// Puts down a construction that was being moved.
struct EditPlacementSystem final : ACommandSystem<ActionMatcher::EditPlacement> {
    void CarryOut(ActionEntity&) override {
        // If the piece cannot stand here, the mode stays on and the player can try another place.
        if (placement_.CanPlace() && placement_.DoPlacement().Success && input_.hasPlacementMode())
            input_.RemovePlacementMode();
    }

    InputContext& input_ = Need();
    IPlacementService& placement_ = Need();
};
REGISTER_GAME_SYSTEM(EditPlacementSystem)

// --- the ground and the building mode ---

/// Lets the player build on the ground of a location, and restores what they have built there and on the train.
struct ConfigureBuildingGroundOnLocationSystem final : ASceneObjectsSystem {
    void InitializeLocation() override {
        // The ground has to exist before the loop below, which hands it to the factory as the
        // container of restored constructions.
        GameEntity& ground = GameExtensions::CreateConstructionContainer(game_, {}, true);
        ground.AddOwner(Location());
        // Having no parent means that a loaded construction is not yet attached to any container.
        auto saved = game_.GetGroup(
            GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Loaded()).NoneOf(GameMatcher::Parent()));
        GameEntity *deck = game_.carriageEntity(), *player = game_.playerEntity();
        for (GameEntity* built : saved.GetEntities()) {
            // The owner alone decides where a construction belongs: what the player owns goes on
            // the deck, the rest on the ground. If there is no carriage or no player, everything
            // goes on the ground.
            bool isAboard = deck && player && built->hasOwner() && built->owner().Uid == player->uid();
            factory_.Restore(isAboard ? *deck : ground, *built);
        }
    }

    IFurnitureFactory& factory_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureBuildingGroundOnLocationSystem)

struct EnableBuildingSystem final : AReactiveSystemWithPool<InputEntity> {
    Trigger GetTrigger() const override { return InputMatcher::PlacementMode().Added(); }
    void Execute(std::span<InputEntity* const> modes) override {
        auto mode = modes.front()->placementMode();
        // A uid means that an existing construction is moved, and it takes precedence over the
        // type.
        if (mode.ChangePlaceObjectUid) {
            placement_.BeginPlacementItemById(*mode.ChangePlaceObjectUid);
            game_.ReplaceGameMode(GameMode::EditPlacement);
        } else {
            // The type may be None. The mode and the window then start without a piece, and until
            // one is chosen there is no preview and placement commands do nothing.
            if (mode.PlaceObjectType != EObjectType::None) placement_.BeginPlacementItem(mode.PlaceObjectType);
            game_.ReplaceGameMode(GameMode::Placement);
        }
        OpenWindow<PlacementWindow>(bus_, EWindowLayer::Local);
    }

    GameContext& game_ = Need();
    IPlacementService& placement_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(EnableBuildingSystem)

struct DisableBuildingSystem final : AReactiveSystemWithPool<InputEntity> {
    Trigger GetTrigger() const override { return InputMatcher::PlacementMode().Removed(); }
    void Execute(std::span<InputEntity* const>) override {
        placement_.EndPlacement();
        CloseWindow<PlacementWindow>(bus_, EWindowLayer::Local);
        // Covers every hidden object that has a place, not just the one that was moved.
        for (GameEntity* object : hidden_.GetEntities()) object->isHidden(false);
        // Building may have ended because another mode began. That mode must be kept, so only the
        // two modes set by EnableBuildingSystem are replaced.
        if (!IsIn(game_, {GameMode::Placement, GameMode::EditPlacement})) return;
        const GameEntity* player = game_.playerEntity();
        // This change wakes DetectPlacementModeEndSystem, which finds the component already gone
        // and does nothing, so the two systems do not set each other off endlessly.
        game_.ReplaceGameMode(player && player->hasInWater() ? GameMode::Swimming : GameMode::Game);
    }

    GameContext& game_ = Need();
    Group<GameEntity> hidden_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Hidden()));
    IPlacementService& placement_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(DisableBuildingSystem)

struct DetectPlacementForObjectSystem final : IExecuteSystem {
    void Execute() override {
        // If no game mode is set at all, the preview is still updated.
        if (game_.hasGameMode() && !IsBuilding(game_)) return;
        if (auto moved = placement_.ChangePlaceObjectUid()) {
            GameEntity* object = game_.GetEntityWithUid(*moved);
            if (!object) {
                if (input_.hasPlacementMode()) input_.RemovePlacementMode(); // the moved object is gone
            } else if (object->hasObjectType() && object->hasRotation()) {
                // A moved object keeps its own rotation, and its uid is passed along so that the
                // preview can tell it from a new piece.
                preview_.Show(object->objectType(), object->rotation(), moved);
            }
        } else if (EObjectType placed = placement_.PlacementObject(); placed != EObjectType::None) {
            preview_.Show(placed, {}, {});
        }
    }

    GameContext& game_ = Need();
    InputContext& input_ = Need();
    IConstructionPreviewService& preview_ = Need();
    IPlacementService& placement_ = Need();
};
REGISTER_GAME_SYSTEM(DetectPlacementForObjectSystem)

struct DetectPlacementModeEndSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::GameMode().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.hasGameMode(); }
    void Execute(std::span<GameEntity* const>) override {
        // Asks for the current mode and not for the one that triggered this. Going from Placement
        // to PreviewPlacement keeps the component, while going to Swimming removes it.
        if (!IsBuilding(game_) && input_.hasPlacementMode()) input_.RemovePlacementMode();
    }

    GameContext& game_ = Need();
    InputContext& input_ = Need();
};
REGISTER_GAME_SYSTEM(DetectPlacementModeEndSystem)

/// While the player is building, nothing else can be used.
struct InteractingPlacementFilterSystem final : AInteractingFilterSystem {
    // Outside Placement this returns false before Mark is reached, so objects stay unmarked.
    // EditPlacement and PreviewPlacement are outside too.
    bool Offer(GameEntity& object) override {
        return IsIn(game_, {GameMode::Placement}) &&
               Mark<PlacementInteractParameters>(object, InteractType::Placement, TypeOf(object));
    }
};
REGISTER_GAME_SYSTEM(InteractingPlacementFilterSystem)

/// A construction can be moved if no other falls without it. The ground floor and the original parts of a carriage
/// always stay.
struct InteractingPlacedObjectFilterSystem final : AInteractingFilterSystem {
    bool Offer(GameEntity& object) override {
        if (!IsIn(game_, {GameMode::PreEditPlacement})) return false;
        // Stations and chests that stand in no cell are shown as not movable. Other objects
        // without a place are not offered.
        if (!object.hasPlace())
            return (object.hasStation() || object.isChest()) &&
                   Show<PlaceObjectInteractParameters>(object, InteractType::PlacedObject, false, TypeOf(object));
        const ConstructionPlace& place = object.place();
        GameEntity* container = ParentOf(game_, object);
        // Returns before the flag is set and before Show, so the object is not presented as
        // movable. Floors of higher storeys, where y is above 0, go on to the check below.
        if (!container || (constructions_.IsFloor(object) && place.y == 0)) return true;
        bool canMove = constructions_.CanMove(*container, TypeOf(object), place, object.rotation());
        // The flag and what is shown come from the same answer, so they cannot disagree.
        object.isEditingPlacement(canMove);
        return Show<PlaceObjectInteractParameters>(object, InteractType::PlacedObject, canMove, TypeOf(object));
    }

    IConstructionsService& constructions_ = Need();
};
REGISTER_GAME_SYSTEM(InteractingPlacedObjectFilterSystem)

struct RemoveEditingPlacementSystem final : ICleanupSystem {
    // The flag lasts only until the next cleanup, so it vanishes by itself once the filter above
    // stops setting it.
    void Cleanup() override {
        for (GameEntity* object : group_.GetEntities()) object->isEditingPlacement(false);
    }

    GameContext& game_ = Need();
    Group<GameEntity> group_ = game_.GetGroup(GameMatcher::EditingPlacement());
};
REGISTER_GAME_SYSTEM(RemoveEditingPlacementSystem)

/// Marks the cell of a new or moved construction as taken. The code that moved it has already freed the old cell.
struct AddBuildingSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Place().Added().If(GameMatcher::Parent()); }
    void ExecuteOne(GameEntity& entity) override {
        GameEntity* container = game_.GetEntityWithUid(entity.parent().Uid);
        // If the container is gone or has no map, the owner stays as it was too.
        if (!container || !container->hasConstructionsMap()) return;
        Silently(container->constructionsMap()).Add(entity.place(), entity.uid());
        GiveTo(OwnerOfWhatStandsOn(*container, game_), entity.uid());
    }

    /// Changes the owner of the construction, its contents and its products.
    void GiveTo(Uid owner, Uid uid) {
        // The game, container and craft station contexts use the same uid for one construction. If
        // only the first two know uid 7, two owners change and the null from the third is skipped.
        // Things without an owner do not get one, and an equal owner is not replaced, which avoids
        // needless reactions.
        auto give = [owner](auto* thing) {
            if (thing && thing->hasOwner() && thing->owner().Uid != owner) thing->ReplaceOwner(owner);
        };
        give(game_.GetEntityWithUid(uid));
        give(container_.GetEntityWithUid(uid));
        give(craftStation_.GetEntityWithUid(uid));
    }

    GameContext& game_ = Need();
    ContainerContext& container_ = Need();
    CraftStationContext& craftStation_ = Need();
};
REGISTER_GAME_SYSTEM(AddBuildingSystem)

struct SignalPlaceObjectSystem final : ACommandSystem<M::SignalPlaceObject> {
    void CarryOut(SignalEntity& signal) override {
        auto& [type, place] = signal.signalPlaceObject();
        bus_.Fire(SignalPlaceObject{type, place});
        // The event is fired first and does not depend on audio, which may be null.
        if (audio_) audio_->PlayFx("Thump");
    }

    IVzAudio* audio_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(SignalPlaceObjectSystem)

} // namespace
