// Things to harvest: the player looks at them, harvests them with the right tool, and they grow back unseen. Loot on
// the ground is placed here too.
#include "building/constructions_service.h"
#include "engine/data/collections.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "engine/math/weights.h"
#include "interaction/detect_services.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/item_commands.h"
#include "model/records/object_type.h"
#include "model/signals/hint_texts.h"
#include "model/signals/items.h"
#include "model/signals/prompts.h"
#include "model/systems/action_commands.h"
#include "model/systems/command_system.h"
#include "model/systems/location_initialize_system.h"
#include "model/systems/player_actions.h"
#include "model/tables/patches.h"
#include "places/harvest_tools.h"
#include "places/location_settings.h"
#include "places/marked_places.h"
#include "places/object_spawn_settings.h"
#include "places/world_objects.h"
#include "services/ads/ads_service.h"
#include "services/purchases/revenue_targeting.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/location_parts.h"
#include "world/ray_cast_provider.h"
#include "world/scene_views.h"

namespace {

/// Places things to harvest and loot on the ground. In a saved location they are already there, and what was taken
/// stays taken.
struct ConfigureResourceOnLocationSystem final : ALocationInitializeSystem {
    void InitializeLocation() override {
        auto location = location_.Value();
        // `isGameLoaded` keeps a saved location from being filled a second time.
        if (!location || game_.isGameLoaded()) return;
        auto growing = Present(location->LocationResourcePlaces());
        for (LocationResourcePlace* place : growing) {
            Vector3 position = place->GetTransform().Position();
            GameEntity* resource = objects_.SpawnLoot(place->ObjectType, position);
            if (!resource) continue;
            // Regrowth returns the resource to this position, and `RespawnOnPendingSystem` checks
            // it for buildings.
            resource->AddInitialPosition(position);
            // `DestroyResourceSystem` passes over resources that lack a respawn time or an owner,
            // so without these two a harvested resource would never be hidden or grow back.
            resource->AddRespawnTime(
                locations_.GetResourceSettings(location->LocationType(), place->ObjectType).respawnTime);
            resource->AddOwner(location->LocationUid());
            // The first growth uses the same command as later ones, which gives the resource its
            // durability and a random turn and makes it visible.
            action_.CreateEntity().AddRespawnResource(resource->uid());
        }
        // This reorders `growing`, so it comes after the resources are placed.
        LayDown(growing);
    }

