// The root of all windows, and what acts on whole branches of them.
#pragma once

#include "engine/canvas/rect_transform.h"

/// The base of all components that live on a canvas: their object is a rectangle.
class Widget : public Component {
public:
    RectTransform& Rectangle() const { return *GetTransform().Rectangle(); }

protected:
    void OnAdded() override { RectTransform::Of(GetObject()); }
};

/// Covers the screen. Its units are such that at least the reference resolution is always visible, whatever the shape
/// of the screen; a wider screen shows more at the sides. In the world, one unit is one pixel of the screen.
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

/// Acts on its object and everything below it.
class CanvasGroup final : public Widget {
public:
    float Alpha() const { return alpha_; }
    void Alpha(float alpha) { alpha_ = alpha; }
    /// Whether buttons and other controls react.
    bool Interactable() const { return interactable_; }
    void Interactable(bool interactable);
    /// Whether touches end here. If not, they go on to what is behind.
    bool BlocksInput() const { return blocksInput_; }
    void BlocksInput(bool blocks) { blocksInput_ = blocks; }
    /// Makes it visible and touchable, or neither.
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

/// Labels and markers for things in the world are not drawn over this object.
class KeptFree final : public Widget {
public:
    void JoinCanvas(CanvasWalk& walk) override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
};

/// A component beside a canvas that decides which of its elements can be touched. Touches go through the others. When
/// its decision changes, call `ShowState` on the controls.
struct ITouchFilter {
    virtual ~ITouchFilter() = default;
    virtual bool CanTouch(const SceneObject& element) const = 0;
};

extern template const TypeInfo& TypeOf<Ref<CanvasGroup>>();
