/*
 * Two services go through the signals declared on the bus and subscribe to those whose
 * `SignalMarks` ask for a log line or a notification. When such a signal is fired, `LineOf` reads
 * the fields named in the marks by their type information, so no signal needs code of its own
 * here. `GameLog` then fires a line with an icon and a separate count, `GameNotifications` a
 * finished text. `GameLog` listens only after `Configure`, `GameNotifications` after `Initialize`.
 */
#include "ui/hud/game_log.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/signals/signal_bus.h"
#include "items/icons.h"
#include "items/object_localizer.h"
#include "model/signals/marks.h"
#include "model/signals/prompts.h"
#include "world/presentation.h"

namespace {

/// Returns the value of a field. For an optional field, returns its content or null.
template <class T>
const T* Read(const SignalInfo& signal, const void* payload, std::string_view name) {
    // The name must be one of the signal's fields, because the result is used without a check.
    const Field* field = signal.fields->Find(name);
    const TypeInfo* type = &field->type();
    const void* value = field->In(payload);
    if (type->kind == TypeKind::Optional) {
        if (!type->count(value)) return nullptr;
        value = type->at(value, 0);
        type = &type->element();
    }
    // `int` also accepts enums, so `logUnless` can compare their values. An enum type must match
    // by name.
    bool fits = std::is_same_v<T, std::string> ? type->kind == TypeKind::Text
                : std::is_same_v<T, bool>      ? type->kind == TypeKind::Bool
                : std::is_enum_v<T>            ? type->kind == TypeKind::Enum && type->name == TypeOf<T>().name
                                               : type->kind == TypeKind::Int || type->kind == TypeKind::Enum;
    return fits ? static_cast<const T*>(value) : nullptr;
}

/// Returns the text of a message, and the count that replaces "{0}" in it.
std::pair<std::string, int> LineOf(std::string_view pattern, const std::vector<std::string_view>& arguments,
                                   const SignalInfo& signal, const void* payload, const IObjectLocalizer& localizer) {
    int count = 0;
    std::vector<std::string> texts;
    for (auto argument : arguments) {
        // Object types come first, because `Read<int>` would accept them too and show a number
        // instead of a title. An argument without content adds no text, so later ones move forward
        // one place.
        if (auto* thing = Read<EObjectType>(signal, payload, argument))
            texts.push_back(localizer.GetLocalization(*thing).title);
        else if (auto* text = Read<std::string>(signal, payload, argument)) texts.push_back(*text);
        else if (auto* number = Read<int>(signal, payload, argument)) {
            // The placeholder stays in the message and the number travels beside it: an object
            // titled "Wood" and the number 5 give the texts "Wood" and "{0}", and a count of 5.
            // With two numbers, the last one is the count.
            texts.push_back("{0}");
            count = *number;
        }
    }
    return {FormatText(pattern, std::vector<TextArgument>(texts.begin(), texts.end())), count};
}

} // namespace

void GameLog::Configure() {
    for (auto& signal : bus_.Declared()) {
        auto* marks = signal.Marks<SignalMarks>();
        if (!marks || !marks->log) continue;
        listening_ += bus_.Subscribe(signal, [this, signal, marks](const void* payload) {
            if (!marks->logIf.empty() && !*Read<bool>(signal, payload, marks->logIf)) return;
            if (!marks->logIfNot.empty() && *Read<bool>(signal, payload, marks->logIfNot)) return;
            auto& [exception, value] = marks->logUnless;
            // An empty optional field gives null here and doesn't stop the message. If `logUnless`
            // holds the value 0, a field with 0 drops the message and one with 3 lets it pass.
            auto* found = exception.empty() ? nullptr : Read<int>(signal, payload, exception);
            if (found && *found == value) return;

            const GameLogVo& log = logs_.GetPatternByLogType(marks->log->pattern);
            auto [message, count] = LineOf(log.Pattern, marks->log->arguments, signal, payload, texts_);
            SignalDisplayLog line{message, log.DisplayShadow, nullptr, count};
            // If several arguments are object types, the last one gives the icon.
            for (auto argument : marks->log->arguments)
                if (auto* thing = Read<EObjectType>(signal, payload, argument))
                    line.Icon = icons_.GetIconObject(*thing);
            bus_.Fire(line);
        });
    }
}

REGISTER_MATCH_SERVICE(GameLog)

namespace {

/// Shows larger news, such as the name of a new location.
struct GameNotifications final : Implements<IInitializable> {
    void Initialize() override {
        for (auto& signal : bus_.Declared()) {
            auto* marks = signal.Marks<SignalMarks>();
            if (!marks || !marks->notification) continue;
            listening_ += bus_.Subscribe(signal, [this, signal, marks](const void* payload) {
                auto& notification = *marks->notification;
                auto [text, count] = LineOf(notifications_.GetPatternByNotificationType(notification.pattern),
                                            notification.arguments, signal, payload, texts_);
                bool isOfLocation = notification.pattern == EGameNotificationType::EnterLocation;
                // Here the count is put into the text before firing, unlike in `GameLog`, which
                // passes it on separately.
                if (!text.empty()) bus_.Fire(SignalShowNotification{Format(text, count), isOfLocation});
            });
        }
    }

    IGameNotificationBase& notifications_ = Need();
    IObjectLocalizer& texts_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions listening_;
};
REGISTER_SERVICE(GameNotifications)

} // namespace