    /// Places as many loose items as the row of the location says: first at the places for loot, then beside things to
    /// harvest, beginning where players pass most.
    void LayDown(std::vector<LocationResourcePlace*>& growing) {
        auto* row = locations_.TryGetSettings(location_.Value()->LocationType());
        // A location without a row gets no loose items. With a count of 5 and three usable loot
        // places, three items go there and two beside things to harvest.
        int left = row ? row->freeLootCount : 0;
        auto places = Present(location_.Value()->LootPlaces());
        // If there are more places than items, the shuffle decides which stay empty.
        Shuffle(places, random_);
        // The kinds are tested before `left` is decreased, so a place with nothing to offer does
        // not use up an item. Once `left` has reached 0 it goes on below zero, and the loop
        // further down then lays nothing.
        for (LootPlace* place : places)
            if (auto kinds = loot_.GetAllByType(place->resourceType); !kinds.empty() && left-- > 0)
                Lay(WeightUtils::GetByWeight(kinds, random_).objectType, place->GetTransform().Position());
        Shuffle(growing, random_);
        // The partition is stable only to keep the shuffled order inside both groups. Distance is
        // measured from the origin of the world: a place at (20, 0, 20) is about 28 metres away
        // and comes early, one at (30, 0, 10) is about 32 and comes late.
        std::stable_partition(growing.begin(), growing.end(), [](LocationResourcePlace* place) {
            constexpr float Middle = 30; // metres
            return place->GetTransform().Position().Magnitude() < Middle;
        });
        // At most one item lies beside a place, so a count larger than the number of places is not
        // used up.
        for (LocationResourcePlace* place : growing)
            if (left-- > 0) {
                // A point 1.5 metres away in a random level direction. Negating it gives the
                // opposite side of the same place.
                Vector3 aside = Quaternion::Euler(0, random_.Range(0.f, 360.f), 0) * Vector3::Forward() * 1.5f;
                Vector3 position = place->GetTransform().Position();
                // If that side of the tree is inside a house, the item lies on the other side.
                Lay(objects_.GetLootByChance(), position + (IsUnderRoof(position + aside) ? -aside : aside));
            }
    }
    // Looks straight up for 8 metres from slightly above the place. Things on the `Interactable`
    // layer and triggers do not count as a roof. Without a ray cast provider every place counts as
    // open.
    bool IsUnderRoof(const Vector3& place) const {
        constexpr float High = 8; // metres
        RaycastHit roof;
        return rays_ && rays_->Raycast(place + Vector3::Up() * 0.3f, Vector3::Up(), roof, High,
                                       ~LayerMasks::Interactable, Triggers::Ignore);
    }
    void Lay(EObjectType type, const Vector3& position) {
        GameEntity* thing = objects_.SpawnLoot(type, position);
        if (!thing) return;
        thing->isLoot(true); // even wood and stone, whose group is `Resource`
        // Otherwise `InteractingResourceFilterSystem` would treat the item as something to harvest
        // and ask for a tool.
        thing->isResource(false);
        thing->isCanBeInteracted(true);
        thing->ReplaceOwner(location_.Value()->LocationUid());
    }

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    IGameLocationViewHolder& location_ = Need();
    ILocationSettingsBase& locations_ = Need();
    ILootBase& loot_ = Need();
    IObjectService& objects_ = Need();
    IRandomProvider& random_ = Need();
    IRayCastProvider* rays_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureResourceOnLocationSystem)

/// If the player has the right tool, it is taken in hand automatically.
struct InteractingResourceFilterSystem final : AInteractingFilterSystem {
    // Finds the tool for the resource, takes it in hand if the player carries one, and shows the
    // prompt either way. `InteractNoToolSystem` later reads the required tool from the parameters
    // of an unsuccessful prompt.
    bool Offer(GameEntity& object) override {
        if (!object.isResource() || !object.isCanBeInteracted()) return false;
        EObjectType tool = tools_.GetToolTypeByResource(TypeOf(object));
        std::optional<float> durability = TryEquipToolForCollectResource(tool);
        // Only the presence of a value counts here, so a tool with a durability of 0 still allows
        // the interaction. If the tool has gone since the last offer, the running interaction is
        // ended by a command.
        if (durability) object.isInteracting(true);
        else if (object.isInteracting()) ActionExtensions::CreateRemoveInteracting(action_, object.uid());
        // The -1 cannot be confused with a real share, which is 0 for an empty or unmeasured tool.
        return Show<ResourceInteractParameters>(object, InteractType::Resource, durability.has_value(), TypeOf(object),
                                                tool, durability.value_or(-1));
    }

    /// Returns how much of the tool is left, from 0 to 1. None if the player has no such tool.
    std::optional<float> TryEquipToolForCollectResource(EObjectType tool) {
        // A matching tool already in hand is used as it is, so no equip command is sent for it.
        const GameEntity* held = ThingInHands(game_);
        if (held && TypeOf(*held) == tool) return DurabilityOf(*held);
        // `None` comes from a resource without a row in the table. There is nothing to search for,
        // and the result is the same as for a missing tool.
        if (tool == EObjectType::None) return {};
        const ContainerItemEntity* item = nullptr;
        // The inventory is searched before the equipment, and the first match wins. Either
        // container may be absent.
        for (const ContainerEntity* container : {container_.inventoryEntity(), container_.equipmentEntity()})
            if (container && !item) item = containers_.GetFirstItemByTypeFromContainer(tool, container->uid());
        if (!item) return {};
        // Equipping is a command, so the tool may not be in hand yet. The durability is therefore
        // read from the container item.
        action_.CreateEntity().AddEquipItem(item->uid());
        return DurabilityOf(*item);
    }
    // A tool at 15 of 60 gives 0.25. A tool that lacks either value gives 0.
    static float DurabilityOf(const auto& tool) {
        return tool.hasDurability() && tool.hasMaxDurability() ? tool.durability() / tool.maxDurability() : 0;
    }

