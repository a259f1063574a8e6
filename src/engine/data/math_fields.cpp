/*
 * Reads and writes the JSON forms of colours, rotations and boxes, and holds the `TypeOf`
 * instantiations that the header declares extern. Rotations and boxes are read as plain lists
 * first, then converted.
 */
#include "engine/data/math_fields.h"

template const TypeInfo& TypeOf<Vector2>();
template const TypeInfo& TypeOf<Vector3>();
template const TypeInfo& TypeOf<Quaternion>();
template const TypeInfo& TypeOf<Color>();

void CustomField<Color>::Read(const Json& json, Color& value, JsonReader& reader) {
    // A palette name is tried before the colour notation, and what the palette holds for it is
    // parsed as a colour in turn.
    const Json* named = reader.palette ? reader.palette->Find(json.AsText()) : nullptr;
    auto color = Color::Parse((named ? *named : json).AsText());
    if (!color)
        reader.Fail(json, json.Dump() + " is no colour; write \"#RRGGBB\", \"#RRGGBBAA\" or a name of the palette");
    value = *color;
}

void CustomField<Quaternion>::Read(const Json& json, Quaternion& value, JsonReader& reader) {
    std::vector<float> parts;
    reader.Read(json, parts);
    if (parts.size() == 3) value = Quaternion::Euler(parts[0], parts[1], parts[2]);
    else if (parts.size() == 4) value = {parts[0], parts[1], parts[2], parts[3]};
    else reader.Fail(json, "a rotation has three angles, or four parts");
}

// Writes four parts, not angles, so `Read` takes them back without a conversion.
Json CustomField<Quaternion>::Write(const Quaternion& value) { return Json::List{value.x, value.y, value.z, value.w}; }

void CustomField<Bounds>::Read(const Json& json, Bounds& value, JsonReader& reader) {
    std::array<Vector3, 2> parts;
    reader.Read(json, parts);
    // Files hold the full size, but the second part here is half of it: [2, 4, 6] becomes [1, 2,
    // 3].
    value = {parts[0], parts[1] / 2};
}

Json CustomField<Bounds>::Write(const Bounds& value) { return ToJson(std::array{value.center, value.Size()}); }
