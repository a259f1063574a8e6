/*
 * Opens a window, or a hidden surface if there is no screen, and connects it to `Renderer` and to
 * the player's input. The constructor starts SDL's video, makes the window, then its OpenGL
 * context, and only then the renderer, since each needs the one before. After that, `Draw` shows
 * pictures and `TakeEvents` turns SDL's events into the game's own. Both work with the size in
 * pixels kept in `State`, which follows the window when there is one and `Resize` otherwise.
 */
#include "engine/display/display.h"

#include "engine/display/gl.h"
#include "engine/display/pace.h"
#include "engine/display/renderer.h"
#include "engine/display/x_server.h"
#include "engine/log/log.h"

#include <SDL.h>

/// Tells the sanitizers to ignore leaks in these libraries, and races in the OpenGL driver or in the sanitizer itself.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus\nleak:libSDL2"; }
extern "C" const char* __tsan_default_suppressions() {
    return "race:swrast_dri\nrace:__sanitizer::IsAccessibleMemoryRange";
}

struct Display::State {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::unique_ptr<Renderer> renderer;
    std::optional<Pace> pace;
    bool onScreen = false;
    bool hasNamedKeys = false;
    int width = 0, height = 0; // pixels

    // The renderer's OpenGL objects can be freed only while their context is current, so it goes
    // first, then the context, then the window. This also runs when the constructor of `Display`
    // throws, hence the checks for null.
    ~State() {
        if (renderer) SDL_GL_MakeCurrent(window, context);
        renderer.reset();
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
    }
    /// Pixels of the window for each unit of its events.
    float Scale() const {
        int w, h;
        SDL_GetWindowSize(window, &w, &h);
        // A window 1280 units wide with 2560 pixels gives 2.
        return w > 0 && onScreen ? static_cast<float>(width) / static_cast<float>(w) : 1;
    }
    std::optional<DisplayEvent> Translate(const SDL_Event& event);
    void FillScreen(bool full) { SDL_SetWindowFullscreen(window, full ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0); }
    // SDL's flag for desktop full screen includes this one, so the test finds it too.
    bool FillsScreen() const { return SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN; }
};

namespace {

/// The same program runs with OpenGL ES, as on phones, and with desktop OpenGL.
SDL_GLContext NewContext(SDL_Window* window, bool& embedded) {
    // Tries OpenGL ES 3.0 first and then desktop OpenGL 3.3. `embedded` tells `gl::Load` which one
    // it was, and means nothing if null is returned.
    for (bool es : {true, false}) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, es ? SDL_GL_CONTEXT_PROFILE_ES : SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, es ? 0 : 3);
        embedded = es;
        if (SDL_GLContext context = SDL_GL_CreateContext(window)) return context;
    }
    return nullptr;
}

/// The usual desktop keys for full screen. The game does not get them.
bool AsksForWholeScreen(const SDL_Event& event) {
    // A key that is held down repeats; without this check, the screen would switch back and forth.
    if (event.type != SDL_KEYDOWN || event.key.repeat) return false;
    const SDL_Keysym& key = event.key.keysym;
    return key.scancode == SDL_SCANCODE_F11 || (key.scancode == SDL_SCANCODE_RETURN && (key.mod & KMOD_ALT));
}

/// Reports the letter on each key. Keyboards for other scripts have Latin letters too, in their usual places.
void NameKeys(std::vector<DisplayEvent>& events) {
    for (int key = SDL_SCANCODE_A; key <= SDL_SCANCODE_Z; key++) {
        auto place = static_cast<SDL_Scancode>(key);
        std::string american = SDL_GetScancodeName(place), name = SDL_GetKeyName(SDL_GetKeyFromScancode(place));
        // SDL's names are UTF-8, where a letter beyond ASCII takes more than one byte. Such keys
        // keep their American name. On a French keyboard, the key Q is reported with the name A.
        bool isLatin = name.size() == 1;
        events.push_back({.kind = DisplayEvent::Kind::KeyNamed, .key = american, .name = isLatin ? name : american});
    }
}

