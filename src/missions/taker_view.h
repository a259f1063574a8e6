// What a step has the player press, or bring things to: a grave, a shelf, a goat.
#pragma once

#include "engine/physics/collider.h"
#include "world/interactable_view.h"

/// Nothing to him but while a step asks for it.
class TakerView final : public ObjectView, public IUsedInItsOwnWay, public IInteractedListener {
public:
    std::string name, deed = "Leave it here";
    Ref<::Collider> collider;
    DERIVED_FIELDS(TakerView, ObjectView, (name, Required()), deed, (collider, Near()))

    std::string Name() const override { return name; }
    std::string Deed() const override { return deed; }
    void OnInteracted(GameEntity&) override { isUsed_ = true; }
    /// Since the last time that somebody asked.
    bool WasUsed() { return std::exchange(isUsed_, false); }

protected:
    void DestroyObject() override {}

private:
    bool isUsed_ = false;
};
