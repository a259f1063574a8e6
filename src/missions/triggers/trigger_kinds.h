#pragma once

#include "places/mission_trigger.h"
#include "places/notes.h"

/// Triggers when the player comes near.
class ZoneEnteredMt final : public AMissionTrigger {
public:
    float radius = 5;
    DERIVED_FIELDS(ZoneEnteredMt, AMissionTrigger, radius)

    struct Parameters final : IMissionTriggerParams {
        Vector3 Position;
        float Radius = 0;
        std::optional<Vector3> PointOfInterest() const override { return Position; }
    };
    std::shared_ptr<const IMissionTriggerParams> Params() const override;
    class Provider;
};

/// Continues the story in this location: its next mission begins, or waits in the diary if another one is running.
class StoryMt final : public AMissionTrigger {
public:
    DERIVED_FIELDS(StoryMt, AMissionTrigger)

    struct Parameters final : IMissionTriggerParams {
        std::optional<Vector3> PointOfInterest() const override { return {}; }
    };
    std::shared_ptr<const IMissionTriggerParams> Params() const override { return std::make_shared<Parameters>(); }
    class Provider;
};

/// Triggers when the player has read a note and closes it.
class NoteMt final : public AMissionTrigger {
public:
    Ref<ANoteView> noteView;
    DERIVED_FIELDS(NoteMt, AMissionTrigger, (noteView, Required()))

    struct Parameters final : IMissionTriggerParams {
        Ref<ANoteView> NoteView;
        std::optional<Vector3> PointOfInterest() const override { return NoteView->GetTransform().Position(); }
    };
    std::shared_ptr<const IMissionTriggerParams> Params() const override;
    class Provider;
};

/// A note that leads to other notes. Hidden ones can be read once the mission has begun.
class RuralMailTrigger final : public AMissionTrigger {
public:
    Ref<ANoteView> noteViewTrigger;
    std::vector<Ref<NoteInQuestView>> notes;
    DERIVED_FIELDS(RuralMailTrigger, AMissionTrigger, (noteViewTrigger, Required()), notes)

    struct Parameters final : IMissionTriggerParams {
        Ref<ANoteView> NoteViewTrigger;
        std::vector<Ref<NoteInQuestView>> Notes;
        std::optional<Vector3> PointOfInterest() const override { return NoteViewTrigger->GetTransform().Position(); }
    };
    std::shared_ptr<const IMissionTriggerParams> Params() const override;
    class Provider;
};
