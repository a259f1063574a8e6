/*
 * Runs the bound patches when a match starts and notes in the player preferences how far it got.
 * The noted version is the lower limit for the next start.
 */
#include "saves/persistence_patcher.h"

#include "engine/container/named_services.h"
#include "engine/ecs/system.h"
#include "engine/log/log.h"
#include "model/game_ecs_systems.h"

void PersistencePatcher::ApplyAllPatches() {
    std::ranges::stable_sort(patches_, {}, [](auto* patch) { return patch->Version(); });
    Version last = GetLastApplyPatchVersion();
    for (IPersistencePatch* patch : patches_) {
        // The limit is read once, before the loop, so two patches with the same version both run.
        if (patch->Version() <= last) continue;
        patch->ApplyPatch();
        // Noted after the patch has returned, so a patch that throws does not count as applied.
        playerPrefs_.SetValue(AppVersionPatchKey, ToText(patch->Version()));
    }
    playerPrefs_.Save();
}

Version PersistencePatcher::GetLastApplyPatchVersion() const {
    auto text = playerPrefs_.GetValue<std::string>(AppVersionPatchKey, "0.0.0");
    try {
        return Version::FromString(text);
    } catch (const std::invalid_argument& error) {
        Log::Error("[PersistencePatcher] {0}", error.what());
        return {};
    }
}

REGISTER_MATCH_SERVICE(PersistencePatcher)

namespace {

struct PersistencePatchSystem final : IInitializeSystem {
    void Initialize() override { patcher_.ApplyAllPatches(); }

    PersistencePatcher& patcher_ = Need();
};
REGISTER_GAME_SYSTEM(PersistencePatchSystem)

} // namespace
