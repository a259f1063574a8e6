// Ends a start that fails, with a message for the player.
#pragma once

#include "startup/program.h"

/// Watches the log until the menu appears. Only then can the game itself show messages.
class StartWatch {
public:
    explicit StartWatch(Program& program);
    /// Call this after each frame. After an exception, throws `std::runtime_error` with a message for the player.
    void Check();

private:
    Program& program_;
    bool isOver_ = false;
    std::string fault_;
    Subscription exceptions_;
};
