// The controls for keyboard and mouse, as `data/templates/hud/desk_controls.json` describes them.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/data/resources.h"
#include "engine/input/input.h"
#include "engine/scene/scene_object.h"

/// A key. It touches the first object in `touches` that a finger could touch now.
struct DeskKey {
    EKey key{};
    std::vector<std::string> touches;
    std::string window;              // the window that it opens and closes, even from another window
    std::vector<std::string> within; // views; if none of them is open, the key does nothing
    std::string word;                // a text that says what the key does at the moment
    std::optional<EKey> insteadOf;   // a key with the opposite effect, which ends first even if it is still held
    FIELDS(DeskKey, key, touches, window, within, word, insteadOf)
};
struct DeskMouseButton {
    EMouseButton button{};
    std::vector<std::string> touches;
    std::string cap; // key label for these buttons
    FIELDS(DeskMouseButton, button, touches, cap)
};
/// Messages, and questions with only one answer: any of these keys or a click confirms them.
struct DeskAnswers {
    std::vector<EKey> keys;
    EMouseButton click{};
    std::vector<std::string> touches;
    FIELDS(DeskAnswers, keys, click, touches)
};

/// The keys, and the objects on the screen that they touch.
class ADeskControls : public Component {
public:
    std::string stick, touchpad;
    EKey forward{}, left{}, back{}, right{};
    EKey mouse{}; // releases the mouse and catches it again
    DeskAnswers answers;
    EKey leave{};
    std::vector<std::string> leaves; // close buttons, the front window first; panels that close with a window come last
    std::vector<DeskKey> keys;
    std::vector<DeskMouseButton> mouseButtons;
    std::vector<std::string> rows; // lists whose entries are chosen with digits
    std::vector<std::string> hud;  // views in front of the touchpad that need no clicks
    Template cap;                  // shows the key on a button
    DERIVED_FIELDS(ADeskControls, Component, stick, touchpad, forward, left, back, right, mouse, answers, leave, leaves,
                   keys, mouseButtons, rows, hud, cap)

    static bool Reacts(const SceneObject& object);
    /// The visible part of the stick. It follows the finger inside a larger area.
    static SceneObject& StickBase(SceneObject& area);
    bool IsThere(const std::string& view) const;
    /// Whether one of the views is open in which the key has an effect.
    bool IsWithin(const DeskKey& key) const;
    /// Returns the entries of the lists in `rows`.
    std::vector<SceneObject*> Choices() const;
};

/// Add it to a control to change its look while the mouse turns the camera. The control then only shows its key, and
/// must not cover the world.
class DeskLook final : public Component {
public:
    void Show(bool isPlain);
    float Scale() const { return isPlain_ ? scale : 1; }
    DERIVED_FIELDS(DeskLook, Component, anchor, at, scale, alpha)

protected:
    void OnStarted() override; // for controls that are created after the mouse was caught

private:
    struct Look {
        Vector2 min, max, at;
        float alpha = 1;
    };
    std::optional<Anchor> anchor;
    std::optional<Vector2> at;
    float scale = 1, alpha = 1;
    Look byHand_;
    bool isPlain_ = false;
};
