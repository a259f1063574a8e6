/*
 * Converts event values to text and JSON and keeps the names of an event's parameters unique. Both
 * conversions visit the variant and treat an empty value and a time specially; a time becomes
 * whole Unix seconds. JSON also turns a Decimal into a double, which text output does not.
 */
#include "services/analytics/event_value.h"

#include "engine/data/text.h"

static int64_t UnixSeconds(std::chrono::system_clock::time_point time) {
    // floor rounds down before 1970 as well: -0.5 s gives -1, where a plain duration_cast would
    // give 0.
    return std::chrono::floor<std::chrono::seconds>(time.time_since_epoch()).count();
}

std::string EventValue::Text() const {
    return std::visit(
        [](const auto& v) -> std::string {
            using T = std::decay_t<decltype(v)>;
            if constexpr (std::is_same_v<T, std::monostate>) return "";
            else if constexpr (std::is_same_v<T, std::chrono::system_clock::time_point>)
                return Format("{0}", UnixSeconds(v));
            else return Format("{0}", v);
        },
        static_cast<const variant&>(*this));
}

Json EventValue::ToJson() const {
    return std::visit(
        [](const auto& v) -> Json {
            using T = std::decay_t<decltype(v)>;
            if constexpr (std::is_same_v<T, std::monostate>) return {};
            else if constexpr (std::is_same_v<T, std::chrono::system_clock::time_point>) return UnixSeconds(v);
            else if constexpr (std::is_same_v<T, Decimal>) return v.ToDouble();
            else return v;
        },
        static_cast<const variant&>(*this));
}

void EventParameters::Add(std::string name, EventValue value) {
    // Checked before anything is moved, so a duplicate leaves the list unchanged.
    if (Find(name)) throw std::invalid_argument(Format("An event has two parameters called {0}", name));
    list_.emplace_back(std::move(name), std::move(value));
}

const EventValue* EventParameters::Find(std::string_view name) const {
    auto found = std::ranges::find(list_, name, [](auto& parameter) -> std::string_view { return parameter.first; });
    // Points into the list, so a later Add may invalidate it.
    return found == list_.end() ? nullptr : &found->second;
}

std::string ToText(const EventParameters& parameters) {
    std::vector<std::string> pairs;
    for (auto& [name, value] : parameters) pairs.push_back(Format("[{0}, {1}]", name, value));
    return Join(pairs, ",");
}

Json EventParameters::ToJson() const {
    Json object = Json::Object();
    for (auto& [name, value] : list_) object.Set(name, value.ToJson());
    return object;
}
