/*
 * Loads the texts of the listed locales into one map per locale and looks them up by key in the
 * map of the current one. `Initialize` fills the maps through `Read` and chooses the current
 * locale. `SwitchCulture` later changes just that name and then notifies the observers, as the
 * texts are already in memory.
 */
#include "engine/localization/localizer.h"

#include "engine/data/text.h"
#include "engine/log/log.h"

// Ignores case, so "BTN_End" and "btn_end" give the same key. Unknown names become `none`, which
// `Read` skips.
ELocalizationKey LocalizationKeyOf(std::string_view name) {
    return ParseEnum<ELocalizationKey>(ToLower(name)).value_or(ELocalizationKey::none);
}

void Localizer::Initialize(const LocalizationTable& table, std::string_view initLocale) {
    defaultLocale_ = table.defaultLocale;
    if (table.locales.empty()) {
        Log::Error("Did not initialise localisation table 'LocalizationTable' as it has no supported locales so would "
                   "never be used.");
        return;
    }
    for (const std::string& path : table.locales) {
        // Without a slash, `rfind` returns `npos`, and adding 1 wraps to 0, so the whole path is
        // the locale.
        std::string locale = path.substr(path.rfind('/') + 1);
        localizations_[locale] = Read(locale, path);
        if (locale == initLocale) currentLocale_ = locale;
    }
    if (currentLocale_.empty()) currentLocale_ = defaultLocale_;
}

Localizer::Texts Localizer::Read(const std::string& locale, const std::string& path) const {
    Texts texts;
    auto json = resources_.Load(path);
    for (auto& [name, text] : json->Entries()) {
        ELocalizationKey key = LocalizationKeyOf(name);
        if (key == ELocalizationKey::none) continue;
        // A value that is not a text costs only its own entry, but a repeated key stops the
        // loading. Names that differ only in case are repeats too.
        if (!text.IsText()) Log::Error("Error parse json, locale: {0}, key: {1}", locale, name);
        else if (!texts.emplace(key, text.AsText()).second)
            throw DataError(
                Format("{0}:{1}: there is a second text for {2}", Resources::FileOf(path), text.Line(), name));
    }
    return texts;
}

bool Localizer::SwitchCulture(std::string_view locale) {
    if (!localizations_.contains(locale)) {
        Log::Warning("Error loading localisation table for locale: {0}", locale);
        return false;
    }
    // Must come before `Notify`, so that callbacks already read the new language.
    currentLocale_ = locale;
    localeChanged_.Notify();
    return true;
}

const std::string* Localizer::GetLocalisedString(ELocalizationKey key) const {
    if (currentLocale_.empty()) throw std::logic_error("Localizer not initialised");
    auto texts = localizations_.find(currentLocale_);
    // The default locale can be current without being loaded, as `Initialize` does not look it up.
    if (texts == localizations_.end()) return nullptr;
    auto text = texts->second.find(key);
    return text == texts->second.end() ? nullptr : &text->second;
}

std::string Localizer::ToLocString(ELocalizationKey key) const {
    const std::string* text = GetLocalisedString(key);
    return text ? *text : "";
}
