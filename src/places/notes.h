#pragma once

#include "engine/physics/collider.h"
#include "world/interactable_view.h"

ENUM(ENoteBloodType, None, Small, Medium, High)

struct NoteLocalizationValue {
    std::string lang, text;
    FIELDS(NoteLocalizationValue, (lang, Required()), text)
};

/// Something written, and the paper that it is written on.
class ANoteView : public InteractableView, public IUsedFromOneSide {
public:
    /// In English if it has no other. Logs a miss and gives "[no text]".
    std::string GetText(std::string_view lang) const;
    /// Whoever finds it can read it, whatever his tasks are.
    virtual bool LiesOpen() const { return true; }
    bool IsTurnedTo(const Vector3& eyes) const override {
        return !hangs || GetTransform().InverseTransformPoint(eyes).z < 0;
    }

    std::string name = "Note";
    bool hangs = false; // on a board or a wall, written on its side towards -z
    ENoteBackType uiBackType{};
    ENoteBloodType uiBlood{};
    std::vector<NoteLocalizationValue> localization;
    DERIVED_FIELDS(ANoteView, InteractableView, name, hangs, uiBackType, uiBlood, localization)
};

class NoteView final : public ANoteView {};

/// Stays when its entity goes. One whose collider is off at first is hidden until its mission comes to it.
class NoteInQuestView final : public ANoteView {
public:
    bool LiesOpen() const override { return collider->Enabled(); }

    Ref<::Collider> collider;
    DERIVED_FIELDS(NoteInQuestView, ANoteView, (collider, Near()))

protected:
    void DestroyObject() override {}
};
