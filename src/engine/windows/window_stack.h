// Which windows are open, which of them are visible, and which has the focus.
#pragma once

#include "engine/windows/window.h"

class WindowStack {
public:
    /// All open windows, the top one first.
    std::vector<IWindow*> Windows() const { return {stack_.rbegin(), stack_.rend()}; }
    bool IsEmpty() const { return stack_.empty(); }

    /// An open window can be opened again. Each `Back` or `Close` undoes one opening.
    void Open(IWindow& window);
    /// Closes the window and everything attached to it. All other windows stay, even those above it. Does nothing if
    /// the window is not open.
    void Close(const IWindow& window);
    /// Closes the top window.
    void Back();
    void BackToRoot();
    void Reset();

    // Called after changes.
    std::function<void(IWindow&)> onName = [](IWindow&) {};   // the window is on top; its state may be out of date
    std::function<void(IWindow&)> onShow = [](IWindow&) {};   // the window was opened
    std::function<void(IWindow&)> onActive = [](IWindow&) {}; // the window is on top and has the focus
    std::function<void(IWindow&)> onClose = [](IWindow&) {};

private:
    void CloseAt(size_t place);
    void Close(size_t place, size_t end);
    /// The state of the window at this place in the stack.
    UiWindowState StateAt(size_t place) const;
    /// Sets the states that have changed, starting with the lowest window. Visible windows above a changed one get
    /// their state again.
    void Arrange(bool changed);

    std::vector<IWindow*> stack_;
    std::map<const IWindow*, UiWindowState> states_; // the last state that each window got
};