    ActionContext& action_ = Need();
    ContainerContext& container_ = Need();
    IContainerService& containers_ = Need();
    IToolForHarvestBase& tools_ = Need();
};
REGISTER_GAME_SYSTEM(InteractingResourceFilterSystem)

/// Offers the tool that the player lacks.
struct InteractNoToolSystem final : AInteractSystem {
    // Answers a press on a resource whose prompt was unsuccessful. Returning false leaves the
    // press to others, while true uses it up, even when no particular tool is required and nothing
    // is offered.
    bool TakePress() override {
        const InteractInfo* info = Info();
        if (!info || info->Success || info->Type != InteractType::Resource) return false;
        auto* resource = dynamic_cast<const ResourceInteractParameters*>(info->Parameters.get());
        if (!resource) return false;
        if (resource->ToolTypeRequired != EObjectType::None) Offer(resource->ToolTypeRequired);
        return true;
    }

    // The signal is sent in any case. The hint follows only if the inventory has room for the tool
    // now.
    void Offer(EObjectType tool) {
        bus_.Fire(SignalToolRequired{tool});
        ContainerEntity* inventory = container_.inventoryEntity();
        if (!inventory || !containers_.CanAddItem(tool, 1, inventory->uid())) return;

        auto& texts = HintTexts::GetTexts(EHintType::AddRequiredTool);
        // The text from the table is used when a reward video can be shown, otherwise the player
        // is asked to buy. Both are formatted with the tool as their argument.
        SignalDisplayHint hint{Format(videos_.Exist() ? texts.Message : "Buy \n{0}", tool), texts.ButtonText,
                               EHintType::AddRequiredTool};
        hint.CompleteActionSourceType = PaymentFor(revenue_, videos_);
        hint.CoinPrice = objects_.GetObject(tool).coinsEquivalentPerOne;
        hint.ObjectType = tool;
        // The action runs when the player accepts, so it looks up the containers again instead of
        // keeping what was found above. It holds `this`, so the system must outlive the hint.
        hint.ExecuteAction = [this, tool] { // if the inventory is full by then, the tool waits in the inbox
            Uid inventory = container_.inventoryEntity()->uid();
            Uid target = containers_.CanAddItem(tool, 1, inventory) ? inventory : container_.inboxEntity()->uid();
            containerAction_.CreateEntity().AddAddItemToContainer(
                {.ObjectType = tool, .Count = 1, .ContainerUid = target, .Source = ItemToContainerSource::Hint});
        };
        bus_.Fire(hint);
    }

    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    SignalBus& bus_ = Need();
    IContainerService& containers_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IRevenueTargetingHolder& revenue_ = Need();
    IRewardVideoService& videos_ = Need();
};
REGISTER_GAME_SYSTEM(InteractNoToolSystem)

/// Each stroke wears the resource and the tool, unless there is no room for the harvest.
struct HarvestInteractedSystem final : AInteractedSystem {
    // Loot laid on the ground is not a resource, so a stroke does not wear it.
    bool IsOfKind(const GameEntity& object) const override {
        return object.hasObjectType() && object.isResource() && object.hasOwner() && object.hasDurability();
    }
    void Execute(std::span<GameEntity* const> resources) override {
        // The tool is looked up anew for each resource, and with no tool in hand nothing happens.
        for (GameEntity* resource : resources)
            if (GameEntity* tool = ToolInHands()) Harvest(*resource, *tool);
    }

