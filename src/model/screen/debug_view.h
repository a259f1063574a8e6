// The developers' panel, for the tools behind its controls.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/interface.h"

struct IDebugView : Interface {
    struct Controls {
        Ref<Text> fpsText, dropContainerText;
        Ref<Slider> worldSpeedSlider;
        Ref<Toggle> damageToggle;
        Ref<Button> coinButton, deadButton, staminaZeroButton, staminaSubOneButton, hungerZeroButton,
            hungerSubTenButton, thirstSubTenButton, updateFogButton;
        Ref<SceneObject> treesRoot;   // gets a text for each behaviour tree that is watched
        Ref<SceneObject> addItemRoot; // gets a button for each type of item
        Template itemButtonPrefab;
    };
    virtual const Controls& GetControls() const = 0;
};
