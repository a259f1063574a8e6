// Things that the player has to use or bring items to in a step: a grave, a shelf, a goat.
#pragma once

#include "engine/physics/collider.h"
#include "world/interactable_view.h"

/// Can only be used while a step needs it.
class TakerView final : public ObjectView, public IUsedInItsOwnWay, public IInteractedListener {
public:
    std::string name, deed = "Leave it here";
    Ref<::Collider> collider;
    DERIVED_FIELDS(TakerView, ObjectView, (name, Required()), deed, (collider, Near()))

    std::string Name() const override { return name; }
    std::string Deed() const override { return deed; }
    void OnInteracted(GameEntity&) override { isUsed_ = true; }
    /// Whether the object was used since the last call.
    bool WasUsed() { return std::exchange(isUsed_, false); }

protected:
    void DestroyObject() override {}

private:
    bool isUsed_ = false;
};
