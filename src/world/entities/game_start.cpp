// What a match begins with: the player and what they carry, the train, the HUD. What came from a save is there already.
#include "engine/ecs/system.h"
#include "engine/time/timers.h"
#include "foundation/ecs/uid_generator.h"
#include "inventory/commands/container_actions.h"
#include "inventory/commands/item_windows.h"
#include "inventory/items/container_settings.h"
#include "inventory/items/containers.h"
#include "inventory/items/object_settings.h"
#include "model/action.h"
#include "model/attribute_point.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/dolly_entity_extensions.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/signals/windows.h"
#include "services/ads/ad_wrapper.h"
#include "world/entities/game_extensions.h"
#include "world/interaction/game_mode.h"
#include "world/location/location_view.h"
#include "world/services/game_log.h"
#include "world/train/dolly_path.h"

class GameHudWindow;

namespace {

// The mode changes at once, but the set-up of both ad wrappers is put off, so that it does not
// fall into the first moments of the match.
class GameInitializeSystem final : public IInitializeSystem {
public:
    GameInitializeSystem(GameContext& game, Timers& timers, IRewardVideoWrapper& rewardVideo, IInterstitialWrapper& interstitial)
        : game_(game), timers_(timers), rewardVideo_(rewardVideo), interstitial_(interstitial) {}
    void Initialize() override {
        game_.ReplaceGameMode(GameMode::Game);
        // Ads can wait until the game runs smoothly.
        timer_ = timers_.After(1, [this] {
            rewardVideo_.Configure();
            interstitial_.Configure();
        });
    }

private:
    GameContext& game_;
    Timers& timers_;
    IRewardVideoWrapper& rewardVideo_;
    IInterstitialWrapper& interstitial_;
    // The pending call captures this, so its handle is kept as a member of the system and not as a
    // local of Initialize.
    Subscription timer_;
};

class WindowInitializeSystem final : public IInitializeSystem {
public:
    explicit WindowInitializeSystem(SignalBus& bus) : bus_(bus) {}
    void Initialize() override { OpenWindow<GameHudWindow>(bus_, EWindowLayer::Local); }

private:
    SignalBus& bus_;
};

/// The player has one identity in all contexts.
class CreatePlayerInitializeSystem final : public IInitializeSystem {
public:
    CreatePlayerInitializeSystem(GameContext& game, AttributePointContext& attributePoints, ActionContext& action, SignalContext& signal,
                                 IPlayerGameParameters& parameters)
        : game_(game), attributePoints_(attributePoints), action_(action), signal_(signal), parameters_(parameters) {}
    void Initialize() override {
        // The player entity of the attribute points has to exist by now, as its uid is read
        // without a check. The inventory, equipment and inbox systems below find the player
        // through the game context, so they have to run after this one.
        GameExtensions::CreatePlayer(game_, attributePoints_.playerEntity()->uid().Value, parameters_);
        GameExtensions::CreateCamera(game_);
        GameExtensions::CreateVirtualCamera(game_);
        GameExtensions::CreateCrosshair(game_);
        // The camera reset and the start signal are flags on fresh entities of other contexts.
        // They come last, when the player, the cameras and the crosshair are there for whoever
        // reacts.
        action_.CreateEntity().isResetCameraParameters(true);
        signal_.CreateEntity().AddSignalGameStart(true);
    }

private:
    GameContext& game_;
    AttributePointContext& attributePoints_;
    ActionContext& action_;
    SignalContext& signal_;
    IPlayerGameParameters& parameters_;
};

// --- what the player carries ---

class InventoryRegularInitializeSystem : public IInitializeSystem {
public:
    InventoryRegularInitializeSystem(GameContext& game, ContainerContext& containers, IInventorySettingsBase& settings)
        : game_(game), containers_(containers), settings_(settings) {}
    void Initialize() override {
        // An inventory that exists already, such as a restored one, is left as it is, and the
        // settings are then not read.
        if (!containers_.inventoryEntity())
            ContainerExtensions::CreateInventory(containers_, game_.playerEntity()->uid().Value, settings_.ContainerSettings());
    }

private:
    GameContext& game_;
    ContainerContext& containers_;
    IInventorySettingsBase& settings_;
};

/// A match of waves always begins with a new one, as nothing is restored there.
class InventoryWavesInitializeSystem final : public InventoryRegularInitializeSystem {
public:
    // Initialize is inherited unchanged, check included: should an inventory exist by then, it is
    // kept here too. The separate type only allows a registration of its own.
    InventoryWavesInitializeSystem(GameContext& game, ContainerContext& containers, IInventorySettingsBase& settings)
        : InventoryRegularInitializeSystem(game, containers, settings) {}
};

// Unlike the inventory, the equipment is adjusted even when it exists already: its capacity
// follows the view on each start. Equipment restored with 4 slots gets 5 if the view now counts 5.
class ConfigureEquipmentInitializeSystem final : public IInitializeSystem {
public:
    ConfigureEquipmentInitializeSystem(GameContext& game, ContainerContext& containers, IEquipmentView& view)
        : game_(game), containers_(containers), view_(view) {}
    void Initialize() override {
        ContainerEntity* equipment = containers_.equipmentEntity();
        if (!equipment) equipment = &ContainerExtensions::CreateEquipment(containers_, game_.playerEntity()->uid().Value);
        equipment->ReplaceCapacity(view_.EquipmentSlotsCount());
    }

private:
    GameContext& game_;
    ContainerContext& containers_;
    IEquipmentView& view_;
};

class ConfigureInboxInitializeSystem final : public IInitializeSystem {
public:
    ConfigureInboxInitializeSystem(GameContext& game, ContainerContext& containers) : game_(game), containers_(containers) {}
    void Initialize() override {
        // The player's uid is read only when an inbox has to be made; an existing inbox stays
        // untouched.
        if (!containers_.inboxEntity()) ContainerExtensions::CreateInbox(containers_, game_.playerEntity()->uid().Value);
    }

private:
    GameContext& game_;
    ContainerContext& containers_;
};

/// For a player who came from no save. Of each kind of clothing the first piece is worn.
class DefaultItemsSystem final : public IInitializeSystem {
public:
    DefaultItemsSystem(AttributePointContext& attributePoints, ContainerContext& containers, ContainerActionContext& actions, IDefaultItemsBase& items,
                       IObjectsSettingBase& objects, IEquipmentView& equipment)
        : attributePoints_(attributePoints), containers_(containers), actions_(actions), items_(items), objects_(objects), equipment_(equipment) {}

