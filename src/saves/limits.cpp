/*
 * Walks a state through its type description to correct impossible values, find identities that
 * are too high and move end times. `EachValue` is the shared walk, and the other functions pass it
 * a visitor that picks values by type or field name. `KeepInLimits` corrects numbers, lists and
 * rotations during the walk, and empties objects with too high identities only afterwards.
 * Identities in records outside lists are not repaired here, but reported by `HasLostPlayer`.
 */
#include "saves/limits.h"

#include "engine/data/math_fields.h"
#include "engine/log/log.h"
#include "model/uid.h"

namespace {

constexpr size_t MostInAList = 20'000;
constexpr double Largest = 1e6;

struct Limit {
    std::string_view field;
    double least, most;
};
// Each range includes 0, which `Clamp` puts in place of a number that is not finite, and the
// bounds fit into a 32-bit int. Names must match the field names exactly.
constexpr Limit Limits[] = {
    {"Capacity", 0, 1000},
    {"Level", 0, 100},
    {"Count", 0, 1e6},
    {"Coins", 0, 1e9},
    {"TrainFuel", 0, 1e9},
    {"PerkPoints", 0, 1e6},
    {"SurvivalPoints", 0, 1e9},
    {"Experience", 0, 1e9},
    {"AttributePoints", 0, 1000},
    {"StaminaPoints", 0, 1000},
    {"StealthPoints", 0, 1000},
    {"StrengthPoints", 0, 1000},
    {"VitalityPoints", 0, 1000},
    {"QuestStep", -1, 100},
    {"TimeTotalSeconds", 0, 2e9},
    {"TransitionTime", 0, 2e9},
    {"Countdown", 0, 30 * 24 * 3600},
};

/// Whether a value of this type can contain a field with this name.
bool Knows(const TypeInfo& type, std::string_view name) {
    // Looks through optionals and lists at their element type, so the answer depends on the type
    // alone and holds for empty lists too.
    if (type.kind == TypeKind::Optional || type.kind == TypeKind::List) return Knows(type.element(), name);
    return type.kind == TypeKind::Record && std::ranges::any_of(type.fields().fields, [&](const Field& field) {
               return field.name == name || Knows(field.type(), name);
           });
}

/// Returns whether the value was changed.
template <class T>
bool Clamp(T& value, double least, double most) {
    // NaN and infinity become 0, because `std::clamp` cannot bring NaN into a range. For "Level",
    // 250 becomes 100 and -5 becomes 0, while 40 stays and returns false.
    double number = static_cast<double>(value), kept = std::isfinite(number) ? std::clamp(number, least, most) : 0;
    value = static_cast<T>(kept);
    return kept != number;
}

bool IsTooHigh(const void* value, const TypeInfo& type) {
    return &type == &TypeOf<Uid>() && static_cast<const Uid*>(value)->value > HighestIdentity;
}
bool HasTooHigh(const void* value, const TypeInfo& type) {
    bool isFound = false;
    EachValue(const_cast<void*>(value), type,
              [&](auto, void* part, const TypeInfo& kind) { isFound |= IsTooHigh(part, kind); });
    return isFound;
}

/// Empties the objects in lists that have or refer to an identity above `HighestIdentity`.
void EmptyTooHigh(void* state, const TypeInfo& type) {
    for (const Field& list : type.fields().fields) {
        if (list.type().kind != TypeKind::List) continue;
        const TypeInfo& element = list.type().element();
        for (size_t i = 0, count = list.type().count(list.In(state)); i < count; i++) {
            // `at` gives a const pointer, but the state itself was passed as mutable.
            void* thing = const_cast<void*>(list.type().at(list.In(state), i));
            if (!HasTooHigh(thing, element)) continue;
            for (const Field& part : element.fields().fields)
                if (part.type().kind == TypeKind::Optional) part.type().resize(part.In(thing), 0);
        }
    }
}

/// Returns whether the value was impossible.
bool Correct(void* value, const TypeInfo& type, const Limit* limit) {
    if (type.kind == TypeKind::List) return type.count(value) > MostInAList && type.resize(value, MostInAList);
    // A float without a limit of its own is still kept between -1e6 and 1e6, while an int without
    // one is left as it is.
    if (type.kind == TypeKind::Float)
        return Clamp(*static_cast<float*>(value), limit ? limit->least : -Largest, limit ? limit->most : Largest);
    if (&type == &TypeOf<int>()) return limit && Clamp(*static_cast<int*>(value), limit->least, limit->most);
    if (&type != &TypeOf<Quaternion>()) return false;
    auto& rotation = *static_cast<Quaternion*>(value);
    // One sum tests all four parts, since NaN or infinity in one of them makes the sum NaN or
    // infinite.
    if (std::isfinite(rotation.x + rotation.y + rotation.z + rotation.w)) return false;
    rotation = {};
    return true;
}

} // namespace

