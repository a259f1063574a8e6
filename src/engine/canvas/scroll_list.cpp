#include "engine/canvas/scroll_list.h"

#include "engine/canvas/canvases.h"
#include "engine/engine.h"

REGISTER_COMPONENT(ScrollList)
REGISTER_COMPONENT(RowList)

RectTransform& ScrollList::Content() {
    if (!content_) {
        auto& children = GetObject().Children();
        content_ = RectTransform::Of(children.empty() ? GetObject().AddChild("Content") : *children.front());
        Extent length = content_->Wanted().Along(Axis());
        if (length.kind != Extent::Fixed) length = {Extent::Content};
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
    dragged_ = false;
    Stop();
}

void ScrollList::Join(CanvasWalk& walk) { walk.Open(*this); }

void ScrollList::Offset(float offset) {
    offset = std::clamp(offset, 0.f, Reach());
    if (offset == offset_) return;
    offset_ = offset;
    Vector2 at = Content().AnchoredPosition();
    ::Along(at, Axis()) = sideways_ ? -offset : offset;
    Content().AnchoredPosition(at);
    onScroll.Notify(offset);
}

void ScrollList::OnBeginDrag(PointerEvent&) {
    dragged_ = true;
    speed_ = moved_ = 0;
}

void ScrollList::OnDrag(PointerEvent& event) {
    auto now = Rectangle().FromScreen(event.position), before = Rectangle().FromScreen(event.position - event.delta);
    if (!now || !before) return;
    float moved = ::Along(*now - *before, Axis()) * (sideways_ ? -1.f : 1.f);
    moved_ += moved;
    Offset(offset_ + moved);
}

void ScrollList::OnEndDrag(PointerEvent&) { dragged_ = false; }

void ScrollList::Frame() {
    float seconds = GetEngine().clock.UnscaledDeltaTime();
    if (seconds <= 0) return;
    if (dragged_) {
        speed_ = Lerp(speed_, std::exchange(moved_, 0.f) / seconds, seconds * 10);
    } else if (speed_ != 0) {
        Offset(offset_ + speed_ * seconds);
        speed_ *= std::pow(0.135f, seconds);
        if (std::abs(speed_) < 10 || offset_ == 0 || offset_ == Reach()) Stop();
    }
}

// --- rows in sight ---

void RowList::Count(int count) {
    HideAllBut(0, -1);
    count_ = std::max(count, 0);
    Content().Hold(Axis(), Axis() ? 1 : 0, {Extent::Fixed, std::max(0.f, OffsetOf(count_) - gap_)});
    Settle();
}

SceneObject* RowList::Row(int index) const {
    auto found = rows_.find(index);
    return found == rows_.end() ? nullptr : found->second.Get();
}

void RowList::Settle() {
    ScrollList::Settle();
    float step = length_ + gap_;
    int first = std::max(0, static_cast<int>((Offset() + gap_) / step));
    int last = Length() > 0 ? std::min(count_ - 1, static_cast<int>((Offset() + Length() - 0.01f) / step)) : -1;
    HideAllBut(first, last);
    for (int i = first; i <= last; i++)
        if (!rows_.contains(i)) Show(i);
}

void RowList::HideAllBut(int first, int last) {
    std::vector<std::pair<int, Ref<SceneObject>>> leaving;
    std::erase_if(rows_, [&](auto& entry) {
        bool stays = entry.second && entry.first >= first && entry.first <= last;
        if (!stays && entry.second) leaving.push_back(entry);
        return !stays;
    });
    for (auto& [index, row] : leaving) {
        if (onHide) onHide(*row, index);
        if (!row) continue;
        row->SetActive(false);
        spare_.push_back(row);
    }
}

void RowList::Show(int index) {
    Ref<SceneObject> row;
    while (!row && !spare_.empty()) {
        row = spare_.back();
        spare_.pop_back();
    }
    if (!row)
        row = onMake ? onMake(Content().GetObject())
                     : GetObject().GetScene().All().Instantiate(row_.name, {.parent = &Content().GetObject()});
    rows_[index] = row;
    RectTransform& place = RectTransform::Of(*row);
    place.Hold(Axis(), Axis() ? 1 : 0, {Extent::Fixed, length_});
    Vector2 at = place.AnchoredPosition();
    ::Along(at, Axis()) = Axis() ? -OffsetOf(index) : OffsetOf(index);
    place.AnchoredPosition(at);
    row->SetActive(true);
    if (onShow) onShow(*row, index);
}
