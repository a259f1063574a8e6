// Lists that are longer than their space on the screen.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer_events.h"

#include <algorithm>

/// Shows a part of its first child, which becomes as long as its content. The finger moves this child. Nothing outside
/// the list's own rectangle can be seen or touched.
class ScrollList : public Widget,
                   public IFrameHook,
                   public IBeginDragHandler,
                   public IDragHandler,
                   public IEndDragHandler {
public:
    /// Units from the start of the content (its top, or its left end) to the start of the list.
    float Offset() const { return offset_; }
    void Offset(float offset);
    /// The largest offset.
    float Reach() const { return std::max(0.f, ContentLength() - Length()); }
    /// The offset as a number from 0, the start, to 1, the end.
    float Position() const { return Reach() > 0 ? offset_ / Reach() : 0; }
    void Position(float position) { Offset(position * Reach()); }
    /// Scrolls to `part`, no further than needed. This happens at the end of the frame, when new content has its place.
    void BringIntoSight(RectTransform& part) { awaited_ = part; }
    float Length() const { return ::Along(Rectangle().Size(), Axis()); }
    float ContentLength() const { return content_ ? ::Along(content_->Size(), Axis()) : 0; }
    /// Ends the glide after a drag.
    void Stop() { speed_ = 0; }
    /// Called with the new offset.
    Observers<float> onScroll;

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void Frame() override;
    void JoinCanvas(CanvasWalk& walk) override;
    /// Limits the offset again if lengths have changed, and does the work of `BringIntoSight`. Called at the end of
    /// every frame.
    void Settle();

    DERIVED_FIELDS(ScrollList, Widget, sideways_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    int Axis() const { return sideways_ ? 0 : 1; }
    /// Returns the distance of a corner from the start of the list.
    float PlaceOf(const RectTransform& part, Vector2 corner) const;
    /// Returns the content. The first call anchors it to the start of the list, and creates it if there is none.
    RectTransform& Content();

private:
    bool sideways_ = false;
    int fingers_ = 0;                          // those that drag the list now
    float offset_ = 0, speed_ = 0, moved_ = 0; // units; units per second; units since the last frame
    Ref<RectTransform> content_, awaited_;
};
