/*
 * Holds the tables of looks and message wording, and answers lookups by name or type. Apart from
 * the effect settings, each table is a vector of rows, and its single-row lookups go through
 * FindRow. An unknown key makes the lookups throw, except for TryGet, which returns null. Some
 * tables also have a Check, which walks through all values of an enum to find one without a row.
 */
#include "world/presentation.h"

#include "model/tables/tables.h"

namespace {

/// Rows that are found by name.
template <class T>
struct NamedRow {
    std::string Name;
    T value;
    FIELDS(NamedRow, (Name, Key()), value)
};

// The lookup that the tables with named rows share. The name is copied into a std::string because
// that is the type of the row's key, and it also fills {0} in the error text.
template <class T>
const T& Get(const std::vector<NamedRow<T>>& rows, std::string_view name, std::string_view error) {
    return OrThrow(FindRow(rows, &NamedRow<T>::Name, std::string(name)), error, name).value;
}

struct MaterialsBase final : IMaterialsBase {
    std::vector<NamedRow<Material>> datas;

    const Material& Get(std::string_view name) const override {
        // The leading :: is needed: inside the struct, a plain Get finds the member function,
        // which hides the free one.
        return ::Get(datas, name, "[MaterialsBase] Can't find material with name: {0}");
    }

    FIELDS(MaterialsBase, datas)
};

struct PrefabsBase final : IPrefabsBase {
    std::vector<NamedRow<Template>> prefabs;

    const Template& Get(std::string_view name) const override {
        return ::Get(prefabs, name, "[PrefabsBase] Can't find prefab with name: {0}");
    }
    const Template* TryGet(std::string_view name) const override {
        auto* row = FindRow(prefabs, &NamedRow<Template>::Name, std::string(name));
        // Points into the vector, so the result is valid only while prefabs is not changed.
        return row ? &row->value : nullptr;
    }

    void Check(TableCheck& check) const {
        // Ties the prefab names to the enum: each enemy type needs a row whose name is exactly
        // what NameOf returns for it. A new EEnemyType value without such a row fails this check.
        check.ExpectEach<EEnemyType>("{0} has no body", [&](EEnemyType type) { return TryGet(NameOf(type)); });
    }

    FIELDS(PrefabsBase, prefabs)
};

struct FxObjectBase final : IFxObjectBase {
    std::vector<FxPrefab> fxObjects;

    const std::vector<FxPrefab>& FxObjects() const override { return fxObjects; }

    FIELDS(FxObjectBase, fxObjects)
};

struct EnemyModelViewBase final : IEnemyModelViewBase {
    // Written with :: because the method ModelViews below has the same name as the row type and
    // would hide it in this struct.
    std::vector<::ModelViews> modelViews;

    const std::vector<::ModelViews>& ModelViews() const override { return modelViews; }

    void Check(TableCheck& check) const {
        // Asks only whether there is a row for the type, not how many views it lists.
        check.ExpectEach<EEnemyType>(
            "{0} has no looks", [&](EEnemyType type) { return FindRow(modelViews, &::ModelViews::enemyType, type); });
    }

    FIELDS(EnemyModelViewBase, modelViews)
};

struct GameLogsBaseScriptable final : IGameLogsBase {
    std::vector<GameLogVo> patterns;

    const GameLogVo& GetPatternByLogType(GameLogType type) const override {
        if (auto* row = FindRow(patterns, &GameLogVo::GameLogType, type)) return *row;
        throw std::invalid_argument(Format("Pattern for game log type {0} does not exist", type));
    }

    void Check(TableCheck&) const {
        // The lookup throws by itself, so the TableCheck argument is not needed, and the check
        // stops at the first type without a row.
        for (GameLogType type : AllOf<GameLogType>()) GetPatternByLogType(type);
    }

    FIELDS(GameLogsBaseScriptable, patterns)
};

struct GameNotificationVo {
    EGameNotificationType NotificationType{};
    std::string Pattern, LocalizationKey;
    FIELDS(GameNotificationVo, (NotificationType, Key()), Pattern, LocalizationKey)
};

struct GameNotificationsBaseScriptable final : IGameNotificationBase {
    std::vector<GameNotificationVo> patterns;

    // Returns only the wording. The row's LocalizationKey cannot be reached through this method.
    const std::string& GetPatternByNotificationType(EGameNotificationType type) const override {
        if (auto* row = FindRow(patterns, &GameNotificationVo::NotificationType, type)) return row->Pattern;
        throw std::invalid_argument(Format("Pattern for game notification type {0} does not exist", type));
    }

    FIELDS(GameNotificationsBaseScriptable, patterns)
};

struct ResourceLinksDatabase final : IResourceLinksDatabase {
    std::vector<NamedRow<std::string>> links;

    const std::string& GetLink(std::string_view name) const override {
        return ::Get(links, name, "[ResourceLinksDatabase] No link for resource: {0}");
    }

    FIELDS(ResourceLinksDatabase, links)
};

// Has one record of each kind in place of rows, so there is no key to look up and nothing to
// throw. Callers get references to the members, which live as long as the table.
struct EffectSettingsDatabase final : IEffectSettingsDatabase {
    ::HighlightSettings highlightSettings;
    ::InteractableMarkerSettings interactableMarkerSettings;

    const ::HighlightSettings& HighlightSettings() const override { return highlightSettings; }
    const ::InteractableMarkerSettings& InteractableMarkerSettings() const override {
        return interactableMarkerSettings;
    }

    FIELDS(EffectSettingsDatabase, highlightSettings, interactableMarkerSettings)
};

} // namespace

// The structs above are in an unnamed namespace, so other files reach the tables through the
// interfaces named here.
REGISTER_TABLE(IMaterialsBase, MaterialsBase)
REGISTER_TABLE(IPrefabsBase, PrefabsBase, BoundBy::Installer)
REGISTER_TABLE(IFxObjectBase, FxObjectBase)
REGISTER_TABLE(IEnemyModelViewBase, EnemyModelViewBase)
REGISTER_TABLE(IGameLogsBase, GameLogsBaseScriptable)
REGISTER_TABLE(IGameNotificationBase, GameNotificationsBaseScriptable)
REGISTER_TABLE(IResourceLinksDatabase, ResourceLinksDatabase)
REGISTER_TABLE(IEffectSettingsDatabase, EffectSettingsDatabase)