// Needs a running video system, because SDL has no current driver before that.
bool IsOnScreen() { return std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen"; }

/// Starts SDL's video system, with a window or without. It is ended only to start the other type, because the
/// graphics driver keeps its memory until the program ends.
bool BeginVideo(bool withWindow) {
    if (SDL_WasInit(SDL_INIT_VIDEO)) {
        if (IsOnScreen() == withWindow) return true;
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    SDL_SetHint(SDL_HINT_VIDEODRIVER, withWindow ? nullptr : "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) return true;
    // If a window was wanted but no screen can be used, this still succeeds without one. The
    // caller learns of it from `IsOnScreen`.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    return withWindow && SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
}

} // namespace

Display::Display(const Art& art, const DisplayOptions& options) : state_(std::make_unique<State>()) {
    State& s = *state_;
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // fingers must not also count as a mouse
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SurviveXErrors(); // without an OpenGL driver, making the window causes an X error
    if (!BeginVideo(options.window)) throw std::runtime_error(Format("No display: {0}", SDL_GetError()));
    s.onScreen = IsOnScreen();
    s.width = options.width;
    s.height = options.height;
    SDL_Rect free; // the screen without the desktop's bars
    // A wish for 1920 x 1080 with only 1920 x 1040 free becomes 1920 x 1040, and the window starts
    // maximized.
    bool isSmall = options.fitsScreen && s.onScreen && SDL_GetDisplayUsableBounds(0, &free) == 0 &&
                   (s.width >= free.w || s.height >= free.h);
    if (isSmall) {
        s.width = std::min(s.width, free.w);
        s.height = std::min(s.height, free.h);
    }
    if (options.window && !s.onScreen)
        Log::Warning("[Display] There is no screen to open a window on; the game runs without one");

    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                   (options.fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) |
                   (isSmall ? SDL_WINDOW_MAXIMIZED : 0); // leaves room for the title bar
    s.window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, s.width,
                                s.height, flags);
    SDL_GL_LoadLibrary(nullptr); // loaded once more, so that it stays even without a window
    bool embedded = true;
    // If the window could not be made, the context stays null too, so the next check covers both
    // failures.
    if (s.window) s.context = NewContext(s.window, embedded);
    if (!s.context) throw std::runtime_error(Format("No OpenGL to draw with: {0}", SDL_GetError()));
    gl::Load(embedded);
    if (s.onScreen) {
        // The real number of pixels can differ from the wish, as on screens with high density.
        // Without a screen, the wanted size stays.
        SDL_GL_GetDrawableSize(s.window, &s.width, &s.height);
        SDL_GL_SetSwapInterval(1);
    }
    // The names below belong to OpenGL drivers that draw with the processor. They decide only what
    // the options leave open: what `Renderer` is told about a card, and whether there is a `Pace`.
    std::string_view card = reinterpret_cast<const char*>(gl::GetString(GL_RENDERER));
    bool isSlow = card.find("llvmpipe") != card.npos || card.find("softpipe") != card.npos ||
                  card.find("SwiftShader") != card.npos;
    s.renderer = std::make_unique<Renderer>(art, options.hasCard.value_or(!isSlow));
    if (options.keepsPace.value_or(isSlow && s.onScreen)) s.pace.emplace();
}

// Stands here because `State` is not complete in the header.
Display::~Display() = default;

bool Display::HasWindow() const { return state_->onScreen; }
Vector2 Display::Size() const { return {static_cast<float>(state_->width), static_cast<float>(state_->height)}; }
std::optional<float> Display::Dpi() const {
    float dpi = 0;
    bool isKnown =
        state_->onScreen && SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(state_->window), &dpi, nullptr, nullptr) == 0;
    return isKnown && dpi > 0 ? std::optional(dpi) : std::nullopt;
}

void Display::Resize(int width, int height) {
    if (state_->onScreen) { // `width` and `height` change later, with the event `Resized`
        SDL_SetWindowSize(state_->window, width, height);
    } else {
        state_->width = width;
        state_->height = height;
    }
}

void Display::CatchMouse(bool caught) { SDL_SetRelativeMouseMode(caught ? SDL_TRUE : SDL_FALSE); }

void Display::Draw(const Picture& picture, const std::optional<Picture>& before, const Clearing& clearing) {
    State& s = *state_;
    if (s.width <= 0 || s.height <= 0) return;
    // Another `Display` may have made its own context current since the last call.
    SDL_GL_MakeCurrent(s.window, s.context);
    auto start = std::chrono::steady_clock::now();
    s.renderer->Draw(picture, before ? &*before : nullptr, clearing, s.width, s.height, s.pace ? s.pace->Scale() : 1);
    if (s.onScreen) {
        s.renderer->Show();
        SDL_GL_SwapWindow(s.window);
    } else if (s.pace) {
        // OpenGL calls can return before their work is done. With no window to swap, waiting here
        // makes the measured time include the drawing.
        gl::Finish();
    }
    if (s.pace && picture.blur == 0) // a blurred world takes less time, so it is not measured
        s.pace->Drawn(std::chrono::duration<float, std::milli>(std::chrono::steady_clock::now() - start).count());
}

