// All tables of the game, each behind its interface. docs/tables.md shows how one is made.

#include "building/construction_settings.h"
#include "combat/rig_settings.h"
#include "combat/weapon_module_settings.h"
#include "combat/weapon_settings.h"
#include "crafting/crafting_settings.h"
#include "enemies/ai_trees.h"
#include "enemies/enemy_settings.h"
#include "engine/device/device.h"
#include "engine/device/device_kind.h"
#include "engine/localization/localizer.h"
#include "environment/environment_settings.h"
#include "environment/temperature_settings.h"
#include "items/container_settings.h"
#include "items/icons.h"
#include "items/loot_settings.h"
#include "items/object_settings.h"
#include "items/transaction_service.h"
#include "items/upkeep_settings.h"
#include "missions/mission_graph.h"
#include "missions/tutorial/tutorial_base.h"
#include "model/records/blockage_vo.h"
#include "model/records/mission_texts.h"
#include "model/records/noise_vo.h"
#include "model/systems/match_mode_service.h"
#include "model/tables/tables.h"
#include "places/harvest_tools.h"
#include "places/location_settings.h"
#include "places/locked_doors.h"
#include "places/object_spawn_settings.h"
#include "player/player_settings.h"
#include "player/progress/experience_settings.h"
#include "player/progress/match_progress_settings.h"
#include "player/progress/perk_settings.h"
#include "player/progress/point_settings.h"
#include "services/ads/ad_settings.h"
#include "services/offers/start_offers.h"
#include "services/purchases/catalogue.h"
#include "startup/build_settings.h"
#include "train/map_graph.h"
#include "vitals/equipment_buff_settings.h"
#include "vitals/pace_settings.h"
#include "vitals/vital_settings.h"
#include "waves/waves_settings.h"
#include "world/in_game_settings.h"
#include "world/presentation.h"
#include "world/sound_settings.h"

namespace {

template <class... I>
void BindTables(Container& container) {
    (..., Tables::Bind<I>(container));
}

/// Also starts the localiser, once for the program.
class ProjectPrefabsInstaller final : public Component, public IInstaller {
public:
    LocalizationTable localization;
    DERIVED_FIELDS(ProjectPrefabsInstaller, Component, localization)

    void Construct(Localizer& localizer, IDevice& device) {
        localizer_ = &localizer;
        device_ = &device;
    }

