// Corrections of what earlier versions of the game have saved: each runs once for an installation, when a game starts.
//
//     class RemoveBrokenKeys final : public APersistencePatch {
//     public:
//         explicit RemoveBrokenKeys(ContainerItemContext& items) : APersistencePatch("1.8"), items_(items) {}
//         void ApplyPatch() override;      // what was saved stands in the contexts by now
//
// An installer binds it: `container.BindInterfacesTo<RemoveBrokenKeys>().AsSingle()`.
#pragma once

#include "engine/data/version.h"
#include "engine/files/player_prefs.h"

class IPersistencePatch {
public:
    virtual ~IPersistencePatch() = default;
    /// The first version of the game that has it.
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

    /// Those that are newer than the last one that ran, the oldest first. One that throws ends the run.
    void ApplyAllPatches();
    Version GetLastApplyPatchVersion() const;

private:
    std::vector<IPersistencePatch*> patches_;
    IPlayerPrefsManager& playerPrefs_;
};
