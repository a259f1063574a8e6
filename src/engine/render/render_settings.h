// The look of the whole world. The game sets it, tests read it, and the display draws what it can.
#pragma once

#include "engine/display/picture.h"

#include <functional>
#include <map>

/// Numbers, colours and vectors for effects, by name.
class ShaderValues {
public:
    float Float(std::string_view name, float fallback = 0) const { return Value(name, Color{fallback}).r; }
    void Float(std::string_view name, float value) {
        values_.insert_or_assign(std::string(name), Color{value, 0, 0, 0});
    }
    Color Value(std::string_view name, const Color& fallback = {}) const {
        auto found = values_.find(name);
        return found == values_.end() ? fallback : found->second;
    }
    void Value(std::string_view name, const Color& value) { values_.insert_or_assign(std::string(name), value); }
    void Vector(std::string_view name, const Vector3& value) { Value(name, Color{value.x, value.y, value.z, 0}); }

private:
    std::map<std::string, Color, std::less<>> values_;
};

/// The part of the picture below this line is seen through water. `from` and `to` are points of the viewport.
struct WaterLine {
    Color color{0, 0, 0, 0};
    Vector2 from, to;
    Rect area; // of the whole water, seen from above
};

struct RenderSettings {
    Picture::Sun sun;
    Picture::Ambient ambient;
    Picture::Fog fog;
    Picture::Sky sky;
    /// Whether sky, light and mist follow the height of the sun. If not, they stay as they are set.
    bool daylight = true;
    bool plainStars = true; // off: the scene has its own stars
    WaterLine water;
    int samples = 4;        // for smooth edges; as in `Picture`
    float blur = 0;         // of the world behind an open window, 0 to 1
    Color veil{0, 0, 0, 0}; // over everything
    ShaderValues globals;
};
