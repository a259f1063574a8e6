#pragma once

#include "engine/audio/audio_source.h"
#include "world/door_leaf.h"
#include "world/indexed_view.h"
#include "world/interactable_view.h"

/// The direction in which the door is open when the player arrives at the location.
ENUM(EOpenType, CounterClockwise, Clockwise)

/// One or two leaves that turn on their hinges. Only a closed leaf blocks the way.
class DoorView final : public InteractableView,
                       public IIndexedView,
                       public IDoorway,
                       public IFrameHook,
                       public IOpenedListener,
                       public IOpenedRemovedListener {
public:
    EDoorType doorType{};
    EOpenType openType{};
    Ref<AudioSource> audioSource;
    Ref<Transform> doorTransform, doorTransform2; // the second leaf is optional, and opens to the other side
    DERIVED_FIELDS(DoorView, InteractableView, index_, doorType, openType, (audioSource, Near()), doorTransform,
                   doorTransform2)

    int Index() const override { return index_; }
    void Index(int index) override { index_ = index; }
    void Frame() override;
    const DoorLeaf& Leaf() const override { return leaf_; }
    void OnOpened(GameEntity&) override { leaf_.Open(); }
    void OnOpenedRemoved(GameEntity&) override { leaf_.Close(); }

protected:
    void OnCreated() override;
    void OnLink(GameEntity& entity) override;

private:
    int index_ = 0;
    DoorLeaf leaf_{this};
};
