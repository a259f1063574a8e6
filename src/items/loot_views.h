// Things to search: boxes, cupboards, the dead.
#pragma once

#include "engine/physics/collider.h"
#include "model/records/container_id.h"
#include "model/records/items.h"
#include "world/interactable_view.h"

class ISoundBase;
class IVzAudio;

/// Rustles while it is searched and when it is opened.
class AInspectedView : public InteractableView, public IBeingInspectedListener {
public:
    void OnInteracted(GameEntity& entity) override;
    void OnBeingInspected(GameEntity& entity) override;

protected:
    virtual bool IsSilent(const GameEntity& /*entity*/) const { return false; }

private:
    void Play(const GameEntity& entity, ESoundFxType sound);

    Needed<IVzAudio> audio_{this};
    Needed<ISoundBase> sounds_{this};
};

/// Within a body it is not seen, can be walked through, and is as large as the body. What an enemy left behind makes no
/// sound.
class DropContainerView final : public AInspectedView {
public:
    DERIVED_FIELDS(DropContainerView, AInspectedView, (collider_, Near()))

    void OnInvisible(GameEntity& entity) override;
    void OnInvisibleRemoved(GameEntity& entity) override;
    /// Whoever looks at the body, wherever, means what it has on it. Said once it lies still.
    void Cover(std::span<const Ref<Transform>> body);

protected:
    bool IsSilent(const GameEntity& entity) const override;

private:
    void SetWithinBody(bool within);

    Ref<BoxCollider> collider_;
    Bounds itself_; // without a body
};

/// Part of the furniture or the scenery.
class FurnitureDropContainerView final : public AInspectedView {
public:
    EContainerID id = EContainerID::None;
    EDropContainerType containerType = EDropContainerType::Complex;
    DERIVED_FIELDS(FurnitureDropContainerView, AInspectedView, id, containerType)

    void OnInvisible(GameEntity&) override {}
    void OnInvisibleRemoved(GameEntity&) override {}
};

/// Stays when its entity goes. One whose collider is off at first is hidden until its mission comes to it.
class DropContainerInQuestView final : public AInspectedView {
public:
    bool LiesOpen() const { return collider->Enabled(); }

    Ref<::Collider> collider;
    std::vector<ItemVo> items;
    int inspectionTimeS = 0;
    std::string shut; // why the player leaves it alone until its mission has come to it; nobody does without a reason
    DERIVED_FIELDS(DropContainerInQuestView, AInspectedView, (collider, Near()), items, inspectionTimeS, shut)

protected:
    void DestroyObject() override {}
};
