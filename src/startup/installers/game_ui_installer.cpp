// Everything that a match can show on the screen: controllers with their views. Which window holds which of them is
// said by the windows.

#include "engine/canvas/canvases.h"
#include "engine/canvas/safe_area_ui.h"
#include "engine/scene/camera.h"
#include "engine/scene/scenes.h"
#include "model/systems/match_mode_service.h"
#include "startup/installers/view_rows.h"
#include "ui/framework/touch_filter.h"

namespace {

class GameUiPrefabInstaller final : public Component, public IInstaller {
public:
    Template canvas;
    DERIVED_FIELDS(GameUiPrefabInstaller, Component, canvas)

    void Construct(IMatchModeService& matchMode) { isWaves_ = matchMode.CurrentMode() == EMatchMode::Waves; }

    void InstallBindings(Container& container) override {
        SceneObject& screen = container.InstantiateTemplate(canvas.name, {});
        container.Bind<IUiFilter>().FromInstance(*screen.Get<TouchFilter>());
        BindService(container, "CanvasHolder").AsSingle().WithArguments(std::ref(*screen.Get<Canvas>()));
        BindService(container, "UiCameraHolder").AsSingle().WithArguments(std::ref(*screen.GetInChildren<Camera>()));
        SceneObject& parent = screen.GetInChildren<SafeAreaUI>()->GetObject();

        BindViews(container, {"Background", "Move", "Touchpad"}, parent);
        BindView(container, "LoadingController", "LoadingView", parent);
        BindInteraction(container, parent);
        BindViews(container,
                  {"ResourceItemInfo", "WeaponItemInfo", "ConsumableItemInfo", "ClothingItemInfo", "OtherItemInfo"},
                  parent);
        BindServices(container, {"News", "ItemInfoHelper", "MissingThings", "StackPassing"});
        BindService(container, "ItemInfoShowManager").AsSingle().NonLazy();

        BindViews(container,
                  {"InWater",
                   "VitalParameters",
                   "PlayerExperience",
                   "AttributePoints",
                   "AttributesPanel",
                   "EnemyParameters",
                   "Coins",
                   "Close",
                   "FastMenu",
                   "StationCraftStart",
                   "BlueprintCraftStart",
                   "StationUpgrade",
                   "StationMenuChange",
                   "DropContainer",
                   "ComplexDropContainer",
                   "InnerDropContainer",
                   "Chest",
                   "Inbox",
                   "InfoMessage",
                   "StationCraftContainer",
                   "BlueprintCraftContainer",
                   "FrictionlessCraft",
                   "RestorableItems",
                   "RestorableTime",
                   "IapPurchase",
                   "Placement",
                   "Drag",
                   "GameEndedOnlyLabel",
                   "DisplayLog",
                   "Hint",
                   "Dialog",
                   "FrictionlessIapPurchase"},
                  parent);
        BindView(container, "GameIapPurchaseStatusViewController", "IapPurchaseStatusView", parent);
        BindViews(container,
                  {"Inspection", "NoiseIndicator", "Damage", "Notification", "Repair", "Improvement", "Equipment",
                   "AttackDamageLog", "Marker", "ActionForVideo", "VideoAdOrCoins", "ActionForCoins",
                   "ActionForSurvivalPoints", "KeysCoinsOrAds"},
                  parent);
        BindView(container, "MediationConsentDialogController", "MediationConsentDialogView", parent);
        BindViews(container,
                  {"InGameSettings", "InGameMenu", "ResourcesForVideo", "IapPurchaseResources", "InboxAddingItems"},
                  parent);
        BindView(container, "RateUsController", "RateUsView", parent);
        BindViews(container, {"ConstructionInfo", "Buffs"}, parent);
        BindView(container, "FastBuildingController", "FastBuildingView", parent);
        BindViews(container,
                  {"Store",
                   "Knocked",
                   "LockedDoor",
                   "BlockageRemove",
                   "Travel",
                   "Mission",
                   "MissionComplete",
                   "Quest",
                   "QuestRewards",
                   "Map",
                   "Fuel",
                   "TravelStatus",
                   "QuestMonologue",
                   "DiaryNavigation",
                   "StoryDiary",
                   "SideDiary",
                   "Perks",
                   "PerkUpgrade",
                   "PerkPoints",
                   "CoinsToPerkPointsConvert",
                   "SurvivalPoints",
                   "SurvivalPointsLimit",
                   "SmallSurvivalPoints",
                   "CoinsToSurvivalPointsConvert",
                   "Note",
                   "WeaponModule",
                   "WeaponModuleInstall",
                   "WeaponModuleUninstall",
                   "WeaponModuleInstallLacking"},
                  parent);

        BindViews(container, {"Inventory", "Backpack"}, parent);
        BindServices(container, {"UseItemContainerHandler<InventoryView>", "PlacementContainerHandler",
                                 "EquipContainerHandler<InventoryView>", "SplitContainerHandler<InventoryView>",
                                 "DropContainerHandler<InventoryView>", "InventoryItemHandlerMediator",
                                 "MultiContainerItemSlotGetter"});
        if (isWaves_)
            BindViews(container, {"WaveStatus", "WaveInfo", "WavesStats", "WavesInteract", "WavesVitalParameters"},
                      parent);
        BindServices(container, {"RestorableViewsHandler"});
    }

private:
    /// What the button for using things says, depending on the thing.
    static void BindInteraction(Container& container, SceneObject& parent) {
        BindViews(container, {"Interact"}, parent);
        for (auto processor :
             {"LootProcessor", "PlacementProcessor", "ResourceProcessor", "StationProcessor", "UsableProcessor",
              "DoorProcessor", "PlacedObjectProcessor", "NoteProcessor", "DropContainerProcessor", "LadderProcessor",
              "ChestProcessor", "LootOrResourceProcessor", "StationTextProcessor", "PlacedObjectTextProcessor",
              "UsableTextProcessor", "DoorTextProcessor", "ChestTextProcessor", "DropContainerTextProcessor"})
            BindService(container, processor).AsTransient();
    }

    bool isWaves_ = false;
};
REGISTER_COMPONENT(GameUiPrefabInstaller)

} // namespace