Pixels Display::Read() const { return state_->renderer->Read(); }

std::vector<DisplayEvent> Display::TakeEvents() {
    std::vector<DisplayEvent> events;
    // The first call reports the names of all letter keys; later, only a change of the keyboard's
    // layout does.
    if (!std::exchange(state_->hasNamedKeys, true)) NameKeys(events);
    for (SDL_Event event; SDL_PollEvent(&event);)
        if (event.type == SDL_KEYMAPCHANGED) NameKeys(events);
        else if (AsksForWholeScreen(event)) state_->FillScreen(!state_->FillsScreen());
        else if (auto translated = state_->Translate(event)) events.push_back(std::move(*translated));
    return events;
}

// Events that the game does not need give an empty result, which `TakeEvents` drops. Places are
// changed from SDL's, with y down from the top, to pixels with y up from the bottom.
std::optional<DisplayEvent> Display::State::Translate(const SDL_Event& event) {
    using enum DisplayEvent::Kind;
    auto mouse = [&](DisplayEvent::Kind kind, int x, int y) {
        // With a height of 720 and a scale of 2, y = 100 becomes 720 - 200 = 520.
        return DisplayEvent{kind, Vector2{static_cast<float>(x), 0} * Scale() +
                                      Vector2{0, static_cast<float>(height) - static_cast<float>(y) * Scale()}};
    };
    auto finger = [&](DisplayEvent::Kind kind) {
        const SDL_TouchFingerEvent& touch = event.tfinger;
        Vector2 size{static_cast<float>(width), static_cast<float>(height)};
        // SDL gives the places of fingers as parts of the window, from 0 to 1, so `Scale` is not
        // needed: y = 0.25 at a height of 720 becomes 540.
        return DisplayEvent{kind, size * Vector2{touch.x, 1 - touch.y}, size * Vector2{touch.dx, -touch.dy},
                            static_cast<int>(touch.fingerId)};
    };
    switch (event.type) {
    case SDL_QUIT: return DisplayEvent{Quit};
    case SDL_WINDOWEVENT:
        switch (event.window.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            if (!onScreen) return {};
            SDL_GL_GetDrawableSize(window, &width, &height);
            return DisplayEvent{Resized, {static_cast<float>(width), static_cast<float>(height)}};
        case SDL_WINDOWEVENT_FOCUS_GAINED: return DisplayEvent{FocusGained};
        case SDL_WINDOWEVENT_FOCUS_LOST: return DisplayEvent{FocusLost};
        default: return {};
        }
    case SDL_KEYDOWN:
    case SDL_KEYUP: {
        // A key that is held down counts as one press.
        if (event.key.repeat) return {};
        DisplayEvent key{event.type == SDL_KEYDOWN ? KeyDown : KeyUp};
        // Names the place of the key, not its letter, to match `key` in the events from
        // `NameKeys`.
        key.key = SDL_GetScancodeName(event.key.keysym.scancode);
        return key;
    }
    case SDL_MOUSEMOTION: {
        DisplayEvent move = mouse(MouseMoved, event.motion.x, event.motion.y);
        move.moved = Vector2{static_cast<float>(event.motion.xrel), -static_cast<float>(event.motion.yrel)} * Scale();
        return move;
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        DisplayEvent press =
            mouse(event.type == SDL_MOUSEBUTTONDOWN ? MouseDown : MouseUp, event.button.x, event.button.y);
        int button = event.button.button; // left 1, middle 2, right 3
        // Swaps SDL's order of the middle and right buttons. Further buttons move down by one, so
        // 4 becomes 3.
        press.number = button == SDL_BUTTON_LEFT     ? 0
                       : button == SDL_BUTTON_RIGHT  ? 1
                       : button == SDL_BUTTON_MIDDLE ? 2
                                                     : button - 1;
        return press;
    }
    case SDL_MOUSEWHEEL:
        return DisplayEvent{Wheel, {}, {static_cast<float>(event.wheel.x), static_cast<float>(event.wheel.y)}};
    case SDL_FINGERDOWN: return finger(FingerDown);
    case SDL_FINGERMOTION: return finger(FingerMoved);
    case SDL_FINGERUP: return finger(FingerUp);
    default: return {};
    }
}
