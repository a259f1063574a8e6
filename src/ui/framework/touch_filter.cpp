/*
 * Answers for each element whether it may be touched, and refreshes the look of the controls when
 * the answer may have changed. SetFilter and DropFilter only note the change; Frame does the
 * refresh.
 */
#include "ui/framework/touch_filter.h"

#include "engine/canvas/controls.h"
#include "engine/windows/ui_view.h"

REGISTER_COMPONENT(TouchFilter)

void TouchFilter::SetFilter(const std::vector<int64_t>& objectIds) {
    // Adds to the earlier IDs; only DropFilter removes them.
    allowed_.insert(objectIds.begin(), objectIds.end());
    for (UiView* view : GetObject().GetAllInChildren<UiView>()) shut_.insert(view->GetObject().InstanceId());
    hasChanged_ = true;
}

void TouchFilter::DropFilter() {
    allowed_.clear();
    shut_.clear();
    hasChanged_ = true;
}

void TouchFilter::Frame() {
    bool isShutting = !allowed_.empty() && IsAnyAllowedShown();
    if (std::exchange(isShutting_, isShutting) == isShutting && !std::exchange(hasChanged_, false)) return;
    for (Control* control : GetObject().GetAllInChildren<Control>(true)) control->ShowState();
}

bool TouchFilter::CanTouch(const SceneObject& element) const {
    if (blockAll_) return false;
    if (allowed_.empty() || allowed_.contains(element.InstanceId())) return true;
    // Climbs from the element to the root, so a control is blocked if any object above it held a
    // view when the filter was set.
    for (const SceneObject* part = &element; part; part = part->Parent())
        if (shut_.contains(part->InstanceId())) return !IsAnyAllowedShown();
    return true;
}

bool TouchFilter::IsAnyAllowedShown() const {
    bool isShown = false;
    GetObject().Visit([&](const SceneObject& part) { isShown |= allowed_.contains(part.InstanceId()); }, false);
    return isShown;
}
