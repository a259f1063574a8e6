// Between the places of the game, in one sitting or in many, and what must come through it.
#pragma once

#include "model/records/keys.h"
#include "scenarios/harness/match_play.h"

/// What a save would keep, a line for each thing. What passes with time is left out: the same things read the same.
using SavedThings = std::multiset<std::string>;

class JourneyTest : public PlayTest {
protected:
    static constexpr auto Village = ELocationType::FishermanVillage, Station = ELocationType::Station,
                          Shelter = ELocationType::SheriffShelter;

    /// In place of the shelter there is a workshop, with something of each kind that can be left.
    void SubstituteResources() override;

    /// Goes on with the saved game, or begins a new one, without a look at the splash screen.
    void GoOn();
    void BackToMenu();
    /// At once: coins pay for the time, fuel for the way.
    void SetOut(ELocationType place);
    void Arrive(ELocationType place);
    void TravelTo(ELocationType place);
    static std::optional<ELocationType> Here();

    // As a player travels: from the train, by the map.

    void StepOnTrain();
    void OpenMap();
    /// With a finger, where the place is on the screen.
    void Choose(ELocationType place);

    /// Does not wait for its turn.
    void Save();

    /// What goes with the player.
    SavedThings Owned();
    /// What stays in the place that is up.
    SavedThings Left();
};
/// Says which things are missing or new.
testing::AssertionResult Same(const SavedThings& now, const SavedThings& before);
