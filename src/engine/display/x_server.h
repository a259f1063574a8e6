// Xlib ends the program at once when the X server reports an error or is gone. These functions prevent that.
#pragma once

#include "engine/streams/subscription.h"

/// Call this before SDL's video system starts. From then on, SDL's functions fail instead, and say why.
void SurviveXErrors();
/// If the X server is gone, runs the callback and then ends the program, because its libraries cannot continue. Nothing
/// happens with other kinds of screens.
Subscription OnXServerGone(std::function<void()> callback);
