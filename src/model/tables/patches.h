// How to write tables that can be changed remotely, and how patches are applied.
#pragma once

#include "engine/interface.h"
#include "model/tables/patcher.h"
#include "model/tables/tables.h"

/// The base of a patchable table:
///
///     class NoiseSettingsBase final
///         : public Patchable<NoiseSettingsBase, INoiseSettingsBase, RemoteConfigParameter::Noise> {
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

/// Replaces rows with the rows of the patch that have the same key. Other rows stay, and no rows are added.
template <class Row, class K>
void PatchRows(std::vector<Row>& rows, const std::vector<Row>& patch, K Row::*key) {
    std::map<K, const Row*> byKey;
    for (const Row& row : patch)
        if (!byKey.emplace(row.*key, &row).second)
            throw std::invalid_argument("A patch has two rows with the same key");
    for (Row& row : rows)
        if (auto found = byKey.find(row.*key); found != byKey.end()) row = *found->second;
}

/// Replaces the record if the patch has one.
template <class Record>
void PatchRecord(std::optional<Record>& record, const std::optional<Record>& patch) {
    if (patch) record = patch;
}

/// The source of patches. The game does not bind one yet, so the tables stay as shipped.
struct IRemoteSettingsService : Interface {
    /// Returns a table in its file format, or none.
    virtual std::optional<Json> GetModel(RemoteConfigParameter section) = 0;
};

/// Applies the patch of a section, if there is one, to the bound table.
template <class TPatcher>
void ApplyPatch(Container& container, RemoteConfigParameter section) {
    auto model = container.Resolve<IRemoteSettingsService>().GetModel(section);
    if (!model) return;
    auto patch = Tables::FromJson<TPatcher>(*model);
    container.Resolve<TPatcher>().ApplyPatch(dynamic_cast<const IPatch*>(patch.get()));
}
