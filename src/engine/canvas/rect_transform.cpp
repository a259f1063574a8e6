/*
 * Turns the sizes, anchors and insets read from files into anchors, pivot, position and delta, and
 * computes rectangles from these. A setter stores its value and calls Place, which derives size
 * and local position from the parent. A changed size goes down to the children and then, through
 * Rearrange, to the groups around the element. Moves made on the transform itself come back
 * through OnMoved into position_.
 */
#include "engine/canvas/rect_transform.h"

#include "engine/canvas/canvases.h"
#include "engine/data/text.h"
#include "engine/engine.h"

REGISTER_COMPONENT(RectTransform)

// --- files ---

void CustomField<Anchor>::Read(const Json& json, Anchor& value, JsonReader& reader) {
    if (json.IsList()) {
        std::vector<float> parts;
        reader.Read(json, parts);
        if (parts.size() == 2) value = {{parts[0], parts[1]}, {parts[0], parts[1]}};
        else if (parts.size() == 4) value = {{parts[0], parts[1]}, {parts[2], parts[3]}};
        else reader.Fail(json, "an anchor has two numbers, or four for a part of the parent");
        return;
    }
    Vector2 at{0.5f, 0.5f};
    // A word changes at most one axis, so "top" gives (0.5, 1) and "top left" gives (0, 1).
    for (std::string_view word : Split(json.AsText(), ' ')) {
        if (word == "left") at.x = 0;
        else if (word == "right") at.x = 1;
        else if (word == "bottom") at.y = 0;
        else if (word == "top") at.y = 1;
        else if (word != "center")
            reader.Fail(json, json.Dump() + " is no place; write \"top left\", \"bottom\", \"center\" and the like");
    }
    value = {at, at};
}

void CustomField<ElementSize>::Read(const Json& json, ElementSize& value, JsonReader& reader) {
    auto extent = [&](const Json& one) -> Extent {
        if (one.IsNumber()) return {Extent::Fixed, static_cast<float>(one.AsDouble())};
        if (one.AsText() == "fill") return {Extent::Fill};
        if (one.AsText() == "content") return {Extent::Content};
        reader.Fail(one, one.Dump() + " is no size; write a number, \"fill\" or \"content\"");
    };
    if (!json.IsList()) value = {extent(json), extent(json)};
    else if (json.Items().size() == 2) value = {extent(json.Items()[0]), extent(json.Items()[1])};
    else reader.Fail(json, "a size has a width and a height");
}

Json CustomField<ElementSize>::Write(const ElementSize& value) {
    auto extent = [](const Extent& one) -> Json {
        if (one.kind == Extent::Fixed) return one.length;
        return one.kind == Extent::Content ? "content" : "fill";
    };
    return Json::List{extent(value.width), extent(value.height)};
}

void CustomField<Edges>::Read(const Json& json, Edges& value, JsonReader& reader) {
    std::vector<float> parts;
    if (json.IsNumber()) parts.assign(4, static_cast<float>(json.AsDouble()));
    else reader.Read(json, parts);
    if (parts.size() == 2) parts = {parts[0], parts[1], parts[0], parts[1]};
    if (parts.size() != 4)
        reader.Fail(json, "edges are one number, [horizontal, vertical] or [left, bottom, right, top]");
    value = {parts[0], parts[1], parts[2], parts[3]};
}

// --- positions ---

RectTransform& RectTransform::Of(const SceneObject& object) {
    RectTransform* rectangle = object.GetTransform().Rectangle();
    return rectangle ? *rectangle : const_cast<SceneObject&>(object).Add<RectTransform>();
}

RectTransform* RectTransform::Parent() const {
    SceneObject* parent = GetObject().Parent();
    return parent ? parent->GetTransform().Rectangle() : nullptr;
}

Canvas* RectTransform::GetCanvas() const {
    const RectTransform* top = this;
    while (RectTransform* parent = top->Parent()) top = parent;
    return top->GetObject().Get<Canvas>();
}

void RectTransform::OnAdded() {
    // Set first, because the children that get rectangles below find their parent through this
    // pointer.
    GetTransform().rectangle_ = this;
    Vector3 at = GetTransform().LocalPosition();
    if (at.x != 0 || at.y != 0) position_ = Vector2{at.x, at.y} - Origin(); // keeps the place that the object had
    for (SceneObject* child : GetObject().Children()) Of(*child);
    Place();
}