    void Initialize() override {
        // A loaded player already has their things, so the defaults would come on top of them.
        if (attributePoints_.playerEntity()->isLoaded()) return;
        std::set<EEquipmentType> worn;
        // The order of the list decides what is worn. Given a hat, a second hat of the same
        // equipment type and 30 bullets, the first hat goes into its slot, while the second hat
        // and the bullets go to the inventory.
        for (const ItemVo& item : items_.Items()) {
            int count = item.Count;
            EEquipmentType type = objects_.GetObject(item.Type).equipmentType;
            // None is tested first, so items that cannot be worn stay out of the set. The insert
            // succeeds only for a type not seen before, which makes test and mark a single step.
            if (type != EEquipmentType::None && worn.insert(type).second) {
                // Just one piece is put on: of a stack of 3, 1 is worn and 2 go on to the
                // inventory.
                Add(item.Type, 1, *containers_.equipmentEntity(), equipment_.GetItem(type).Index);
                count--;
            }
            if (count > 0) Add(item.Type, count, *containers_.inventoryEntity(), {});
        }
    }

private:
    // Describes the addition as an action entity and does not touch the container here. The
    // container is named by its uid, and an empty slot means that no particular place is asked
    // for.
    void Add(EObjectType type, int count, const ContainerEntity& container, std::optional<int> slot) {
        AddItemToContainerData data;
        data.ObjectType = type;
        data.Count = count;
        data.ContainerUid = container.uid().Value;
        data.Source = ItemToContainerSource::Default;
        data.SlotIndex = slot;
        ContainerActionExtensions::CreateAddItemInContainer(actions_, std::move(data));
    }

