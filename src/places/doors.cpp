#include "places/doors.h"

#include "engine/navigation/nav_mesh_surface.h"
#include "engine/tween/scene_tweens.h"
#include "model/game.h"
#include "world/sound_fx_helper.h"
#include "world/sound_settings.h"

REGISTER_COMPONENT(DoorView)

void DoorView::Construct(IFxRepository& effects, IObjectHighlightService& highlights, ISoundBase& sounds, ISoundFxHelper& sound) {
    InteractableView::Construct(effects, highlights);
    sounds_ = &sounds;
    sound_ = &sound;
}

void DoorView::OnCreated() {
    for (auto& leaf : {doorTransform, doorTransform2})
        if (leaf) leaf->GetObject().GetOrAdd<NavMeshObstacle>();
}

void DoorView::OnLink(GameEntity& entity) {
    InteractableView::OnLink(entity);
    entity.ReplaceDoor(doorType);
    sound_->SetAudioSource(audioSource.Get());
    closed_ = GetTransform().EulerAngles();
    isFirstChange_ = true;
    if (entity.isOpened()) OnOpened(entity);
    else OnOpenedRemoved(entity);
}

void DoorView::OnOpened(GameEntity&) { Turn(openType == EOpenType::Clockwise ? 90 : -90, ESoundFxType::DoorOpen); }

void DoorView::OnOpenedRemoved(GameEntity&) { Turn(0, ESoundFxType::DoorClose); }

void DoorView::Turn(float yaw, ESoundFxType sound) {
    auto turn = [&](Tween& turning, Transform& leaf, float by) {
        turning.Kill();
        turning = RotateTo(leaf, Quaternion::Euler(closed_ + Vector3{0, by, 0}), ROTATION_TIME);
    };
    turn(turning_, *doorTransform, yaw);
    if (doorTransform2) turn(turning2_, *doorTransform2, -yaw);
    if (!std::exchange(isFirstChange_, false)) sound_->Play(sounds_->GetRandomClip(sound), 1);
}
