// The labels on buttons that show which key presses them.
#pragma once

#include "ui/hud/desk_controls.h"

class KeyCaps {
public:
    explicit KeyCaps(const ADeskControls& desk) : desk_(desk) {}
    /// Adds labels to new buttons. Shows those whose key has an effect now, unless the player uses fingers.
    void Update();
    /// Labels of small buttons keep their size, and move down so that the button can still be seen. Call it whenever
    /// buttons have changed their size.
    void KeepReadable();

private:
    /// The key shown on a button.
    struct Cap {
        Ref<SceneObject> button, label;
        std::string text;             // for `Input::Spell`, as the player may change the keyboard
        const DeskKey* key = nullptr; // set if the key touches the button only in some views
        bool isTrue = true;
    };
    /// The key label for all buttons that have the same object name.
    struct Words {
        std::string text;
        const DeskKey* key = nullptr;
    };

    void LookAround();
    void ReadWords();
    void LabelButtons();
    /// Returns all visible objects with this name on the canvas.
    std::vector<SceneObject*> Shown(std::string_view name) const;
    void Label(SceneObject& button, const std::string& text, const DeskKey* key);

    const ADeskControls& desk_;
    std::vector<Cap> caps_;
    std::map<std::string_view, Words> words_;
    float lookAgainAt_ = 0;
    uint64_t labelled_ = 0; // `CanvasWalk::number` when the buttons were labelled
};
