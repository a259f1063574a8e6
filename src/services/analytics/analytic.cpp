/*
 * Decides which signals and service calls become analytics events and builds those events. At
 * start the service lets its subclass add handlers, subscribes to the bus and passes each payload
 * to the handlers in order. An event handler then picks the marks for its own analyst, flattens
 * the payload's fields into named parameters and sends the result. Payloads travel as untyped
 * pointers beside their type information, so each cast relies on the two matching. Custom signals
 * must be registered in AddHandlers, because the subscriptions are chosen right after it.
 */
#include "services/analytics/analytic.h"

#include "engine/data/text.h"
#include "model/uid.h"

void AbstractAnalytic::Initialize() {
    AddHandlers();
    subscriptions_ += bus_.Subscribe<SignalProxyBefore>([this](const SignalProxyBefore& signal) {
        for (auto& handler : handlers_) handler->HandleSignalProxyBefore(signal.MethodMessage);
    });
    subscriptions_ += bus_.Subscribe<SignalProxyAfter>([this](const SignalProxyAfter& signal) {
        for (auto& handler : handlers_) handler->HandleSignalProxyAfter(signal.ReturnMessage);
    });
    for (auto& info : bus_.Declared()) {
        auto* marks = info.Marks<SignalMarks>();
        // Compares type and id, so a custom signal registered for one id does not bring in the
        // same type declared under another.
        bool custom = std::ranges::find(customSignals_, std::pair(info.type, info.id)) != customSignals_.end();
        if (!custom && !(marks && marks->analytics)) continue;
        // `info` is captured by copy because the AnalyticSignal built in the callback holds a
        // reference to it, long after this loop has ended.
        subscriptions_ += bus_.Subscribe(info, [this, info](const void* payload) {
            for (auto& handler : handlers_) handler->HandleSignal({info, payload});
        });
    }
    for (auto& handler : handlers_) handler->HandleAnalyticables(analyticables_);
}

// --- names ---

/// Inserts an underscore between words, which begin with capital letters. Leaves out the word `ignored`.
static std::string Underscored(std::string_view name, std::string_view ignored) {
    std::string text;
    for (size_t begin = 0; begin < name.size();) {
        size_t end = begin + 1;
        while (end < name.size() && !(name[end] >= 'A' && name[end] <= 'Z')) end++;
        auto word = name.substr(begin, end - begin);
        // The underscore depends on whether more text follows, not on whether the next word is
        // kept: "PlaceSignal" gives "place_", then drops "Signal".
        if (word != ignored) text += ToLower(word) + (end < name.size() ? "_" : "");
        begin = end;
    }
    return text;
}

std::string GetEventNameBySignal(std::string_view signalName) { return Underscored(signalName, "Signal"); }
std::string GetEventParameterByField(std::string_view fieldName) { return Underscored(fieldName, ""); }

// --- values ---

template <class T>
static EventValue Read(const void* value) {
    return *static_cast<const T*>(value);
}

std::optional<EventValue> ToEventValue(const void* value, const TypeInfo& type) {
    switch (type.kind) {
    case TypeKind::Bool: return Read<bool>(value);
    case TypeKind::Int:
        switch (type.size) {
        // Read returns an EventValue, not T. With plain numbers, ?: would promote both branches to
        // int and lose the exact type.
        case 1: return type.isSigned ? Read<int8_t>(value) : Read<uint8_t>(value);
        case 2: return type.isSigned ? Read<int16_t>(value) : Read<uint16_t>(value);
        case 4: return type.isSigned ? Read<int32_t>(value) : Read<uint32_t>(value);
        default: return type.isSigned ? Read<int64_t>(value) : Read<uint64_t>(value);
        }
    case TypeKind::Float: return type.size == sizeof(float) ? Read<float>(value) : Read<double>(value);
    case TypeKind::Text: return Read<std::string>(value);
    case TypeKind::Enum: return EventValue(NameOf(type.enumeration(), *static_cast<const int*>(value)));
    case TypeKind::Optional:
    // Unwraps one level and recurses, so an optional record still ends as nullopt.
    case TypeKind::Pointer: return type.count(value) ? ToEventValue(type.at(value, 0), type.element()) : std::nullopt;
    default: return std::nullopt;
    }
}

/// Returns false if a condition prevents the event. `names` are the names from the marks, for the payload's own fields.
static bool AddParameters(const void* payload, const FieldTable& fields, std::string_view onlyIf,
                          const std::map<std::string_view, std::string_view>& names, EventParameters& parameters) {
    for (const Field& field : fields.fields) {
        const void* value = field.In(payload);
        const TypeInfo& type = field.type();
        if (field.member == onlyIf && type.kind == TypeKind::Bool && !*static_cast<const bool*>(value)) return false;
        auto named = names.find(field.member);
        // Tested after the condition, so a field with an empty name can decide whether the event
        // is sent and still stay out of it.
        if (named != names.end() && named->second.empty()) continue;
        if (type.kind == TypeKind::Record) {
            // Nested fields join the same flat list without a prefix, so a name that is already
            // there makes Add throw. Renames from the marks do not reach them.
            if (&type != &TypeOf<Uid>()) AddParameters(value, type.fields(), onlyIf, {}, parameters);
        } else if (auto known = ToEventValue(value, type)) {
            parameters.Add(named != names.end() ? std::string(named->second) : GetEventParameterByField(field.member),
                           std::move(*known));
        }
    }
    return true;
}

// --- events ---

void AEventHandler::HandleSignal(const AnalyticSignal& signal) {
    auto* marks = signal.Marks();
    // Custom signals arrive here too, possibly without marks, so both checks are repeated.
    if (marks && marks->analytics) Report(*marks, NameOf(signal.info.type), signal.payload, signal.info.fields);
}

void AEventHandler::HandleSignalProxyAfter(const ReturnMessage& message) {
    const SignalMarks& marks = message.MethodInfo->Marks;
    // The method's marks count here, not those of the returned type. A call without a result sends
    // nothing.
    if (!marks.analytics || message.ReturnValue.IsEmpty()) return;
    const TypeInfo& type = *message.ReturnValue.Type();
    const FieldTable* fields = type.kind == TypeKind::Record ? &type.fields() : nullptr;
    Report(marks, fields ? fields->name : type.name, message.ReturnValue.Value(), fields);
}

void AEventHandler::Report(const SignalMarks& marks, std::string_view name, const void* payload,
                           const FieldTable* fields) {
    auto& report = marks.By(who_);
    if (report.ignored) return;
    EventParameters parameters;
    // A result that is not a record has no fields and gives an event without parameters.
    if (fields && !AddParameters(payload, *fields, report.onlyIf, report.names, parameters)) return;
    SendEvent(report.event.empty() ? GetEventNameBySignal(name) : std::string(report.event), parameters);
}
