// The colours of the game. `data/palette.json` gives each a name.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/data/resources.h"

class Palette {
public:
    Palette() = default;
    explicit Palette(Resources& resources);

    /// None for an unknown name.
    std::optional<Color> Find(std::string_view name) const;
    std::vector<std::string_view> Names() const;

private:
    std::map<std::string, Color, std::less<>> colors_;
};

/// A colour that files give by its name in the palette, or as "#RRGGBB". To read such a file, put the palette into the
/// reader's `context`.
struct Paint {
    Color color;
    bool operator==(const Paint&) const = default;
};

template <>
struct CustomField<Paint> {
    static constexpr std::string_view Name = "colour of the palette";
    static void Read(const Json& json, Paint& value, JsonReader& reader);
    static Json Write(const Paint& value) { return value.color.ToHex(); }
};

/// Reads all files below a folder in `data/`. Each file is an object with named entries. Calls `read` for each entry.
void ReadNamed(Resources& resources, std::string_view folder, const Palette& palette,
               const std::function<void(const std::string& name, const Json& thing, JsonReader& reader)>& read);
