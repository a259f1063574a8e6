/*
 * Collects, through chained calls, how a signal is to be reported, logged and notified. Setters
 * that take an `EAnalyst` pass a small change to `Each`, which applies it to the report of each
 * chosen service. The others write to members that both services share. Names are kept as views,
 * so they must outlive the marks, as string literals do.
 */
#include "model/signals/marks.h"

namespace {

// Treats `who` as a bit mask. `Sdk` is 1 and selects report 0, `Maker` is 2 and selects report 1,
// and `All` is 3 and selects both. `By` relies on the same order.
template <class Change>
SignalMarks& Each(SignalMarks& marks, EAnalyst who, Change&& change) {
    for (int i : {0, 1})
        if (static_cast<int>(who) >> i & 1) change(marks.reports[i]);
    return marks;
}

} // namespace

SignalMarks::SignalMarks() = default;
SignalMarks::SignalMarks(const SignalMarks& other) = default;
SignalMarks& SignalMarks::operator=(const SignalMarks& other) = default;
SignalMarks::~SignalMarks() = default;

SignalMarks& SignalMarks::Event(std::string_view name, EAnalyst who) {
    return Each(*this, who, [&](Report& r) { r.event = name; });
}

SignalMarks& SignalMarks::Ignore(EAnalyst who) {
    return Each(*this, who, [](Report& r) { r.ignored = true; });
}

SignalMarks& SignalMarks::SendIf(std::string_view field, EAnalyst who) {
    // Holds one field per service, so a second call replaces the condition.
    return Each(*this, who, [&](Report& r) { r.onlyIf = field; });
}

SignalMarks& SignalMarks::Rename(std::string_view field, std::string_view name, EAnalyst who) {
    return Each(*this, who, [&](Report& r) { r.names[field] = name; });
}

SignalMarks& SignalMarks::UserProperty(std::string_view property, UserCustomPropertyOperationType operation,
                                       std::string_view field) {
    // Appends, so one signal can update several properties.
    userProperties.push_back({property, operation, field});
    return *this;
}

SignalMarks& SignalMarks::UpdatesUsername() {
    updatesUsername = true;
    return *this;
}

SignalMarks& SignalMarks::GameLog(GameLogType pattern, std::vector<std::string_view> arguments) {
    log = {pattern, std::move(arguments)};
    return *this;
}

SignalMarks& SignalMarks::LogIf(std::string_view field) {
    logIf = field;
    return *this;
}

SignalMarks& SignalMarks::LogUnless(std::string_view field) {
    logIfNot = field;
    return *this;
}

SignalMarks& SignalMarks::Notification(EGameNotificationType pattern, std::vector<std::string_view> arguments) {
    notification = {pattern, std::move(arguments)};
    return *this;
}

SignalMarks Analytics(std::string_view event) {
    SignalMarks marks;
    marks.analytics = true;
    // An empty name is stored as it is and stands for the name of the type.
    return marks.Event(event);
}
