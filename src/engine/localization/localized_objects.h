// Scene components that show what their key means in the present language.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/localization/localizer.h"

class AbstractLocalizedObject : public Component {
public:
    ELocalizationKey localizationKey{};

    /// Shows it anew, with the parameters that were given last.
    void ApplyLocalization();
    /// The parameters take the places {0}, {1} … of the text.
    void ApplyLocalization(std::vector<std::string> formatParameters);

    DERIVED_FIELDS(AbstractLocalizedObject, Component, localizationKey, formatParameters_)

protected:
    void OnLinked() override;
    /// Null if the language has no such text.
    virtual void HandleLocaleChanged(const std::string* localizedString) = 0;

private:
    std::vector<std::string> formatParameters_;
    Needed<Localizer> localizer_{this};
    Subscription localeChanged_;
};

/// Shows a red number for a missing text.
class LocalizedText final : public AbstractLocalizedObject {
protected:
    void HandleLocaleChanged(const std::string* localizedString) override;
};

/// The text is the name of a picture.
class LocalizedImage final : public AbstractLocalizedObject {
protected:
    void HandleLocaleChanged(const std::string* localizedString) override;
};

/// The text is the name of a sound. An unknown one changes nothing.
class LocalizedAudioSource final : public AbstractLocalizedObject {
protected:
    void HandleLocaleChanged(const std::string* localizedString) override;
};

/// Does nothing for a component whose text, picture or sound is not localized.
void SetLocalizationParameters(const Component& shown, std::vector<std::string> formatParameters);
