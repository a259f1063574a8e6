// The window, or a picture in memory if there is no screen.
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
        KeyNamed, // sent once for each letter before anything else, and again when the player changes the keyboard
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
    std::string name; // KeyNamed: the letter on the key
};

struct DisplayOptions {
    std::string title = ThisGame::Name;
    int width = 1280, height = 720;
    bool window = true;
    bool fullScreen = false;
    bool fitsScreen = false;     // makes the window smaller if the screen is too small
    std::optional<bool> hasCard; // whether a graphics card draws the world; if unset, OpenGL decides
    /// Draws the world with fewer pixels than the canvas if drawing takes too long. If unset, this is done only in a
    /// window without a graphics card.
    std::optional<bool> keepsPace;
};

class Display {
public:
    /// Throws, with the reason, if there is no OpenGL to draw with.
    Display(const Art& art, const DisplayOptions& options);
    ~Display();

    /// Also false if a window was requested, but there is no screen for it.
    bool HasWindow() const;
    Vector2 Size() const;
    /// Pixels per inch of the screen; none if unknown.
    std::optional<float> Dpi() const;
    /// Sets the size of the window's inside, or of the picture in memory.
    void Resize(int width, int height);
    /// F11 and Alt+Enter are handled here: they switch to full screen and back.
    std::vector<DisplayEvent> TakeEvents();
    /// A caught mouse is hidden and stays in the window; only its movements are reported.
    void CatchMouse(bool caught);

    /// `before` is drawn in front of the world, and is not blurred with it.
    void Draw(const Picture& picture, const std::optional<Picture>& before = {}, const Clearing& clearing = {});
    /// Returns the last picture that was drawn.
    Pixels Read() const;
    void SavePng(const std::filesystem::path& file) const { ::SavePng(Read(), file); }

private:
    struct State;
    std::unique_ptr<State> state_;
};
