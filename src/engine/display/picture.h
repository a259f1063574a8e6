// Everything that one frame shows, as plain records. `TakePicture` fills one from the scenes, and the display draws it.
#pragma once

#include "engine/display/text_layout.h"

#include <array>

struct Picture {
    // --- the world ---

    struct View {
        Vector3 position;
        Quaternion rotation;
        float fieldOfView = 60; // degrees, from top to bottom
        float nearDistance = 0.1f, farDistance = 500;
    };

    struct Sun {
        /// The direction of the sun's light. If the sun is below the horizon, the moon shines instead, from the same
        /// height above it.
        Vector3 direction{0.4f, -0.8f, 0.45f};
        Color color;
        float strength = 1;
        float shadow = 0.8f; // the part of its light that is missing in a shadow
    };

    /// Light from everywhere. It depends on the side that a face points to.
    struct Ambient {
        Color sky, equator, ground;
    };

    /// Hangs below the ceiling of a room and lights everything in it.
    struct Lamp {
        Vector3 position;
        Quaternion rotation;   // of the room
        Vector3 room{1, 1, 1}; // size of the room
        Color color{0, 0, 0};  // black: there is no lamp
    };

    /// Lights everything around it, even behind walls.
    struct Lantern {
        Vector3 position;
        float strength = 0;
    };

    /// Lights what is in front of it.
    struct Torch {
        Vector3 position, way; // `way` is the direction of the light, with length 1
        float strength = 0;
    };

    /// Mist with a level upper edge. It gets thicker with distance. Its colour is `color` near the edge and `deepColor`
    /// below.
    struct Fog {
        Color color, deepColor;
        float strength = 0; // 0: none; 1: hides nearly everything at the end of the view
        float top = 0;      // height of the upper edge in the world, at the end of the view
        float edge = 1;     // metres from the edge to the full mist
        float depth = 1;    // metres from `color` to `deepColor`
    };

    struct Sky {
        Color zenith, horizon, ground;
        float sunSize = 1;                                 // 0: no disc
        float stars = 0, clouds = 0;                       // 0 to 1
        float cloudTurn = 0;                               // degrees by which the wind has turned the clouds
        Color cloudLight, cloudShadow{0.8f, 0.82f, 0.85f}; // from above and from below; the time of day tints them too
        float overcast = 0;                                // 1: a grey sky without a sun
    };

    struct Instance {
        std::string mesh;
        Matrix34 matrix;
        Color color;       // an alpha below 1 makes it transparent
        std::string image; // shown on faces that have positions for an image
        float glow = 0;    // how much of its colour it keeps in the dark
        float blink = 0;   // makes it flash, to be noticed
        bool castsShadow = true;
        bool isAtHand = false; // in the hands of the viewer: nothing hides it, so it never sinks into a wall
    };

    struct Particle {
        Vector3 position;
        float size = 1;
        float turn = 0; // degrees
        Color color;
        std::string image = "soft";
        bool shining = false; // adds its light to what is behind
        bool lit = false;     // as bright as the ground around it
        bool upright = false; // stands upright in the world, wherever it is seen from
    };

    View view;
    Vector3 ears; // where the player hears from
    Sun sun;
    Ambient ambient{{0.5f, 0.55f, 0.6f}, {0.45f, 0.45f, 0.45f}, {0.3f, 0.28f, 0.25f}};
    Lamp lamp;
    std::array<Lantern, 4> lanterns; // those without strength come last
    Torch torch;
    Fog fog;
    Sky sky{{0.35f, 0.55f, 0.75f}, {0.75f, 0.83f, 0.86f}, {0.4f, 0.42f, 0.4f}};
    std::vector<Instance> instances;
    std::vector<Particle> particles;
    /// Without a world, `backdrop` fills the screen behind the canvas.
    bool hasWorld = true;
    Color backdrop{0, 0, 0};
    /// How smooth edges are if there is a graphics card: 0, 2, 4 or 8.
    int samples = 4;
    /// How blurred the world is, behind an open window: 0 to 1.
    float blur = 0;

    // --- the canvas, in pixels from the lower left corner of the screen ---

    /// From the element's own units to pixels.
    struct Placing {
        Vector2 origin, right{1, 0}, up{0, 1};
        Vector2 Point(Vector2 p) const { return origin + right * p.x + up * p.y; }
    };

    enum class Fill { Whole, FromLeft, FromRight, FromBottom, FromTop, Clockwise, CounterClockwise };

    struct Image {
        std::string name; // empty: one plain colour
        Fill fill = Fill::Whole;
        float amount = 1;
        float slice = 0;    // above 0: the outer quarters of the image keep this size, only its middle stretches
        float rounding = 0; // radius of the corners
        float outline = 0;  // above 0: only a line of this width
        float softness = 0; // width of an edge that fades out, for shadows
    };

    struct Text {
        std::string text;
        TextStyle style;
        Color shadow{0, 0, 0, 0};
    };

    struct Element {
        Rect rect; // in the element's units
        Placing placing;
        Color color;
        std::optional<Rect> clip; // pixels
        Image image;
        std::optional<Text> text; // instead of an image
    };
    std::vector<Element> canvas; // later ones cover earlier ones

    /// Drawn over everything, for fading to black and the like.
    Color veil{0, 0, 0, 0};
};
