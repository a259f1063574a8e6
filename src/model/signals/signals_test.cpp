/*
 * Checks how a purchase joins its sources into one text, and that the marks of the listed signals
 * refer only to fields which those signals have. For the second check, a template is expanded over
 * the signal types, and each name in the marks is looked up in the field table of its own signal.
 * A failure prints the table's name and the unknown field.
 */
#include "model/signals/execute_action.h"
#include "model/signals/items.h"
#include "model/signals/missions.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"

#include <gtest/gtest.h>

namespace {

TEST(Signals, APurchaseNamesItsSources) {
    const EIapSourceType sources[] = {EIapSourceType::Offers, EIapSourceType::Travel};
    EXPECT_EQ(SignalIapSuccessPurchase::Build(EProductName{}, sources)->SourceTypes, "Offers|Travel");
    // With no sources, `Build` returns an empty result rather than a signal with an empty text.
    EXPECT_FALSE(SignalIapSuccessPurchase::Build(EProductName{}, {}));
}

/// Marks contain names of fields as texts, which the compiler does not check.
template <class... T>
void CheckMarks() {
    auto check = [](const FieldTable& fields, const SignalMarks& marks) {
        auto known = [&](std::string_view name) {
            // An empty name counts as a condition that is not set, so it passes.
            EXPECT_TRUE(name.empty() || fields.Find(name)) << fields.name << ": " << name;
        };
        for (auto& report : marks.reports) {
            known(report.onlyIf);
            // Only the field is looked up. The name it is given in the report, such as "type" for
            // `HintType`, is free.
            for (auto& [field, name] : report.names) known(field);
        }
        known(marks.logIf);
        known(marks.logIfNot);
        known(marks.logUnless.first);
        if (marks.log)
            for (auto argument : marks.log->arguments) known(argument);
        if (marks.notification)
            for (auto argument : marks.notification->arguments) known(argument);
    };
    (check(T::Fields(), T::Marks()), ...);
}

TEST(Signals, MarksNameOnlyExistingFields) {
    // Only signals in this list are checked, so a new signal with marks must be added by hand.
    CheckMarks<SignalAddItemInContainer, SignalRemoveItemFromContainer, SignalFailAddItemToContainer, SignalEquipItem,
               SignalContainerExpand, SignalTakeAllItemsFromContainer, SignalUnlockDropContainer, SignalToolRequired,
               SignalTakeCraftedItem, SignalOpenStation, SignalMissionCreated, SignalMissionStarted,
               SignalMissionCompleted, SignalQuestStepComplete, SignalEnterLocation, SignalExitLocation,
               SignalLocationDespawned, SignalDoorInteracted, SignalDoorLocked, SignalStart, SignalNew, SignalPause,
               SignalRevive, SignalPlayerDead, SignalSeekerAppear, SignalPlayerLevelUp, SignalDealDamageEnemy,
               SignalChangeVirtualCurrencyBalance, SignalFirstPurchase, SignalIapSuccessPurchase,
               SignalStartOfferDisplayed, SignalStartIapOfferPurchased, SignalStartSpecialOfferPurchased,
               SignalStartVideoOfferDisplayed, SignalStartVideoOfferCompleted, SignalAcceptHint>();
}

} // namespace
