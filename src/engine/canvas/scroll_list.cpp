/*
 * Scrolls by moving the anchored position of one content rectangle. Dragging, gliding and Settle
 * all go through Offset, which keeps the value between 0 and Reach and notifies observers only of
 * a change. Drag events collect their distance in moved_, and Frame turns it into the speed of the
 * glide that follows.
 */
#include "engine/canvas/scroll_list.h"

#include "engine/canvas/canvases.h"
#include "engine/engine.h"

REGISTER_COMPONENT(ScrollList)

RectTransform& ScrollList::Content() {
    if (!content_) {
        auto& children = GetObject().Children();
        content_ = RectTransform::Of(children.empty() ? GetObject().AddChild("Content") : *children.front());
        Extent length = content_->Wanted().Along(Axis());
        if (length.kind != Extent::Fixed) length = {Extent::Content};
        // Vertical content hangs from the top and grows downwards; sideways content starts at the
        // left.
        content_->Hold(Axis(), sideways_ ? 0 : 1, length);
    }
    return *content_;
}

void ScrollList::OnEnabled() {
    GetEngine().canvases.lists_.push_back(this);
    GetEngine().canvases.Changed();
    Content();
}

void ScrollList::OnDisabled() {
    std::erase(GetEngine().canvases.lists_, this);
    GetEngine().canvases.Changed();
    fingers_ = 0;
    Stop();
}

void ScrollList::JoinCanvas(CanvasWalk& walk) { walk.Open(*this); }

void ScrollList::Offset(float offset) {
    offset = std::clamp(offset, 0.f, Reach());
    if (offset == offset_) return;
    offset_ = offset;
    Vector2 at = Content().AnchoredPosition();
    ::Along(at, Axis()) = sideways_ ? -offset : offset;
    Content().AnchoredPosition(at);
    onScroll.Notify(offset);
}

float ScrollList::PlaceOf(const RectTransform& part, Vector2 corner) const {
    Rect list = Rectangle().Rect();
    Vector2 at = Rectangle().FromScreen(part.ToScreen(corner)).value_or(Vector2());
    return sideways_ ? at.x - list.x : list.y + list.height - at.y;
}

void ScrollList::Settle() {
    float way = 0;
    if (awaited_) {
        Rect part = awaited_->Rect();
        float start = PlaceOf(*awaited_, {part.x, part.y + part.height}),
              end = PlaceOf(*awaited_, {part.x + part.width, part.y});
        // The smaller step keeps the start of a long part in sight. In a list of length 100, a
        // part from 120 to 150 gives 50, one from -30 to 0 gives -30, and one from 20 to 170 gives
        // 20, not 70.
        way = std::min(start, std::max(end - Length(), 0.f));
        awaited_ = nullptr;
    }
    Offset(offset_ + way);
}

void ScrollList::OnBeginDrag(PointerEvent&) {
    fingers_++;
    speed_ = moved_ = 0;
}

void ScrollList::OnDrag(PointerEvent& event) {
    auto now = Rectangle().FromScreen(event.position), before = Rectangle().FromScreen(event.position - event.delta);
    if (!now || !before) return;
    float moved = ::Along(*now - *before, Axis()) * (sideways_ ? -1.f : 1.f);
    moved_ += moved;
    Offset(offset_ + moved);
}

void ScrollList::OnEndDrag(PointerEvent&) { fingers_ = std::max(fingers_ - 1, 0); }

void ScrollList::Frame() {
    float seconds = GetEngine().clock.UnscaledDeltaTime();
    if (seconds <= 0) return;
    if (fingers_ > 0) {
        // Follows the finger smoothly, by a fifth of the difference in a frame of 0.02 seconds. A
        // finger that rests lets the speed fade, so no glide follows.
        speed_ = Lerp(speed_, std::exchange(moved_, 0.f) / seconds, seconds * 10);
    } else if (speed_ != 0) {
        Offset(offset_ + speed_ * seconds);
        // The power makes the slowdown independent of the frame rate: 1000 falls to 135 in one
        // second.
        speed_ *= std::pow(0.135f, seconds);
        if (std::abs(speed_) < 10 || offset_ == 0 || offset_ == Reach()) Stop();
    }
}