    GameEntity* ToolInHands() const {
        GameEntity* item = ThingInHands(game_);
        return item && item->isTool() ? item : nullptr;
    }
    // Sends the harvest to the inventory, then wears the resource and the tool by one stroke. The
    // location must be set, and the inventory must exist if the resource yields items.
    void Harvest(GameEntity& resource, const GameEntity& tool) {
        auto& settings = locations_.GetResourceSettings(location_.Value()->LocationType(), resource.objectType());
        // Starts true only if the resource yields something, and stays true only if none of the
        // items fit. With two items of which one fits, it becomes false and the stroke counts. A
        // resource that yields nothing is still worn down.
        bool isInVain = !settings.outcomeItems.empty();
        for (const ItemVo& item : settings.outcomeItems) {
            isInVain &= !containers_.CanAddItem(item.Type, item.Count, container_.inventoryEntity()->uid());
            AddItemToContainerData data{
                .ObjectType = item.Type, .Count = item.Count, .Source = ItemToContainerSource::Harvest};
            data.ContainerUid = container_.inventoryEntity()->uid();
            // The player's harvest is reported from the callback, not here, so it depends on the
            // item being added. The type is copied, while the context is held by reference and
            // must outlive the command.
            data.SuccessAction = [&actions = playerAction_, type = item.Type](Uid) {
                PlayerActionExtensions::CreateHarvest(actions, type);
            };
            containerAction_.CreateEntity().AddAddItemToContainer(std::move(data));
        }
        // The add commands have already been sent, even for items without room. Returning here
        // spares only the resource and the tool.
        if (isInVain) return;
        sight_.KeepTo(resource.uid());
        // Replacing the component, rather than changing its value in place, wakes
        // `DestroyResourceSystem`. A resource at 1 drops to 0 and is hidden.
        resource.ReplaceDurability(resource.durability() - 1);
        // The tool is a container item, so its wear goes through a container command, unlike that
        // of the resource.
        containerAction_.CreateEntity().AddChangeItemDurability(tool.uid(), -1);
    }

    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    PlayerActionContext& playerAction_ = Need();
    IContainerService& containers_ = Need();
    IDetectInteractableService& sight_ = Need();
    ILocationViewHolder& location_ = Need();
    ILocationSettingsBase& locations_ = Need();
};
REGISTER_GAME_SYSTEM(HarvestInteractedSystem)

/// Hides a harvested resource until it has grown back. After loading a save, the remaining time continues.
struct DestroyResourceSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Durability().Added(); }
    // The conditions are tested on the current state, so a resource that has already regained
    // durability is left alone. Fresh growth also triggers this system, and its positive
    // durability is turned away here.
    bool Filter(const GameEntity& entity) const override {
        return entity.hasObjectType() && entity.isResource() && entity.hasDurability() && entity.durability() <= 0 &&
               entity.hasRespawnTime() && entity.hasOwner() && !entity.isDestroyed();
    }
    void ExecuteOne(GameEntity& entity) override {
        // The player must let go of the resource before it disappears.
        ActionExtensions::LoseFocus(action_, entity);
        entity.isInvisible(true);
        // A loaded resource may still have its countdown or be waiting to respawn. Adding a new
        // countdown would make the player wait the full time again.
        if (!entity.hasCountdown() && !entity.isPendingRespawn()) entity.AddCountdown(entity.respawnTime().ConstTimeS);
        entity.isCanBeInteracted(false);
    }

    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(DestroyResourceSystem)

struct CountdownRespawnResourcesSystem final : AEachReactiveSystem<GameEntity> {
    // The end of a countdown is seen as the removal of its component. Other entities with
    // countdowns are left out by the condition.
    Trigger GetTrigger() const override { return GameMatcher::Countdown().Removed().If(GameMatcher::Resource()); }
    // The resource does not return yet. The flag hands it to `RespawnOnPendingSystem`, which waits
    // for a suitable moment.
    void ExecuteOne(GameEntity& entity) override { entity.isPendingRespawn(true); }
};
REGISTER_GAME_SYSTEM(CountdownRespawnResourcesSystem)

