#include "engine/display/x_server.h"

#include <SDL_loadso.h>

#include <cstdlib>

namespace {

/// Calls a function of Xlib, if SDL uses it. The game itself is not linked to Xlib.
template <class Handler>
void SetHandler(const char* setter, Handler handler) {
    static void* xlib = SDL_LoadObject("libX11.so.6");
    void* set = xlib ? SDL_LoadFunction(xlib, setter) : nullptr;
    if (set) reinterpret_cast<Handler (*)(Handler)>(set)(handler);
}

std::function<void()> gone;

} // namespace

void SurviveXErrors() {
    SetHandler(
        "XSetErrorHandler", +[](void* /*display*/, void* /*error*/) { return 0; });
}

Subscription OnXServerGone(std::function<void()> callback) {
    gone = std::move(callback);
    SetHandler(
        "XSetIOErrorHandler", +[](void* /*display*/) -> int {
            if (gone) gone();
            std::_Exit(0);
        });
    return Subscription([] { gone = nullptr; });
}
