#include "engine/data/vector_json.h"

#include "engine/data/math_fields.h"
#include "engine/data/text.h"

namespace {

/// The number of coordinates of a vector or quaternion. They follow each other in memory.
template <class T>
constexpr size_t Parts = sizeof(T) / sizeof(float);

template <class T>
Json Write(const void* value) {
    auto parts = static_cast<const float*>(value);
    std::string text = ToText(parts[0]);
    for (size_t i = 1; i < Parts<T>; i++) text += "|" + ToText(parts[i]);
    return text;
}

template <class T>
void Read(const Json& json, void* value, JsonReader& reader) {
    std::string text = json.AsText();
    std::replace(text.begin(), text.end(), ',', '.'); // the file may come from a machine that writes decimal commas
    auto texts = Split(text, '|');
    if (texts.size() < Parts<T>) reader.Fail(json, Format("\"{0}\" has too few numbers", text));
    for (size_t i = 0; i < Parts<T>; i++) {
        auto part = ParseFloat(texts[i]);
        if (!part) reader.Fail(json, Format("\"{0}\" is no number", texts[i]));
        static_cast<float*>(value)[i] = *part;
    }
}

template <class T>
constexpr JsonConverter Converter() {
    return {&TypeOf<T>, &Read<T>, &Write<T>};
}

} // namespace

constexpr JsonConverter Vector2JsonConverter = Converter<Vector2>();
constexpr JsonConverter Vector3JsonConverter = Converter<Vector3>();
constexpr JsonConverter QuaternionJsonConverter = Converter<Quaternion>();
