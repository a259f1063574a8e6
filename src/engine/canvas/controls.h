// Controls that a player can press, switch or slide. Observers are called only if the value really changes.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/canvas/pointer_events.h"

class Control : public Widget, public IPointerDownHandler, public IPointerUpHandler {
public:
    /// The control's own setting. A `CanvasGroup` above can disable the control too; `Reacts` checks both.
    bool Interactable() const { return interactable_; }
    void Interactable(bool interactable);
    bool Reacts() const;
    /// The graphic that shows the control's state. By default it is the first one on or below its object.
    Graphic* Target() const;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void ShowState();

    DERIVED_FIELDS(Control, Widget, interactable_, target_, pressedTint_, idleTint_, shutTint_)

protected:
    void OnEnabled() override;
    void OnDisabled() override { held_ = false; }

private:
    bool interactable_ = true, held_ = false;
    mutable Ref<Graphic> target_;
    Color pressedTint_{0.78f, 0.78f, 0.78f, 1}, idleTint_{0.78f, 0.78f, 0.78f, 0.5f}; // idle: it does not react
    Color shutTint_; // while an `ITouchFilter` blocks the control
};

class Button final : public Control, public IPointerClickHandler {
public:
    /// Called for clicks while the button reacts. Scenarios may call `onClick.Notify()`, which does not check this.
    Observers<> onClick;

    void OnPointerClick(PointerEvent& event) override;
};

class Toggle final : public Control, public IPointerClickHandler {
public:
    bool IsOn() const { return on_; }
    void IsOn(bool on);
    Observers<bool> onChange;

    void OnPointerClick(PointerEvent& event) override;
    DERIVED_FIELDS(Toggle, Control, on_, mark_)

protected:
    void OnLinked() override { Show(); }

private:
    void Show();

    bool on_ = false;
    Ref<SceneObject> mark_; // visible while the toggle is on
};

/// Allows only one toggle below it to be on. It stays on until another is chosen, except with `allowsNone`.
class ToggleGroup final : public Widget {
public:
    bool allowsNone = false;
    std::vector<Toggle*> Toggles() const;
    DERIVED_FIELDS(ToggleGroup, Widget, allowsNone)
};

class Slider final : public Control, public IDragHandler {
public:
    float Value() const { return value_; }
    /// Limits the value to the range.
    void Value(float value);
    float Min() const { return min_; }
    float Max() const { return max_; }
    void Range(float min, float max);
    bool WholeNumbers() const { return whole_; }
    void WholeNumbers(bool whole);
    /// 0 at the lower end, 1 at the upper.
    float Part() const { return max_ > min_ ? (value_ - min_) / (max_ - min_) : 0; }
    Observers<float> onChange;

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    DERIVED_FIELDS(Slider, Control, min_, max_, value_, whole_, fill_, handle_)

protected:
    void OnRead() override;
    void OnLinked() override { Show(); }

private:
    float Fitting(float value) const;
    void Show();

    float min_ = 0, max_ = 1, value_ = 0;
    bool whole_ = false;
    Ref<RectTransform> fill_, handle_; // the bar below the value, and the knob at the value
};

extern template const TypeInfo& TypeOf<Ref<Button>>();
