// Binds all tables of the game to their interfaces. docs/tables.md shows how to make one.

#include "enemies/ai_trees.h"
#include "enemies/enemy_settings.h"
#include "engine/device/device.h"
#include "engine/device/device_kind.h"
#include "engine/localization/localizer.h"
#include "items/icons.h"
#include "items/object_settings.h"
#include "model/records/weapon_module_settings.h"
#include "model/systems/match_mode_service.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "services/purchases/catalogue.h"
#include "waves/waves_settings.h"
#include "world/presentation.h"

namespace {

// Calls `Tables::Bind` once for each interface, from left to right. `BindTables<IPrefabsBase,
// IObjectBase>` binds the prefabs first and then the objects; an empty list binds nothing.
template <class... I>
void BindTables(Container& container) {
    (..., Tables::Bind<I>(container));
}

/// Also starts the localiser, once for the program.
struct ProjectPrefabsInstaller final : Component, IInstaller {
    // Filled from the data of the component and needed only for the first start of the localiser.
    LocalizationTable localization;
    DERIVED_FIELDS(ProjectPrefabsInstaller, Component, localization)

    void InstallBindings(Container& container) override {
        // An empty locale means that the localiser has not started yet. If it has, its language is
        // kept, and a further run of this installer does not set it back to the language of the
        // device.
        if (localizer_->CurrentLocale().empty()) localizer_->Initialize(localization, device_->Info().language);

        Tables::BindAll(container);
        // These two tables have counterparts in `WavesPrefabsInstaller`. The conditions exclude
        // each other, so a request finds one binding in either mode. Without them, both tables
        // would answer in the wave mode.
        WhenRegular(Tables::Bind<IAiBTreeSettingsBase>(container));
        WhenRegular(Tables::Bind<IDefaultItemsBase>(container));

        // The products of the platform's store.
        Tables::Bind<IInAppDatabase>(container, PlatformUtils::IsIPhone(*device_) ? "tables/AppleInAppDatabase"
                                                                                  : "tables/GoogleInAppDatabase");
    }

    Needed<Localizer> localizer_{this};
    Needed<IDevice> device_{this};
};
REGISTER_COMPONENT(ProjectPrefabsInstaller)

struct GameSettingsInstaller final : Component, IInstaller {
    // `PoolsInstaller` reads both of these tables while it installs, so they have to be bound by
    // the time its fields are filled.
    void InstallBindings(Container& container) override { BindTables<IPrefabsBase, IObjectBase>(container); }
};
REGISTER_COMPONENT(GameSettingsInstaller)

struct GameIconsInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        // Only tables of pictures, each found through its interface alone. A new one needs just
        // its interface in this list, as long as its table needs no path or condition.
        BindTables<IIconsDatabase, IStationIconsBase, IRestorableIconsBase, IStoreCategoryIcons, IStoreProductIcons,
                   ILocationIconsBase, IInteractingIconBase, IPrimitiveStructureIconBase, INoteBackImageBase,
                   IWeaponModulePlacementIconBase>(container);
    }
};
REGISTER_COMPONENT(GameIconsInstaller)

/// In the wave mode, these tables replace the program's tables with the same interfaces.
struct WavesPrefabsInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        // Has no regular counterpart among these installers, so code that also runs in a regular
        // match must not require it.
        WhenWaves(Tables::Bind<IWavesSettingsBase>(container));
        // The path is what makes the difference. Without it, this call would be the same as the
        // one in `ProjectPrefabsInstaller` and would bind the regular table. The same holds for
        // the behaviour trees below.
        WhenWaves(Tables::Bind<IDefaultItemsBase>(container, "tables/waves/DefaultItemsBase"));
        WhenWaves(Tables::Bind<IAiBTreeSettingsBase>(container, "tables/waves/AiBTreeSettingsBase"));
        WhenWaves(Tables::Bind<IZombieSettingsBase>(container, "tables/waves/ZombieSettingsBase"));
    }
};
REGISTER_COMPONENT(WavesPrefabsInstaller)

} // namespace
