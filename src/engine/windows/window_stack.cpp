#include "engine/windows/window_stack.h"

namespace {

bool IsPopUp(const IWindow& window) { return dynamic_cast<const IPopUp*>(&window); }

const UiWindowState& CoveredState(const IWindow& window) {
    return dynamic_cast<const INoneHidden*>(&window) ? UiWindowState::IsActiveNotFocus
                                                     : UiWindowState::NotActiveNotFocus;
}

} // namespace

void WindowStack::Give(IWindow& window, const UiWindowState& state) {
    states_[&window].push_back(state);
    window.SetState(state);
}

void WindowStack::TakeBack(IWindow& window) {
    auto& states = states_[&window];
    if (!states.empty()) states.pop_back();
    window.Back();
}

bool WindowStack::IsHidden(const IWindow* window) const {
    auto found = states_.find(window);
    return window && (found == states_.end() || found->second.empty() || !found->second.back().IsActive);
}

void WindowStack::Open(IWindow& window) {
    bool popUp = IsPopUp(window);
    if (!stack_.empty()) {
        IWindow& top = *stack_.back();
        if (IsPopUp(top) && popUp) {
            Give(top, CoveredState(top));
        } else if (IsPopUp(top)) {
            auto opened = PreviouslyOpened();
            Give(*opened.back(), UiWindowState::NotActiveNotFocus);
            for (IWindow* below : PopUpsInSight(opened)) Give(*below, UiWindowState::NotActiveNotFocus);
        } else if (current_) {
            Give(*current_, popUp ? UiWindowState::IsActiveNotFocus : CoveredState(top));
        }
    }
    stack_.push_back(&window);
    onName(window);
    Give(window, UiWindowState::IsActiveAndFocus);
    onShow(window);
    if (!popUp) current_ = &window;
    onActive(window);
}

void WindowStack::Back() {
    if (stack_.empty()) return;
    IWindow& closed = *stack_.back();
    stack_.pop_back();
    TakeBack(closed);
    onClose(closed);
    Reveal();
}

void WindowStack::Reveal() {
    if (stack_.empty()) return;
    auto opened = PreviouslyOpened();
    auto popUps = PopUpsInSight(opened);
    auto full = std::find_if(stack_.rbegin(), stack_.rend(), [](IWindow* window) { return !IsPopUp(*window); });
    IWindow* first = full == stack_.rend() ? nullptr : *full;
    // A full window that is open twice can be the current one and hidden all the same.
    bool covered = first != current_ || IsHidden(first);
    if (popUps.empty() || covered) {
        current_ = opened.back();
        TakeBack(*current_);
    }
    if (popUps.empty()) {
        onName(*current_);
        onActive(*current_);
        return;
    }
    IWindow& top = *popUps.back();
    if (covered)
        for (IWindow* popUp : popUps) TakeBack(*popUp);
    else TakeBack(top);
    onName(top);
    onActive(top);
}

void WindowStack::BackToRoot() {
    while (stack_.size() > 1) Back();
}

void WindowStack::Reset() {
    while (!stack_.empty()) Back();
    current_ = nullptr;
}

std::vector<IWindow*> WindowStack::PreviouslyOpened() const {
    std::vector<IWindow*> opened;
    for (auto window = stack_.rbegin(); window != stack_.rend(); ++window) {
        opened.push_back(*window);
        if (!IsPopUp(**window)) break;
    }
    return opened;
}

std::vector<IWindow*> WindowStack::PopUpsInSight(const std::vector<IWindow*>& opened) {
    std::vector<IWindow*> popUps;
    for (IWindow* window : opened) {
        if (!IsPopUp(*window)) break;
        if (popUps.empty() || dynamic_cast<INoneHidden*>(window)) popUps.insert(popUps.begin(), window);
    }
    return popUps;
}
