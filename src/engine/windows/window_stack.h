// Which windows are open, which of them are in sight, and which has the focus.
#pragma once

#include "engine/windows/window.h"

class WindowStack {
public:
    /// The windows, the top one first.
    std::vector<IWindow*> Windows() const { return {stack_.rbegin(), stack_.rend()}; }
    bool IsEmpty() const { return stack_.empty(); }

    /// A window that is open already is opened once more; each way back undoes one opening.
    void Open(IWindow& window);
    /// With what is attached to it; all else stays, above it too. Nothing happens if it is not open.
    void Close(const IWindow& window);
    /// Closes the top one.
    void Back();
    void BackToRoot();
    void Reset();

    // Who wants to tell the world.
    std::function<void(IWindow&)> onName = [](IWindow&) {};   // is the top one from now on; its state is yet to come
    std::function<void(IWindow&)> onShow = [](IWindow&) {};   // was opened
    std::function<void(IWindow&)> onActive = [](IWindow&) {}; // is on top and in focus
    std::function<void(IWindow&)> onClose = [](IWindow&) {};

private:
    void CloseAt(size_t place);
    void Close(size_t place, size_t end);
    /// What the window there looks like among the others.
    UiWindowState StateAt(size_t place) const;
    /// Tells those windows whose state has changed, and those in sight above them, the lowest first.
    void Arrange(bool changed);

    std::vector<IWindow*> stack_;
    std::map<const IWindow*, UiWindowState> states_; // as the windows know them
};
