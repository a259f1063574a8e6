// Where an element of a canvas is, and how large.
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
        Open,    // fills its parent; in a row or column as long as its content, or without any as "fill"
        Fill,    // fills its parent; in a row or column it shares what the others leave
        Content, // as long as its content
        Fixed
    };
    Kind kind = Open;
    float length = 0;
    bool operator==(const Extent&) const = default;
};

/// In files one extent for both axes, or [width, height].
struct ElementSize {
    Extent width, height;
    const Extent& Along(int axis) const { return axis ? height : width; }
    Extent& Along(int axis) { return axis ? height : width; }
    bool operator==(const ElementSize&) const = default;
};

/// Distances from the four edges. In files one number for all, [sideways, upright], or [left, bottom, right, top].
struct Edges {
    float left = 0, bottom = 0, right = 0, top = 0;
    float Low(int axis) const { return axis ? bottom : left; }
    float High(int axis) const { return axis ? top : right; }
    float Both(int axis) const { return Low(axis) + High(axis); }
    bool operator==(const Edges&) const = default;
};

/// The part of a vector along an axis: 0 is x, 1 is y.
inline float& Along(Vector2& v, int axis) { return axis ? v.y : v.x; }
inline float Along(const Vector2& v, int axis) { return axis ? v.y : v.x; }

/// Every object below a canvas has one; files write its fields as attributes of the object.
/// Its pivot is the point that `Transform` places, turns and scales. The anchors are the part of the parent that it
/// holds on to: position and size are measured from there, so it follows when the parent changes.
class RectTransform final : public Component {
public:
    /// The object's rectangle. An object that was none becomes one.
    static RectTransform& Of(const SceneObject& object);

    Vector2 AnchorMin() const { return anchorMin_; }
    Vector2 AnchorMax() const { return anchorMax_; }
    void Anchors(Vector2 min, Vector2 max);
    Vector2 Pivot() const { return pivot_; }
    void Pivot(Vector2 pivot);
    /// Of the pivot, from the same point between the anchors.
    Vector2 AnchoredPosition() const { return position_; }
    void AnchoredPosition(Vector2 position);
    /// What the size adds to the distance of the anchors; the whole size where they are one point.
    Vector2 SizeDelta() const { return delta_; }
    void SizeDelta(Vector2 delta);

    Vector2 Size() const { return size_; }
    /// Keeps the anchors.
    void Size(Vector2 size);
    /// In its own space, where the pivot is (0, 0).
    ::Rect Rect() const { return {-pivot_.x * size_.x, -pivot_.y * size_.y, size_.x, size_.y}; }
    /// The pixels that it covers; the box around them if it is turned.
    ::Rect ScreenRect() const;

    Vector2 ToScreen(Vector2 local) const;
    /// None if it is scaled to nothing.
    std::optional<Vector2> FromScreen(Vector2 screen) const;
    bool ContainsScreen(Vector2 screen) const;

    /// The rectangle that it stands in, if any.
    RectTransform* Parent() const;
    /// None as long as it stands on none.
    Canvas* GetCanvas() const;

    /// What a layout group should know of it.
    const ElementSize& Wanted() const { return wanted_; }
    /// One with an anchor of its own stands where that says, also in a layout group.
    bool IsFree() const { return anchor_.has_value(); }
    /// Its content or its wishes changed: it and the groups around it are laid out anew in this frame.
    void Rearrange();
    /// The place that a layout gives it along one axis, from the parent's lower left corner.
    void Arrange(int axis, float from, float length);
    /// Holds on to one side of the parent along an axis (0 lower or left, 1 upper or right) and is this long.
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

    /// Somebody else moved the transform.
    void OnMoved();
    /// Children came, went or changed places.
    void OnChildrenChanged();
    /// Where the pivot stands in the parent's space if its position is zero.
    Vector2 Origin() const;
    void Place();
    void PlaceChildren();
    bool FitsContent(int axis) const { return wanted_.Along(axis).kind == Extent::Content; }

    // What files say.
    ElementSize wanted_;
    std::optional<Anchor> anchor_;
    Vector2 at_;
    Edges inset_;
    std::optional<Vector2> ownPivot_;

    Vector2 anchorMin_, anchorMax_{1, 1}, pivot_{0.5f, 0.5f}, position_, delta_, size_;
    LayoutGroup* group_ = nullptr; // on the same object, while it is at work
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