    AttributePointContext& attributePoints_;
    ContainerContext& containers_;
    ContainerActionContext& actions_;
    IDefaultItemsBase& items_;
    IObjectsSettingBase& objects_;
    IEquipmentView& equipment_;
};

// --- the train, and what stands outside of the world ---

class LocomotiveInitializeSystem final : public IInitializeSystem {
public:
    LocomotiveInitializeSystem(GameContext& game, ITrainViewHolder& trainView) : game_(game), trainView_(trainView) {}
    void Initialize() override {
        GameEntity* locomotive = game_.locomotiveEntity();
        if (!locomotive) locomotive = &GameExtensions::CreateLocomotive(game_);
        // There may be no train view; the locomotive then gets no path or position here, but the
        // carriage is made all the same.
        if (auto train = trainView_.Value()) {
            DollyEntityExtensions::ReplaceDollyPathImmediate(*locomotive, train->LocomotivePath());
            auto point = train->LocomotivePoint();
            if (point) DollyEntityExtensions::ReplaceDollyPositionImmediate(*locomotive, point->Position(), point->PositionUnit());
        }
        // Runs for a restored locomotive as well as for a new one.
        GameExtensions::CreateCarriage(game_, locomotive->uid().Value);
    }

private:
    GameContext& game_;
    ITrainViewHolder& trainView_;
};

class WeaponsWorkbenchStageCreateSystem final : public IInitializeSystem {
public:
    explicit WeaponsWorkbenchStageCreateSystem(GameContext& game) : game_(game) {}
    void Initialize() override {
        // Made directly in the context and not through GameExtensions, so this code gives the
        // stage neither a uid nor a position.
        GameEntity& stage = game_.CreateEntity();
        stage.AddPrefab("WeaponsWorkbenchStage");
        stage.isInstantiate(true);
    }

private:
    GameContext& game_;
};

/// What the start itself does is not worth a line on the screen.
class GameLogInitializeSystem final : public IInitializeSystem {
public:
    GameLogInitializeSystem(Timers& timers, IGameLog& log) : timers_(timers), log_(log) {}
    void Initialize() override {
        // Counted in frames, not in time: at 60 frames per second this is half a second, and a
        // slow start stretches it.
        timer_ = timers_.After(30, [this] { log_.Configure(); }, TimeIn::Frames);
    }

private:
    Timers& timers_;
    IGameLog& log_;
    Subscription timer_;
};

} // namespace

// The classes sit in an unnamed namespace, so the rest of the program reaches them only through
// these registrations. The order in which they run has to keep the player before the containers,
// and the containers before the default items, which dereference both without a check.
REGISTER_GAME_SYSTEM(GameInitializeSystem)
REGISTER_GAME_SYSTEM(WindowInitializeSystem)
REGISTER_GAME_SYSTEM(CreatePlayerInitializeSystem)
REGISTER_GAME_SYSTEM(InventoryRegularInitializeSystem)
REGISTER_GAME_SYSTEM(InventoryWavesInitializeSystem)
REGISTER_GAME_SYSTEM(ConfigureEquipmentInitializeSystem)
REGISTER_GAME_SYSTEM(ConfigureInboxInitializeSystem)
REGISTER_GAME_SYSTEM(DefaultItemsSystem)
REGISTER_GAME_SYSTEM(LocomotiveInitializeSystem)
REGISTER_GAME_SYSTEM(WeaponsWorkbenchStageCreateSystem)
REGISTER_GAME_SYSTEM(GameLogInitializeSystem)