void RectTransform::OnDestroyed() {
    // If the whole object is destroyed, its other components still need the rectangle.
    if (!GetObject().IsDestroyed()) GetTransform().rectangle_ = nullptr;
}

void RectTransform::OnRead() {
    if (!Parent() && GetObject().Get<Canvas>()) return; // its size comes from the screen
    Anchor anchor = anchor_.value_or(Anchor());
    for (int axis : {0, 1}) {
        const Extent& wanted = wanted_.Along(axis);
        float low = ::Along(anchor.min, axis), high = ::Along(anchor.max, axis);
        // Taken from the anchor as written, before the branches below change low and high: an
        // element at "left" that fills its parent still has pivot 0.
        float pivot = low == high ? low : 0.5f;
        if (wanted.kind == Extent::Fixed || wanted.kind == Extent::Content) {
            low = high = (low + high) / 2;
            ::Along(delta_, axis) = wanted.length;
        } else {
            if (low == high) {
                low = 0;
                high = 1;
            }
            ::Along(delta_, axis) = -inset_.Both(axis);
        }
        if (ownPivot_) pivot = ::Along(*ownPivot_, axis);
        ::Along(pivot_, axis) = pivot;
        ::Along(anchorMin_, axis) = low;
        ::Along(anchorMax_, axis) = high;
        // Insets shift the pivot. With anchors 0 and 1, pivot 0.5, left 10 and right 30, delta is
        // -40 and the shift is 0.5 * 10 - 0.5 * 30 = -10. In a parent 200 wide the element is 160
        // wide around 90, so it covers 10 to 170. At a single anchor of 0 only the left inset
        // counts, at 1 only the right.
        float side = low == high ? low : pivot;
        ::Along(position_, axis) = ::Along(at_, axis) + (1 - side) * inset_.Low(axis) - side * inset_.High(axis);
    }
    Place();
    PlaceChildren();
}

void RectTransform::OnEnabled() {
    GetEngine().canvases.Changed();
    Rearrange();
}

void RectTransform::OnDisabled() {
    GetEngine().canvases.Changed();
    // Rearrange returns at once on an inactive element, so the request has to start from the
    // parent.
    if (RectTransform* parent = Parent()) parent->Rearrange();
}

void RectTransform::OnChildrenChanged() {
    GetEngine().canvases.Changed();
    if (!GetObject().Children().empty()) Of(*GetObject().Children().back()).Place(); // new children come last
    Rearrange();
}

void RectTransform::OnMoved() {
    // Place has computed this move from position_, so there is nothing to take over.
    if (placing_) return;
    Vector3 at = GetTransform().LocalPosition();
    position_ = Vector2{at.x, at.y} - Origin();
}

Vector2 RectTransform::Origin() const {
    RectTransform* parent = Parent();
    if (!parent) return {};
    // Takes the point between the anchors at the pivot's fraction. The parent's pivot is
    // subtracted because it is the zero point of the parent's space: anchor 1 in a parent 200 wide
    // with pivot 0.5 gives 100.
    return (anchorMin_ + (anchorMax_ - anchorMin_) * pivot_ - parent->pivot_) * parent->size_;
}

void RectTransform::Place() {
    RectTransform* parent = Parent();
    // Anchors 0 and 1 in a parent 200 wide with delta -40 give 160. Without a parent, delta is the
    // whole size.
    Vector2 size = (parent ? (anchorMax_ - anchorMin_) * parent->size_ : Vector2()) + delta_;
    Vector3 before = GetTransform().LocalPosition();
    Vector2 at = Origin() + position_;
    if (before.x != at.x || before.y != at.y) {
        placing_ = true;
        GetTransform().LocalPosition({at.x, at.y, before.z});
        placing_ = false;
    }
    // Children depend on this size and pivot, not on the position, so an unchanged size ends the
    // walk down the tree here.
    if (size == size_) return;
    size_ = size;
    PlaceChildren();
    Rearrange();
}

void RectTransform::PlaceChildren() {
    for (SceneObject* child : GetObject().Children())
        if (RectTransform* rectangle = child->GetTransform().Rectangle()) rectangle->Place();
}

void RectTransform::Anchors(Vector2 min, Vector2 max) {
    if (min == anchorMin_ && max == anchorMax_) return;
    anchorMin_ = min;
    anchorMax_ = max;
    Place();
}

