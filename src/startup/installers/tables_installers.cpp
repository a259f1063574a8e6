// All tables of the game, each behind its interface. docs/tables.md shows how one is made.

#include "characters/ai/ai_trees.h"
#include "characters/ai/enemy_settings.h"
#include "characters/combat/weapon_settings.h"
#include "engine/device/device.h"
#include "foundation/localization/localizer.h"
#include "foundation/match_mode_service.h"
#include "foundation/utils/platform.h"
#include "inventory/building/construction_settings.h"
#include "inventory/crafting/crafting_settings.h"
#include "inventory/items/blockage_vo.h"
#include "inventory/items/container_settings.h"
#include "inventory/items/drop_container_settings.h"
#include "inventory/items/object_settings.h"
#include "inventory/items/upkeep_settings.h"
#include "inventory/items/weapon_modules.h"
#include "missions/missions/mission_graph.h"
#include "missions/missions/mission_texts.h"
#include "missions/tutorial/tutorial_base.h"
#include "missions/waves/waves_settings.h"
#include "persistence/tables/build_settings.h"
#include "persistence/tables/experience.h"
#include "persistence/tables/icons.h"
#include "persistence/tables/match_progress.h"
#include "persistence/tables/noise_vo.h"
#include "persistence/tables/perks.h"
#include "persistence/tables/player_attributes.h"
#include "persistence/tables/player_settings.h"
#include "persistence/tables/points.h"
#include "persistence/tables/presentation.h"
#include "persistence/tables/rig_settings.h"
#include "persistence/tables/sounds.h"
#include "persistence/tables/tables.h"
#include "player/attributes/progress_settings.h"
#include "player/equipment_buffs.h"
#include "services/ads/ad_settings.h"
#include "services/offers/start_offers.h"
#include "services/purchases/catalogue.h"
#include "world/environment/environment_settings.h"
#include "world/environment/temperature_settings.h"
#include "world/interaction/harvest_tools.h"
#include "world/interaction/locked_doors.h"
#include "world/location/location_settings.h"
#include "world/location/object_spawn_settings.h"
#include "world/travel/map_graph.h"

namespace {

template <class... I>
void BindTables(Container& container) { (..., Tables::Bind<I>(container)); }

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

        BindTables<IBuildSetting, IColorsBase, IMaterialsBase, IPlayerXpProgressionVo, IPlayerGameRewardVo, IPopularLevels, ICameraBase,
                   IZombieSettingsBase>(container);
        WhenRegular(Tables::Bind<IAiBTreeSettingsBase>(container));
        BindTables<ITimeIntervalSettings, IAdBattleResolveConditions, IGameSettingsBase, IObjectSpawnSettingsBase, ILootReplacementBase,
                   IStationReceiptsBase, IBlueprintReceiptsBase, IObjectsSettingBase, IStationsSettingBase, IConsumableObjectsBase,
                   IToolForHarvestBase>(container);
        WhenRegular(Tables::Bind<IDefaultItemsBase>(container));
        BindTables<IEnvironmentSettings, ITemperatureBase, IDayHourDegreesBase, ITimeOfDayBase, IWeatherBase, IClothingTemperatureBase,
                   ITemperatureDebuffBase, IInventorySettingsBase, IConstructionsBase, IDefaultStructureBase, IShowAdsSettingsBase,
                   IAdEmulatorSettings, IGameLogsBase, IGameNotificationBase, ILocationBase, INoiseSettingsBase, IWeaponBase,
                   IThrowableSettingsBase, IGrenadeSettingsBase, IChestsBase, IServiceTypesBase, IFxObjectBase, ILocationSpawnEnemyBase,
                   IAiContainersBase, IDefaultInGameSettingsBase, IMissionGraphBase, IMissionLocalizationBase, IStartOffersBase,
                   IEnemyModelViewBase, IFastBuildingBase, ISwimmingSettingsBase, IAiHitboxSettingsBase, ILocationSettingsBase, ILootBase,
                   IHouseSettingsBase, ISimpleDropContainersBase, ILockedDropContainersBase, IComplexDropContainersBase,
                   IGlobalContainerSettingsBase, IEquipmentBuffsSettingsBase, IRigSettingsBase, IStoreCategoryList, ISecondBreathSettingsBase,
                   ILocationSceneBase, IBackpackBase, IRepairBase, IImprovementBase, ILockedDoorBase, IBlockagesBase, IRestorableBase,
                   IStationUpgradeBase, IStationLevelBonusBase, IObjectsLocalizationBase, IMapGraph, ITutorialBase, IPerkBase, IPerkIconsBase,
                   IPerkPointsByLevelBase, ITransactionBase, IPerkLocalizationBase, IWeaponModuleBase, IWeaponModuleReceiptBase,
                   IWeaponAvailableModuleBase, IResourceLinksDatabase, IEffectSettingsDatabase>(container);

        // What the platform's store sells.
        if (PlatformUtils::IsAndroid(*device_)) Tables::Bind<IInAppDatabase>(container, "tables/GoogleInAppDatabase");
        else if (PlatformUtils::IsIPhone(*device_)) Tables::Bind<IInAppDatabase>(container, "tables/AppleInAppDatabase");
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
        BindTables<IAttributePointSettingsBase, IPlayerAttributesBase, IExperienceLevelBase, IExperienceByActionBase, IExperienceByKillBase,
                   IClimbingSettingsBase, IPlayerParametersBase, IPlayerGameParameters, ISurvivalPointsByActionBase,
                   ISurvivalPointsByKillBase, IProgressSettingsBase>(container);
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
        BindTables<IIconsDatabase, IStationIconsBase, IRestorableIconsBase, IStoreCategoryIcons, IStoreProductIcons, ILocationIconsBase,
                   IInteractingIconBase, IPrimitiveStructureIconBase, INoteBackImageBase, IWeaponModulePlacementIconBase>(container);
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
