// Lists longer than their place on the screen.
#pragma once

#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer_events.h"

/// Shows a part of its first child, which becomes as long as its content, and moves it with the finger.
/// Nothing of it shows, or can be touched, outside of the list's own rectangle.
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
    /// The same from 0, the start, to 1, the end.
    float Position() const { return Reach() > 0 ? offset_ / Reach() : 0; }
    void Position(float position) { Offset(position * Reach()); }
    /// No further than it must. What has just been filled gets its place at the end of the frame, and is shown then.
    void BringIntoSight(RectTransform& part) { awaited_ = part; }
    /// Of the list, and of what it shows.
    float Length() const { return ::Along(Rectangle().Size(), Axis()); }
    float ContentLength() const { return content_ ? ::Along(content_->Size(), Axis()) : 0; }
    /// Ends the glide after a drag.
    void Stop() { speed_ = 0; }
    /// Hears the new offset.
    Observers<float> onScroll;

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void Frame() override;
    void JoinCanvas(CanvasWalk& walk) override;
    /// Lengths may have changed. Called at the end of every frame.
    void Settle();

    DERIVED_FIELDS(ScrollList, Widget, sideways_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    int Axis() const { return sideways_ ? 0 : 1; }
    /// From the start of the list on.
    float PlaceOf(const RectTransform& part, Vector2 corner) const;
    /// Holds on to the start of the list.
    RectTransform& Content();

private:
    bool sideways_ = false, dragged_ = false;
    float offset_ = 0, speed_ = 0, moved_ = 0; // units per second; since the last frame
    Ref<RectTransform> content_, awaited_;
};
