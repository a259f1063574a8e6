// The player's vitals, in the model and on the screen.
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

    /// Replaces the rules by those in "BaseGameLoop/PlayerAttributes/", which are easy to measure.
    void UseMeasuredRules();

    static AttributeEntity& Attributes();
    static float Health() { return Attributes().health(); }
    static float Hunger() { return Attributes().hunger(); }
    static float Thirst() { return Attributes().thirst(); }
    static float Stamina() { return Attributes().stamina(); }

    /// Sets the given vitals. The HUD shows them one frame later.
    void SetVitals(const Vitals& vitals);
    void KnockDown();
    bool IsDead();

    // --- the HUD, in percent ---

    float HealthUI();
    float StaminaUI();
    bool HasHungerIndicator();
    bool HasThirstIndicator();
};