    void InstallBindings(Container& container) override {
        if (localizer_->CurrentLocale().empty()) localizer_->Initialize(localization, device_->Info().language);

        BindTables<IBuildSetting, IColorsBase, IMaterialsBase, IPlayerXpProgressionVo, IPlayerGameRewardVo,
                   IPopularLevels, ICameraBase, IZombieSettingsBase>(container);
        WhenRegular(Tables::Bind<IAiBTreeSettingsBase>(container));
        BindTables<ITimeIntervalSettings, IAdBattleResolveConditions, IGameSettingsBase, IObjectSpawnSettingsBase,
                   ILootReplacementBase, IStationReceiptsBase, IBlueprintReceiptsBase, IObjectsSettingBase,
                   IStationsSettingBase, IConsumableObjectsBase, IToolForHarvestBase>(container);
        WhenRegular(Tables::Bind<IDefaultItemsBase>(container));
        BindTables<
            IEnvironmentSettings, ITemperatureBase, IDayHourDegreesBase, ITimeOfDayBase, IWeatherBase,
            IClothingTemperatureBase, ITemperatureDebuffBase, IInventorySettingsBase, IConstructionsBase,
            IDefaultStructureBase, IShowAdsSettingsBase, IAdEmulatorSettings, IGameLogsBase, IGameNotificationBase,
            ILocationBase, INoiseSettingsBase, IWeaponBase, IThrowableSettingsBase, IGrenadeSettingsBase, IChestsBase,
            IServiceTypesBase, IFxObjectBase, ILocationSpawnEnemyBase, IAiContainersBase, IDefaultInGameSettingsBase,
            IMissionGraphBase, IMissionLocalizationBase, IStartOffersBase, IEnemyModelViewBase, IFastBuildingBase,
            ISwimmingSettingsBase, IAiHitboxSettingsBase, ILocationSettingsBase, ILootBase, IHouseSettingsBase,
            ISimpleDropContainersBase, ILockedDropContainersBase, IComplexDropContainersBase,
            IGlobalContainerSettingsBase, IEquipmentBuffsSettingsBase, IRigSettingsBase, IStoreCategoryList,
            ISecondBreathSettingsBase, ILocationSceneBase, IBackpackBase, IRepairBase, IImprovementBase,
            ILockedDoorBase, IBlockagesBase, IRestorableBase, IStationUpgradeBase, IStationLevelBonusBase,
            IObjectsLocalizationBase, IMapGraph, ITutorialBase, IPerkBase, IPerkIconsBase, IPerkPointsByLevelBase,
            ITransactionBase, IPerkLocalizationBase, IWeaponModuleBase, IWeaponModuleReceiptBase,
            IWeaponAvailableModuleBase, IResourceLinksDatabase, IEffectSettingsDatabase>(container);

        // What the platform's store sells.
        if (PlatformUtils::IsAndroid(*device_)) Tables::Bind<IInAppDatabase>(container, "tables/GoogleInAppDatabase");
        else if (PlatformUtils::IsIPhone(*device_))
            Tables::Bind<IInAppDatabase>(container, "tables/AppleInAppDatabase");
    }

private:
    Localizer* localizer_ = nullptr;
    IDevice* device_ = nullptr;
};
REGISTER_COMPONENT(ProjectPrefabsInstaller)

class PlayerProjectPrefabsInstaller final : public Component, public IInstaller {
public:
    DERIVED_FIELDS(PlayerProjectPrefabsInstaller, Component)
    void InstallBindings(Container& container) override {
        BindTables<IAttributePointSettingsBase, IPlayerAttributesBase, IExperienceLevelBase, IExperienceByActionBase,
                   IExperienceByKillBase, IClimbingSettingsBase, IPlayerParametersBase, IPlayerGameParameters,
                   ISurvivalPointsByActionBase, ISurvivalPointsByKillBase, IProgressSettingsBase>(container);
    }
};
REGISTER_COMPONENT(PlayerProjectPrefabsInstaller)

class SoundPrefabInstaller final : public Component, public IInstaller {
public:
    DERIVED_FIELDS(SoundPrefabInstaller, Component)
    void InstallBindings(Container& container) override {
        BindTables<IFootstepSoundBase, IZombieSoundBase, IPlayerSoundBase, ISoundBase>(container);
    }
};
REGISTER_COMPONENT(SoundPrefabInstaller)

class ProjectDebugPrefabsInstaller final : public Component, public IInstaller {
public:
    DERIVED_FIELDS(ProjectDebugPrefabsInstaller, Component)
    void InstallBindings(Container& container) override { BindTables<IDebugSettingsBase>(container); }
};
REGISTER_COMPONENT(ProjectDebugPrefabsInstaller)

class GameSettingsInstaller final : public Component, public IInstaller {
public:
    DERIVED_FIELDS(GameSettingsInstaller, Component)
    void InstallBindings(Container& container) override { BindTables<IPrefabsBase, IObjectBase>(container); }
};
REGISTER_COMPONENT(GameSettingsInstaller)

class GameIconsInstaller final : public Component, public IInstaller {
public:
    DERIVED_FIELDS(GameIconsInstaller, Component)
    void InstallBindings(Container& container) override {
        BindTables<IIconsDatabase, IStationIconsBase, IRestorableIconsBase, IStoreCategoryIcons, IStoreProductIcons,
                   ILocationIconsBase, IInteractingIconBase, IPrimitiveStructureIconBase, INoteBackImageBase,
                   IWeaponModulePlacementIconBase>(container);
    }
};
REGISTER_COMPONENT(GameIconsInstaller)

/// In a match against waves these go before the tables of the same kind that the program has.
class WavesPrefabsInstaller final : public Component, public IInstaller {
public:
    DERIVED_FIELDS(WavesPrefabsInstaller, Component)
    void InstallBindings(Container& container) override {
        WhenWaves(Tables::Bind<IWavesSettingsBase>(container));
        WhenWaves(Tables::Bind<IDefaultItemsBase>(container, "tables/waves/DefaultItemsBase"));
        WhenWaves(Tables::Bind<IAiBTreeSettingsBase>(container, "tables/waves/AiBTreeSettingsBase"));
        WhenWaves(Tables::Bind<IZombieSettingsBase>(container, "tables/waves/ZombieSettingsBase"));
    }
};
REGISTER_COMPONENT(WavesPrefabsInstaller)

} // namespace
