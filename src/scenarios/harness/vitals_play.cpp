/*
 * Sets and reads the player's vitals in the model, and reads what the HUD makes of them. Writes go
 * to the attribute entity, and SetVitals adds a frame so that the HUD can follow before a test
 * reads it.
 */
#include "scenarios/harness/vitals_play.h"

#include "model/contexts.h"
#include "model/game.h"
#include "model/tables/tables.h"
#include "ui/hud/vital_panels.h"
#include "vitals/vital_settings.h"

// Needs the program for its resources but has to run before services are created, so it belongs in
// SubstituteResources.
void VitalsPlayTest::UseMeasuredRules() {
    // This flag is shared by the whole process; the destructor of the fixture turns it off again.
    HudIndicatorViewWithInfo::Instant = true;
    ResourceSubstitute::AddSubstitute(Tables::Load<IPlayerAttributesBase>(
        Game().engine.resources, "BaseGameLoop/PlayerAttributes/PlayerAttributesBase"));
}

AttributeEntity& VitalsPlayTest::Attributes() { return *Contexts::sharedInstance().attribute().playerEntity(); }

void VitalsPlayTest::KnockDown() { Player().isPlayerKnocked(true); }
bool VitalsPlayTest::IsDead() { return Player().isPlayerDead(); }

void VitalsPlayTest::SetVitals(const Vitals& vitals) {
    AttributeEntity& player = Attributes();
    // Tests whether a value was given, not whether it is zero: a health of 0 is set too.
    if (vitals.health) player.ReplaceHealth(*vitals.health);
    if (vitals.hunger) player.ReplaceHunger(*vitals.hunger);
    if (vitals.thirst) player.ReplaceThirst(*vitals.thirst);
    if (vitals.stamina) player.ReplaceStamina(*vitals.stamina);
    if (vitals.vitality) player.ReplaceVitality(*vitals.vitality);
    Frame();
}

float VitalsPlayTest::HealthUI() {
    // The image is filled from 0 to 1, so 0.5 becomes 50 percent.
    return AssertUiViewActive<VitalParametersView>().health->imageValue->Amount() * 100;
}
float VitalsPlayTest::StaminaUI() {
    return AssertUiViewActive<VitalParametersView>().StaminaIndicator->ImageProgress->Amount() * 100;
}
bool VitalsPlayTest::HasHungerIndicator() {
    // The indicator exists all the time and is hidden by its alpha, so a half-faded one counts as
    // shown.
    return AssertUiViewActive<VitalParametersView>().HungerIndicator->CanvasGroup->Alpha() != 0;
}
bool VitalsPlayTest::HasThirstIndicator() {
    return AssertUiViewActive<VitalParametersView>().ThirstIndicator->CanvasGroup->Alpha() != 0;
}
