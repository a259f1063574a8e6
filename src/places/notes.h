#pragma once

#include "engine/physics/collider.h"
#include "world/interactable_view.h"

ENUM(ENoteBloodType, None, Small, Medium, High)

struct NoteLocalizationValue {
    std::string lang, text;
    FIELDS(NoteLocalizationValue, (lang, Required()), text)
};

/// Something to read, and the paper that it is written on.
class ANoteView : public InteractableView, public IUsedFromOneSide {
public:
    /// Returns the text in English if there is none in that language. If there is none at all, logs an error and
    /// returns "[no text]".
    std::string GetText(std::string_view lang) const;
    /// Whether players can read it at any time, whatever their tasks are.
    virtual bool LiesOpen() const { return true; }
    bool IsTurnedTo(const Vector3& eyes) const override {
        return !hangs || GetTransform().InverseTransformPoint(eyes).z < 0;
    }

    std::string name = "Note";
    bool hangs = false; // on a board or wall; the text is on the side towards -z
    ENoteBackType uiBackType{};
    ENoteBloodType uiBlood{};
    std::vector<NoteLocalizationValue> localization;
    DERIVED_FIELDS(ANoteView, InteractableView, name, hangs, uiBackType, uiBlood, localization)
};

class NoteView final : public ANoteView {};

/// A mission's note. Its scene object remains when the entity is destroyed. If the collider is off at first, the note
/// cannot be read until the mission reaches it. At later visits, the collider of a note that the player has read is on
/// from the start.
class NoteInQuestView final : public ANoteView {
public:
    bool LiesOpen() const override { return collider->Enabled(); }

    Ref<::Collider> collider;
    DERIVED_FIELDS(NoteInQuestView, ANoteView, (collider, Near()))

protected:
    void DestroyObject() override {}
};
