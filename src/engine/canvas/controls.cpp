/*
 * Turns touches into control states: a press sets `held_`, a click or drag changes a value, and
 * `ShowState` translates the state into the tint of one graphic. Whether a control answers is
 * worked out by `Reacts` when asked, from its own setting and the groups above it. Toggles and
 * sliders update their visuals before they notify observers.
 */
#include "engine/canvas/controls.h"

#include "engine/canvas/canvases.h"
#include "engine/engine.h"

REGISTER_COMPONENT(Button)
REGISTER_COMPONENT(Toggle)
REGISTER_COMPONENT(ToggleGroup)
REGISTER_COMPONENT(Slider)

template const TypeInfo& TypeOf<Ref<Button>>();

void Control::Interactable(bool interactable) {
    if (interactable_ == interactable) return;
    interactable_ = interactable;
    ShowState();
}

bool Control::Reacts() const {
    if (!interactable_ || !IsActive()) return false;
    for (SceneObject* object = &GetObject(); object; object = object->Parent())
        if (auto* group = object->Get<CanvasGroup>(); group && group->IsActive() && !group->Interactable())
            return false;
    return true;
}

void Control::OnEnabled() {
    GetEngine().canvases.Changed();
    ShowState();
}

Graphic* Control::Target() const {
    if (!target_) target_ = GetObject().GetInChildren<Graphic>(true);
    return target_.Get();
}

static bool IsShut(const Graphic& face) {
    const Canvas* canvas = face.GetObject().GetInParent<Canvas>();
    const ITouchFilter* filter = canvas ? canvas->GetObject().Get<ITouchFilter>() : nullptr;
    return filter && !filter->CanTouch(face.GetObject());
}

void Control::ShowState() {
    Graphic* target = Target();
    if (!target) return;
    bool looksShut = shutTint_ != Color() && IsShut(*target); // `IsShut` is slow, so it comes last
    // The first matching state wins, so a held control that stops reacting looks idle.
    target->Tint(!Reacts() ? idleTint_ : looksShut ? shutTint_ : held_ ? pressedTint_ : Color());
}

void Control::OnPointerDown(PointerEvent&) {
    held_ = true;
    ShowState();
}

void Control::OnPointerUp(PointerEvent&) {
    held_ = false;
    ShowState();
}

void Button::OnPointerClick(PointerEvent&) {
    if (Reacts()) onClick.Notify();
}

// --- toggles ---

void Toggle::IsOn(bool on) {
    if (on_ == on) return;
    auto* group = GetObject().GetInParent<ToggleGroup>();
    auto others = group ? group->Toggles() : std::vector<Toggle*>();
    // This toggle is still on when it is being switched off, so it must not count as one of the
    // others in the check below.
    std::erase(others, this);
    if (group && !on && !group->allowsNone && std::ranges::none_of(others, [](Toggle* t) { return t->on_; })) return;
    // Set before the others are switched off, because each of them checks whether another toggle
    // is on. If B is chosen while A is on, A finds B on and may go off; A's observers are called
    // before B's.
    on_ = on;
    Show();
    if (on)
        for (Toggle* other : others) other->IsOn(false);
    onChange.Notify(on);
}

void Toggle::OnPointerClick(PointerEvent&) {
    if (Reacts()) IsOn(!on_);
}

void Toggle::Show() {
    if (mark_) mark_->SetActive(on_);
}

std::vector<Toggle*> ToggleGroup::Toggles() const {
    auto toggles = GetObject().GetAllInChildren<Toggle>(true);
    std::erase_if(toggles, [this](Toggle* toggle) { return toggle->GetObject().GetInParent<ToggleGroup>() != this; });
    return toggles;
}

// --- sliders ---

float Slider::Fitting(float value) const {
    if (!(value > min_)) return min_; // NaN counts as the lower end
    value = std::min(value, std::max(min_, max_));
    return whole_ ? std::nearbyint(value) : value;
}

void Slider::Value(float value) {
    value = Fitting(value);
    // Compared after fitting, so a whole-number slider that moves from 3.1 to 3.3 stays at 3 and
    // notifies nobody.
    if (value == value_) return;
    value_ = value;
    Show();
    onChange.Notify(value);
}

void Slider::Range(float min, float max) {
    min_ = min;
    max_ = max;
    Value(value_);
    // `Value` returns early if the value still fits, but its place changes: 5 is at 0.5 of 0 to 10
    // and at 0.25 of 0 to 20.
    Show();
}

void Slider::WholeNumbers(bool whole) {
    whole_ = whole;
    Value(value_);
}

void Slider::OnRead() { value_ = Fitting(value_); }

void Slider::Show() {
    if (fill_) fill_->Anchors(fill_->AnchorMin(), {Part(), fill_->AnchorMax().y});
    if (handle_) handle_->Anchors({Part(), handle_->AnchorMin().y}, {Part(), handle_->AnchorMax().y});
}

void Slider::OnPointerDown(PointerEvent& event) {
    Control::OnPointerDown(event);
    event.dragsAtOnce = true;
    OnDrag(event);
}

void Slider::OnDrag(PointerEvent& event) {
    auto at = Rectangle().FromScreen(event.position);
    if (!at || !Reacts()) return;
    ::Rect own = Rectangle().Rect();
    // On a rectangle from −100 with width 200, a touch at 50 gives 150 / 200 = 0.75, which is 7.5
    // in a range of 0 to 10.
    Value(min_ + (max_ - min_) * Clamp01((at->x - own.x) / std::max(own.width, 1e-4f)));
}
