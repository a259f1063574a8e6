// Events: values and parameters.
#pragma once

#include "engine/data/json.h"
#include "engine/store/decimal.h"

/// A value of one of the types that an event can contain. Empty by default.
struct EventValue
    : std::variant<std::monostate, bool, char16_t, int8_t, uint8_t, int16_t, uint16_t, int32_t, uint32_t, int64_t,
                   uint64_t, float, double, Decimal, std::chrono::system_clock::time_point, std::string> {
    using variant::variant;

    std::string Text() const;
    Json ToJson() const;
    /// Inside the class, because otherwise `ToText` of a number would convert the number to an `EventValue`.
    friend std::string ToText(const EventValue& value) { return value.Text(); }
};

/// Parameters in the order in which they were added. `Add` throws if the name exists.
class EventParameters {
public:
    EventParameters() = default;
    EventParameters(std::initializer_list<std::pair<std::string, EventValue>> parameters) {
        for (auto& [name, value] : parameters) Add(name, value);
    }
    void Add(std::string name, EventValue value);
    /// Null if there is no parameter with this name.
    const EventValue* Find(std::string_view name) const;

    Json ToJson() const;
    size_t size() const { return list_.size(); }
    auto begin() const { return list_.begin(); }
    auto end() const { return list_.end(); }
    bool operator==(const EventParameters&) const = default;

private:
    std::vector<std::pair<std::string, EventValue>> list_;
};
/// "[number, 1],[name, x]"
std::string ToText(const EventParameters& parameters);
