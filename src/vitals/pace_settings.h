#pragma once

/// How fast the game as a whole goes forward.
class IProgressSettingsBase {
public:
    virtual ~IProgressSettingsBase() = default;
    /// Multiplies all gains of experience.
    virtual float ExperienceCoefficient() const = 0;
    // How fast the player gets thirsty and hungry.
    virtual float ThirstCoefficient() const = 0;
    virtual float HungerCoefficient() const = 0;
};
