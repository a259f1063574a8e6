// Shows a weapon with its modules to its own camera, far from every location.
#pragma once

#include "engine/container/holder.h"
#include "engine/interface.h"
#include "engine/math/math.h"
#include "engine/scene/ref.h"
#include "model/records/keys.h"

struct IWeaponsWorkbenchStageView : Interface {
    virtual void Enable() = 0;
    virtual void Disable() = 0;
    virtual void Configure(EObjectType weapon, const std::vector<EWeaponModuleType>& installedModules,
                           std::optional<EWeaponModuleType> previewModule) = 0;
    virtual void RotateWeapon(const Vector2& dragDelta) = 0;
    virtual void ResetWeaponRotation() = 0;
};

class IWeaponsWorkbenchStageHolder : public IHolder<Ref<IWeaponsWorkbenchStageView>> {};

/// Belongs on the model of a weapon, in hand or on the stage, and shows its modules.
struct IWeaponAttachments : Interface {
    virtual void Configure(const std::vector<EWeaponModuleType>& installedModules,
                           std::optional<EWeaponModuleType> previewModule) = 0;
};
