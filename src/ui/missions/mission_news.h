// News of missions: a banner when one is discovered or begins, a window when one is completed.
#pragma once

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/windows/ui_view.h"
#include "ui/missions/quest_elements.h"

class MissionView final : public UiView {
public:
    Ref<CanvasGroup> canvasGroup;
    // While a banner is shown, exactly one of these is active: `missionStart` for a mission that
    // begins, `missionDiscover` for one that was found.
    Ref<SceneObject> missionDiscover, missionStart;
    Ref<Text> textMissionName;
    DERIVED_FIELDS(MissionView, UiView, (canvasGroup, Near()), (missionDiscover, Required()),
                   (missionStart, Required()), (textMissionName, Part()))

protected:
    // Only the alpha hides the banner. The object stays active, so the controller just has to fade
    // it in.
    void OnLinked() override { canvasGroup->Alpha(0); }
};

class MissionCompleteView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Text> textMissionName, textEnding;
    // Cleared and filled again for each completed mission.
    Ref<CollectionQuest> quests;
    Ref<Button> buttonClose;
    DERIVED_FIELDS(MissionCompleteView, UiView, (textMissionName, Part()), (textEnding, Part()), (quests, Part()),
                   (buttonClose, Part(), UiSound()))
};
