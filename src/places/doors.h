#pragma once

#include "engine/audio/audio_source.h"
#include "engine/tween/tween.h"
#include "world/indexed_view.h"
#include "world/interactable_view.h"

class ISoundBase;
class ISoundFxHelper;

ENUM(EOpenType, CounterClockwise, Clockwise)

/// One or two leaves that turn about their hinges. Nobody walks through a leaf, wherever it is.
class DoorView final : public InteractableView,
                       public IIndexedView,
                       public IOpenedListener,
                       public IOpenedRemovedListener {
public:
    static constexpr float ROTATION_TIME = 0.8f; // seconds

    EDoorType doorType{};
    EOpenType openType{};
    Ref<AudioSource> audioSource;
    Ref<Transform> doorTransform, doorTransform2; // the second one may be absent; it opens to the other side
    DERIVED_FIELDS(DoorView, InteractableView, index_, doorType, openType, (audioSource, Near()), doorTransform,
                   doorTransform2)

    int Index() const override { return index_; }
    void Index(int index) override { index_ = index; }
    void OnOpened(GameEntity& entity) override;
    void OnOpenedRemoved(GameEntity& entity) override;

protected:
    void OnCreated() override;
    void OnLink(GameEntity& entity) override;

private:
    void Turn(float yaw, ESoundFxType sound);

    int index_ = 0;
    Vector3 closed_;            // Euler angles
    bool isFirstChange_ = true; // what it is found as makes no sound
    Tween turning_, turning2_;
    Needed<ISoundBase> sounds_{this};
    Needed<ISoundFxHelper> sound_{this};
};
