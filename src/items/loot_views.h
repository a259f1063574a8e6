// Things to search: boxes, cupboards, dead enemies.
#pragma once

#include "engine/physics/collider.h"
#include "model/records/container_id.h"
#include "model/records/items.h"
#include "world/interactable_view.h"

struct ISoundBase;
struct IVzAudio;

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

/// Inside a dead enemy it is invisible, does not block the way, and is as large as the body. The loot of enemies makes
/// no sound.
class DropContainerView final : public AInspectedView {
public:
    DERIVED_FIELDS(DropContainerView, AInspectedView, (collider_, Near()))

    void OnInvisible(GameEntity& entity) override;
    void OnInvisibleRemoved(GameEntity& entity) override;
    /// Makes it as large as the body, so that the player can look at any part of that. Call this when the body lies
    /// still.
    void Cover(std::span<const Ref<Transform>> body);

protected:
    bool IsSilent(const GameEntity& entity) const override;

private:
    void SetWithinBody(bool within);

    Ref<BoxCollider> collider_;
    Bounds itself_; // its own size, without a body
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

/// The scene object remains when its entity goes. If the collider is off at first, the box is hidden until its mission
/// reaches it.
class DropContainerInQuestView final : public AInspectedView {
public:
    bool LiesOpen() const { return collider->Enabled(); }

    Ref<::Collider> collider;
    std::vector<ItemVo> items;
    int inspectionTimeS = 0;
    std::string shut; // why the player leaves it alone until its mission has reached it; empty if there is no reason
    DERIVED_FIELDS(DropContainerInQuestView, AInspectedView, (collider, Near()), items, inspectionTimeS, shut)

protected:
    void DestroyObject() override {}
};
