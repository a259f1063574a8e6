// Blockages, from the set-up of a location until the way is free.
#include "places/blockages.h"

#include "building/construction_destroy_effect.h"
#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/physics/collider.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "items/transaction_service.h"
#include "model/action.h"
#include "model/components/blockage_vo.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/blockage_vo.h"
#include "model/screen/item_windows.h"
#include "model/systems/command_system.h"
#include "model/systems/game_modes.h"
#include "model/systems/location_initialize_system.h"
#include "model/tables/tables.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/scene_link.h"
#include "world/scene_views.h"
#include "world/sound_settings.h"

struct BlockageRemoveWindow;

namespace {

struct ConfigureBlockagesOnLocationSystem final : ALocationInitializeSystem {
    void InitializeLocation() override {
        auto location = location_.Value();
        if (!location) return;
        // Blockages that already exist are matched to the views of the scene by index. A match
        // keeps its entity, and with it the state of being cleared; a view without one gets a new
        // entity.
        auto restored = RestoredByIndex(game_, GameMatcher::Blockage());
        for (BlockageView* view : PresentIndexed(location->BlockageViews())) {
            const BlockageVo* settings = settings_.GetByType(view->blockageType);
            // GetByType has already logged the missing row. The view is left without an entity,
            // and the others are still set up.
            if (!settings) continue;
            if (auto known = restored.find(view->Index()); known != restored.end())
                factory_.InitExisting(*known->second, *settings, *view);
            else factory_.Create(*settings, *view);
        }
    }

    GameContext& game_ = Need();
    IGameLocationViewHolder& location_ = Need();
    IBlockagesBase& settings_ = Need();
    IBlockageFactory& factory_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureBlockagesOnLocationSystem)

struct InteractingBlockageFilterSystem final : AInteractingFilterSystem {
    bool Offer(GameEntity& object) override {
        // Mark comes last, so it touches only objects that passed both tests. The BlockageVo is
        // there once InitExisting has run.
        return object.isBlockage() && object.hasBlockageVo() &&
               Mark<UsableInteractParameters>(object, InteractType::Usable);
    }
};
REGISTER_GAME_SYSTEM(InteractingBlockageFilterSystem)

struct InteractWithBlockageSystem final : AInteractWithObjectSystem {
    bool IsOfKind(const GameEntity& object) const override { return object.isBlockage() && object.hasBlockageVo(); }
    void Command(ActionEntity& action, Uid object) override { action.AddInteractedWithBlockage(object); }
};
REGISTER_GAME_SYSTEM(InteractWithBlockageSystem)

/// Opens the window in which the player pays.
struct InteractedWithBlockageSystem final : ACommandSystem<ActionMatcher::InteractedWithBlockage> {
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.interactedWithBlockage().BlockageUid;
        GameEntity* blockage = game_.GetEntityWithUid(uid);
        // The command carries only a uid, so the entity may be gone by the time it is carried out.
        if (!blockage) return;
        blockage->isInteracted(true);
        blockage->isOpened(true);
        // The window learns which blockage it is for before it is asked to open.
        window_.Configure(uid);
        OpenWindow<BlockageRemoveWindow>(bus_, EWindowLayer::Local);
    }

    GameContext& game_ = Need();
    SignalBus& bus_ = Need();
    IBlockageRemoveViewController& window_ = Need();
};
REGISTER_GAME_SYSTEM(InteractedWithBlockageSystem)

template <auto* Command>
class ABlockageSystem : public ACommandSystem<Command> {
protected:
    // Called by Remove after its checks. The implementations take the price and, once that is
    // done, send CompleteRemoveBlockage; they do not clear the blockage themselves.
    virtual void Pay(GameEntity& blockage, const std::vector<ItemVo>& price) = 0;

    // Payment commands count only in GameMode::Game. Being final, this rule holds for both ways to
    // pay.
    bool Filter(const ActionEntity& command) const final {
        return ACommandSystem<Command>::Filter(command) && IsIn(game_, {GameMode::Game});
    }
    void Remove(Uid blockage, std::string_view system) {
        GameEntity* entity = game_.GetEntityWithUid(blockage);
        if (!entity || !entity->hasBlockageVo())
            return Log::Error("[{0}] Blockage is invalid {1}", system, entity ? ToText(*entity) : "");
        // An invisible blockage is one already cleared. Stopping here keeps a second command from
        // charging for it again.
        if (entity->isInvisible()) return Log::Error("[{0}] Attempt to remove invisible blockage", system);
        // The price is the one stored on the entity, which InitExisting took from the table when
        // the location was set up.
        Pay(*entity, entity->blockageVo().requiredItems);
    }

    ActionContext& action_ = Need();
    GameContext& game_ = Need();
};

struct RemoveBlockageForItemsSystem final : ABlockageSystem<ActionMatcher::RemoveBlockageForItems> {
    void CarryOut(ActionEntity& command) override {
        Remove(command.removeBlockageForItems().BlockageUid, "RemoveBlockageForItemsSystem");
    }
    void Pay(GameEntity& blockage, const std::vector<ItemVo>& price) override {
        // The callback holds the uid and not the entity, so it does not depend on the entity still
        // being there when it runs. The clearing itself is left to CompleteRemoveBlockageSystem.
        transactions_.TransactItems(
            price, [&action = action_, uid = blockage.uid()] { action.CreateEntity().AddCompleteRemoveBlockage(uid); });
    }

