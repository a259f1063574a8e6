// Chooses the translation for the player.
#pragma once

#include "engine/data/collections.h"
#include "engine/device/device.h"

/// Languages are two letters, in capitals here and in either case in tables.
class Locale {
public:
    static constexpr std::string_view Default = "EN";
    static constexpr std::array<std::string_view, 7> Langs{"EN", "DE", "IT", "ES", "PT", "FR", "RU"};

    explicit Locale(const IDevice& device) : current_(ToUpper(device.Info().language)) {}

    /// The language of the device.
    const std::string& Current() const { return current_; }

    /// Returns the value in the device's language, or else in English, or null. `lang` is the field with the language:
    /// `locale.FindByLang(mission.texts, &MissionText::lang)`.
    template <class T, class Lang>
    const T* FindByLang(const std::vector<T>& values, Lang lang) const {
        const T* own = Find(values, lang, current_);
        return own ? own : FindByDefaultLang(values, lang);
    }
    template <class T, class Lang>
    static const T* FindByDefaultLang(const std::vector<T>& values, Lang lang) {
        return Find(values, lang, Default);
    }

private:
    template <class T, class Lang>
    static const T* Find(const std::vector<T>& values, Lang lang, std::string_view wanted) {
        for (const T& value : values)
            if (SameIgnoringCase(std::invoke(lang, value), wanted)) return &value;
        return nullptr;
    }

    std::string current_;
};