/// Nothing grows back while the player is looking, or where they have built.
struct RespawnOnPendingSystem final : IExecuteSystem {
    void Execute() override {
        for (GameEntity* resource : pending_.GetEntities()) {
            // The flag stays set, so the resource is tried again on later runs and returns once
            // the building is gone.
            if (IsBuiltOn(game_, resource->initialPosition())) continue;
            // Clearing the flag takes the resource out of the group, so one wait leads to one
            // command.
            resource->isPendingRespawn(false);
            action_.CreateEntity().AddRespawnResource(resource->uid());
        }
    }

    ActionContext& action_ = Need();
    GameContext& game_ = Need();
    // This initializer uses `game_`, which must stay declared above it. A resource in focus is
    // left out for as long as the focus lasts, but keeps its pending flag.
    Group<GameEntity> pending_ = game_.GetGroup(
        GameMatcher::AllOf(GameMatcher::PendingRespawn())
            .NoneOf(GameMatcher::ResourceDestroying(), GameMatcher::InFocus(), GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(RespawnOnPendingSystem)

struct RespawnResourceSystem final : ACommandSystem<ActionMatcher::RespawnResource> {
    // Serves both the first growth and regrowth, so it sets everything that
    // `DestroyResourceSystem` may have changed.
    void CarryOut(ActionEntity& command) override {
        GameEntity* resource = game_.GetEntityWithUid(command.respawnResource().Uid);
        auto location = location_.Value();
        // The resource may have been removed after the command was created.
        if (!resource || !location) return;
        const LocationResourceVo& settings =
            locations_.GetResourceSettings(location->LocationType(), resource->objectType());
        // The upper end is raised by one so that the maximum itself can be drawn: limits of 3 and
        // 5 give 3, 4 or 5. The draw is in whole strokes, as each harvest takes 1.
        resource->ReplaceDurability(
            static_cast<float>(random_.Range(settings.minDurability, settings.maxDurability + 1)));
        resource->ReplacePosition(resource->initialPosition());
        resource->ReplaceRotation(Quaternion::Euler(0, random_.Range(0.f, 360.f), 0));
        resource->isCanBeInteracted(true);
        resource->isInvisible(false);
    }

    GameContext& game_ = Need();
    ILocationViewHolder& location_ = Need();
    ILocationSettingsBase& locations_ = Need();
    IRandomProvider& random_ = Need();
};
REGISTER_GAME_SYSTEM(RespawnResourceSystem)

struct ToolForHarvestBase final
    : Patchable<ToolForHarvestBase, IToolForHarvestBase, RemoteConfigParameter::HarvestTools> {
    std::vector<ToolHarvestVo> toolHarvests;

    // Searches the resource lists of the tools, the reverse of the lookup by tool below.
    EObjectType GetToolTypeByResource(EObjectType resourceType) const override {
        auto* row = FindRowWith(toolHarvests, &ToolHarvestVo::Resources, resourceType);
        return row ? row->Tool : EObjectType::None;
    }
    const ToolHarvestVo& GetToolSettings(EObjectType toolType) const override {
        return OrThrow(FindRow(toolHarvests, &ToolHarvestVo::Tool, toolType),
                       "[ToolForHarvestBase] No settings for tool: {0}", toolType);
    }
    bool IsTool(EObjectType type) const override { return FindRow(toolHarvests, &ToolHarvestVo::Tool, type); }
    // Rows are matched by their tool, so the tool is the key that a patch must use.
    void Patch(const ToolForHarvestBase& patch) { PatchRows(toolHarvests, patch.toolHarvests, &ToolHarvestVo::Tool); }

    FIELDS(ToolForHarvestBase, toolHarvests)
};

} // namespace

REGISTER_TABLE(IToolForHarvestBase, ToolForHarvestBase)