    ITransactionService& transactions_ = Need();
};
REGISTER_GAME_SYSTEM(RemoveBlockageForItemsSystem)

struct RemoveBlockageForCoinsSystem final : ABlockageSystem<ActionMatcher::RemoveBlockageForCoins> {
    void CarryOut(ActionEntity& command) override {
        Remove(command.removeBlockageForCoins().BlockageUid, "RemoveBlockageForCoinsSystem");
    }
    void Pay(GameEntity& blockage, const std::vector<ItemVo>& price) override {
        // Looks the blockage up again by uid, because the check in Remove may be out of date by
        // now. On false no command is sent; on true the removal is under way.
        auto remove = [&action = action_, &game = game_, uid = blockage.uid()] {
            GameEntity* blockage = game.GetEntityWithUid(uid);
            if (!blockage || blockage->isInvisible()) return false; // it was cleared while the player bought coins
            action.CreateEntity().AddCompleteRemoveBlockage(uid);
            return true;
        };
        transactions_.TransactCoinsByItems(price, remove, EIapSourceType::RemoveBlockage);
    }

    ITransactionService& transactions_ = Need();
};
REGISTER_GAME_SYSTEM(RemoveBlockageForCoinsSystem)

struct CompleteRemoveBlockageSystem final : ACommandSystem<ActionMatcher::CompleteRemoveBlockage> {
    // The same condition on the game mode as for the payment commands.
    bool Filter(const ActionEntity& command) const override {
        return ACommandSystem::Filter(command) && IsIn(game_, {GameMode::Game});
    }
    void CarryOut(ActionEntity& command) override {
        GameEntity* blockage = game_.GetEntityWithUid(command.completeRemoveBlockage().BlockageUid);
        if (!blockage) return;
        // The state changes before anything is done for show, so the way is cleared even without a
        // view, a collider or a display. Being invisible is also what Remove and InitExisting take
        // as the mark of a cleared blockage.
        blockage->isCanBeInteracted(false);
        blockage->isInvisible(true);
        auto* view = ViewOf<BlockageView>(blockage);
        const Collider* body = view ? view->GetObject().Get<Collider>() : nullptr;
        // From here on there are only dust and sound. The dust needs the bounds of the collider,
        // so without one neither is played.
        if (!body || !dust_) return;
        dust_->Spawn().Play(body->Bounds());
        audio_->PlayFx(sounds_->GetRandomClip(ESoundFxType::TreeChop));
    }

    GameContext& game_ = Need();
    IConstructionDestroyEffectViewPool* dust_ = Need(); // null if there is no display
    IVzAudio* audio_ = Need();
    ISoundBase* sounds_ = Need();
};
REGISTER_GAME_SYSTEM(CompleteRemoveBlockageSystem)

struct BlockagesBase final : IBlockagesBase {
    std::vector<BlockageVo> vos;

    const BlockageVo* GetByType(EBlockageType type) const override {
        // Gives null for a type without a row and logs it, so callers must test the result.
        return OrLog(FindRow(vos, &BlockageVo::type, type), "[{0}] No blockage of type {1}", "BlockagesBase", type);
    }

    FIELDS(BlockagesBase, vos)
};

} // namespace

GameEntity& BlockageFactory::Create(const BlockageVo& blockageVo, BlockageView& view) {
    // There may be no location yet; the entity then gets the empty uid as its location.
    Ref<ILocationView> location = location_.Value();
    GameEntity& entity =
        GameExtensions::CreateBlockage(game_, view.Index(), location ? location->LocationUid() : Uid::Empty());
    // The rest of the set-up is the same as for a restored blockage, so both kinds go through one
    // path.
    InitExisting(entity, blockageVo, view);
    return entity;
}

void BlockageFactory::InitExisting(GameEntity& entity, const BlockageVo& blockageVo, BlockageView& view) {
    // Replaces whatever the entity held with the current row, so a changed price also applies to
    // blockages restored from a save.
    entity.ReplaceBlockageVo(blockageVo);
    view.Link(entity, game_);
    entity.ReplaceLink(&view);
    // Entity and view are linked by now, but a cleared blockage must neither offer interaction nor
    // be found among the linked entities by its view's hash.
    if (entity.isInvisible()) return; // already cleared
    entity.isCanBeInteracted(true);
    linkedEntities_.Add(view.Hash(), entity);
}

// Renderers, colliders and the obstacle switch together. An obstacle left on would keep the
// navigation blocked where nothing can be seen.
void BlockageView::Show(bool shown) {
    ShowRenderers(shown);
    SetColliders(shown);
    // Not every blockage has an obstacle for navigation, so a missing one is passed over.
    if (auto* obstacle = GetObject().Get<NavMeshObstacle>()) obstacle->Enabled(shown);
}

REGISTER_TABLE(IBlockagesBase, BlockagesBase)
REGISTER_MATCH_SERVICE(BlockageFactory)
REGISTER_COMPONENT(BlockageView)
