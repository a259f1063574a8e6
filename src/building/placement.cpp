// Putting up what the player builds, and clearing what blocks the way.
#include "building/placement_service.h"
#include "crafting/receipts.h"
#include "engine/log/log.h"
#include "items/container_item_factory.h"
#include "items/transaction_service.h"
#include "model/action.h"
#include "model/components/blockage_vo.h"
#include "model/components/craft_request.h"
#include "model/components/standard.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/records/container_sources.h"
#include "model/systems/command_system.h"
#include "model/systems/game_modes.h"

namespace {

/// Puts up one piece, which may have to be made first. When there is nothing left to put up, building ends.
class DoPlacementSystem final : public ACommandSystem<ActionMatcher::DoPlacement> {
public:
    DoPlacementSystem(ActionContext& action, GameContext& game, InputContext& input, ContainerActionContext& containerAction, CraftStationContext& stations,
                      CraftStationActionContext& crafts, IPlacementService& placement, IContainerItemService& items, IBlueprintReceiptService& receipts)
        : ACommandSystem(action), action_(action), game_(game), input_(input), containerAction_(containerAction), stations_(stations), crafts_(crafts),
          placement_(placement), items_(items), receipts_(receipts) {}

protected:
    bool Filter(const ActionEntity& command) const override { return ACommandSystem::Filter(command) && IsIn(game_, {GameMode::Placement}); }
    void CarryOut(ActionEntity& command) override {
        EObjectType type = placement_.PlacementObject();
        if (type == EObjectType::None || !placement_.CanPlace()) return;
        if (command.doPlacement().ObjectType.value_or(type) != type) return; // was made to be put up, but the player builds something else by now
        if (ContainerItemEntity* item = items_.GetFirstItemFromInventoryOrChests(type)) {
            if (placement_.DoPlacement().Success)
                containerAction_.CreateEntity().AddRemoveItemFromContainer(item->uid().Value, 1, item->inContainer().Uid, ItemFromContainerSource::Placement);
        } else if (receipts_.CanStationCraftItem(type)) {
            Craft(type);
        } else if (input_.hasPlacementMode()) {
            input_.RemovePlacementMode();
        }
    }

private:
    void Craft(EObjectType type) {
        CraftStationEntity* blueprints = stations_.blueprintEntity();
        if (!blueprints) return;
        auto place = [&action = action_, type] { action.CreateEntity().AddDoPlacement(type); };
        crafts_.CreateEntity().AddCraft(CraftRequest::Blueprint(blueprints->uid().Value, type, place));
    }

    ActionContext& action_;
    GameContext& game_;
    InputContext& input_;
    ContainerActionContext& containerAction_;
    CraftStationContext& stations_;
    CraftStationActionContext& crafts_;
    IPlacementService& placement_;
    IContainerItemService& items_;
    IBlueprintReceiptService& receipts_;
};

/// Puts down what was moved.
class EditPlacementSystem final : public ACommandSystem<ActionMatcher::EditPlacement> {
public:
    EditPlacementSystem(ActionContext& action, InputContext& input, IPlacementService& placement) : ACommandSystem(action), input_(input), placement_(placement) {}

protected:
    void CarryOut(ActionEntity&) override {
        if (placement_.CanPlace() && placement_.DoPlacement().Success && input_.hasPlacementMode()) input_.RemovePlacementMode();
    }

private:
    InputContext& input_;
    IPlacementService& placement_;
};

// --- blockages ---

template <auto* Command>
class ABlockageSystem : public ACommandSystem<Command> {
protected:
    ABlockageSystem(ActionContext& action, GameContext& game) : ACommandSystem<Command>(action), action_(action), game_(game) {}
    virtual void Pay(GameEntity& blockage, const std::vector<ItemVo>& price) = 0;

    bool Filter(const ActionEntity& command) const final { return ACommandSystem<Command>::Filter(command) && IsIn(game_, {GameMode::Game}); }
    void Remove(Uid blockage, std::string_view system) {
        GameEntity* entity = game_.GetEntityWithUid(blockage);
        if (!entity || !entity->hasBlockageVo()) return Log::Error("[{0}] Blockage is invalid {1}", system, entity ? ToText(*entity) : "");
        if (entity->isInvisible()) return Log::Error("[{0}] Attempt to remove invisible blockage", system);
        Pay(*entity, entity->blockageVo().Value.requiredItems);
    }

    ActionContext& action_;
    GameContext& game_;
};

class RemoveBlockageForItemsSystem final : public ABlockageSystem<ActionMatcher::RemoveBlockageForItems> {
public:
    RemoveBlockageForItemsSystem(ActionContext& action, GameContext& game, ITransactionService& transactions)
        : ABlockageSystem(action, game), transactions_(transactions) {}

protected:
    void CarryOut(ActionEntity& command) override { Remove(command.removeBlockageForItems().BlockageUid, "RemoveBlockageForItemsSystem"); }
    void Pay(GameEntity& blockage, const std::vector<ItemVo>& price) override {
        transactions_.TransactItems(price, [&action = action_, uid = blockage.uid().Value] { action.CreateEntity().AddCompleteRemoveBlockage(uid); });
    }

private:
    ITransactionService& transactions_;
};

class RemoveBlockageForCoinsSystem final : public ABlockageSystem<ActionMatcher::RemoveBlockageForCoins> {
public:
    RemoveBlockageForCoinsSystem(ActionContext& action, GameContext& game, ITransactionService& transactions)
        : ABlockageSystem(action, game), transactions_(transactions) {}

protected:
    void CarryOut(ActionEntity& command) override { Remove(command.removeBlockageForCoins().BlockageUid, "RemoveBlockageForCoinsSystem"); }
    void Pay(GameEntity& blockage, const std::vector<ItemVo>& price) override {
        auto remove = [&action = action_, &game = game_, uid = blockage.uid().Value] {
            GameEntity* blockage = game.GetEntityWithUid(uid);
            if (!blockage || blockage->isInvisible()) return false; // it went while the player bought coins
            action.CreateEntity().AddCompleteRemoveBlockage(uid);
            return true;
        };
        transactions_.TransactCoinsByItems(price, remove, EIapSourceType::RemoveBlockage);
    }

private:
    ITransactionService& transactions_;
};

class CompleteRemoveBlockageSystem final : public ACommandSystem<ActionMatcher::CompleteRemoveBlockage> {
public:
    CompleteRemoveBlockageSystem(ActionContext& action, GameContext& game) : ACommandSystem(action), game_(game) {}

protected:
    bool Filter(const ActionEntity& command) const override { return ACommandSystem::Filter(command) && IsIn(game_, {GameMode::Game}); }
    void CarryOut(ActionEntity& command) override {
        GameEntity* blockage = game_.GetEntityWithUid(command.completeRemoveBlockage().BlockageUid);
        if (!blockage) return;
        blockage->isCanBeInteracted(false);
        blockage->isInvisible(true);
    }

private:
    GameContext& game_;
};

} // namespace

REGISTER_GAME_SYSTEM(DoPlacementSystem)
REGISTER_GAME_SYSTEM(EditPlacementSystem)
REGISTER_GAME_SYSTEM(RemoveBlockageForItemsSystem)
REGISTER_GAME_SYSTEM(RemoveBlockageForCoinsSystem)
REGISTER_GAME_SYSTEM(CompleteRemoveBlockageSystem)
