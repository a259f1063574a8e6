/*
 * Converts a building cell between its three numbers and the text form used in files.
 */
#include "model/records/constructions_map.h"

#include "engine/data/fields.h"

#include <charconv>

void CustomField<ConstructionPlace>::Read(const Json& json, ConstructionPlace& value, JsonReader& reader) {
    const std::string& text = json.AsText();
    const char *at = text.data(), *end = at + text.size();
    for (int* number : {&value.x, &value.y, &value.z}) {
        auto [next, error] = std::from_chars(at, end, *number);
        bool isLast = number == &value.z;
        // x and y must be followed by `|`, and z must reach the end, so `6|1` and `6|1|-2|` both
        // fail. `at` then moves past the separator.
        if (error != std::errc() || (isLast ? next != end : next == end || *next != '|'))
            reader.Fail(json, "a cell must be written like \"6|1|-2\"");
        at = next + !isLast;
    }
}

Json CustomField<ConstructionPlace>::Write(const ConstructionPlace& value) {
    return std::to_string(value.x) + "|" + std::to_string(value.y) + "|" + std::to_string(value.z);
}
