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
    /// Nothing happens on an empty stack.
    void Back();
    void BackToRoot();
    void Reset();

    // Who wants to tell the world.
    std::function<void(IWindow&)> onName = [](IWindow&) {};   // is the top one from now on; its state is yet to come
    std::function<void(IWindow&)> onShow = [](IWindow&) {};   // was opened
    std::function<void(IWindow&)> onActive = [](IWindow&) {}; // is on top and in focus
    std::function<void(IWindow&)> onClose = [](IWindow&) {};

private:
    /// The pop-ups on top, from the top down, and the full window under them.
    std::vector<IWindow*> PreviouslyOpened() const;
    /// Those of them that are in sight together, the lowest first.
    static std::vector<IWindow*> PopUpsInSight(const std::vector<IWindow*>& opened);
    void Reveal();
    void Activate(IWindow& window);

    void Give(IWindow& window, const UiWindowState& state);
    void TakeBack(IWindow& window);
    bool IsHidden(const IWindow* window) const;

    std::vector<IWindow*> stack_;
    IWindow* current_ = nullptr;                                  // the last full window that was made active
    std::map<const IWindow*, std::vector<UiWindowState>> states_; // as the windows remember them
};
