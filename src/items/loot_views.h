// Things to search: boxes, cupboards, dead enemies.
#pragma once

#include "engine/physics/collider.h"
#include "model/records/container_id.h"
#include "model/records/items.h"
#include "world/interactable_view.h"

struct ISoundBase;
struct IVzAudio;

/// An object that can be searched. Rustles while it is searched and when it is opened.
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

/// A loot container. Inside a dead enemy it is invisible, does not block the way, and is as large as the body. The loot
/// of enemies makes no sound.
class DropContainerView final : public AInspectedView {
public:
    DERIVED_FIELDS(DropContainerView, AInspectedView, (collider_, Near()))

    void OnInvisible(GameEntity& entity) override;
    void OnInvisibleRemoved(GameEntity& entity) override;
    /// Makes the container as large as the body, so that the player can look at any part of the body. Call this when
    /// the body lies still.
    void Cover(std::span<const Ref<Transform>> body);

protected:
    bool IsSilent(const GameEntity& entity) const override;

private:
    void SetWithinBody(bool within);

    Ref<BoxCollider> collider_;
    Bounds itself_; // the collider's size without a body
};

/// A container that is part of the furniture or the scenery.
class FurnitureDropContainerView final : public AInspectedView {
public:
    EContainerID id = EContainerID::None;
    EDropContainerType containerType = EDropContainerType::Complex;
    DERIVED_FIELDS(FurnitureDropContainerView, AInspectedView, id, containerType)

    void OnInvisible(GameEntity&) override {}
    void OnInvisibleRemoved(GameEntity&) override {}
};

/// A mission's box. Its scene object remains when the entity is destroyed. If the collider is off at first, the box is
/// hidden until the mission reaches it.
class DropContainerInQuestView final : public AInspectedView {
public:
    bool LiesOpen() const { return collider->Enabled(); }

    Ref<::Collider> collider;
    std::vector<ItemVo> items;
    int inspectionTimeS = 0;
    std::string shut; // the message while the mission has not reached the box; empty if the box opens at any time
    DERIVED_FIELDS(DropContainerInQuestView, AInspectedView, (collider, Near()), items, inspectionTimeS, shut)

protected:
    void DestroyObject() override {}
};
