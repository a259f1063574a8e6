// Texts in the language of the device.
#pragma once

#include "engine/data/resources.h"
#include "engine/localization/localization_key.h"
#include "engine/streams/observers.h"

struct LocalizationTable {
    std::string defaultLocale = "en"; // for a device whose language has no file
    /// One file each: "locales/en" holds {"btn_start": "Start", …}. The last part of the path is the locale.
    std::vector<std::string> locales;
    FIELDS(LocalizationTable, defaultLocale, locales)
};

class Localizer {
public:
    explicit Localizer(Resources& resources) : resources_(resources) {}

    /// Reads all locales and takes `initLocale`, or the default one if that has no file.
    void Initialize(const LocalizationTable& table, std::string_view initLocale);
    /// Empty until it is initialised.
    const std::string& CurrentLocale() const { return currentLocale_; }

    /// False, and a warning in the log, if there is no such locale.
    bool SwitchCulture(std::string_view locale);
    bool RevertToDefaultCulture() { return SwitchCulture(defaultLocale_); }
    Subscription OnLocaleChanged(std::function<void()> callback) { return localeChanged_.Add(std::move(callback)); }

    /// None if the current locale has no such text. Throws as long as nothing is initialised.
    const std::string* GetLocalisedString(ELocalizationKey key) const;
    /// The same with an empty text for none.
    std::string ToLocString(ELocalizationKey key) const;

private:
    using Texts = std::map<ELocalizationKey, std::string>;
    Texts Read(const std::string& locale, const std::string& path) const;

    Resources& resources_;
    std::string defaultLocale_ = "en", currentLocale_;
    std::map<std::string, Texts, std::less<>> localizations_;
    Observers<> localeChanged_;
};
