// Texts in the language of the device.
#pragma once

#include "engine/data/resources.h"
#include "engine/localization/localization_key.h"
#include "engine/streams/observers.h"

struct LocalizationTable {
    std::string defaultLocale = "en"; // used if there is no file for the device's language
    /// One file for each language: "locales/en" contains {"btn_start": "Start", …}. The last part of the path is the
    /// locale.
    std::vector<std::string> locales;
    FIELDS(LocalizationTable, defaultLocale, locales)
};

class Localizer {
public:
    explicit Localizer(Resources& resources) : resources_(resources) {}

    /// Reads all locales and selects `initLocale`, or the default one if there is no file for it.
    void Initialize(const LocalizationTable& table, std::string_view initLocale);
    /// Empty before `Initialize`.
    const std::string& CurrentLocale() const { return currentLocale_; }

    /// If there is no such locale, logs a warning and returns false.
    bool SwitchCulture(std::string_view locale);
    bool RevertToDefaultCulture() { return SwitchCulture(defaultLocale_); }
    Subscription OnLocaleChanged(std::function<void()> callback) { return localeChanged_.Add(std::move(callback)); }

    /// Null if the current locale has no such text. Throws before `Initialize`.
    const std::string* GetLocalisedString(ELocalizationKey key) const;
    /// Returns an empty text instead of null.
    std::string ToLocString(ELocalizationKey key) const;

private:
    using Texts = std::map<ELocalizationKey, std::string>;
    Texts Read(const std::string& locale, const std::string& path) const;

    Resources& resources_;
    std::string defaultLocale_ = "en", currentLocale_;
    std::map<std::string, Texts, std::less<>> localizations_;
    Observers<> localeChanged_;
};
