/*
 * Finds colours by name and reads folders of files whose entries may refer to them. `ReadNamed`
 * puts the palette into the context of each file's reader, and reading a `Paint` takes it from
 * there.
 */
#include "engine/display/palette.h"

#include "engine/data/text.h"

Palette::Palette(Resources& resources) : colors_(resources.Load<decltype(colors_)>("palette")) {}

std::optional<Color> Palette::Find(std::string_view name) const {
    auto found = colors_.find(name);
    return found == colors_.end() ? std::nullopt : std::optional(found->second);
}

std::vector<std::string_view> Palette::Names() const {
    std::vector<std::string_view> names;
    for (auto& [name, color] : colors_) names.push_back(name);
    return names;
}

void CustomField<Paint>::Read(const Json& json, Paint& value, JsonReader& reader) {
    const std::string& text = json.AsText();
    // The cast is unchecked. A valid "#" colour does without the palette, but a name or a failed
    // parse uses it, so the context must be set.
    const auto* palette = static_cast<const Palette*>(reader.context);
    auto color = text.starts_with('#') ? Color::Parse(text) : palette->Find(text);
    if (!color)
        reader.Fail(json, Format("{0} is neither in the palette nor \"#RRGGBB\"{1}", json.Dump(),
                                 DidYouMean(text, palette->Names())));
    value.color = *color;
}

void ReadNamed(Resources& resources, std::string_view folder, const Palette& palette,
               const std::function<void(const std::string&, const Json&, JsonReader&)>& read) {
    for (auto& path : resources.List(folder)) {
        std::string file = Resources::FileOf(path);
        JsonReader reader(file);
        reader.context = const_cast<Palette*>(&palette);
        auto json = resources.Load(path);
        // `json` holds the loaded file while its entries are read.
        for (auto& [name, thing] : json->Entries()) {
            JsonReader::Place place(reader, name);
            read(name, thing, reader);
        }
    }
}