bool HasLostPlayer(const void* state, const TypeInfo& type) {
    return std::ranges::any_of(type.fields().fields, [&](const Field& part) {
        // Only records directly in the state are checked. Those in lists can be emptied one by one
        // instead.
        return part.type().kind == TypeKind::Record && HasTooHigh(part.In(state), part.type());
    });
}

void EachValue(void* value, const TypeInfo& type,
               const std::function<void(std::string_view, void*, const TypeInfo&)>& visit, std::string_view field) {
    // Visits the value before its contents, so a list that the visitor shortens is walked at its
    // new length. Elements are visited under the field name of their list.
    visit(field, value, type);
    if (type.kind == TypeKind::Record)
        for (const Field& part : type.fields().fields) EachValue(part.In(value), part.type(), visit, part.name);
    if (type.kind == TypeKind::Optional || type.kind == TypeKind::List)
        for (size_t i = 0; i < type.count(value); i++)
            EachValue(const_cast<void*>(type.at(value, i)), type.element(), visit, field);
}

void KeepInLimits(void* state, const TypeInfo& type) {
    std::set<std::string_view> changed;
    std::unordered_map<const void*, const Limit*> limits; // by the address of the field's name
    auto limitOf = [&](std::string_view field) {
        auto [known, isNew] = limits.try_emplace(field.data(), nullptr);
        // The table is searched once for each name address. A null result is remembered too, so
        // fields without a limit cost no further search.
        if (isNew)
            for (const Limit& limit : Limits)
                if (limit.field == field) known->second = &limit;
        return known->second;
    };
    bool hasTooHigh = false;
    EachValue(state, type, [&](std::string_view field, void* value, const TypeInfo& kind) {
        hasTooHigh |= IsTooHigh(value, kind);
        bool isNumber = kind.kind == TypeKind::Float || kind.kind == TypeKind::Int;
        if (Correct(value, kind, isNumber ? limitOf(field) : nullptr)) changed.insert(field);
    });
    // Waits until the walk is over, because emptying optionals during it would remove values that
    // are still being visited.
    if (hasTooHigh) EmptyTooHigh(state, type);
    for (auto field : changed) Log::Warning("[KeepInLimits] Corrected an impossible {0} in a save", field);
}

void MoveTimes(void* state, const TypeInfo& type, int64_t seconds, int64_t latest) {
    auto move = [&](std::string_view field, void* value, const TypeInfo& kind) {
        if (field != "Timestamp" || &kind != &TypeOf<int64_t>()) return;
        auto& time = *static_cast<int64_t*>(value);
        // Clamps before adding, so the sum cannot pass `latest`. With `seconds` 100 and `latest`
        // 1000, 50 becomes 150, 950 becomes 1000 and -20 becomes 100. `seconds` must not exceed
        // `latest`, or the range would be reversed.
        time = std::clamp<int64_t>(time, 0, latest - seconds) + seconds;
    };
    for (const Field& part : type.fields().fields)
        if (Knows(part.type(), "Timestamp")) EachValue(part.In(state), part.type(), move, part.name);
}
