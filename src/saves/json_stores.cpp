/*
 * Converts records to JSON text and back, using the same converters in both directions so that the
 * vectors and rotations it writes can be read again.
 */
#include "saves/json_stores.h"

#include "engine/container/named_services.h"
#include "engine/data/vector_json.h"

static std::span<const JsonConverter> Converters() {
    // Is static because the returned span only points to the array.
    static const JsonConverter converters[] = {Vector2JsonConverter, Vector3JsonConverter, QuaternionJsonConverter};
    return converters;
}

std::string PersistenceUtils::ToText(const void* value, const TypeInfo& type) {
    return ToJson(value, type, {.skipDefaults = true, .converters = Converters()}).Dump();
}

void PersistenceUtils::FromText(std::string_view text, void* value, const TypeInfo& type, std::string_view file) {
    JsonReader reader(file, false);
    reader.converters = Converters();
    reader.Read(Json::Parse(text, file), value, type);
}

REGISTER_SERVICE(RegularGameLocalStorage)
REGISTER_SERVICE(SandboxGameLocalStorage)
