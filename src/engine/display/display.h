// The window, or a picture in memory where there is no screen.
#pragma once

#include "engine/device/this_game.h"
#include "engine/display/art.h"
#include "engine/display/clearing.h"
#include "engine/display/picture.h"

/// What the player or the system did to the window.
struct DisplayEvent {
    enum class Kind {
        Quit,
        Resized,
        FocusGained,
        FocusLost,
        KeyDown,
        KeyUp,
        KeyNamed, // once for each letter before all else, and again when the player takes another keyboard
        MouseMoved,
        MouseDown,
        MouseUp,
        Wheel,
        FingerDown,
        FingerMoved,
        FingerUp
    };
    Kind kind{};
    Vector2 position; // pixels from the lower left corner
    Vector2 moved;    // pixels; Wheel: steps, up is positive
    int number = 0;   // mouse button: 0 left, 1 right, 2 middle; or a finger, the same one while it is down
    std::string key;  // by its place on an American keyboard: "W", "Left Shift", "Space", "Return", "1"
    std::string name; // KeyNamed: what is written on it
};

struct DisplayOptions {
    std::string title = ThisGame::Name;
    int width = 1280, height = 720;
    bool window = true;
    bool fullScreen = false;
    std::optional<bool> hasCard; // to draw the world; if not said, what OpenGL draws with tells
    /// Draws the world smaller than the canvas if it takes too long; if not said, in a window without such a card.
    std::optional<bool> keepsPace;
};

class Display {
public:
    /// Throws, with the reason, if there is no OpenGL to draw with.
    Display(const Art& art, const DisplayOptions& options);
    ~Display();

    /// False also when a window was asked for and there is no screen to show it on.
    bool HasWindow() const;
    Vector2 Size() const;
    /// Pixels on an inch of the screen; none if that is not known.
    std::optional<float> Dpi() const;
    /// Of the window's inside, or of the picture in memory.
    void Resize(int width, int height);
    /// F11 and Alt+Enter fill the screen, and give the window back its size.
    std::vector<DisplayEvent> TakeEvents();
    /// A caught mouse is hidden and stays inside; only its moves count.
    void CatchMouse(bool caught);

    /// What stands `before` the world is not blurred with it.
    void Draw(const Picture& picture, const std::optional<Picture>& before = {}, const Clearing& clearing = {});
    /// The last drawn picture.
    Pixels Read() const;
    void SavePng(const std::filesystem::path& file) const { ::SavePng(Read(), file); }

private:
    struct State;
    std::unique_ptr<State> state_;
};
