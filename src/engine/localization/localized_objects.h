// Scene components that show the text of their key in the current language.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/localization/localizer.h"

class AbstractLocalizedObject : public Component {
public:
    ELocalizationKey localizationKey{};

    /// Shows the text again, with the same parameters as before.
    void ApplyLocalization();
    /// The parameters replace {0}, {1} … in the text.
    void ApplyLocalization(std::vector<std::string> formatParameters);

    DERIVED_FIELDS(AbstractLocalizedObject, Component, localizationKey, formatParameters_)

protected:
    void OnLinked() override;
    /// `localizedString` is null if the language has no such text.
    virtual void HandleLocaleChanged(const std::string* localizedString) = 0;

private:
    std::vector<std::string> formatParameters_;
    Needed<Localizer> localizer_{this};
    Subscription localeChanged_;
};

/// Shows the number of the key in red if there is no text.
class LocalizedText final : public AbstractLocalizedObject {
protected:
    void HandleLocaleChanged(const std::string* localizedString) override;
};

/// Shows the picture whose name is the localized text.
class LocalizedImage final : public AbstractLocalizedObject {
protected:
    void HandleLocaleChanged(const std::string* localizedString) override;
};

/// Uses the sound whose name is the localized text. If there is no such sound, nothing changes.
class LocalizedAudioSource final : public AbstractLocalizedObject {
protected:
    void HandleLocaleChanged(const std::string* localizedString) override;
};

/// Does nothing if the object of `shown` has no localized text, picture or sound.
void SetLocalizationParameters(const Component& shown, std::vector<std::string> formatParameters);
