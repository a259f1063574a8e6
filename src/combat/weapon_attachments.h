// The modules of a weapon, as its model shows them.
#pragma once

#include "combat/weapons_workbench_stage.h"
#include "engine/scene/scene_object.h"
#include "model/records/keys.h"

/// A module that can be seen on the weapon.
class WeaponModuleAttachment final : public Component {
public:
    EWeaponModuleType moduleType{};
    Vector3 attachedPosition, detachedPosition; // below its parent
    DERIVED_FIELDS(WeaponModuleAttachment, Component, moduleType, attachedPosition, detachedPosition)

    void SetAttached();
    void Hide();
    /// Slides into its place.
    void PlayAnimation();
};

class WeaponAttachmentBehaviour final : public Component, public IWeaponAttachments {
public:
    Transform* AttachPoint() const { return attachPoint_.Get(); }
    /// From there to the farthest module.
    float Reach() const;
    /// Of several attachments for one kind the first ones are taken. One that is only looked at slides in.
    void Configure(const std::vector<EWeaponModuleType>& installedModules,
                   std::optional<EWeaponModuleType> previewModule) override;

    DERIVED_FIELDS(WeaponAttachmentBehaviour, Component, attachPoint_, (attachments_, Near()))

private:
    Ref<Transform> attachPoint_; // meets the stage's weapon point
    std::vector<Ref<WeaponModuleAttachment>> attachments_;
    Ref<WeaponModuleAttachment> focused_; // the one that was shown last for the player to choose
};
