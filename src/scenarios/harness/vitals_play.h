// How the player fares, as the model has it and as his screen shows it.
#pragma once

#include "model/attribute.h"
#include "scenarios/harness/match_play.h"
#include "ui/hud/vital_panels.h"

class VitalsPlayTest : public PlayTest {
protected:
    ~VitalsPlayTest() override { HudIndicatorViewWithInfo::Instant = false; }

    struct Vitals {
        std::optional<float> health = {}, hunger = {}, thirst = {}, stamina = {}, vitality = {};
    };

    /// The rules of "BaseGameLoop/PlayerAttributes/", made to be measured.
    void UseMeasuredRules();

    static AttributeEntity& Attributes();
    static float Health() { return Attributes().health(); }
    static float Hunger() { return Attributes().hunger(); }
    static float Thirst() { return Attributes().thirst(); }
    static float Stamina() { return Attributes().stamina(); }

    /// What is given; a frame later it is seen.
    void SetVitals(const Vitals& vitals);
    void KnockDown();
    bool IsDead();

    // --- the HUD, in percent ---

    float HealthUI();
    float StaminaUI();
    bool HasHungerIndicator();
    bool HasThirstIndicator();
};
