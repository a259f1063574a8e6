// The position and size of an element on a canvas.
#pragma once

#include "engine/scene/scene_object.h"

class Canvas;
class LayoutGroup;

/// A place in the parent: (0, 0) is its lower left corner, (1, 1) its upper right. Files write "top left", "bottom",
/// "center", or [x, y]; or [left, bottom, right, top] for a part of the parent.
struct Anchor {
    Vector2 min{0.5f, 0.5f}, max{0.5f, 0.5f};
    bool operator==(const Anchor&) const = default;
};

/// How long an element wants to be along one axis. Files write a number, "fill" or "content".
struct Extent {
    enum Kind {
        Open,    // fills its parent; in a row or column it is as long as its content, or like `Fill` if it has none
        Fill,    // fills its parent; in a row or column it shares the space that the others leave
        Content, // as long as its content
        Fixed
    };
    Kind kind = Open;
    float length = 0;
    bool operator==(const Extent&) const = default;
};

/// Files write one extent for both axes, or [width, height].
struct ElementSize {
    Extent width, height;
    const Extent& Along(int axis) const { return axis ? height : width; }
    Extent& Along(int axis) { return axis ? height : width; }
    bool operator==(const ElementSize&) const = default;
};

/// Distances from the four edges. Files write one number for all, [horizontal, vertical], or [left, bottom, right,
/// top].
struct Edges {
    float left = 0, bottom = 0, right = 0, top = 0;
    float Low(int axis) const { return axis ? bottom : left; }
    float High(int axis) const { return axis ? top : right; }
    float Both(int axis) const { return Low(axis) + High(axis); }
    bool operator==(const Edges&) const = default;
};

/// Returns one coordinate of a vector: 0 is x, 1 is y.
inline float& Along(Vector2& v, int axis) { return axis ? v.y : v.x; }
inline float Along(const Vector2& v, int axis) { return axis ? v.y : v.x; }

/// The rectangle of an object below a canvas. Files write its fields as attributes of the object. The pivot is the
/// point that `Transform` places, turns and scales. The anchors are two points in the parent. Position and size are
/// measured from them, so the rectangle follows when the parent changes.
class RectTransform final : public Component {
public:
    /// Returns the object's rectangle, and adds one if it has none.
    static RectTransform& Of(const SceneObject& object);

    Vector2 AnchorMin() const { return anchorMin_; }
    Vector2 AnchorMax() const { return anchorMax_; }
    void Anchors(Vector2 min, Vector2 max);
    Vector2 Pivot() const { return pivot_; }
    void Pivot(Vector2 pivot);
    /// The position of the pivot relative to the anchors. If these are two points, (0, 0) is where the pivot would be
    /// if the rectangle filled the space between them.
    Vector2 AnchoredPosition() const { return position_; }
    void AnchoredPosition(Vector2 position);
    /// The size minus the distance between the anchors. If the anchors are one point, this is the whole size.
    Vector2 SizeDelta() const { return delta_; }
    void SizeDelta(Vector2 delta);

    Vector2 Size() const { return size_; }
    /// Sets the size and keeps the anchors.
    void Size(Vector2 size);
    /// The rectangle in its own space, where the pivot is (0, 0).
    ::Rect Rect() const { return {-pivot_.x * size_.x, -pivot_.y * size_.y, size_.x, size_.y}; }
    /// The pixels that the rectangle covers. If it is turned, the box around these pixels.
    ::Rect ScreenRect() const;

    Vector2 ToScreen(Vector2 local) const;
    /// None if the rectangle is scaled to 0.
    std::optional<Vector2> FromScreen(Vector2 screen) const;
    bool ContainsScreen(Vector2 screen) const;

    /// The rectangle of the parent object, or null.
    RectTransform* Parent() const;
    /// Null while the object is not on a canvas.
    Canvas* GetCanvas() const;

    /// The size that the element needs in a layout group.
    const ElementSize& Wanted() const { return wanted_; }
    /// Whether the element has its own anchor. Such an element keeps its place, even in a layout group.
    bool IsFree() const { return anchor_.has_value(); }
    /// Lays out the element and the groups around it again in this frame. Call this when its content or its wanted size
    /// has changed.
    void Rearrange();
    /// Sets the place and length along one axis, from the parent's lower left corner. For layout groups.
    void Arrange(int axis, float from, float length);
    /// Anchors the rectangle to one side of the parent along an axis: 0 is left or bottom, 1 is right or top.
    void Hold(int axis, float side, const Extent& length);

    FIELDS(RectTransform, (wanted_, Named("size")), anchor_, at_, inset_, (ownPivot_, Named("pivot")))

protected:
    void OnAdded() override;
    void OnRead() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    friend class Transform;
    friend class SceneObject;
    friend class Scenes;
    friend class Canvas;
    friend class Canvases;
    friend class LayoutGroup;

    /// Called when something else moved the transform.
    void OnMoved();
    /// Called when children were added, removed or reordered.
    void OnChildrenChanged();
    /// Returns the place of the pivot in the parent's space if the position is (0, 0).
    Vector2 Origin() const;
    void Place();
    void PlaceChildren();
    bool FitsContent(int axis) const { return wanted_.Along(axis).kind == Extent::Content; }

    // These come from files.
    ElementSize wanted_;
    std::optional<Anchor> anchor_;
    Vector2 at_;
    Edges inset_;
    std::optional<Vector2> ownPivot_;

    Vector2 anchorMin_, anchorMax_{1, 1}, pivot_{0.5f, 0.5f}, position_, delta_, size_;
    LayoutGroup* group_ = nullptr; // the group on the same object; null while it is switched off
    bool placing_ = false, rearranging_ = false;
};

template <>
struct CustomField<Anchor> {
    static constexpr std::string_view Name = "anchor";
    static void Read(const Json& json, Anchor& value, JsonReader& reader);
    static Json Write(const Anchor& value) { return Json::List{value.min.x, value.min.y, value.max.x, value.max.y}; }
};
template <>
struct CustomField<ElementSize> {
    static constexpr std::string_view Name = "size";
    static void Read(const Json& json, ElementSize& value, JsonReader& reader);
    static Json Write(const ElementSize& value);
};
template <>
struct CustomField<Edges> {
    static constexpr std::string_view Name = "edges";
    static void Read(const Json& json, Edges& value, JsonReader& reader);
    static Json Write(const Edges& value) { return Json::List{value.left, value.bottom, value.right, value.top}; }
};
