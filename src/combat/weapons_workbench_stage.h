// The stage of the weapons workbench: shows a weapon with its modules to a camera of its own, far from every location.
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

/// The component that shows the modules on the model of a weapon, in hand or on the stage.
struct IWeaponAttachments : Interface {
    virtual void Configure(const std::vector<EWeaponModuleType>& installedModules,
                           std::optional<EWeaponModuleType> previewModule) = 0;
};
