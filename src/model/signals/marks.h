// Marks tell analytics, the log on the screen and notifications how to use a signal. A signal type returns them from a
// static function `Marks` and describes its fields. Names in the marks are names of these fields.
//
//     static SignalMarks Marks() { return Analytics("location_enter").Rename("LocationName", "name"); }
#pragma once

#include "model/records/keys.h"

/// The services that report events.
enum class EAnalyst : uint8_t {
    Sdk = 1,   // the analytics SDK
    Maker = 2, // `VzAnalyticsEventHandler`
    All = 3
};

/// How a value changes the player's properties on the maker's server.
ENUM(UserCustomPropertyOperationType, Set, SetOnce, Increment, IncrementBy, Multiply, Max, Min, Push, PushUnique, Pull)

class SignalMarks {
public:
    /// How one service reports the signal.
    struct Report {
        bool ignored = false;
        std::string_view event;                             // if empty, it follows from the name of the type
        std::string_view onlyIf;                            // a field that must be true
        std::map<std::string_view, std::string_view> names; // new parameter names by field; empty: not sent
    };
    /// A pattern with fields as its arguments.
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

    /// Also reports a field as a property of the player. Without a field, reports the result of the marked method.
    /// `IncrementBy`, `Multiply`, `Max` and `Min` need an `int64_t`.
    SignalMarks& UserProperty(std::string_view property, UserCustomPropertyOperationType operation,
                              std::string_view field = "");
    /// For a method whose only argument is the player's new name.
    SignalMarks& UpdatesUsername();

    SignalMarks& GameLog(GameLogType pattern, std::vector<std::string_view> arguments = {});
    SignalMarks& LogIf(std::string_view field);
    SignalMarks& LogUnless(std::string_view field);
    /// Writes no line if this enumeration field has this value.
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
    std::string_view logIf, logIfNot; // a field that must be true; a field that must be false
    std::pair<std::string_view, int> logUnless;
    std::optional<Line<EGameNotificationType>> notification;
};

/// Marks a signal for analytics. Without a name, the event is named after the type: "open_station".
SignalMarks Analytics(std::string_view event = "");
