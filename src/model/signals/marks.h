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

    SignalMarks();
    SignalMarks(const SignalMarks& other);
    SignalMarks& operator=(const SignalMarks& other);
    ~SignalMarks();

    SignalMarks& Event(std::string_view name, EAnalyst who = EAnalyst::All);
    SignalMarks& Ignore(EAnalyst who);
    SignalMarks& SendIf(std::string_view field, EAnalyst who = EAnalyst::All);
    SignalMarks& Rename(std::string_view field, std::string_view name, EAnalyst who = EAnalyst::All);
    SignalMarks& Hide(std::string_view field, EAnalyst who = EAnalyst::All) { return Rename(field, "", who); }

    /// A field, or the result of a method if none is named, is also a property of the player. `IncrementBy`,
    /// `Multiply`, `Max` and `Min` need an `int64_t`.
    SignalMarks& UserProperty(std::string_view property, UserCustomPropertyOperationType operation,
                              std::string_view field = "");
    /// The one argument of the method is the player's new name.
    SignalMarks& UpdatesUsername();

    SignalMarks& GameLog(GameLogType pattern, std::vector<std::string_view> arguments = {});
    SignalMarks& LogIf(std::string_view field);
    SignalMarks& LogUnless(std::string_view field);
    /// No line if the field, an enumeration, has this value.
    template <class E>
    SignalMarks& LogUnless(std::string_view field, E value) {
        logUnless = {field, static_cast<int>(value)};
        return *this;
    }
    SignalMarks& Notification(EGameNotificationType pattern, std::vector<std::string_view> arguments);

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
};

/// Marks of a signal that analytics report. Without a name the event is called after the type: "open_station".
SignalMarks Analytics(std::string_view event = "");
