/*
 * Labels the HUD buttons that a key or mouse button can press, and shows the labels while the
 * player is at a desk. Update switches them on every call, and at intervals lets LookAround label
 * new buttons and refresh each text and whether its key applies. The words come from the desk
 * controls and are matched to objects by name. In caps_ each label is tied to its button, and
 * entries that have lost either are skipped until LabelButtons removes them.
 */
#include "ui/hud/key_caps.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/graphics.h"
#include "engine/data/text.h"
#include "engine/engine.h"

namespace {

/// A text for `Input::Spell`.
std::string CapOf(EKey key) { return key == EKey::Escape ? "Esc" : "{" + std::string(NameOf(key)) + "}"; }

/// Whether the tutorial blocks the object.
bool IsShut(const SceneObject& object) {
    const Canvas* canvas = object.GetInParent<Canvas>();
    const ITouchFilter* filter = canvas ? canvas->GetObject().Get<ITouchFilter>() : nullptr;
    return filter && !filter->CanTouch(object);
}

// Divides out the scales of the button and its parents. At scale 1 the offset is -16. At 0.5 the
// label is scaled by 2 and placed at -(16 + 20 * 0.5) / 0.5 = -52, which the button's own scale
// turns into 26, so it sits 10 lower.
void KeepSize(SceneObject& label, const SceneObject& button) {
    constexpr float Below = 16, Lower = 20;
    float scale = 1;
    for (const SceneObject* part = &button; part; part = part->Parent())
        if (auto* look = part->Get<DeskLook>()) scale *= look->Scale();
    label.GetTransform().LocalScale(Vector3::One() / scale);
    RectTransform::Of(label).AnchoredPosition({0, -(Below + Lower * (1 - scale)) / scale});
}

} // namespace

void KeyCaps::Update() {
    bool isAtDesk = desk_.GetEngine().input.IsAtDesk();
    if (isAtDesk && desk_.GetEngine().clock.UnscaledTime() >= lookAgainAt_) LookAround();
    for (const Cap& cap : caps_)
        if (cap.label) cap.label->SetActive(isAtDesk && cap.isTrue && ADeskControls::Reacts(*cap.button));
}

void KeyCaps::KeepReadable() {
    for (const Cap& cap : caps_)
        if (cap.button && cap.label) KeepSize(*cap.label, *cap.button);
}

/// Runs only now and then, because the screen has many objects.
void KeyCaps::LookAround() {
    constexpr float EveryS = 0.3f;
    Engine& engine = desk_.GetEngine();
    lookAgainAt_ = engine.clock.UnscaledTime() + EveryS;
    uint64_t elements = engine.canvases.Elements().number;
    // Labelling comes before the loop below, so that new labels get their text in the same pass.
    if (std::exchange(labelled_, elements) != elements && desk_.cap) LabelButtons();
    for (Cap& known : caps_) {
        known.isTrue = known.button && !IsShut(*known.button) && (!known.key || desk_.IsWithin(*known.key));
        if (known.label) known.label->GetAllInChildren<Text>(true).front()->Value(engine.input.Spell(known.text));
    }
}

// The first entry for a name wins, because emplace does not replace: the answer key comes before
// the other keys, and those before the mouse buttons. The map holds views of the names and
// pointers to the keys, so desk_ must keep both in place.
void KeyCaps::ReadWords() {
    for (const std::string& button : desk_.answers.touches)
        words_.emplace(button, Words{CapOf(desk_.answers.keys.front())});
    for (const DeskKey& key : desk_.keys)
        for (const std::string& button : key.touches)
            words_.emplace(button, Words{CapOf(key.key), key.within.empty() ? nullptr : &key});
    for (const DeskMouseButton& button : desk_.mouseButtons)
        for (const std::string& touched : button.touches)
            if (!button.cap.empty()) words_.emplace(touched, Words{button.cap});
}

void KeyCaps::LabelButtons() {
    if (words_.empty()) ReadWords();
    std::erase_if(caps_, [](const Cap& known) { return !known.button || !known.label; });
    for (auto& [name, words] : words_)
        for (SceneObject* button : Shown(name)) Label(*button, words.text, words.key);
    for (SceneObject* area : Shown(desk_.stick))
        Label(ADeskControls::StickBase(*area),
              Format("{0} {1} {2} {3}", CapOf(desk_.forward), CapOf(desk_.left), CapOf(desk_.back), CapOf(desk_.right)),
              nullptr);
    auto choices = desk_.Choices();
    for (size_t i = 0; i < choices.size(); i++) Label(*choices[i], Format("{0}", i + 1), nullptr);
}

std::vector<SceneObject*> KeyCaps::Shown(std::string_view name) const {
    std::vector<SceneObject*> shown;
    for (SceneObject* object : desk_.GetEngine().scenes.Named(name)) {
        // Objects elsewhere may have the same name, so an object counts only if the climb reaches
        // the parent of the desk controls.
        const SceneObject* above = object;
        while (above && above != desk_.GetObject().Parent()) above = above->Parent();
        if (above && object->ActiveInHierarchy() && !object->IsDestroyed()) shown.push_back(object);
    }
    return shown;
}

void KeyCaps::Label(SceneObject& button, const std::string& text, const DeskKey* key) {
    // A button keeps its first label, so repeated passes do not stack labels, and a choice that is
    // already labelled gets no number.
    if (std::ranges::any_of(caps_, [&](const Cap& known) { return known.button == &button; })) return;
    SceneObject& label = desk_.GetEngine().scenes.Instantiate(desk_.cap.name, {.parent = &button});
    label.Name("KeyCap");
    KeepSize(label, button);
    caps_.push_back({button, label, text, key});
}
