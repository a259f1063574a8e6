// The root of all windows, and components that affect everything below them.
#pragma once

#include "engine/canvas/rect_transform.h"

/// The base class of all components on a canvas. Their object has a `RectTransform`.
class Widget : public Component {
public:
    RectTransform& Rectangle() const { return *GetTransform().Rectangle(); }

protected:
    void OnAdded() override { RectTransform::Of(GetObject()); }
};

/// Covers the screen. Every screen shows at least the reference resolution, 1920 × 1080 units; a wider screen shows
/// more at the sides. In world coordinates, one unit is one pixel.
class Canvas final : public Widget {
public:
    Vector2 Reference() const { return reference_; }
    /// Pixels per unit.
    float Scale() const { return scale_; }
    /// The canvas with the higher order is on top; if they are equal, the one that was switched on later.
    int Order() const { return order_; }
    void Order(int order);

    DERIVED_FIELDS(Canvas, Widget, reference_, order_)

protected:
    void OnAdded() override;
    void OnRead() override { Fit(); }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Canvases;
    friend class RectTransform;
    void Fit();

    Vector2 reference_{1920, 1080};
    float scale_ = 1;
    int order_ = 0;
};

/// Fades or disables its object and everything below it.
class CanvasGroup final : public Widget {
public:
    float Alpha() const { return alpha_; }
    void Alpha(float alpha) { alpha_ = alpha; }
    /// Whether buttons and other controls react.
    bool Interactable() const { return interactable_; }
    void Interactable(bool interactable);
    /// Whether touches end at the elements of the group. If not, they go on to the elements behind.
    bool BlocksInput() const { return blocksInput_; }
    void BlocksInput(bool blocks) { blocksInput_ = blocks; }
    /// Makes the group visible and touchable, or hides it.
    void Show(bool shown);

    void JoinCanvas(CanvasWalk& walk) override;
    DERIVED_FIELDS(CanvasGroup, Widget, alpha_, interactable_, blocksInput_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    float alpha_ = 1;
    bool interactable_ = true, blocksInput_ = true;
};

/// Labels and markers for objects in the world are not drawn over this object.
class KeptFree final : public Widget {
public:
    void JoinCanvas(CanvasWalk& walk) override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};

/// A component on the canvas's object that decides which elements can be touched. Touches go through the others. When
/// its decision changes, call `ShowState` on the controls.
struct ITouchFilter {
    virtual ~ITouchFilter() = default;
    virtual bool CanTouch(const SceneObject& element) const = 0;
};

extern template const TypeInfo& TypeOf<Ref<CanvasGroup>>();
