// The modules that are visible on the model of a weapon.
#pragma once

#include "combat/weapons_workbench_stage.h"
#include "engine/scene/scene_object.h"
#include "model/records/keys.h"

class WeaponModuleAttachment final : public Component {
public:
    EWeaponModuleType moduleType{};
    Vector3 attachedPosition, detachedPosition; // relative to its parent
    DERIVED_FIELDS(WeaponModuleAttachment, Component, moduleType, attachedPosition, detachedPosition)

    void SetAttached();
    void Hide();
    /// Moves the module into its place.
    void PlayAnimation();
};

class WeaponAttachmentBehaviour final : public Component, public IWeaponAttachments {
public:
    Transform* AttachPoint() const { return attachPoint_.Get(); }
    /// Returns the distance from the attach point to the farthest module.
    float Reach() const;
    /// If there are several attachments for a type, the first ones are used. A module that is only previewed slides in.
    void Configure(const std::vector<EWeaponModuleType>& installedModules,
                   std::optional<EWeaponModuleType> previewModule) override;

    DERIVED_FIELDS(WeaponAttachmentBehaviour, Component, attachPoint_, (attachments_, Near()))

private:
    Ref<Transform> attachPoint_; // aligned with the stage's weapon point
    std::vector<Ref<WeaponModuleAttachment>> attachments_;
    Ref<WeaponModuleAttachment> focused_; // the module that was previewed last
};
