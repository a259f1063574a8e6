#include "engine/windows/window_stack.h"

template <class TMark>
static bool Is(const IWindow* window) {
    return dynamic_cast<const TMark*>(window);
}

UiWindowState WindowStack::StateAt(size_t place) const {
    if (place + 1 == stack_.size()) return UiWindowState::IsActiveAndFocus;
    IWindow* window = stack_[place];
    bool isPopUp = Is<IPopUp>(window), staysInSight = Is<INoneHidden>(window);
    bool isSeen = !isPopUp || staysInSight;
    // If not all windows above it are pop-ups, a window only stays visible if it is `INoneHidden`, is not a pop-up, and
    // has no pop-up directly above it.
    if (!std::all_of(stack_.begin() + place + 1, stack_.end(), Is<IPopUp>))
        isSeen = !isPopUp && staysInSight && !Is<IPopUp>(stack_[place + 1]);
    return isSeen ? UiWindowState::IsActiveNotFocus : UiWindowState::NotActiveNotFocus;
}

void WindowStack::Arrange(bool changed) {
    for (size_t i = 0; i < stack_.size(); i++) { // windows may open and close others as they appear
        IWindow& window = *stack_[i];
        if (std::find(stack_.begin() + i + 1, stack_.end(), &window) != stack_.end()) continue; // open above too
        UiWindowState state = StateAt(i), &known = states_[&window];
        if (state == known && !(changed && state.IsActive)) continue;
        changed = true;
        known = state;
        window.SetState(state);
    }
}

void WindowStack::Open(IWindow& window) {
    stack_.push_back(&window);
    onName(window);
    Arrange(false);
    onShow(window);
    onActive(window);
}

void WindowStack::Close(const IWindow& window) {
    auto last = std::find(stack_.rbegin(), stack_.rend(), &window);
    if (last != stack_.rend()) CloseAt(stack_.rend() - last - 1);
}

void WindowStack::CloseAt(size_t place) {
    Close(place, std::find_if_not(stack_.begin() + place + 1, stack_.end(), Is<IAttached>) - stack_.begin());
}

/// Removes all of these windows from the stack before it closes the first one. Otherwise a window below could be shown,
/// and open another one.
void WindowStack::Close(size_t place, size_t end) {
    if (place >= end) return;
    bool wasOnTop = end == stack_.size();
    std::vector<IWindow*> closed(stack_.begin() + place, stack_.begin() + end);
    std::ranges::reverse(closed);
    stack_.erase(stack_.begin() + place, stack_.begin() + end);
    for (IWindow* window : closed) {
        states_.erase(window);
        window->Close();
        onClose(*window);
    }
    Arrange(true);
    if (!wasOnTop || stack_.empty()) return;
    onName(*stack_.back());
    onActive(*stack_.back());
}

void WindowStack::Back() {
    if (!stack_.empty()) CloseAt(stack_.size() - 1);
}

void WindowStack::BackToRoot() {
    while (stack_.size() > 1) Close(1, stack_.size()); // windows may open others as they close
}

void WindowStack::Reset() {
    while (!stack_.empty()) Close(0, stack_.size());
}
