// Rows of settings tables that are replaced from afar.
#pragma once

#include "persistence/tables/tables.h"

/// Sections of the remote configuration.
ENUM(RemoteConfigParameter,
     InventorySettings, ShowAdSettings, ObjectSpawn, Objects, Maps, Camera, DefaultItems, DefaultStructures,
     DropContainers, Environment, Game, Iaps, InitialPlayerParameters, Oasises, Receipts, HarvestTools, Noise, Ai, Chests,
     TileLootSpawn, DailyQuests, UiPatches, ServiceTypes, Balloon)

/// The patch of a table is a second table of the same class.
class IPatch {
public:
    virtual ~IPatch() = default;
};

/// The interface of a patchable table extends this.
class IPatcher {
public:
    virtual ~IPatcher() = default;
    virtual void ApplyPatch(const IPatch* patch) = 0;
};

class IRemoteConfigParameterGetter {
public:
    virtual ~IRemoteConfigParameterGetter() = default;
    virtual RemoteConfigParameter GetRemoteConfigParameter() const = 0;
};

/// The base of a patchable table:
///
///     class NoiseSettingsBase final : public Patchable<NoiseSettingsBase, INoiseSettingsBase, RemoteConfigParameter::Noise> {
///         void Patch(const NoiseSettingsBase& patch) { PatchRows(noises, patch.noises, &NoiseVo::Type); }
template <class Self, class I, RemoteConfigParameter Section>
class Patchable : public I, public IPatch, public IRemoteConfigParameterGetter {
public:
    RemoteConfigParameter GetRemoteConfigParameter() const final { return Section; }
    void ApplyPatch(const IPatch* patch) final {
        auto* same = dynamic_cast<const Self*>(patch);
        if (!same) throw std::invalid_argument("Patch Settings should have type " + std::string(Self::Fields().name));
        static_cast<Self*>(this)->Patch(*same);
    }
};

/// Puts the rows of a patch in the place of those with the same key. Others stay, and none is added.
template <class Row, class K>
void PatchRows(std::vector<Row>& rows, const std::vector<Row>& patch, K Row::* key) {
    std::map<K, const Row*> byKey;
    for (const Row& row : patch)
        if (!byKey.emplace(row.*key, &row).second) throw std::invalid_argument("A patch has two rows of one key");
    for (Row& row : rows)
        if (auto found = byKey.find(row.*key); found != byKey.end()) row = *found->second;
}

/// The record of a patch, if it has one.
template <class Record>
void PatchRecord(std::optional<Record>& record, const std::optional<Record>& patch) {
    if (patch) record = patch;
}

/// Where patches come from. The game binds none yet, so the tables keep what was shipped.
class IRemoteSettingsService {
public:
    virtual ~IRemoteSettingsService() = default;
    /// A table in the form of its file, or none.
    virtual std::optional<Json> GetModel(RemoteConfigParameter section) = 0;
};

/// Asks for the patch of a section and applies it to the bound table.
template <class TPatcher>
void ApplyPatch(Container& container, RemoteConfigParameter section) {
    auto model = container.Resolve<IRemoteSettingsService>().GetModel(section);
    if (!model) return;
    auto patch = Tables::FromJson<TPatcher>(*model);
    container.Resolve<TPatcher>().ApplyPatch(dynamic_cast<const IPatch*>(patch.get()));
}
