// Which windows are open, which of them are visible, and which has the focus.
#pragma once

#include "engine/windows/window.h"

class WindowStack {
public:
    /// All open windows, the top one first.
    std::vector<IWindow*> Windows() const { return {stack_.rbegin(), stack_.rend()}; }
    bool IsEmpty() const { return stack_.empty(); }

    /// If the window is already open, it is opened once more. Each way back undoes one opening.
    void Open(IWindow& window);
    /// Closes the window and everything attached to it. All other windows stay, even those above it. Does nothing if it
    /// is not open.
    void Close(const IWindow& window);
    /// Closes the top window.
    void Back();
    void BackToRoot();
    void Reset();

    // Set these to be called after changes.
    std::function<void(IWindow&)> onName = [](IWindow&) {};   // it is on top now; its state may still be old
    std::function<void(IWindow&)> onShow = [](IWindow&) {};   // it was opened
    std::function<void(IWindow&)> onActive = [](IWindow&) {}; // it is on top and has the focus
    std::function<void(IWindow&)> onClose = [](IWindow&) {};

private:
    void CloseAt(size_t place);
    void Close(size_t place, size_t end);
    /// The state of the window at this place in the stack.
    UiWindowState StateAt(size_t place) const;
    /// Gives new states to the windows that need them, and tells the visible ones above those too, starting with the
    /// lowest.
    void Arrange(bool changed);

    std::vector<IWindow*> stack_;
    std::map<const IWindow*, UiWindowState> states_; // as the windows were told
};
