/*
 * Shows installed and previewed modules on a weapon's model, and runs the workbench stage on which
 * a copy of that model stands. The stage's `Configure` gets the model from `Show`, which keeps its
 * copy until another weapon is asked for, and passes the modules on to the model, which switches
 * its attachments on or off. A drag turns `rotationTarget` and sets a rest time; `Frame` counts
 * that down and then eases the rotation back. `OnLink` puts the stage into its holder, so nobody
 * can get it from there earlier.
 */
#include "combat/weapon_attachments.h"

#include "engine/container/container.h"
#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/math/geometry.h"
#include "engine/tween/scene_tweens.h"
#include "model/records/object_type.h"
#include "world/linkable_view.h"
#include "world/presentation.h"

REGISTER_COMPONENT(WeaponModuleAttachment)
REGISTER_COMPONENT(WeaponAttachmentBehaviour)

// --- on a weapon ---

void WeaponModuleAttachment::SetAttached() {
    GetObject().SetActive(true);
    // A slide begun by `PlayAnimation` may still be running. It would go on moving the module
    // after the position is set here.
    GetEngine().tweens.KillAll(GetTransform());
    GetTransform().LocalPosition(attachedPosition);
}

void WeaponModuleAttachment::Hide() {
    GetObject().SetActive(false);
    GetEngine().tweens.KillAll(GetTransform());
}

void WeaponModuleAttachment::PlayAnimation() {
    GetObject().SetActive(true);
    GetTransform().LocalPosition(detachedPosition);
    LocalMoveTo(GetTransform(), attachedPosition, 1);
}

void WeaponAttachmentBehaviour::Configure(const std::vector<EWeaponModuleType>& installedModules,
                                          std::optional<EWeaponModuleType> previewModule) {
    // Each installed entry is used up by one attachment. With one silencer installed and two
    // attachments for it, the first is shown and the second hidden.
    auto left = installedModules;
    for (auto& attachment : attachments_) {
        auto installed = std::ranges::find(left, attachment->moduleType);
        if (installed == left.end()) {
            attachment->Hide();
        } else {
            attachment->SetAttached();
            left.erase(installed);
        }
    }

    // The focus is cleared before the early returns, so a call without a preview forgets the
    // module and the next preview of it slides in again.
    Ref<WeaponModuleAttachment> before = std::exchange(focused_, nullptr);
    if (!previewModule) return;
    auto preview =
        std::ranges::find_if(attachments_, [&](auto& attachment) { return attachment->moduleType == *previewModule; });
    if (preview == attachments_.end()) return;
    focused_ = *preview;
    // The full list is searched, as the loop has erased the matched entries from `left`.
    bool isInstalled = std::ranges::find(installedModules, *previewModule) != installedModules.end();
    if (isInstalled) return;
    // The loop has just hidden this module, as it isn't installed. If the last call focused it
    // too, it goes straight to its place, so repeated calls don't replay the slide.
    if (focused_ == before) focused_->SetAttached();
    else focused_->PlayAnimation();
}

float WeaponAttachmentBehaviour::Reach() const {
    // Measures the attached positions, so a module that is still sliding doesn't change the
    // result. Without attachments it is 0. The attach point must be set.
    float reach = 0;
    for (auto& attachment : attachments_)
        reach = std::max(reach, Distance(attachment->attachedPosition, attachPoint_->LocalPosition()));
    return reach;
}

// --- the stage ---

namespace {

class WeaponsWorkbenchStageHolder final
    : public AHolder<Ref<IWeaponsWorkbenchStageView>, IWeaponsWorkbenchStageHolder> {};
REGISTER_MATCH_SERVICE(WeaponsWorkbenchStageHolder)

/// The player can turn the weapon a little. It turns back by itself.
struct WeaponsWorkbenchStageView final : LinkableView, IWeaponsWorkbenchStageView, IFrameHook {
    void Enable() override { GetObject().SetActive(true); }
    void Disable() override { GetObject().SetActive(false); }

