/*
 * Fetches the text of a component's key in the current language, fills in its parameters and hands
 * the result to the subclass, which shows it as text, picture or sound. This happens when the
 * component is linked, when the locale changes and when new parameters are set. The parameters are
 * stored, so a change of language formats the new text with them.
 */
#include "engine/localization/localized_objects.h"

#include "engine/audio/audio_source.h"
#include "engine/engine.h"
#include "engine/log/log.h"

/// Returns the first placeholder without a parameter, such as 2 for "{2}".
static std::optional<int64_t> MissingPlace(std::string_view text, size_t parameters) {
    for (size_t at = 0; (at = text.find('{', at)) != std::string_view::npos; at++) {
        // Skips both characters of an escaped brace. Otherwise the number ends at ':' or '}': with
        // 2 parameters, "{0} {2:x}" passes over 0 and returns 2. A placeholder that isn't a number
        // is ignored.
        if (text.substr(at).starts_with("{{")) at++;
        else if (auto place = ParseInt(text.substr(at + 1, text.find_first_of(":}", at) - at - 1)))
            if (*place >= static_cast<int64_t>(parameters)) return place;
    }
    return std::nullopt;
}

void AbstractLocalizedObject::OnLinked() {
    if (localizer_) localeChanged_ = localizer_->OnLocaleChanged([this] { ApplyLocalization(); });
    ApplyLocalization();
}

void AbstractLocalizedObject::ApplyLocalization() {
    if (!localizer_ || localizer_->CurrentLocale().empty())
        Log::Error("Cannot localize, the localizer is not initialised!");
    else ApplyLocalization(formatParameters_);
}

void AbstractLocalizedObject::ApplyLocalization(std::vector<std::string> formatParameters) {
    formatParameters_ = std::move(formatParameters);
    const std::string* text = localizer_->GetLocalisedString(localizationKey);
    // Without parameters the text is shown as it stands, with its braces. A null text goes on too,
    // as each subclass has its own fallback.
    if (!text || formatParameters_.empty()) return HandleLocaleChanged(text);
    // Checked before formatting: "{0} of {1}" with one parameter logs the missing 1 and is shown
    // unformatted.
    if (auto missing = MissingPlace(*text, formatParameters_.size())) {
        Log::Error("FormatException thrown by {0}: there is no parameter {1} for \"{2}\"", GetObject().Name(), *missing,
                   *text);
        return HandleLocaleChanged(text);
    }
    std::vector<TextArgument> arguments(formatParameters_.begin(), formatParameters_.end());
    std::string formatted = FormatText(*text, arguments);
    // The pointer is to a local string, so a handler must copy what it wants to keep.
    HandleLocaleChanged(&formatted);
}

void LocalizedText::HandleLocaleChanged(const std::string* localizedString) {
    if (Text* text = GetObject().Get<Text>())
        text->Value(localizedString ? *localizedString
                                    : Format("<color=red>{0}</color>", static_cast<int>(localizationKey)));
}

void LocalizedImage::HandleLocaleChanged(const std::string* localizedString) {
    if (Image* image = GetObject().Get<Image>())
        image->Sprite(localizedString ? Sprite::Of(*localizedString) : nullptr);
}

void LocalizedAudioSource::HandleLocaleChanged(const std::string* localizedString) {
    AudioClip clip{localizedString ? *localizedString : ""};
    auto source = GetObject().Get<AudioSource>();
    // A name for which the engine has no sound leaves the previous clip in place.
    if (source && (!clip || GetEngine().audio.Has(clip))) source->clip = clip;
}

void SetLocalizationParameters(const Component& shown, std::vector<std::string> formatParameters) {
    // Looks for the base class, so the caller needn't know which kind of localized component the
    // object has.
    if (auto localized = shown.GetObject().Get<AbstractLocalizedObject>())
        localized->ApplyLocalization(std::move(formatParameters));
}

REGISTER_COMPONENT(LocalizedText)
REGISTER_COMPONENT(LocalizedImage)
REGISTER_COMPONENT(LocalizedAudioSource)
