// What analytics, the game's log on the screen and its notifications make of a signal. A signal type says it in a
// static function `Marks`, and describes its fields; names here are those of its fields.
//
//     static SignalMarks Marks() { return Analytics("location_enter").Rename("LocationName", "name"); }
#pragma once

#include "model/records/keys.h"

/// Who reports events.
enum class EAnalyst : uint8_t {
    Sdk = 1,   // the analytics SDK
    Maker = 2, // `VzAnalyticsEventHandler`
    All = 3
};

/// How a value changes what the maker knows of the player.
ENUM(UserCustomPropertyOperationType, Set, SetOnce, Increment, IncrementBy, Multiply, Max, Min, Push, PushUnique, Pull)

class SignalMarks {
public:
    /// How one analyst reports the signal.
    struct Report {
        bool ignored = false;
        std::string_view event;                             // empty: from the name of the type
        std::string_view onlyIf;                            // a field that must be true
        std::map<std::string_view, std::string_view> names; // of parameters, where they differ; empty: not sent
    };
    /// A pattern whose arguments are fields.
    template <class TPattern>
    struct Line {
        TPattern pattern;
        std::vector<std::string_view> arguments;
    };

    SignalMarks& Event(std::string_view name, EAnalyst who = EAnalyst::All) {
        return Each(who, [&](Report& r) { r.event = name; });
    }
    SignalMarks& Ignore(EAnalyst who) {
        return Each(who, [&](Report& r) { r.ignored = true; });
    }
    SignalMarks& SendIf(std::string_view field, EAnalyst who = EAnalyst::All) {
        return Each(who, [&](Report& r) { r.onlyIf = field; });
    }
    SignalMarks& Rename(std::string_view field, std::string_view name, EAnalyst who = EAnalyst::All) {
        return Each(who, [&](Report& r) { r.names[field] = name; });
    }
    SignalMarks& Hide(std::string_view field, EAnalyst who = EAnalyst::All) { return Rename(field, "", who); }

    /// A field, or the result of a method if none is named, is also a property of the player. `IncrementBy`,
    /// `Multiply`, `Max` and `Min` need an `int64_t`.
    SignalMarks& UserProperty(std::string_view property, UserCustomPropertyOperationType operation,
                              std::string_view field = "") {
        userProperties.push_back({property, operation, field});
        return *this;
    }
    /// The one argument of the method is the player's new name.
    SignalMarks& UpdatesUsername() {
        updatesUsername = true;
        return *this;
    }

    SignalMarks& GameLog(GameLogType pattern, std::vector<std::string_view> arguments = {}) {
        log = {pattern, std::move(arguments)};
        return *this;
    }
    SignalMarks& LogIf(std::string_view field) {
        logIf = field;
        return *this;
    }
    SignalMarks& LogUnless(std::string_view field) {
        logIfNot = field;
        return *this;
    }
    /// No line if the field, an enumeration, has this value.
    template <class E>
    SignalMarks& LogUnless(std::string_view field, E value) {
        logUnless = {field, static_cast<int>(value)};
        return *this;
    }
    SignalMarks& Notification(EGameNotificationType pattern, std::vector<std::string_view> arguments) {
        notification = {pattern, std::move(arguments)};
        return *this;
    }

    const Report& By(EAnalyst who) const { return reports[who == EAnalyst::Maker]; }

    bool analytics = false;
    std::array<Report, 2> reports;
    struct UserPropertyUpdate {
        std::string_view property;
        UserCustomPropertyOperationType operation;
        std::string_view field;
    };
    std::vector<UserPropertyUpdate> userProperties;
    bool updatesUsername = false;
    std::optional<Line<GameLogType>> log;
    std::string_view logIf, logIfNot; // a field that must be true, and one that must not
    std::pair<std::string_view, int> logUnless;
    std::optional<Line<EGameNotificationType>> notification;

private:
    template <class Change>
    SignalMarks& Each(EAnalyst who, Change&& change) {
        for (int i : {0, 1})
            if (static_cast<int>(who) >> i & 1) change(reports[i]);
        return *this;
    }
};

/// Marks of a signal that analytics report. Without a name the event is called after the type: "open_station".
inline SignalMarks Analytics(std::string_view event = "") {
    SignalMarks marks;
    marks.analytics = true;
    return marks.Event(event);
}
