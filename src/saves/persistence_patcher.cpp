#include "saves/persistence_patcher.h"

#include "engine/container/named_services.h"
#include "engine/ecs/system.h"
#include "model/game_ecs_systems.h"

void PersistencePatcher::ApplyAllPatches() {
    std::ranges::stable_sort(patches_, {}, [](auto* patch) { return patch->Version(); });
    Version last = GetLastApplyPatchVersion();
    for (IPersistencePatch* patch : patches_) {
        if (patch->Version() <= last) continue;
        patch->ApplyPatch();
        playerPrefs_.SetValue(AppVersionPatchKey, ToText(patch->Version()));
    }
    playerPrefs_.Save();
}

Version PersistencePatcher::GetLastApplyPatchVersion() const {
    return Version::FromString(playerPrefs_.GetValue<std::string>(AppVersionPatchKey, "0.0.0"));
}

REGISTER_SERVICE(PersistencePatcher)

namespace {

class PersistencePatchSystem final : public IInitializeSystem {
public:
    void Initialize() override { patcher_.ApplyAllPatches(); }

private:
    PersistencePatcher& patcher_ = Need();
};

} // namespace

REGISTER_GAME_SYSTEM(PersistencePatchSystem)
