/*
 * Turns the tutorial's signals into calls on its window stack; a request that matches no window
 * does nothing.
 */
#include "ui/tutorial/tutorial_windows.h"

void TutorialWindowController::Initialize() {
    subscriptions_ += bus_.Subscribe<SignalOpenTutorialWindow>([this](const SignalOpenTutorialWindow& signal) {
        if (IWindow* window = FindWindow(windows_, signal.Type, signal.Name)) stack_.Open(*window);
    });
    subscriptions_ += bus_.Subscribe<SignalBackTutorialWindow>([this] { stack_.Back(); });
}