    void Configure(EObjectType weapon, const std::vector<EWeaponModuleType>& installedModules,
                   std::optional<EWeaponModuleType> previewModule) override {
        WeaponAttachmentBehaviour* model = Show(weapon);
        if (model) model->Configure(installedModules, previewModule);
        // Places the camera so that the weapon point lies straight ahead at `cameraDistance`,
        // whichever way the camera faces.
        stageCamera->Position(weaponPoint->Position() - stageCamera->Forward() * cameraDistance);
    }
    void RotateWeapon(const Vector2& dragDelta) override {
        Vector3 angles = rotationTarget->LocalEulerAngles();
        rotationTarget->LocalEulerAngles(
            {AngleUtils::ClampAngle(angles.x - dragDelta.y * inclineSpeed, -inclineMaxAngle, inclineMaxAngle),
             AngleUtils::ClampAngle(angles.y - dragDelta.x * rotateAroundSpeed, -rotateAroundMaxAngle,
                                    rotateAroundMaxAngle),
             angles.z});
        // Each drag starts the wait anew, so the weapon doesn't turn back while the player is
        // still dragging.
        rest_ = rotationResetTime;
    }
    void ResetWeaponRotation() override { rest_ = 0; }

    void Frame() override {
        float seconds = GetEngine().clock.DeltaTime();
        // Once the rest is over, each frame covers a share of the angle that is left: at speed 5,
        // a frame of 0.02 s covers a tenth. The clamp keeps a long frame from turning past the
        // middle.
        if (rest_ > 0) rest_ -= seconds;
        if (rest_ <= 0)
            rotationTarget->LocalRotation(
                Slerp(rotationTarget->LocalRotation(), {}, Clamp01(seconds * rotationResetSpeed)));
    }

    DERIVED_FIELDS(WeaponsWorkbenchStageView, LinkableView, (weaponPoint, Required()), (stageCamera, Required()),
                   cameraDistance, (rotationTarget, Required()), rotationResetTime, rotationResetSpeed,
                   rotateAroundSpeed, rotateAroundMaxAngle, inclineSpeed, inclineMaxAngle)

    void OnLink(GameEntity& entity) override {
        LinkableView::OnLink(entity);
        GetTransform().Position({5000, 5000, 5000});
        holder_->Value(this);
        Disable();
    }

    /// Null if the model of the weapon shows no modules.
    WeaponAttachmentBehaviour* Show(EObjectType weapon) {
        // For a weapon without attachments this gives null again and builds nothing, as `shown_`
        // is set even when the copy is thrown away.
        if (weapon == shown_) return model_.Get();
        if (model_) model_->GetObject().Destroy();
        model_ = nullptr;
        shown_ = weapon;
        SceneObject& copy =
            container_->InstantiateTemplate(objects_->Get(weapon).name, {.parent = &weaponPoint->GetObject()});
        auto* model = copy.Get<WeaponAttachmentBehaviour>();
        if (!model) {
            copy.Destroy();
            return nullptr;
        }
        model_ = model;
        copy.GetTransform().Position(weaponPoint->Position());
        if (auto* grip = model->AttachPoint()) {
            constexpr float Widest = 0.42f; // metres from the middle; there is no more room between the panels
            // The scale only ever shrinks: a reach of 0.84 gives 0.5, and any reach up to 0.42
            // gives 1. It must be set before the next line, since it moves the grip of the copy,
            // which is a child of the weapon point.
            weaponPoint->LocalScale(Vector3::One() * (Widest / std::max(model->Reach(), Widest)));
            // Shifts the copy so that its grip lies on the weapon point. With the point at 10 and
            // the grip at 12, the copy moves from 10 to 8 and the grip to 10.
            copy.GetTransform().Position(2 * weaponPoint->Position() - grip->Position());
        } else Log::Error("Attach point is null {0}", copy.Name());
        return model;
    }

    Ref<Transform> weaponPoint, stageCamera, rotationTarget;
    float cameraDistance = 1;
    float rotationResetTime = 2; // seconds after the last drag
    float rotationResetSpeed = 5;
    float rotateAroundSpeed = 0.05f, inclineSpeed = 0.05f; // degrees for each unit of the drag
    float rotateAroundMaxAngle = 30, inclineMaxAngle = 30; // degrees to either side

    Needed<IWeaponsWorkbenchStageHolder> holder_{this};
    Needed<Container> container_{this};
    Needed<IObjectBase> objects_{this};
    Ref<WeaponAttachmentBehaviour> model_;
    EObjectType shown_ = EObjectType::None;
    float rest_ = 0;
};
REGISTER_COMPONENT(WeaponsWorkbenchStageView)

} // namespace