void RectTransform::Pivot(Vector2 pivot) {
    if (pivot == pivot_) return;
    pivot_ = pivot;
    Place();
    // Place reaches the children only when the size changes, but their origins are measured from
    // this pivot too.
    PlaceChildren();
}

void RectTransform::AnchoredPosition(Vector2 position) {
    if (position == position_) return;
    position_ = position;
    Place();
}

void RectTransform::SizeDelta(Vector2 delta) {
    if (delta == delta_) return;
    delta_ = delta;
    // Where the anchors meet, delta is the whole length, so it replaces the wanted one and ends
    // sizing by content. On a stretched axis the wanted extent stays.
    for (int axis : {0, 1})
        if (::Along(anchorMin_, axis) == ::Along(anchorMax_, axis))
            wanted_.Along(axis) = {Extent::Fixed, ::Along(delta, axis)};
    Place();
}

void RectTransform::Size(Vector2 size) {
    RectTransform* parent = Parent();
    wanted_ = {{Extent::Fixed, size.x}, {Extent::Fixed, size.y}};
    // Solves the size formula of Place for delta: 150 between anchors 0 and 1 in a parent of 200
    // gives -50.
    delta_ = size - (parent ? (anchorMax_ - anchorMin_) * parent->size_ : Vector2());
    Place();
}

// The position is that of the pivot: from 30, length 100 and pivot 0.5 give 80. wanted_ is left
// alone, so it still tells what the element asked for, not what it got.
void RectTransform::Arrange(int axis, float from, float length) {
    ::Along(anchorMin_, axis) = ::Along(anchorMax_, axis) = 0;
    ::Along(delta_, axis) = length;
    ::Along(position_, axis) = from + ::Along(pivot_, axis) * length;
    Place();
}

// The pivot goes to the same side as the anchors, so a later change of length moves only the far
// edge.
void RectTransform::Hold(int axis, float side, const Extent& length) {
    ::Along(anchorMin_, axis) = ::Along(anchorMax_, axis) = ::Along(pivot_, axis) = side;
    if (length.kind == Extent::Fixed) ::Along(delta_, axis) = length.length;
    wanted_.Along(axis) = length;
    Place();
    PlaceChildren();
    Rearrange();
}

void RectTransform::Rearrange() {
    if (!IsActive()) return; // it is placed when it is switched on again
    RectTransform* top = nullptr;
    // Climbs while the ancestors arrange children or fit their content, since their layout may
    // depend on this element, and keeps the outermost. The element itself may do neither. For a
    // text in a row group inside a column sized by content, the column is passed on.
    for (RectTransform* r = this; r; r = r->Parent()) {
        if (r->group_ || r->FitsContent(0) || r->FitsContent(1)) top = r;
        else if (r != this) break;
    }
    if (top) GetEngine().canvases.Rearrange(*top);
}

// --- the screen ---

Vector2 RectTransform::ToScreen(Vector2 local) const {
    Vector3 point = GetTransform().World().Point({local.x, local.y, 0});
    return {point.x, point.y};
}

std::optional<Vector2> RectTransform::FromScreen(Vector2 screen) const {
    const Matrix34& world = GetTransform().World();
    float a = world.m[0][0], b = world.m[0][1], c = world.m[1][0], d = world.m[1][1], area = a * d - b * c;
    // A scale of 0 has no inverse. The negated comparison also catches NaN.
    if (!(std::abs(area) > 1e-12f)) return std::nullopt;
    float x = screen.x - world.m[0][3], y = screen.y - world.m[1][3];
    // Applies the inverse of the 2x2 part: with scale 2 and an offset of 100, screen x 140 gives x
    // = 40, area = 4 and 2 * 40 / 4 = 20.
    return Vector2{(d * x - b * y) / area, (a * y - c * x) / area};
}

bool RectTransform::ContainsScreen(Vector2 screen) const {
    auto local = FromScreen(screen);
    return local && Rect().Contains(*local);
}

::Rect RectTransform::ScreenRect() const {
    ::Rect own = Rect();
    Vector2 low = ToScreen({own.x, own.y}), high = low;
    for (Vector2 corner :
         {Vector2{own.x + own.width, own.y}, {own.x, own.y + own.height}, {own.x + own.width, own.y + own.height}}) {
        Vector2 p = ToScreen(corner);
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}
