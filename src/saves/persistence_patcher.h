// Corrections of the data that earlier versions have saved. Each runs once for an installation, when a match starts.
//
//     class RemoveBrokenKeys final : public APersistencePatch {
//     public:
//         explicit RemoveBrokenKeys(ContainerItemContext& items) : APersistencePatch("1.8"), items_(items) {}
//         void ApplyPatch() override;      // the saved entities exist by now
//
// Bind it in an installer: `container.BindInterfacesTo<RemoveBrokenKeys>().AsSingle()`.
#pragma once

#include "engine/data/version.h"
#include "engine/files/player_prefs.h"
#include "engine/interface.h"

struct IPersistencePatch : Interface {
    /// The first version of the game that has this patch.
    virtual ::Version Version() const = 0;
    virtual void ApplyPatch() = 0;
};

class APersistencePatch : public Implements<IPersistencePatch> {
public:
    ::Version Version() const final { return version_; }

protected:
    explicit APersistencePatch(std::string_view version) : version_(::Version::FromString(version)) {}

private:
    ::Version version_;
};

class PersistencePatcher {
public:
    static constexpr const char* AppVersionPatchKey = "AppVersionPatchKey";

    PersistencePatcher(std::vector<IPersistencePatch*> patches, IPlayerPrefsManager& playerPrefs)
        : patches_(std::move(patches)), playerPrefs_(playerPrefs) {}

    /// Applies all patches that are newer than the last one applied, the oldest first. Stops if a patch throws.
    void ApplyAllPatches();
    Version GetLastApplyPatchVersion() const;

private:
    std::vector<IPersistencePatch*> patches_;
    IPlayerPrefsManager& playerPrefs_;
};
