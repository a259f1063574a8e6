// The engine: everything below the game, such as physics, sound and scenes. Created once, and passed by reference.
#pragma once

#include "engine/animation/animator.h"
#include "engine/audio/audio.h"
#include "engine/canvas/canvases.h"
#include "engine/canvas/pointers.h"
#include "engine/data/resources.h"
#include "engine/device/device.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/render/gizmos.h"
#include "engine/render/render_settings.h"
#include "engine/scene/scenes.h"
#include "engine/time/clock.h"
#include "engine/time/frame_loop.h"
#include "engine/time/main_thread.h"
#include "engine/time/timers.h"
#include "engine/tween/tween.h"

class Engine {
public:
    explicit Engine(std::filesystem::path data = Resources::ShippedData());
    ~Engine();

    /// Runs one frame that lasts this many seconds.
    void Step(float seconds) { loop.Step(seconds); }

    Clock clock;
    FrameLoop loop{clock};
    MainThread mainThread{loop};
    Timers timers{loop, clock};
    Tweens tweens{loop, clock};
    Resources resources;
    Physics physics{loop};
    Navigation navigation{*this};
    Animators animators{loop, clock, resources};
    RenderSettings render;
    Gizmos gizmos{loop};
    Device device;
    Audio audio{loop, clock, resources};
    Input input{loop};
    Canvases canvases{loop, device};
    Pointers pointers{loop, input, canvases, device, clock};
    Scenes scenes{*this, loop, resources};
};
